#pragma once
#include "mordane/sdk/friends/FriendLists.h"

namespace Mordane {

// The friendships of the current user, which need the consent of both sides, and blocks. `from` and `limit` choose a
// page.
class QirFriends : public QirFriendCore {
 public:
  using Request = std::shared_ptr<DovraFriendshipRequest>;

  // These send a friendship request.
  static Task<> AddFriend(std::string userId, DovraMap attrs = {});
  static Task<> AddFriendByShortCode(std::string code, DovraMap attrs = {});
  static Task<> HandleFriendInvitationLink(std::string url);

  // The requests to the current user in one of the states `status`.
  static Task<std::vector<Request>> QueryFriendRequestList(int status, int from, int limit);
  static Task<std::vector<QirFriendshipRequest>> QueryFriendRequestWithFriendStateList(int status, int from, int limit);
  static Task<> AcceptFriendshipRequest(Request request, DovraMap attrs = {});
  static Task<> DeclineFriendshipRequest(Request request);
  static Task<> DeleteFriendshipRequest(Request request);

  static FriendInfos QueryFriendList(int from, int limit);
  static Task<bool> CheckFriendship(std::string userId);
  static Task<bool> CheckFriendshipByShortCode(std::string code);
  static Task<> DeleteFriend(std::string targetId);

  static Task<> BlockFriend(std::string userId) { return DovraFriendship::BlockFriend(std::move(userId)); }
  static Task<> UnblockFriend(std::string userId) { return DovraFriendship::UnblockFriend(std::move(userId)); }
  static FriendInfos QueryBlockList(int from, int limit);

  static ThirdPartyFriendCache::Result QueryThirdPartyFriendList(std::string platform, FriendPage page,
                                                                 ThirdPartyFriendRequestCachePolicy cachePolicy);
};

}  // namespace Mordane
