/*
 * Packs each call of a NativeService into a Command and hands its JSON text to the native class
 * through PhoneSystem. Tell expects no reply. Ask stores its action in a map under a number and
 * gives the native side a proxy that knows only this number. A reply is parsed on the thread that
 * brings it and then posted to the main thread, where the number leads back to the action.
 */
#include "mordane/sdk/bridge/EngineBridge.h"

#include <nlohmann/json.hpp>
#include <random>

#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/PhoneSystem.h"
#include "mordane/engine/tasks/MainThread.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/sdk/Secrets.h"
#include "mordane/sdk/bridge/HeadlessServices.h"
#include "mordane/sdk/bridge/SafeDictionary.h"

namespace Mordane {

// Not from the host's random source: a command must not change the course of a seeded game.
static std::string ZundUUID() {
  std::random_device random;
  // The fixed 4 is the version digit of a random UUID. The fourth group keeps 14 random bits below
  // the top bits 10: 0x1234 becomes 0x9234, so its first digit is 8, 9, a or b.
  return fmt::format("{:08x}-{:04x}-4{:03x}-{:04x}-{:04x}{:08x}", random(), random() & 0xffff, random() & 0xfff,
                     (random() & 0x3fff) | 0x8000, random() & 0xffff, random());
}

Command::Command(std::string serviceName, std::string methodName, bool wantsReplies, bool once, const Json& arguments)
    : service(std::move(serviceName)), method(std::move(methodName)), callback(wantsReplies), onceTime(once) {
  if (callback) callbackId = ZundUUID();
  // Without this return, args would be the text "null" instead of empty.
  if (arguments.is_null()) return;
  // Only the first level is flattened: in {"page": "a", "extras": {"id": 1}} the extras become the
  // text {"id":1}, while an array stays an array.
  Json flat = arguments;
  for (Json& value : flat)
    if (value.is_object()) value = DumpAsciiJson(value);
  args = DumpAsciiJson(flat);
}

std::string Command::ToJSON() const {
  return DumpAsciiJson({{"service", service},
                        {"method", method},
                        {"args", args},
                        {"callback", callback},
                        {"callbackId", callbackId},
                        {"onceTime", onceTime}});
}

Result Result::Parse(std::string_view text) {
  const Json reply = ParseJson(text);
  if (!reply.is_object()) return {RESULT_ERROR, "The reply is no JSON object"};
  try {
    return {SafeDictionary::GetValue<int>(reply, "code"), SafeDictionary::GetValue<std::string>(reply, "message"),
            SafeDictionary::GetValue<std::string>(reply, "content")};
  } catch (const ValueError& error) {
    // A field of the wrong type makes the whole reply an error, so its exception does not reach
    // the thread of the native side.
    return {RESULT_ERROR, error.what()};
  }
}

std::string Result::ToJSON() const { return DumpJson({{"code", code}, {"message", message}, {"content", content}}); }
std::string Result::ToLog() const { return Result{code, message, MaskSecrets(content)}.ToJSON(); }

// The native side holds this instead of the action, since it may use and release it on any thread. It contains only a
// number; the action stays on the main thread.
class BridgeCallback {
 public:
  explicit BridgeCallback(EngineBridge::Action action) { Actions().emplace(number, std::move(action)); }
  // Posted, so that the map is changed on the main thread. The number is copied, because this
  // object is gone when the task runs.
  ~BridgeCallback() {
    MainThread::Post([number = number] { Actions().erase(number); });
  }

  void OnResult(const std::string& reply) const {
    MainThread::Post([number = number, result = Result::Parse(reply)] {
      // The copy keeps the action alive during the call, even if its entry is erased meanwhile.
      if (const auto found = Actions().find(number); found != Actions().end()) std::function(found->second)(result);
    });
  }

 private:
  // Cleared when the game ends, so a late reply finds no action.
  static std::map<uint64_t, EngineBridge::Action>& Actions() {
    return Corvane::KeptState<std::map<uint64_t, EngineBridge::Action>>();
  }
  // Counts on when the map is cleared, so a late reply cannot reach an action stored afterwards.
  static inline uint64_t made = 0;
  const uint64_t number = ++made;
};

EngineBridge& EngineBridge::GetInstance() { return Corvane::KeptState<EngineBridge>(); }

EngineBridge::EngineBridge() : hasNativeSide(Application::platform == Platform::Android) {
  if (!hasNativeSide) return;
  // A host with its own answer to registerHandler keeps it. Otherwise the headless services are
  // installed here, before the first command.
  if (!PhoneSystem::answers.contains(fmt::format("{}.registerHandler", NativeClass))) HeadlessServices::Get();
  PhoneSystem::CallStatic(NativeClass, "getInstance", {});
  PhoneSystem::CallStatic(NativeClass, "init", {"currentActivity"});
}

void EngineBridge::Register(const std::string& serviceClzName, const std::string& serviceImplName) {
  if (!hasNativeSide) return;
  try {
    PhoneSystem::CallStatic(NativeClass, "register", {serviceClzName, serviceImplName});
  } catch (const std::exception& error) {
    LogError(fmt::format("register Failed:{}", error.what()));
  }
}

void EngineBridge::CallHandler(const Command& command) {
  if (hasNativeSide) PhoneSystem::CallStatic(NativeClass, "callHandler", {command.ToJSON()});
}

void EngineBridge::CallHandler(const Command& command, Action action) {
  if (!hasNativeSide) return;
  // Shared, since the copies of the function below need one common owner. The action is dropped
  // once the last copy is released.
  const auto callback = std::make_shared<BridgeCallback>(std::move(action));
  PhoneSystem::CallStatic(NativeClass, "registerHandler", {command.ToJSON()},
                          [callback](const std::string& method, const std::string& reply) {
                            if (method == "onResult") callback->OnResult(reply);
                            return std::string();
                          });
}

NativeService::NativeService(std::string serviceName, const char* interfaceClass, const char* implClass)
    : name(std::move(serviceName)) {
  if (interfaceClass) EngineBridge::GetInstance().Register(interfaceClass, implClass);
}

// The nullptr becomes a null Json, which leaves args empty.
void NativeService::Tell(const char* method) const { Tell(method, nullptr); }
void NativeService::Tell(const char* method, const Json& arguments, bool onceTime) const {
  EngineBridge::GetInstance().CallHandler({name, method, false, onceTime, arguments});
}

void NativeService::Ask(const char* method, EngineBridge::Action action) const {
  Ask(method, nullptr, std::move(action));
}
void NativeService::Ask(const char* method, const Json& arguments, EngineBridge::Action action) const {
  EngineBridge::GetInstance().CallHandler({name, method, true, false, arguments}, std::move(action));
}

}  // namespace Mordane
