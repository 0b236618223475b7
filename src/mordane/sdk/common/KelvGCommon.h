#pragma once
#include "mordane/sdk/bridge/EngineBridge.h"

namespace Mordane {

enum class LangType { ZH_CN, ZH_TW, EN, TH, ID, KR, JP, DE, FR, PT, ES, TR, RU, VI };
DESCRIBE_ENUM(ShareFlavors, int32_t, FACEBOOK, LINE, TWITTER)

struct KelvGError {
  static constexpr int Cancelled = 5;  // by the player
  int code = 0;
  std::string error_msg = {};
  std::string extra_data = {};  // a JSON object, or empty

  // The "error" object of a reply's content, if it has one.
  static std::optional<KelvGError> In(const Json& content);
  static KelvGError Of(const Result& failed) { return {failed.code, failed.message}; }
};

struct KelvGRegionInfo {
  std::string city, countryCode, timeZone, locationInfoType;
};

// Exactly one of them is called for each share.
struct KelvGShareCallback {
  std::function<void()> ShareSuccess, ShareCancel;
  std::function<void(const std::string& error)> ShareFailed;
};

// The publisher's core service: the start of the SDK, its language, sharing and tracking. Callbacks run in a later
// frame.
struct KelvGCommon {
  // If the reply contains the platform's configuration, this also starts the platform, before the callback.
  static void InitSDK(std::function<void(bool isSuccess, const std::string& message)> callback);
  static void IsInitialized(std::function<void(bool)> callback);
  // If set, they replace the values that the native side returns from the start.
  static inline std::string Channel, GameVersion;

  static void SetLanguage(LangType language);
  // The callback gets empty fields if the lookup fails, and nothing if the region is unknown.
  static void GetRegionInfo(std::function<void(const std::optional<KelvGRegionInfo>&)> callback);
  // The callback gets the id of the device, or "getDid Failed:" and the reason.
  static void GetDid(std::function<void(bool isSuccess, const std::string& did)> callback);

  static void Share(ShareFlavors flavor, const std::string& imagePath, KelvGShareCallback callback);
  static void Share(ShareFlavors flavor, const std::string& uri, const std::string& message,
                    KelvGShareCallback callback);

  static void Report(const std::string& serverId, const std::string& roleId, const std::string& roleName);
  static void TrackRole(const std::string& serverId, const std::string& roleId, const std::string& roleName, int level);
  static void TrackUser(const std::string& userId);
  static void TrackEvent(const std::string& eventName);  // reports an event without properties
  static void TrackAchievement();                        // reports that the player has reached something
  static void EventCompletedTutorial();                  // reports that the player has finished the tutorial
  static void EventCreateRole();                         // reports that the player has made a character
  static void LoginSuccessEvent();
  static void LoginFailEvent(const std::string& loginFailMsg);
  static void StoreReview();  // asks the player for a review in the store

  static void ShowLoading();
  static void HideLoading();
};

// The log of the publisher's SDK, and small helpers.
struct KelvGTool {
  static void Log(std::string_view message);
  static void Print(std::string_view error);
  // Logs an error with the ids of the user and the device. Waits for the device's id if it is not known yet, but not
  // for long.
  static void LogError(const std::string& message);
  static void SetUserId(const std::string& userId);

  static bool IsEmpty(std::string_view text);   // true for white space, too
  static std::string GetRandomStr(int length);  // letters and digits
};

}  // namespace Mordane
