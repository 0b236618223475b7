/*
 * Starts the SDK's modules one after another and keeps the configuration and language they share.
 * ZundBootstrap::Init stores the configuration through ZundCommon::Init, passes its values to the
 * other modules, and finally registers providers through which the native side can read the
 * current user's values. Most of the traffic is a Tell to a native service, with a method name and
 * named JSON values.
 */
#include "mordane/sdk/common/ZundCommon.h"

#include <nlohmann/json.hpp>

#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/PhoneSystem.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/sdk/Secrets.h"
#include "mordane/sdk/analytics/ZundDB.h"
#include "mordane/sdk/analytics/ZundMoment.h"
#include "mordane/sdk/cloud/ZundGameSave.h"

namespace Mordane {

namespace {

constexpr const char* VersionName = "1.0";
constexpr const char* ImplClass = "com.qir.common.wrapper.QirCommonServiceImpl";

struct Module {
  static Module& Get() { return Corvane::KeptState<Module>(); }
  const NativeService service{"QirCommonService", "com.qir.common.wrapper.QirCommonService", ImplClass};
  ZundConfig config;
  ZundLanguage language = ZundLanguage::AUTO;
};

// Properties that are not set become JSON null, which differs from an empty object.
Json LoginProperties(const ZundDBConfig& config) {
  return config.DeviceLoginProperties ? Json(*config.DeviceLoginProperties) : Json();
}

void StartAnalytics(const ZundConfig& config) {
  // Without an enabled configuration, analytics gets no call at all, not even "init".
  if (!config.DBConfig || !config.DBConfig->Enable) return;
  const ZundDBConfig& analytics = *config.DBConfig;
  ZundDB::Service().Tell("init", {{"clientId", config.ClientID},
                                  {"channel", analytics.Channel},
                                  {"gameVersion", analytics.GameVersion},
                                  {"region", config.RegionType},
                                  {"properties", LoginProperties(analytics)}});
  // This analytics module has no crash helper of its own: ZundOrrin hooks the log.
  LogInformation("ORRIN not package ");
  if (Application::platform != Platform::IOS) return;
  // The same word names the native method and the value passed to it.
  constexpr const char* setting = "advertiserIDCollectionEnabled";
  ZundDB::Service().Tell(setting, {{setting, analytics.AdvertiserIDCollectionEnabled}});
}

// Provides a value of whoever is the current user when the native side asks.
void ProvideOfUser(const char* key, std::string (*read)(const QirUser&)) {
  // The lambda keeps the pointer `key`, not a copy of its text, so callers must pass a string that
  // lives as long as the registration, such as a literal.
  ZundCommon::RegisterProperties(key, [key, read] {
    // The user is looked up at each call, so a later login or logout takes effect without a new
    // registration. Without a user, the value is an empty string.
    const auto user = QirUser::GetCurrent();
    LogInformation(fmt::format("{} User:{}", key, user ? user->ObjectId : ""));
    return user ? read(*user) : "";
  });
}

}  // namespace

std::string ZundConfig::ToJson() const {
  // Each of these stays null, and is written as null, if its optional part is not set.
  Json analytics, billboard;
  if (DBConfig)
    analytics = {{"channel", DBConfig->Channel},
                 {"gameVersion", DBConfig->GameVersion},
                 {"enable", DBConfig->Enable},
                 {"advertiserIDCollectionEnabled", DBConfig->AdvertiserIDCollectionEnabled},
                 {"deviceLoginProperties", LoginProperties(*DBConfig)}};
  if (BillboardConfig)
    billboard = {{"dimensionSet", BillboardConfig->DimensionSet},
                 {"template", BillboardConfig->Template},
                 {"serverUrl", BillboardConfig->ServerUrl}};
  return DumpAsciiJson({{"clientID", ClientID},
                        {"clientToken", ClientToken},
                        {"isCN", IsCN()},
                        {"dbConfig", analytics},
                        {"appID", AppID},
                        {"billboardConfig", billboard}});
}

void ZundCommon::Init(const ZundConfig& config) {
  // The configuration is stored before the native call, so GetConfig returns it even if that call
  // throws.
  Module::Get().config = config;
  Module::Get().service.Tell("initWithConfig", {{"initWithConfig", config.ToJson()}, {"versionName", VersionName}});
}

const ZundConfig& ZundCommon::GetConfig() { return Module::Get().config; }

void ZundCommon::SetXua() {
  // A failure here is only logged, so it does not end ZundBootstrap::Init as an exception from
  // another step would.
  try {
    const Json engine = {{"Engine-Version", Application::EngineVersion}, {"Engine-Platform", Application::EngineName}};
    Module::Get().service.Tell("setXUA", {{"setXUA", engine}});
  } catch (const std::exception& error) {
    LogError(fmt::format("exception:{}", error.what()));
  }
}

void ZundCommon::SetLanguage(ZundLanguage language) {
  Module::Get().service.Tell("setPreferredLanguage", {{"preferredLanguage", language}});
  Module::Get().language = language;
}

ZundLanguage ZundCommon::GetLanguage() { return Module::Get().language; }

void ZundCommon::RegisterProperties(const std::string& key, std::function<std::string()> provider) {
  // Outside Android nothing is registered. The provider runs once for the log, or not at all if
  // the key names a secret.
  if (Application::platform != Platform::Android)
    return LogInformation(fmt::format("registerProperty:{} value:{}", key, NamesSecret(key) ? "***" : provider()));
  PhoneSystem::CallStatic(ImplClass, "registerProperties", {key, "com.qir.common.wrapper.ZundPropertiesProxy"},
                          [provider](const std::string&, const std::string&) { return provider(); });
}

Task<> ZundBootstrap::Init(ZundConfig config) {
  ZundCommon::Init(config);
  // Here "regionType" is a boolean, true for CN, whereas analytics gets the RegionType value
  // itself as "region".
  QirUser::LoginService().Tell("initWithClientID",
                               {{"clientID", config.ClientID}, {"regionType", config.IsCN()}, {"roundCorner", true}});
  ZundMoment::Init(config.ClientID, config.IsCN());
  DovraCore::Initialize(config.ClientID, config.ClientToken, config.ServerURL);
  DovraObject::RegisterSubclass<ZundGameSave>("_GameSave");
  StartAnalytics(config);
  // Both services get the whole configuration as one JSON text, even if it has no billboard part.
  for (const char* service : {"QirAchievementService", "QirBillboardService"})
    NativeService(service).Tell("init", {{"initWithConfig", config.ToJson()}});
  ZundCommon::SetXua();
  QirUser::GetCurrent();  // reads the user of the last run
  ProvideOfUser("sessionToken", [](const QirUser& user) { return user.GetSessionToken(); });
  ProvideOfUser("objectId", [](const QirUser& user) { return user.ObjectId; });
  // Nothing above awaits, so this statement is what makes the function a coroutine that returns a
  // Task.
  co_return;
}

}  // namespace Mordane
