#pragma once
#include "sdk/cloud/DovraQuery.h"

namespace Mordane {

// A player at the cloud back end. One of them is the current user, whose session every request carries and who is kept
// from run to run in a file that only its owner can read.
class DovraUser : public DovraObject {
 public:
  DovraUser() : DovraObject("_User") {}

  // None when nobody is logged in. A file that can't be read is logged and removed.
  static std::shared_ptr<DovraUser> GetCurrent();
  // Makes this the current user.
  void SaveToLocal();
  static void Logout();

  std::string GetUsername() const { return GetText("username"); }
  std::string GetSessionToken() const { return GetText("sessionToken"); }
  void SetSessionToken(const std::string& token) { Keep("sessionToken", token); }
  // By the name of a login provider, what that provider knows of the user.
  DovraMap GetAuthData() const { return Get("authData").Entries(); }

  // Also saves it locally, unless somebody has logged out meanwhile.
  Task<> Save(bool fetchWhenSave = false, DovraValue where = {}) override;
  // Stores the data of one login provider; those of the others stay.
  Task<> AssociateAuthData(DovraMap authData, std::string platform);

  // These act for the current user. Records of friends have the field "followee", those of blocks "blockedUser".
  static Task<> Unfollow(std::string targetId);
  static DovraQuery<> FriendshipQuery() { return {"_Followee", "users/self/friends"}; }
  static DovraQuery<> FriendshipBlockQuery() { return {"_Blocklist", "users/self/friendBlocklist"}; }

  template <class User = DovraUser>
  static Task<std::vector<std::shared_ptr<User>>> StrictlyFind(const DovraUserQueryCondition& search) {
    return ReadResults<User>("_User",
                             DovraHttpClient::Get({"users/strictlyQuery", {}, {{"where", search.condition.Encode()}}}));
  }
};

class DovraFriendshipRequest : public DovraObject {
 public:
  enum { STATUS_PENDING = 1, STATUS_ACCEPTED = 2, STATUS_DECLINED = 4, STATUS_ANY = 7 };

  DovraFriendshipRequest() : DovraObject("_FriendshipRequest") {}
  static DovraQuery<DovraFriendshipRequest> GetQuery() {
    return DovraQuery<DovraFriendshipRequest>("_FriendshipRequest");
  }

  // The sender and the target; both throw when the record names none.
  std::shared_ptr<DovraUser> GetUser() const { return Require(Get("user").Object<DovraUser>(), "user"); }
  std::shared_ptr<DovraUser> GetFriend() const { return Require(Get("friend").Object<DovraUser>(), "friend"); }
  std::string GetStatus() const { return GetText("status"); }  // "pending", "accepted" or "declined"
};

// The friendships of the current user. `attributes` are stored with the friendship.
struct DovraFriendship {
  static Task<> Request(std::string userId, DovraMap attributes = {});
  static Task<> AcceptRequest(std::shared_ptr<DovraFriendshipRequest> request, DovraMap attributes = {});
  static Task<> DeclineRequest(std::shared_ptr<DovraFriendshipRequest> request);
  static Task<> BlockFriend(std::string userId);
  static Task<> UnblockFriend(std::string userId);
};

// The platform's user: what "_User" records are made as once the SDK has started.
class QirUser : public DovraUser {
 public:
  static std::shared_ptr<QirUser> GetCurrent() { return std::dynamic_pointer_cast<QirUser>(DovraUser::GetCurrent()); }
  // Also of the platform's login service.
  static void Logout();
  static DovraQuery<QirUser> GetQuery() { return DovraQuery<QirUser>("_User"); }

  static Task<> ApplyFriendship(std::string userId, DovraMap attributes = {});
  static Task<> AcceptFriendshipRequest(std::shared_ptr<DovraFriendshipRequest> request, DovraMap attributes = {});
  static Task<> DeclineFriendshipRequest(std::shared_ptr<DovraFriendshipRequest> request);
  static Task<> DeleteFriendshipRequest(std::shared_ptr<DovraFriendshipRequest> request);

  // The requests to this user, or else by this user, that are in one of the states `status`; the last changed first.
  // `includeTargetUser` brings the data of the other side.
  DovraQuery<DovraFriendshipRequest> GetFriendshipRequestQuery(int status, bool includeTargetUser,
                                                               bool reachToCurrentUser);
  static DovraQuery<> GetFriendshipQuery() { return FriendshipQuery(); }
};

}  // namespace Mordane
