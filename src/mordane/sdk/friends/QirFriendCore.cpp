/*
 * Finds users, joins them with their presence, publishes the player's own presence, and writes and
 * reads invitation links. Searches fetch the users first and then pass them to QueryFriendInfos,
 * which asks for their presences in a second request and pairs the two by position. Links carry
 * their data as JSON in Base64, and need SetShareLink to be called before
 * GenerateFriendInvitationLink. The share link and the delegate with the listeners are shared
 * state, while the rest works on its arguments and the current user.
 */
#include "mordane/sdk/friends/QirFriendCore.h"

#include "mordane/engine/files/Encoding.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

namespace {

struct Links {
  std::string shareLink;
};

// Takes the condition by value, since the coroutine may outlive the caller's temporary.
QirFriendCore::FriendInfos SearchUsers(DovraUserQueryCondition condition) {
  co_return co_await QirFriendCore::QueryFriendInfos(co_await DovraUser::StrictlyFind<QirUser>(condition));
}

Task<std::optional<QirFriendInfo>> SearchUser(const char* key, std::string value) {
  const std::vector<QirFriendInfo> found = co_await SearchUsers(DovraUserQueryCondition().WhereEqualTo(key, value));
  co_return found.empty() ? std::nullopt : std::optional(found.front());
}

Task<> PostPresence(DovraList config) {
  co_await DovraHttpClient::Post({.path = "friend/v1/rich-presence/users/me",
                                  .data = DovraMap{{"config", std::move(config)}},
                                  .withAPIVersion = false});
}

std::string DecodeFormValue(std::string_view text) {
  // Plus signs are replaced before the percent decoding, so that an escaped one survives:
  // "a%2Bb+c" becomes "a+b c". The other way round, both would turn into spaces.
  std::string spaced(text);
  std::ranges::replace(spaced, '+', ' ');
  return PercentDecode(spaced);
}

}  // namespace

QirRichPresence QirRichPresence::Read(const DovraValue& item) {
  QirRichPresence presence{item["online"].IsTrue(), {}};
  // Without an object the map stays unset, which differs from an empty map. A key whose value is
  // no text is kept, with an unset value.
  if (const auto* shown = item["richPresence"].As<DovraMap>()) {
    RichPresenceMap& texts = presence.RichPresence.emplace();
    for (const auto& [key, value] : *shown) texts[key] = value.TextOrNone();
  }
  return presence;
}

// Adds a further sort key after the first: "level" is stored as "rich_presence_level". Returns the
// condition itself, so calls can be chained.
QirFriendCore::SortCondition& QirFriendCore::SortCondition::Append(const std::string& richPresenceKey) {
  conditions.push_back("rich_presence_" + richPresenceKey);
  return *this;
}

QirFriendStatusChangedDelegate& QirFriendCore::FriendStatusChangedDelegate() {
  return Corvane::KeptState<QirFriendStatusChangedDelegate>();
}

QirFriendCore::FriendInfos QirFriendCore::SearchUserByName(const std::string& nickname) {
  return SearchUsers(DovraUserQueryCondition().WhereEqualTo("nickname", nickname));
}

Task<std::optional<QirFriendInfo>> QirFriendCore::SearchUserById(std::string id) {
  co_return co_await SearchUser("objectId", Require(id, "id"));
}

Task<std::optional<QirFriendInfo>> QirFriendCore::SearchUserByShortCode(std::string code) {
  co_return co_await SearchUser("shortId", Require(code, "code"));
}

std::shared_ptr<QirUser> QirFriendCore::GetCurrentUser() {
  if (auto user = QirUser::GetCurrent()) return user;
  throw std::runtime_error("Not logged in.");
}

// Unlike SearchUserByShortCode, this throws if nobody is found, and it sends no request for the
// presence.
Task<std::shared_ptr<QirUser>> QirFriendCore::GetUserByCode(std::string code) {
  const auto users = co_await DovraUser::StrictlyFind<QirUser>(
      DovraUserQueryCondition().WhereEqualTo("shortId", Require(code, "code")));
  if (users.empty()) throw std::runtime_error("No user was found.");
  co_return users.front();
}

Task<std::vector<QirRichPresence>> QirFriendCore::QueryRichPresences(std::vector<std::string> userIds) {
  std::vector<QirRichPresence> presences;
  // With no ids, no request is sent. Otherwise they go out as one text in braces: the single id
  // "a" becomes "{a}".
  if (userIds.empty()) co_return presences;
  const DovraValue reply = co_await DovraHttpClient::Get({.path = "friend/v1/rich-presence/users",
                                                          .query = {{"ids", "{" + Join(userIds) + "}"}},
                                                          .withAPIVersion = false});
  for (const DovraValue& item : reply["results"].Elements()) presences.push_back(QirRichPresence::Read(item));
  co_return presences;
}

QirFriendCore::FriendInfos QirFriendCore::QueryFriendInfos(std::vector<std::shared_ptr<QirUser>> users) {
  std::vector<std::string> ids;
  for (const auto& user : users) ids.push_back(Require(user, "user")->ObjectId);
  const std::vector<QirRichPresence> presences = co_await QueryRichPresences(std::move(ids));
  std::vector<QirFriendInfo> infos;
  // The pairing relies on the reply keeping the order of the ids. If the counts differ, say 3
  // users and 2 presences, nothing tells whose is lacking, so the result is empty.
  if (presences.size() == users.size())
    for (size_t i = 0; i < users.size(); ++i) infos.push_back({presences[i], users[i]});
  co_return infos;
}

