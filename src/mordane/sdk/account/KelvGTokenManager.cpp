#include <nlohmann/json.hpp>

#include "mordane/engine/Clock.h"
#include "mordane/engine/Strings.h"
#include "mordane/sdk/account/KelvGAccount.h"
#include "mordane/sdk/bridge/SafeDictionary.h"
#include "mordane/sdk/cloud/DovraUser.h"
#include "mordane/sdk/common/DataStorage.h"

namespace Mordane {

namespace {

constexpr const char* StorageKey = "RefreshFacebookDateKeySDK";
constexpr const char* Provider = "facebook";
constexpr int64_t RefreshSeconds = 86400;

// Seconds since 1970; 0 for never.
int64_t LastRefresh() {
  const std::string text = DataStorage::LoadString(StorageKey).value_or("");
  if (text.empty()) return 0;
  if (const auto seconds = ToNumber<int64_t>(text)) return *seconds;
  KelvGTool::LogError("long parse 解析失败：timeStr = " + text + " (the kept time is no number)");
  return 0;
}

// Gives the cloud user the token that the native side has now.
Task<> PassTokenOn(std::shared_ptr<QirUser> user) {
  co_await user->Fetch();
  DovraMap entry = user->GetAuthData()[Provider].Entries();
  const std::string storedToken = entry["access_token"].Text(), uid = entry["uid"].Text();
  if (storedToken.empty() || uid.empty()) co_return KelvGTool::LogError("The cloud user has no token to refresh");

  const Result reply = co_await KelvGAccount::Ask("getFacebookToken", nullptr);
  const Json content = ParseJson(reply.content);
  if (const auto error = checkResultSuccess(reply) ? KelvGError::In(content) : KelvGError::Of(reply))
    co_return KelvGTool::LogError(
        fmt::format("getFacebookToken: code = {}, message = {}", error->code, error->error_msg));
  const auto token = SafeDictionary::GetValue<std::string>(content, "access_token");
  const bool isSameUser =
      SafeDictionary::GetValue<std::string>(content, "userID") == uid && user == QirUser::GetCurrent();
  if (!isSameUser || token.empty() || token == storedToken) co_return KelvGTool::Log("The stored token stays as it is");
  entry.Set("access_token", token);
  co_await user->AssociateAuthData(entry, Provider);
  KelvGTokenManager::NoteRefresh();
}

}  // namespace

void KelvGTokenManager::NoteRefresh() { DataStorage::SaveString(StorageKey, std::to_string(Clock::UtcSeconds())); }

Task<> KelvGTokenManager::updateFacebookToken(KelvGUser user) {
  const int64_t last = LastRefresh();
  if (last == 0) co_return NoteRefresh();
  const int64_t age = Clock::UtcSeconds() - last;  // below 0 if the device's clock was set back
  if (age >= 0 && age < RefreshSeconds) co_return;
  const Result reply = co_await KelvGAccount::Ask("updateThirdPlatformTokenWithCallback", nullptr);
  if (!checkResultSuccess(reply) || !SafeDictionary::GetValue<bool>(ParseJson(reply.content), "success"))
    co_return KelvGTool::Log("The native side did not refresh the token");
  const auto current = QirUser::GetCurrent();
  const bool isBound =
      std::ranges::any_of(user.boundAccounts, [](const auto& name) { return ToLower(name) == Provider; });
  if (isBound && current && current->ObjectId == user.userId) co_await PassTokenOn(current);
}

}  // namespace Mordane
