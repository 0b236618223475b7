/*
 * Builds the requests behind the follow and block calls, with the verb or list name at the end of
 * the path: "fans" becomes "friend/v2/fans-list", or "friend/v1/thirdparty/fans-list" for other
 * platforms.
 */
#include "mordane/sdk/friends/QirFollows.h"

namespace Mordane {

QirFollows::Result QirFollows::Post(std::string verb, std::string id, const char* argumentName) {
  const DovraMap body = {{"objectId", Require(id, argumentName)}};
  Require(QirUser::GetCurrent(), "current user");
  const DovraValue reply =
      co_await DovraHttpClient::Post({.path = "friend/v2/" + verb, .data = body, .withAPIVersion = false});
  // The service's syncCode is handed on as it is, and no value of it throws here, so callers have
  // to look at Code as well as catch exceptions.
  co_return HandleResult{reply["syncCode"].Int(), reply["message"].TextOrNone()};
}

// Drops the reply, so the caller learns only whether the task ended with an exception.
Task<> QirFollows::PostToPlatform(std::string verb, std::string objectId) {
  const DovraMap body = {{"platform", "plimbo"}, {"objectId", Require(objectId, "objectId")}};
  co_await DovraHttpClient::Post({.path = "friend/v1/thirdparty/" + verb, .data = body, .withAPIVersion = false});
}

QirFollows::Result QirFollows::HandleFriendInvitationLink(std::string url) {
  co_return co_await Follow(ParseFriendInvitationLink(url).GetIdentity().value_or(""));
}

FollowCache::Result QirFollows::Query(const std::string& list, const FriendPage& page) {
  return FollowCache::QueryList("friend/v2/" + list + "-list", page);
}

QirFollows::PlatformList QirFollows::QueryPlatform(const std::string& list, const std::string& platform,
                                                   const FriendPage& page, Policy cachePolicy) {
  return ThirdPartyFriendCache::QueryThirdPartyFriendList("friend/v1/thirdparty/" + list + "-list", platform, page,
                                                          cachePolicy);
}

}  // namespace Mordane
