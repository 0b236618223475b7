/*
 * Plays the native side by registering answers in PhoneSystem for the two calls of EngineBridge
 * that carry commands. Take parses a command and replies at once from the table `replies`, or else
 * keeps the proxy in `waiting` for Reply. The settings are read at each command, so later changes
 * to them count. The registered answers point to this object, so the destructor has to remove
 * them.
 */
#include "mordane/sdk/bridge/HeadlessServices.h"

#include <nlohmann/json.hpp>

#include "mordane/engine/Application.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/sdk/ServiceSettings.h"

namespace Mordane {

namespace {

// Joined to EngineBridge::NativeClass, these must match the methods that EngineBridge calls. Its
// constructor looks for the second to see whether anything answers already.
constexpr const char* Entries[] = {".callHandler", ".registerHandler"};

Result Success(const Json& content) { return {.content = DumpJson(content)}; }

Result Start(const Json&) {
  const ServiceSettings& settings = ServiceSettings::Get();
  Json content = {{"success", true}, {"message", ""}};
  // Without a server the start still succeeds, but its content has no "configInfo".
  if (settings.serverUrl.empty()) return Success(content);
  content["configInfo"] = {{"region", settings.region},
                           {"clientId", settings.clientId},
                           {"clientToken", settings.clientToken.Reveal()},
                           {"serverURL", settings.serverUrl},
                           {"dbConfig", {{"enableZundDB", true}, {"channel", settings.channel}, {"idfa", false}}}};
  return Success(content);
}

Result Login(const Json& arguments) {
  const ServiceSettings& settings = ServiceSettings::Get();
  const AccountSettings& account = settings.account;
  // The error stands inside the content, while the Result itself keeps the code 0.
  // checkResultSuccess is therefore true, and the caller has to look for "error".
  if (account.userId.empty() || settings.serverUrl.empty())
    return Success({{"error", {{"code", 5}, {"error_msg", "The service settings name no account or no server"}}}});
  const Json& wanted = FieldOf(arguments, "loginType");
  return Success({{"user",
                   {{"userId", account.userId},
                    {"name", account.nickName},
                    {"loginType", wanted.is_null() || wanted == "Default" ? Json("Guest") : wanted},
                    {"avatar", account.avatar},
                    {"nickName", account.nickName}}}});
}

}  // namespace

HeadlessServices& HeadlessServices::Get() { return Corvane::KeptState<HeadlessServices>(); }

HeadlessServices::HeadlessServices() {
  replies["isInitialized"] = [](const Json&) { return Result{.content = "true"}; };
  replies["initSDK"] = Start;
  replies["login"] = replies["loginByType"] = Login;
  replies["loginSync"] = [](const Json&) {
    return Success({{"sessionToken", ServiceSettings::Get().account.sessionToken.Reveal()}});
  };
  replies["getDid"] = [](const Json&) { return Result{.content = Application::device.id}; };
  replies["getRegionInfo"] = [](const Json&) { return Success(Json::object()); };
  replies["shareWithImage"] = replies["shareWithUriMessage"] = [](const Json&) {
    return Result{Result::RESULT_ERROR, "This machine has nothing to share with"};
  };
  for (const char* handler : Entries)
    PhoneSystem::answers[EngineBridge::NativeClass + std::string(handler)] = [this](const PhoneSystem::Call& call) {
      Take(call);
      return std::string();
    };
}

HeadlessServices::~HeadlessServices() {
  for (const char* handler : Entries) PhoneSystem::answers.erase(EngineBridge::NativeClass + std::string(handler));
}

void HeadlessServices::Take(const PhoneSystem::Call& call) {
  const Json command = ParseJson(call.arguments.at(0));
  const std::string method = command.at("method");
  // Comes before the check of the proxy, since a logout sent by Tell has none and must still
  // report the new status to the waiting callbacks.
  if (method == "logout" && command.at("service") == "KelvGLoginService")
    Reply("addUserStatusChangeCallback", Success({{"code", 36865}, {"message", ""}}));
  if (!call.proxy) return;
  // The proxy is called while EngineBridge::CallHandler is still running. The action runs later
  // all the same, because BridgeCallback posts it.
  if (const auto reply = replies.find(method); reply != replies.end())
    call.proxy("onResult", reply->second(ParseJson(command.at("args").get<std::string>())).ToJSON());
  else
    waiting.emplace(method, call.proxy);
}

void HeadlessServices::Reply(const std::string& method, const Result& result) const {
  for (auto [one, end] = waiting.equal_range(method); one != end; ++one) one->second("onResult", result.ToJSON());
}

}  // namespace Mordane
