/*
 * Passes the game's calls to the native KelvG service as a method name with JSON arguments, and
 * turns the replies into arguments for the callbacks. Calls that need an answer use Ask, the
 * others Tell. The reply to InitSDK can also carry the configuration with which ZundBootstrap is
 * started. KelvGTool writes the log; its errors carry the ids in LoggedIds, and the device's id is
 * fetched through GetDid when an error first needs it.
 */
#include "mordane/sdk/common/KelvGCommon.h"

#include <nlohmann/json.hpp>
#include <random>

#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/Strings.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/sdk/Secrets.h"
#include "mordane/sdk/bridge/SafeDictionary.h"
#include "mordane/sdk/common/ZundCommon.h"

namespace Mordane {

namespace {

constexpr auto TextOf = SafeDictionary::GetValue<std::string>;
constexpr auto FlagOf = SafeDictionary::GetValue<bool>;
constexpr auto ObjectOf = SafeDictionary::GetValue<Json>;

struct CoreService : NativeService {
  CoreService()
      : NativeService("KelvGCoreService", "com.kelv.intl.common.bridge.KelvGCoreService",
                      "com.kelv.intl.common.bridge.KelvGCoreServiceImpl") {
    KelvGTool::Log("===> Init KelvG Bridge Service");
  }
};
const NativeService& Core() { return Corvane::KeptState<CoreService>(); }
// Login success and the two loading calls use Core().Tell directly, without the flag that is
// passed here.
void TellOnce(const char* method, const Json& arguments = nullptr) { Core().Tell(method, arguments, true); }

struct LoggedIds {
  std::string userId, kelvid;
};

// Channel and GameVersion are read when the reply arrives, so the game must have set them by then
// to replace the values in "dbConfig". A region of 0 means CN, any other number IO.
ZundConfig ReadConfig(const Json& info) {
  const Json db = ObjectOf(info, "dbConfig");
  const auto unlessSet = [&](const std::string& set, const char* key) { return set.empty() ? TextOf(db, key) : set; };
  ZundConfig config;
  config.ClientID = TextOf(info, "clientId");
  config.ClientToken = TextOf(info, "clientToken");
  config.ServerURL = TextOf(info, "serverURL");
  config.RegionType = SafeDictionary::GetValue<int>(info, "region") ? RegionType::IO : RegionType::CN;
  config.DBConfig = {FlagOf(db, "enableZundDB"), unlessSet(KelvGCommon::Channel, "channel"),
                     unlessSet(KelvGCommon::GameVersion, "gameVersion"), FlagOf(db, "idfa"), std::nullopt};
  return config;
}

// Keeps three outcomes apart: no readable reply (Read returns nothing), a reply that reports a
// failure, and a success. A success without "configInfo" has no config, and InitSDK then reports
// it without starting the platform.
struct StartResult {
  bool isSuccess = false;
  std::string message;
  std::optional<ZundConfig> config;

