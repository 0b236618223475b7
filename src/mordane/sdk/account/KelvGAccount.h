#pragma once
#include "mordane/engine/tasks/Task.h"
#include "mordane/sdk/common/KelvGCommon.h"

namespace Mordane {

enum class LoginType : int32_t { Default, Plimbo, Google, Facebook, Apple, LINE, Twitter, Guest };
enum class KelvGUserStatusCodeType { BIND = 4097, UNBIND = 4098, LOGOUT = 36865, ERROR = -100 };

// Kept in memory only.
struct KelvGAccessToken {
  std::string kid, tokenType, macKey, macAlgorithm;
};

struct KelvGUser {
  std::string userId;  // the cloud user has the same id
  std::string sub, name, loginType, avatar, nickName;
  std::vector<std::string> boundAccounts;  // names of login providers
  KelvGAccessToken token;

  static KelvGUser Read(const Json& user);
  LoginType GetLoginType() const;                         // Default for an unknown name
  static std::string GetLoginTypeString(LoginType type);  // such as "Guest"; "Default" for an unknown number
};

// The player's account. A login succeeds only once the cloud back end has a session for it, too. If the cloud refuses
// the session of an earlier login, that one is replaced.
struct KelvGAccount {
  using OnUser = std::function<void(const KelvGUser&)>;
  using OnError = std::function<void(const KelvGError&)>;

  // Shows the native login screen with these kinds of accounts. An error inside `callback` is also passed to
  // `errorCallback`. Neither is called once another login has begun.
  static void Login(const std::vector<LoginType>& types, OnUser callback, OnError errorCallback);
  // Logs in without a screen. Default means the last account.
  static void LoginByType(LoginType type, OnUser callback, OnError errorCallback);
  // The status callbacks are called once the native side has logged out.
  static void Logout();
  static void AddUserStatusChangeCallback(std::function<void(KelvGUserStatusCodeType, const std::string&)> callback);

  static void OpenUserCenter() { Service().Tell("openUserCenter"); }
  static void OpenUnregister() { Service().Tell("accountCancellation"); }

  static const NativeService& Service();
  // Returns the first reply to a command.
  static Task<Result> Ask(const char* method, const Json& arguments);
};

// Refreshes, once a day, the login provider's token that is stored with the cloud user. Failures are only logged.
struct KelvGTokenManager {
  static Task<> updateFacebookToken(KelvGUser user);
  static void NoteRefresh();  // remembers that the token is fresh now
};

}  // namespace Mordane
