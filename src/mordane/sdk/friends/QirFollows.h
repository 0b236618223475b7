/*
 * Offers follows, blocks and list queries as thin static calls that end in four private helpers.
 * Actions by id go to Post or PostToPlatform with a verb. Those by short code look up the user
 * first and then call the matching function by id. List queries pass a list name to Query or
 * QueryPlatform, and only the latter can answer from a cache. The class itself holds no state.
 */
#pragma once
#include "mordane/sdk/friends/FriendLists.h"

namespace Mordane {

// Code is the reply's syncCode. Message stays unset if the reply has no textual message.
struct HandleResult {
  int Code = 0;
  std::optional<std::string> Message;
};

// Follows, which need no consent, and blocks: among the game's players, and among the platform's users.
class QirFollows : public QirFriendCore {
 public:
  using Result = Task<HandleResult>;
  using User = std::shared_ptr<QirUser>;
  using Policy = ThirdPartyFriendRequestCachePolicy;

  // The last argument only names the id for Require and is not sent. The request body calls the id
  // objectId in each case.
  static Result Follow(std::string userId) { return Post("follow", userId, "userId"); }
  static Result Unfollow(std::string userId) { return Post("unfollow", userId, "userId"); }
  static Result Block(std::string objectId) { return Post("block", objectId, "objectId"); }
  static Result Unblock(std::string objectId) { return Post("unblock", objectId, "objectId"); }
  static Result FollowByShortCode(std::string code) { return ByShortCode(code, Follow); }
  static Result UnfollowByShortCode(std::string code) { return ByShortCode(code, Unfollow); }
  static Result BlockByShortCode(std::string code) { return ByShortCode(code, Block); }
  static Result UnblockByShortCode(std::string code) { return ByShortCode(code, Unblock); }
  // Follows the player who sent the link.
  static Result HandleFriendInvitationLink(std::string url);

  // These go to the paths under "friend/v1/thirdparty/" and, unlike the calls above, give no
  // HandleResult.
  static Task<> FollowZundUserById(std::string objectId) { return PostToPlatform("follow", objectId); }
  static Task<> UnfollowZundUserById(std::string objectId) { return PostToPlatform("unfollow", objectId); }
  static Task<> BlockZundUserById(std::string objectId) { return PostToPlatform("block", objectId); }
  static Task<> UnblockZundUserId(std::string objectId) { return PostToPlatform("unblock", objectId); }
  // A null user turns into an empty id, so it meets the same Require in PostToPlatform as an id
  // passed directly.
  static Task<> FollowZundUser(const User& user) { return FollowZundUserById(IdOf(user)); }
  static Task<> UnfollowZundUser(const User& user) { return UnfollowZundUserById(IdOf(user)); }
  static Task<> BlockZundUser(const User& user) { return BlockZundUserById(IdOf(user)); }
  static Task<> UnblockZundUser(const User& user) { return UnblockZundUserId(IdOf(user)); }
  static Task<> FollowZundUserByShortCode(std::string code) { return ByShortCode(code, FollowZundUserById); }
  static Task<> UnfollowZundUserByShortCode(std::string code) { return ByShortCode(code, UnfollowZundUserById); }
  static Task<> BlockZundUserByShortCode(std::string code) { return ByShortCode(code, BlockZundUserById); }
  static Task<> UnblockZundUserByShortCode(std::string code) { return ByShortCode(code, UnblockZundUserId); }

  static FollowCache::Result QueryFolloweeList(FriendPage page) { return Query("follow", page); }
  // The service's name for followers is "fans".
  static FollowCache::Result QueryFollowerList(FriendPage page) { return Query("fans", page); }
  static FollowCache::Result QueryMutualList(FriendPage page) { return Query("mutual", page); }
  static FollowCache::Result QueryBlockList(FriendPage page) { return Query("block", page); }

  using PlatformList = ThirdPartyFriendCache::Result;
  // The platforms share one path per list. The platform's name goes into the query, and with it
  // into the cache key.
  static PlatformList QueryThirdPartyFolloweeList(std::string platform, FriendPage page, Policy cachePolicy) {
    return QueryPlatform("follow", platform, page, cachePolicy);
  }
  static PlatformList QueryThirdPartyFollowerList(std::string platform, FriendPage page, Policy cachePolicy) {
    return QueryPlatform("fans", platform, page, cachePolicy);
  }
  static PlatformList QueryThirdPartyMutualList(std::string platform, FriendPage page, Policy cachePolicy) {
    return QueryPlatform("mutual", platform, page, cachePolicy);
  }
  static PlatformList QueryThirdPartyBlockList(std::string platform, FriendPage page, Policy cachePolicy) {
    return QueryPlatform("block", platform, page, cachePolicy);
  }

 private:
  static std::string IdOf(const User& user) { return user ? user->ObjectId : ""; }
  // T follows from the function passed as byId, so one helper serves both kinds of action: it is
  // HandleResult for Follow, while FollowZundUserById yields no value.
  template <class T>
  static Task<T> ByShortCode(std::string code, Task<T> (*byId)(std::string)) {
    // GetUserByCode throws if nobody has the code, and byId is then not called.
    const User user = co_await GetUserByCode(code);
    co_return co_await byId(user->ObjectId);
  }
  static Result Post(std::string verb, std::string id, const char* argumentName);
  static Task<> PostToPlatform(std::string verb, std::string objectId);
  // This and QueryPlatform can take references because they are no coroutines: the path and page
  // are copied into the arguments of the query methods before they return.
  static FollowCache::Result Query(const std::string& list, const FriendPage& page);
  static PlatformList QueryPlatform(const std::string& list, const std::string& platform, const FriendPage& page,
                                    Policy cachePolicy);
};

}  // namespace Mordane
