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

int logins = 0, logouts = 0;  // how many were begun

struct LoginError {
  KelvGError error;
};

// One login, from the native side's reply to the game's callback.
struct LoginAttempt {
  const char* name;
  KelvGAccount::OnUser succeed;
  KelvGAccount::OnError errorCallback;
  int number = ++logins, logoutsBefore = logouts;

  // A later login overtakes this one, whose answers then change nothing.
  bool IsOvertaken() const { return number != logins; }
  // Throws an error if a logout or another login has ended this attempt. Called after each wait.
  void CheckStillWanted() const {
    if (IsOvertaken() || logouts != logoutsBefore) throw LoginError{{KelvGError::Cancelled, "logged out meanwhile"}};
  }

  Json ReadReply(const Result& reply) const {
    CheckStillWanted();
    if (!checkResultSuccess(reply)) throw LoginError{KelvGError::Of(reply)};
    Json content = ParseJson(reply.content);
    if (const auto error = KelvGError::In(content)) throw LoginError{*error};
    return content;
  }

  void Fail(const KelvGError& error) const {
    if (IsOvertaken()) return;
    if (errorCallback) errorCallback(error);
    KelvGCommon::LoginFailEvent(error.error_msg);
  }
};

// Returns whether the user is still logged in at the cloud. Only the cloud itself can deny it: one may also play
// without a network.
Task<bool> IsSessionAccepted(std::shared_ptr<DovraUser> user) {
  constexpr int longestWait = 10'000, tooManyRequests = 429;
  try {
    co_await Within(longestWait, user->Fetch(), "The cloud does not answer");
  } catch (const DovraException& refusal) {
    if (refusal.Status / 100 == 4 && refusal.Status != tooManyRequests) co_return false;
  } catch (const std::exception&) {
  }
  co_return user == DovraUser::GetCurrent();
}

Task<> LogIn(LoginAttempt attempt, Task<Result> answer) {
  Result reply;  // the last one, whose code is reported for an unexpected error
  std::optional<KelvGError> failure;
  bool isLoading = false;
  try {
    reply = co_await answer;
    KelvGTool::Log(fmt::format("{} 方法结果: code = {}, message = {}", attempt.name, reply.code, reply.message));
    const Json given = SafeDictionary::GetValue<Json>(attempt.ReadReply(reply), "user");
    if (given.is_null()) KelvGTool::LogError(fmt::format("{}: the reply names no user", attempt.name));
    const KelvGUser user = KelvGUser::Read(given);
    if (KelvGTool::IsEmpty(user.userId)) throw LoginError{{-1001, "user is null"}};
    KelvGTool::SetUserId(user.userId);

    const auto kept = QirUser::GetCurrent();
    const bool hasSession = kept && kept->ObjectId == user.userId;
    if (!hasSession || !co_await IsSessionAccepted(kept)) {
      attempt.CheckStillWanted();
      if (kept) DovraUser::Logout();
      KelvGCommon::ShowLoading();
      isLoading = true;
      reply = co_await KelvGAccount::Ask("loginSync", nullptr);
      const std::string token = TextOf(attempt.ReadReply(reply), "sessionToken");
      if (KelvGTool::IsEmpty(token)) throw LoginError{{-1000, "sessionToken is null"}};
      const auto cloudUser = std::static_pointer_cast<DovraUser>(DovraObject::CreateWithoutData("_User", user.userId));
      cloudUser->SetSessionToken(token);
      cloudUser->SaveToLocal();
      if (hasSession && !co_await IsSessionAccepted(cloudUser))
        throw LoginError{{-1002, "the cloud refuses the session"}};
    }
    attempt.CheckStillWanted();
    attempt.succeed(user);
  } catch (const LoginError& end) {
    failure = end.error;
  } catch (const std::exception& error) {
    failure = KelvGError::Of(reply);
    KelvGTool::LogError(fmt::format("{} 报错 {}, code = {}", attempt.name, error.what(), reply.code));
  }
  if (isLoading) KelvGCommon::HideLoading();
  if (failure) attempt.Fail(*failure);
}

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

Task<Result> KelvGAccount::Ask(const char* method, const Json& arguments) {
  const TaskSource<Result> reply;
  Service().Ask(method, arguments, [reply](const Result& result) { reply.SetResult(result); });
  return reply.GetTask();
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
  Detach(LogIn({"Login", succeed, std::move(errorCallback)}, Ask("login", {{"login", list}})));
}

void KelvGAccount::LoginByType(LoginType type, OnUser callback, OnError errorCallback) {
  const auto succeed = [type, callback](const KelvGUser& user) {
    if (callback) callback(user);
    KelvGCommon::LoginSuccessEvent();
    if (type == LoginType::Facebook) KelvGTokenManager::NoteRefresh();
    if (type == LoginType::Default) Detach(KelvGTokenManager::updateFacebookToken(user));
  };
  Detach(LogIn({"LoginByType", succeed, std::move(errorCallback)},
               Ask("loginByType", {{"loginType", KelvGUser::GetLoginTypeString(type)}})));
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
