#include "mordane/sdk/cloud/DovraUser.h"

#include <filesystem>

#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/tasks/TaskCancelled.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/sdk/bridge/EngineBridge.h"

namespace Mordane {

namespace {

struct Login {
  std::shared_ptr<DovraUser> user;
  int session = 0;
  bool isFileOutdated = false;  // the file of a user who has logged out can't be removed
};
Login& GetLogin() { return Corvane::KeptState<Login>(); }

std::string UserFile() { return std::filesystem::path(Application::persistentFolder) / ".userdata"; }

std::string PathOf(const std::shared_ptr<DovraFriendshipRequest>& request) {
  return "users/friendshipRequests/" + PercentEncode(Require(Require(request, "request")->ObjectId, "objectId"));
}

std::string BlockPathOf(const std::string& userId) {
  Require(DovraUser::GetCurrent(), "current user");
  return "users/self/friendBlocklist/" + PercentEncode(Require(userId, "userId"));
}

}  // namespace

std::shared_ptr<DovraUser> DovraUser::GetCurrent() {
  Login& login = GetLogin();
  std::error_code ignored;
  if (login.user || login.isFileOutdated || !std::filesystem::exists(UserFile(), ignored)) return login.user;
  try {
    const DovraValue data = DovraJsonConverter::Read(ReadFile(UserFile()));
    if (data["objectId"].Text().empty()) throw std::runtime_error("the kept user can't be read");
    login.user = Decode<DovraUser>("_User", data.Entries());
  } catch (const std::filesystem::filesystem_error& error) {
    DovraLogger::Error(error);  // the file may be readable again in a moment
  } catch (const std::exception& error) {
    std::filesystem::remove(UserFile(), ignored);
    DovraLogger::Error(error);
  }
  return login.user;
}

void DovraUser::SaveToLocal() {
  Login& login = GetLogin();
  if (!login.user || login.user->ObjectId != ObjectId) ++login.session;
  login.user = std::static_pointer_cast<DovraUser>(shared_from_this());
  Guard("The login is not kept for the next run", [&] { WriteFile(UserFile(), ToString(), FileKind::Secret); });
}

void DovraUser::Logout() {
  Login& login = GetLogin();
  login.user = nullptr;
  ++login.session;
  std::error_code error;
  std::filesystem::remove(UserFile(), error);
  login.isFileOutdated = !!error;
}

int DovraUser::GetSession() { return GetLogin().session; }

void DovraUser::CheckSession(int session) {
  if (session != GetSession()) throw TaskCancelled("the player has logged out");
}

Task<> DovraUser::Save(bool fetchWhenSave, DovraValue where) {
  const auto self = shared_from_this();
  co_await DovraObject::Save(fetchWhenSave, std::move(where));
  SaveToLocal();
}

Task<> DovraUser::AssociateAuthData(DovraMap authData, std::string platform) {
  const auto self = shared_from_this();
  Require(authData, "authData");
  Require(platform, "platform");
  DovraMap all = GetAuthData();
  Set("authData", DovraMap{{platform, authData}});
  try {
    co_await Save();
  } catch (const std::exception&) {
    Keep("authData", all);
    throw;
  }
  all.Set(platform, std::move(authData));
  Keep("authData", std::move(all));
  if (GetLogin().user == self) SaveToLocal();
}

Task<> DovraUser::Unfollow(std::string targetId) {
  co_await DovraHttpClient::Delete({"users/self/friendship/" + PercentEncode(Require(targetId, "targetId"))});
}

Task<> DovraFriendship::Request(std::string userId, DovraMap attributes) {
  DovraMap body = {{"user", Require(DovraUser::GetCurrent(), "current user")},
                   {"friend", DovraObject::CreateWithoutData("_User", Require(userId, "userId"))}};
  if (!attributes.empty()) body.Set("friendship", std::move(attributes));
  co_await DovraHttpClient::Post({"users/friendshipRequests", std::move(body)});
}

Task<> DovraFriendship::AcceptRequest(std::shared_ptr<DovraFriendshipRequest> request, DovraMap attributes) {
  co_await DovraHttpClient::Put({PathOf(request) + "/accept", DovraMap{{"friendship", std::move(attributes)}}});
}

Task<> DovraFriendship::DeclineRequest(std::shared_ptr<DovraFriendshipRequest> request) {
  co_await DovraHttpClient::Put({PathOf(request) + "/decline"});
}

Task<> DovraFriendship::BlockFriend(std::string userId) { co_await DovraHttpClient::Post({BlockPathOf(userId)}); }
Task<> DovraFriendship::UnblockFriend(std::string userId) { co_await DovraHttpClient::Delete({BlockPathOf(userId)}); }

const NativeService& QirUser::LoginService() {
  struct PlatformLogin {
    NativeService service{"QirLoginService", "com.plimbo.sdk.wrapper.QirLoginService",
                          "com.plimbo.sdk.wrapper.QirLoginServiceImpl"};
  };
  return Corvane::KeptState<PlatformLogin>().service;
}

void QirUser::Logout() {
  LoginService().Tell("logout");
  DovraUser::Logout();
}

Task<> QirUser::ApplyFriendship(std::string userId, DovraMap attributes) {
  co_await DovraFriendship::Request(Require(userId, "userId"), std::move(attributes));
}

Task<> QirUser::AcceptFriendshipRequest(std::shared_ptr<DovraFriendshipRequest> request, DovraMap attributes) {
  return DovraFriendship::AcceptRequest(std::move(request), std::move(attributes));
}

Task<> QirUser::DeclineFriendshipRequest(std::shared_ptr<DovraFriendshipRequest> request) {
  return DovraFriendship::DeclineRequest(std::move(request));
}

Task<> QirUser::DeleteFriendshipRequest(std::shared_ptr<DovraFriendshipRequest> request) {
  co_await Require(request, "request")->Delete();
}

DovraQuery<DovraFriendshipRequest> QirUser::GetFriendshipRequestQuery(int status, bool includeTargetUser,
                                                                      bool reachToCurrentUser) {
  DovraList states;
  if (status & DovraFriendshipRequest::STATUS_PENDING) states.push_back("pending");
  if (status & DovraFriendshipRequest::STATUS_ACCEPTED) states.push_back("accepted");
  if (status & DovraFriendshipRequest::STATUS_DECLINED) states.push_back("declined");
  if (states.empty()) throw std::invalid_argument("status is invalid.");
  auto query = DovraFriendshipRequest::GetQuery();
  query.WhereContainedIn("status", std::move(states));
  query.WhereEqualTo(reachToCurrentUser ? "friend" : "user", shared_from_this());
  if (includeTargetUser) query.Include(reachToCurrentUser ? "user" : "friend");
  return query.OrderByDescending("updatedAt");
}

}  // namespace Mordane
