#pragma once
#include "engine/tasks/Task.h"
#include "sdk/common/KelvGCommon.h"

namespace Mordane {

enum class LoginType : int32_t { Default, Plimbo, Google, Facebook, Apple, LINE, Twitter, Guest };
enum class KelvGUserStatusCodeType { BIND = 4097, UNBIND = 4098, LOGOUT = 36865, ERROR = -100 };

// It lives in memory only.
struct KelvGAccessToken {
  std::string kid, tokenType, macKey, macAlgorithm;
};

struct KelvGUser {
  std::string userId;  // also that of the cloud user
  std::string sub, name, loginType, avatar, nickName;
  std::vector<std::string> boundAccounts;  // names of login providers
  KelvGAccessToken token;

  static KelvGUser Read(const Json& user);
  LoginType GetLoginType() const;                         // Default for a name that is not known
  static std::string GetLoginTypeString(LoginType type);  // "Guest"; "Default" for a number that is not known
};

// The player's account. A login is reported only once the cloud back end has a session for it too.
struct KelvGAccount {
  using OnUser = std::function<void(const KelvGUser&)>;
  using OnError = std::function<void(const KelvGError&)>;

  // The native screen offers these kinds. An error inside `callback` is reported to `errorCallback` as well.
  static void Login(const std::vector<LoginType>& types, OnUser callback, OnError errorCallback);
  // Without a screen; Default takes the last account.
  static void LoginByType(LoginType type, OnUser callback, OnError errorCallback);
  // The status callbacks hear of it when the native side has done it.
  static void Logout();
  static void AddUserStatusChangeCallback(std::function<void(KelvGUserStatusCodeType, const std::string&)> callback);

  static void OpenUserCenter() { Service().Tell("openUserCenter"); }
  static void OpenUnregister() { Service().Tell("accountCancellation"); }

  static const NativeService& Service();
};

// Keeps the token that the cloud user holds of one login provider fresh, once a day. Failures are only logged.
struct KelvGTokenManager {
  static Task<> updateFacebookToken(KelvGUser user);
  static void NoteRefresh();  // the token is fresh as of now
};

}  // namespace Mordane
