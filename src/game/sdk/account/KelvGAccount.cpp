#include "sdk/account/KelvGAccount.h"

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/Strings.h"
#include "foundation/Singleton.h"
#include "sdk/bridge/SafeDictionary.h"
#include "sdk/cloud/DovraUser.h"

namespace Mordane {

namespace {

constexpr auto TextOf = SafeDictionary::GetValue<std::string>;

// Indexed by LoginType.
constexpr const char* TypeNames[] = {"Default", "Plimbo", "Google", "Facebook", "Apple", "LINE", "Twitter", "Guest"};

int logouts = 0;

// One login, from the native side's reply to the game's callback.
struct LoginAttempt {
  const char* name;
  KelvGAccount::OnUser succeed;
  KelvGAccount::OnError errorCallback;
  int logoutsBefore = logouts;

  // A logout during the login cancels it.
  bool IsCalledOff() const { return logouts != logoutsBefore; }
  static KelvGError CalledOff() { return {KelvGError::Cancelled, "logged out meanwhile"}; }

  void Fail(const KelvGError& error) const {
    if (errorCallback) errorCallback(error);
    KelvGCommon::LoginFailEvent(error.error_msg);
  }

  void operator()(const Result& result) const try {
    KelvGTool::Log(fmt::format("{} 方法结果: code = {}, message = {}", name, result.code, result.message));
    if (!checkResultSuccess(result)) return Fail(KelvGError::Of(result));
    const Json content = ParseJson(result.content);
    if (const auto error = KelvGError::In(content)) return Fail(*error);
    const Json user = SafeDictionary::GetValue<Json>(content, "user");
    if (user.is_null()) KelvGTool::LogError(fmt::format("{}: the reply names no user", name));
    ActiveCirrintToken(KelvGUser::Read(user));
  } catch (const std::exception& error) {
    Fail(KelvGError::Of(result));
    KelvGTool::LogError(fmt::format("Login 报错 {}", error.what()));
  }

  // Makes this the current user of the cloud back end.
  void ActiveCirrintToken(const KelvGUser& user) const {
    if (IsCalledOff()) return Fail(CalledOff());
    if (KelvGTool::IsEmpty(user.userId)) return Fail({-1001, "user is null"});
    KelvGTool::SetUserId(user.userId);
    if (const auto kept = QirUser::GetCurrent()) {
      if (kept->ObjectId == user.userId) return succeed(user);
      DovraUser::Logout();
    }
    KelvGCommon::ShowLoading();
    KelvGAccount::Service().Ask("loginSync", [*this, user](const Result& result) {
      const auto error = TakeSession(user, result);
      KelvGCommon::HideLoading();
      if (error) Fail(*error);
    });
  }

  std::optional<KelvGError> TakeSession(const KelvGUser& user, const Result& result) const try {
    if (IsCalledOff()) return CalledOff();
    if (!checkResultSuccess(result)) return KelvGError::Of(result);
    const Json content = ParseJson(result.content);
    if (const auto error = KelvGError::In(content)) return error;
    const std::string token = TextOf(content, "sessionToken");
    if (KelvGTool::IsEmpty(token)) return KelvGError{-1000, "sessionToken is null"};
    const auto cloudUser = std::static_pointer_cast<DovraUser>(DovraObject::CreateWithoutData("_User", user.userId));
    cloudUser->SetSessionToken(token);
    cloudUser->SaveToLocal();
    succeed(user);
    return {};
  } catch (const std::exception& error) {
    KelvGTool::LogError(fmt::format("loginSync: {}, code = {}", error.what(), result.code));
    return KelvGError::Of(result);
  }
};

}  // namespace

KelvGUser KelvGUser::Read(const Json& user) {
  const Json token = SafeDictionary::GetValue<Json>(user, "token");
  return {TextOf(user, "userId"),
          TextOf(user, "sub"),
          TextOf(user, "name"),
          TextOf(user, "loginType"),
          TextOf(user, "avatar"),
          TextOf(user, "nickName"),
          SafeDictionary::GetValue<std::vector<std::string>>(user, "boundAccounts"),
          {TextOf(token, "kid"), TextOf(token, "tokenType"), TextOf(token, "macKey"), TextOf(token, "macAlgorithm")}};
}

LoginType KelvGUser::GetLoginType() const {
  for (size_t type = 0; type < std::size(TypeNames); ++type)
    if (ToLower(TypeNames[type]) == ToLower(loginType)) return static_cast<LoginType>(type);
  return LoginType::Default;
}

std::string KelvGUser::GetLoginTypeString(LoginType type) {
  const auto number = static_cast<size_t>(type);
  return TypeNames[number < std::size(TypeNames) ? number : 0];
}

const NativeService& KelvGAccount::Service() {
  struct Account {
    NativeService service{"KelvGLoginService", "com.kelv.intl.account.hostbridge.KelvGLoginService",
                          "com.kelv.intl.account.hostbridge.KelvGLoginServiceImpl"};
  };
  return Corvane::KeptState<Account>().service;
}

void KelvGAccount::Login(const std::vector<LoginType>& types, OnUser callback, OnError errorCallback) {
  std::string list;
  for (const LoginType type : types)
    if (const std::string name = KelvGUser::GetLoginTypeString(type); name != "Default") list += name + ",";
  for (char& letter : list) letter = static_cast<char>(std::toupper(letter));
  const auto succeed = [callback](const KelvGUser& user) {
    if (callback) callback(user);
    KelvGCommon::LoginSuccessEvent();
    if (user.GetLoginType() == LoginType::Facebook) KelvGTokenManager::NoteRefresh();
  };
  Service().Ask("login", {{"login", list}}, LoginAttempt{"Login", succeed, std::move(errorCallback)});
}

void KelvGAccount::LoginByType(LoginType type, OnUser callback, OnError errorCallback) {
  const auto succeed = [type, callback](const KelvGUser& user) {
    if (callback) callback(user);
    KelvGCommon::LoginSuccessEvent();
    if (type == LoginType::Facebook) KelvGTokenManager::NoteRefresh();
    if (type == LoginType::Default) Detach(KelvGTokenManager::updateFacebookToken(user));
  };
  Service().Ask("loginByType", {{"loginType", KelvGUser::GetLoginTypeString(type)}},
                LoginAttempt{"LoginByType", succeed, std::move(errorCallback)});
}

void KelvGAccount::Logout() {
  ++logouts;
  QirUser::Logout();
  Service().Tell("logout");
}

void KelvGAccount::AddUserStatusChangeCallback(
    std::function<void(KelvGUserStatusCodeType, const std::string&)> callback) {
  using enum KelvGUserStatusCodeType;
  Service().Ask("addUserStatusChangeCallback", [callback](const Result& result) {
    if (!checkResultSuccess(result)) return callback(ERROR, "Unknow error");
    const Json change = ParseJson(result.content);
    const int number = SafeDictionary::GetValue<int>(change, "code");
    auto code = static_cast<KelvGUserStatusCodeType>(number);
    if (code == LOGOUT) {
      Guard("logout of the cloud user", QirUser::Logout);  // even if it fails, the game must forget its player
    } else if (code != BIND && code != UNBIND) {
      KelvGTool::Log(fmt::format("Unknown user status {}", number));
      code = ERROR;
    }
    callback(code, TextOf(change, "message"));
  });
}

}  // namespace Mordane