Task<QirFriendshipRequest> QirFriendCore::GetQirFriendshipRequest(DovraValue body) {
  const auto request = co_await DovraFriendshipRequest::GetQuery().Get(Require(body["requestId"].Text(), "requestId"));
  const std::vector<QirRichPresence> presences = co_await QueryRichPresences({request->GetUser()->ObjectId});
  // User is left null here. The notification handler fills it in, since it knows which side of the
  // request is the other player.
  co_return QirFriendshipRequest{request, QirFriendInfo{ElementAt(presences, 0), nullptr}};
}

Task<> QirFriendCore::SetRichPresence(const std::string& key, const std::string& value) {
  return SetRichPresences({{Require(key, "key"), value}});
}

// No coroutine, so the pairs are copied into the list before this returns, and the caller's vector
// need not outlive the call.
Task<> QirFriendCore::SetRichPresences(const std::vector<std::pair<std::string, std::string>>& richPresences) {
  DovraList config;
  for (const auto& [key, value] : Require(richPresences, "richPresences"))
    config.push_back(DovraMap{{"key", key}, {"value", value}});
  return PostPresence(std::move(config));
}

Task<> QirFriendCore::ClearRichPresences(const std::vector<std::string>& keys) {
  std::vector<std::pair<std::string, std::string>> empty;
  for (const std::string& key : Require(keys, "keys")) {
    // A repeated key throws before anything is sent, so a call clears either what it was given or
    // nothing.
    if (std::ranges::count(keys, key) > 1) throw std::invalid_argument("the key " + key + " is given twice");
    empty.emplace_back(key, "");
  }
  return SetRichPresences(empty);
}

void QirFriendCore::SetShareLink(std::string url) { Corvane::KeptState<Links>().shareLink = std::move(url); }

std::string QirFriendCore::GenerateShareLink(const std::optional<std::string>& roleName, const std::string& funcName,
                                             const std::string& id, const DovraMap& queries) {
  // Used twice, for the inner data and for the wrapper around it, so a role name ends up in both
  // layers. Without one, the key is left out altogether.
  const auto wrap = [&](DovraMap map) {
    if (roleName) map.Set("role_name", *roleName);
    return EncodeBase64(DovraValue(std::move(map)).ToJson());
  };
  if (queries.Find("p")) throw std::invalid_argument("the parameter p is the link's own");
  const std::string ext = wrap({{"func", funcName}, {"identity", id}});
  // The inner Base64 text becomes the ext of a second JSON object, which is encoded again as p.
  // Base64 can contain "+", "/" and "=", hence the percent encoding. The "?" is appended as it is,
  // so the share link must not have a query of its own.
  std::string link = Corvane::KeptState<Links>().shareLink + "?p=" + PercentEncode(wrap({{"ext", ext}}));
  for (const auto& [key, value] : queries) link += "&" + PercentEncode(key) + "=" + PercentEncode(value.Text());
  return link;
}

std::string QirFriendCore::GenerateFriendInvitationLink(std::optional<std::string> roleName, const DovraMap& queries) {
  // GenerateShareLink does not check the share link itself, so it is checked here.
  Require(Corvane::KeptState<Links>().shareLink, "shareLink");
  const auto user = GetCurrentUser();
  if (!roleName) roleName = user->Get("nickname").TextOrNone();
  return GenerateShareLink(roleName, "invitation", user->ObjectId, queries);
}

QirFriendLinkInfo QirFriendCore::ParseFriendInvitationLink(std::string_view url) {
  constexpr size_t LongestLink = 1 << 13;
  // The fragment is cut off first, so a "?" or "&" behind the "#" is not taken for part of the
  // query.
  url = url.substr(0, url.find('#'));
  const size_t schemeEnd = url.find(':'), queryStart = url.find('?');
  // The address needs a colon that is not its first character and comes before the "?". If both
  // are absent, the positions are equal, and only the test against npos catches it. The limit is
  // 8192 bytes without the fragment.
  if (schemeEnd == 0 || schemeEnd > queryStart || queryStart == url.npos || url.size() > LongestLink)
    throw std::invalid_argument("the link is no address with a query");

  std::optional<std::string> ext;
  DovraMap others;
  // Here rest begins with "?" or "&", and each round removes that sign and one parameter, so the
  // loop ends. "?a=1&ext=X" gives "a=1" and leaves "&ext=X", which gives "ext=X" and leaves
  // nothing.
  for (std::string_view rest = url.substr(queryStart); !rest.empty();) {
    const std::string_view parameter = rest.substr(1, std::min(rest.find('&', 1), rest.size()) - 1);
    rest.remove_prefix(parameter.size() + 1);
    const size_t equals = std::min(parameter.find('='), parameter.size());
    const std::string_view key = parameter.substr(0, equals);
    // Without a "=", equals is the length of the parameter, so the whole of it is the key and the
    // value is empty.
    const std::string_view value = parameter.substr(std::min(equals + 1, parameter.size()));
    // If ext occurs more than once, the last one counts.
    if (key == "ext")
      ext = DecodeBase64(PercentDecode(value));  // Base64 has no spaces, so a "+" stays a "+"
    else if (!parameter.empty())
      others.Set(DecodeFormValue(key), DecodeFormValue(value));
  }
  const DovraValue content = DovraJsonConverter::Read(ext.value_or(""));
  if (!content.As<DovraMap>()) throw std::invalid_argument("the link has no readable ext");
  QirFriendLinkInfo info{content.Entries()};
  // Stored under "query", where GetQueries looks. This replaces an entry of that name from the ext
  // data.
  if (!others.empty()) info.Set("query", std::move(others));
  return info;
}

}  // namespace Mordane
