#include "mordane/sdk/analytics/ZundDB.h"

#include <nlohmann/json.hpp>

#include "mordane/engine/Application.h"
#include "mordane/engine/PhoneSystem.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

static constexpr const char* ImplClass = "com.qir.zunddb.wrapper.ZundDBServiceImpl";

const NativeService& ZundDB::Service() {
  struct Analytics {
    NativeService service{"QirZundDBService", "com.qir.zunddb.wrapper.ZundDBService", ImplClass};
  };
  return Corvane::KeptState<Analytics>().service;
}

void ZundDB::Init(const std::string& clientId, const std::string& channel, const std::string& gameVersion, bool isCN) {
  Service().Tell("init", {{"clientId", clientId}, {"channel", channel}, {"isCN", isCN}, {"gameVersion", gameVersion}});
}

void ZundDB::SetUser(const std::string& userId, const std::string& loginType) {
  Service().Tell("setUserWithParams", {{"userId", userId}, {"loginType", loginType}});
}

void ZundDB::SetName(const std::string& name) { Service().Tell("setName", {{"name", name}}); }

void ZundDB::SetServer(const std::optional<std::string>& server) {
  Service().Tell("setServer", {{"server", server ? Json(*server) : Json()}});
}

void ZundDB::TrackEvent(const std::string& eventName, const std::optional<std::string>& properties) {
  Service().Tell("trackEvent", {{"eventName", eventName}, {"properties", properties ? Json(*properties) : Json()}});
}

void ZundDB::RegisterDynamicProperties(std::function<Json()> provider) {
  const NativeService& service = Service();
  if (Application::platform != Platform::Android) return service.Tell("registerDynamicProperties");
  PhoneSystem::CallStatic(ImplClass, "registerDynamicProperties", {"com.qir.zunddb.wrapper.ZundDBDynamicProperties"},
                          [provider](const std::string&, const std::string&) { return DumpAsciiJson(provider()); });
}

void ZundDB::DeviceInitialize(const std::string& properties) {
  // The service expects the flag for replies here, though it gives none.
  const Command command(Service().name, "deviceInitialize", true, false, {{"deviceInitialize", properties}});
  EngineBridge::GetInstance().CallHandler(command);
}

void ZundDB::Pass(const char* method, const std::string& value) { Service().Tell(method, {{method, value}}); }

}  // namespace Mordane
