/*
 * Sends and answers friendship requests, and pages through the friends, blocked users and requests
 * of the current user. Adding by short code or by invitation link first finds the user's id and
 * then goes through AddFriend, which checks the id and sends the request. The friend list and the
 * block list share QueryUsers, which turns the users named in the records into friend infos. No
 * state is kept here, and lists from other platforms are left to ThirdPartyFriendCache.
 */
#include "mordane/sdk/friends/QirFriends.h"

namespace Mordane {

// Returns the users in one field of the query's records. An account that was deleted is left out.
static QirFriendCore::FriendInfos QueryUsers(DovraQuery<> query, const char* field, int from, int limit) {
  QirFriendCore::GetCurrentUser();
  // `from` and `limit` count records, before deleted accounts are dropped, so a short page does
  // not mean the end of the list. With from 20 and limit 10, two deleted accounts leave at most 8
  // users, and the next page still starts at 30.
  const auto records = co_await query.Include(field).Skip(from).Limit(limit).Find();
  std::vector<std::shared_ptr<QirUser>> users;
  for (const auto& record : records)
    if (const auto user = record->Get(field).Object<QirUser>()) users.push_back(user);
  co_return co_await QirFriendCore::QueryFriendInfos(std::move(users));
}

Task<> QirFriends::AddFriend(std::string userId, DovraMap attrs) {
  Require(userId, "userId");
  co_await GetCurrentUser()->ApplyFriendship(userId, std::move(attrs));
}

Task<> QirFriends::AddFriendByShortCode(std::string code, DovraMap attrs) {
  const auto user = co_await GetUserByCode(std::move(code));
  co_await AddFriend(user->ObjectId, std::move(attrs));
}

Task<> QirFriends::HandleFriendInvitationLink(std::string url) {
  // A link without an identity passes on an empty id, which then meets the Require check in
  // AddFriend.
  co_await AddFriend(ParseFriendInvitationLink(url).GetIdentity().value_or(""));
}

Task<std::vector<QirFriends::Request>> QirFriends::QueryFriendRequestList(int status, int from, int limit) {
  co_return co_await GetCurrentUser()->GetFriendshipRequestQuery(status, true, true).Skip(from).Limit(limit).Find();
}

Task<std::vector<QirFriendshipRequest>> QirFriends::QueryFriendRequestWithFriendStateList(int status, int from,
                                                                                          int limit) {
  std::vector<Request> records = co_await QueryFriendRequestList(status, from, limit);
  const auto senderOf = [](const Request& record) { return record->Get("user").Object<QirUser>(); };
  // Removed from the records themselves and not only from the senders, since the last loop pairs
  // records and infos by index.
  std::erase_if(records, [&](const Request& record) { return !senderOf(record); });  // the account was deleted
  std::vector<std::shared_ptr<QirUser>> senders;
  for (const Request& record : records) senders.push_back(senderOf(record));
  const std::vector<QirFriendInfo> infos = co_await QueryFriendInfos(std::move(senders));
  std::vector<QirFriendshipRequest> requests;
  // An empty answer gives requests without friend info. Otherwise `infos` must hold one entry for
  // each sender in the same order: of 3 records, infos[2] belongs to the sender of records[2].
  for (size_t i = 0; i < records.size(); ++i)
    requests.push_back({records[i], infos.empty() ? std::nullopt : std::optional(infos[i])});
  co_return requests;
}

Task<> QirFriends::AcceptFriendshipRequest(Request request, DovraMap attrs) {
  co_await GetCurrentUser()->AcceptFriendshipRequest(std::move(request), std::move(attrs));
}

Task<> QirFriends::DeclineFriendshipRequest(Request request) {
  co_await GetCurrentUser()->DeclineFriendshipRequest(std::move(request));
}

Task<> QirFriends::DeleteFriendshipRequest(Request request) {
  co_await GetCurrentUser()->DeleteFriendshipRequest(std::move(request));
}

QirFriendCore::FriendInfos QirFriends::QueryFriendList(int from, int limit) {
  return QueryUsers(QirUser::GetFriendshipQuery(), "followee", from, limit);
}

Task<bool> QirFriends::CheckFriendship(std::string userId) {
  DovraQuery<> query = GetCurrentUser()->GetFriendshipQuery();
  // The other user is represented by class name and id alone, so nothing has to be loaded for the
  // comparison, and a count is enough for the answer.
  co_return co_await query.WhereEqualTo("followee", DovraObject::CreateWithoutData("_User", userId)).Count() > 0;
}

Task<bool> QirFriends::CheckFriendshipByShortCode(std::string code) {
  GetCurrentUser();
  const std::optional<QirFriendInfo> found = co_await SearchUserByShortCode(std::move(code));
  // An unknown code counts as no friendship and saves the second query.
  if (!found) co_return false;
  co_return co_await CheckFriendship(found->User->ObjectId);
}

Task<> QirFriends::DeleteFriend(std::string targetId) {
  Require(targetId, "targetId");
  co_await GetCurrentUser()->Unfollow(targetId);
}

QirFriendCore::FriendInfos QirFriends::QueryBlockList(int from, int limit) {
  return QueryUsers(DovraUser::FriendshipBlockQuery(), "blockedUser", from, limit);
}

ThirdPartyFriendCache::Result QirFriends::QueryThirdPartyFriendList(std::string platform, FriendPage page,
                                                                    ThirdPartyFriendRequestCachePolicy cachePolicy) {
  return ThirdPartyFriendCache::QueryThirdPartyFriendList("friend/v1/thirdparty/mutual-list", std::move(platform),
                                                          std::move(page), cachePolicy);
}

}  // namespace Mordane