  // Returns nothing if the reply is a failure or unreadable. If this threw, the game would wait for its start for ever.
  static std::optional<StartResult> Read(const Result& result) try {
    if (!checkResultSuccess(result)) return {};
    const Json content = ParseJson(result.content), info = ObjectOf(content, "configInfo");
    return StartResult{FlagOf(content, "success"), TextOf(content, "message"),
                       info.is_null() ? std::nullopt : std::optional(ReadConfig(info))};
  } catch (const ValueError&) {
    return {};
  }
};

// Both kinds of Share end here and differ only in the method and the fields in what. The reply
// comes in a later frame, so the lambda holds copies of the flavor and the callbacks. Each check
// returns as soon as it has called back, which keeps the promise that exactly one callback runs.
void AskToShare(const char* method, ShareFlavors flavor, const Json& what, KelvGShareCallback callback) {
  Json arguments = {{"shareFlavors", flavor}};
  arguments.update(what);
  Core().Ask(method, arguments, [flavor, callback](const Result& result) {
    const auto& names = TypeOf<ShareFlavors>().enumerators;
    // A negative flavor turns into a huge index, so the one comparison below catches both ends: 2
    // is logged as TWITTER, 3 and -1 as numbers.
    const auto index = static_cast<size_t>(flavor);
    KelvGTool::Log(fmt::format("===> share with type: {} {}",
                               index < names.size() ? names[index].name : std::to_string(static_cast<int>(flavor)),
                               result.ToLog()));
    if (!checkResultSuccess(result)) return callback.ShareFailed("Share Failed:" + result.message);
    const Json content = ParseJson(result.content);
    if (FlagOf(content, "cancel")) return callback.ShareCancel();
    const auto error = KelvGError::In(content);
    error && !error->error_msg.empty() ? callback.ShareFailed(error->error_msg) : callback.ShareSuccess();
  });
}

// A language without a case here, such as DE or FR, leaves the choice to AUTO. A new LangType
// needs its own case to get more than that.
ZundLanguage PlatformLanguage(LangType language) {
  switch (language) {
    case LangType::ZH_CN: return ZundLanguage::ZH_HANS;
    case LangType::ZH_TW: return ZundLanguage::ZH_HANT;
    case LangType::EN: return ZundLanguage::EN;
    case LangType::TH: return ZundLanguage::TH;
    case LangType::ID: return ZundLanguage::ID;
    case LangType::KR: return ZundLanguage::KO;
    case LangType::JP: return ZundLanguage::JA;
    default: return ZundLanguage::AUTO;
  }
}

}  // namespace

// Accepts two spellings of the message; "errorMsg" counts only if "error_msg" is empty. Extra data
// that is not an object is dropped, so extra_data is either empty or the text of a JSON object.
std::optional<KelvGError> KelvGError::In(const Json& content) {
  const Json given = ObjectOf(content, "error");
  if (given.is_null()) return {};
  KelvGError error{SafeDictionary::GetValue<int>(given, "code"), TextOf(given, "error_msg")};
  if (error.error_msg.empty()) error.error_msg = TextOf(given, "errorMsg");
  if (const Json& extra = FieldOf(given, "extra_data"); extra.is_object()) error.extra_data = DumpJson(extra);
  return error;
}

// Every path calls back once, also when the reply can't be read, so the game can go on or show the
// failure.
void KelvGCommon::InitSDK(std::function<void(bool, const std::string&)> callback) {
  Core().Ask("initSDK", [callback](const Result& result) {
    KelvGTool::Log("===> Init KelvG SDK result: " + result.ToLog());
    const auto start = StartResult::Read(result);
    if (!start) {
      callback(false, "Init SDK Fail");
      return KelvGTool::LogError("初始化失败 result：" + result.ToLog() + " (the SDK did not start)");
    }
    if (!start->isSuccess) {
      // The reply can contain the client token, so it is masked before it reaches the log.
      KelvGTool::LogError("初始化失败2 result json ：" + MaskSecrets(result.content) + " (the SDK did not start)");
    } else if (start->config) {
      // Init is not awaited, so the callback below may run before the platform has finished
      // starting.
      Detach(ZundBootstrap::Init(*start->config));
      KelvGTool::Log("初始化 ZundBootstrap 成功：" + MaskSecrets(start->config->ToJson()));
    }
    callback(start->isSuccess, start->message);
  });
}

void KelvGCommon::IsInitialized(std::function<void(bool)> callback) {
  Core().Ask("isInitialized", [callback](const Result& result) {
    // The content is a bare word instead of JSON, and its case doesn't matter: "True" counts as
    // well. A failed call answers false.
    callback(checkResultSuccess(result) && ToLower(result.content) == "true");
  });
}

// The native side gets the enumerator's number, EN as 2 for example, so new languages belong at
// the end of LangType. The platform has its own list and gets the translated value.
void KelvGCommon::SetLanguage(LangType language) {
  TellOnce("setLanguage", {{"langType", language}});
  ZundCommon::SetLanguage(PlatformLanguage(language));
}

void KelvGCommon::GetRegionInfo(std::function<void(const std::optional<KelvGRegionInfo>&)> callback) {
  Core().Ask("getRegionInfo", [callback](const Result& result) {
    KelvGTool::Log("GetRegionInfo result --> " + result.ToLog());
    if (!checkResultSuccess(result)) return callback(KelvGRegionInfo());
    const Json info = ObjectOf(ParseJson(result.content), "info");
    if (info.is_null()) return callback(std::nullopt);
    callback(KelvGRegionInfo{TextOf(info, "city"), TextOf(info, "countryCode"), TextOf(info, "timeZone"),
                             TextOf(info, "locationInfoType")});
  });
}

// The content is the id itself, not JSON. On failure the same parameter carries the reason, so
// callers must look at the flag before they keep the text.
void KelvGCommon::GetDid(std::function<void(bool, const std::string&)> callback) {
  Core().Ask("getDid", [callback](const Result& result) {
    checkResultSuccess(result) ? callback(true, result.content) : callback(false, "getDid Failed:" + result.message);
  });
}

void KelvGCommon::Share(ShareFlavors flavor, const std::string& imagePath, KelvGShareCallback callback) {
  AskToShare("shareWithImage", flavor, {{"imagePath", imagePath}}, std::move(callback));
}

void KelvGCommon::Share(ShareFlavors flavor, const std::string& uri, const std::string& message,
                        KelvGShareCallback callback) {
  AskToShare("shareWithUriMessage", flavor, {{"uri", uri}, {"message", message}}, std::move(callback));
}

void KelvGCommon::Report(const std::string& serverId, const std::string& roleId, const std::string& roleName) {
  TellOnce("report", {{"serverId", serverId}, {"roleId", roleId}, {"roleName", roleName}});
}

void KelvGCommon::TrackRole(const std::string& serverId, const std::string& roleId, const std::string& roleName,
                            int level) {
  TellOnce("trackRole", {{"serverId", serverId}, {"roleId", roleId}, {"roleName", roleName}, {"level", level}});
}

void KelvGCommon::TrackUser(const std::string& userId) { TellOnce("trackUser", {{"userId", userId}}); }
void KelvGCommon::TrackEvent(const std::string& eventName) { TellOnce("trackEvent", {{"eventName", eventName}}); }
void KelvGCommon::TrackAchievement() { TellOnce("trackAchievement"); }
void KelvGCommon::EventCompletedTutorial() { TellOnce("eventCompletedTutorial"); }
void KelvGCommon::EventCreateRole() { TellOnce("eventCreateRole"); }
void KelvGCommon::LoginSuccessEvent() { Core().Tell("loginSuccessEvent"); }
void KelvGCommon::LoginFailEvent(const std::string& loginFailMsg) {
  TellOnce("loginFailEvent", {{"loginFailMsg", loginFailMsg}});
}
void KelvGCommon::StoreReview() { TellOnce("storeReview"); }
void KelvGCommon::ShowLoading() { Core().Tell("showLoading"); }
void KelvGCommon::HideLoading() { Core().Tell("hideLoading"); }

void KelvGTool::Log(std::string_view message) {
  LogInformation(fmt::format("\n------------------ KelvGSDK Log V643------------------\n{}\n\n", message));
}

void KelvGTool::Print(std::string_view error) {
  // The qualifier is needed: a plain LogError would find KelvGTool::LogError, which calls Print
  // again, without end.
  Engine::LogError(fmt::format("\n------------------ KelvGSDK Error V643------------------\n{}\n\n", error));
}

// Takes the message by value because LogError doesn't wait for this task, and the caller's string
// may be gone by the time it is printed.
static Task<> PrintWithIds(std::string message) {
  // Only Android has a native side that answers.
  const int longestWait = Application::platform == Platform::Android ? 5'000 : 0;
  // The callback captures a copy, so a reply that comes after the wait doesn't reach into a
  // finished task. It still stores the id for later errors.
  const TaskSource<std::string> did;
  std::string failure;
  try {
    KelvGCommon::GetDid([did](bool isKnown, const std::string& answer) {
      // Only a real id is kept. The text of a failure ends the wait and appears in this message,
      // but the next error asks again.
      if (isKnown) Corvane::KeptState<LoggedIds>().kelvid = answer;
      did.SetResult(answer);
    });
    co_await FirstOf(did.GetTask(), Delay(longestWait));
  } catch (const std::exception& error) {
    // Asking for the id must not cost the message itself, so an exception is only noted and
    // printed along with it.
    failure = error.what();
  }
  // Read after the wait, so a user id that was set in the meantime is already in the message.
  const std::string& userId = Corvane::KeptState<LoggedIds>().userId;
  if (did.IsDone())
    KelvGTool::Print(fmt::format("userId:【{}】, did: 【{}】, msg:{}", userId, did.GetTask().Get(), message));
  else
    KelvGTool::Print(fmt::format("userId:【{}】, msg:{}。 get did error:{}", userId, message,
                                 failure.empty() ? "no answer" : failure));
}

// With a known device id the message is printed at once, otherwise after the reply or the wait. An
// early error can therefore appear in the log after a later one.
void KelvGTool::LogError(const std::string& message) {
  const LoggedIds& ids = Corvane::KeptState<LoggedIds>();
  if (ids.kelvid.empty()) return Detach(PrintWithIds(message));
  Print(fmt::format("userId:【{}】, did: 【{}】, msg:{}", ids.userId, ids.kelvid, message));
}

void KelvGTool::SetUserId(const std::string& userId) { Corvane::KeptState<LoggedIds>().userId = userId; }

bool KelvGTool::IsEmpty(std::string_view text) { return Trim(text).empty(); }

// Both ends of the distribution are included, hence the size minus 1: it draws 0 to 61 for the 62
// characters. A length of 0 or less gives an empty text.
std::string KelvGTool::GetRandomStr(int length) {
  constexpr std::string_view alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
  std::random_device random;
  std::uniform_int_distribution<size_t> draw(0, alphabet.size() - 1);
  std::string text;
  for (int i = 0; i < length; ++i) text += alphabet[draw(random)];
  return text;
}

}  // namespace Mordane
