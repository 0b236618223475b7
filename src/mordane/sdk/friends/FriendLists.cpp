/*
 * Fetches pages of friend lists over HTTP and turns the JSON replies into typed pages. Both query
 * methods build their query with WithPage and pass it to ReadPage together with the function that
 * reads one item. Follow pages go straight to the caller, while pages of other platforms are also
 * stored in a small shared map, from which the least used are dropped.
 */
#include "mordane/sdk/friends/FriendLists.h"

#include "mordane/foundation/Singleton.h"

namespace Mordane {

namespace {

struct KeptPages {
  struct Entry {
    std::shared_ptr<const ThirdPartyFriendResult> page;
    int64_t uses = 0;
  };
  std::map<std::string, Entry> entries;
  int clearings = 0;
};
KeptPages& GetKept() { return Corvane::KeptState<KeptPages>(); }

QirFriendInfo ReadFriend(const DovraValue& item) {
  return {QirRichPresence::Read(item), DovraObject::Decode<QirUser>("_User", item["qirUser"].Entries())};
}

ThirdPartyFriend ReadThirdPartyFriend(const DovraValue& item) {
  return {item["thirdPartyId"].TextOrNone(), item["nickname"].TextOrNone(), item["avatar"].TextOrNone(),
          item["qirUser"].As<DovraMap>() ? std::optional(ReadFriend(item)) : std::nullopt};
}

DovraMap WithPage(DovraMap query, const FriendPage& page) {
  query.Set("limit", page.size);
  if (page.cursor) query.Set("skip", *page.cursor);
  if (page.condition) query.Set("sort_field", page.condition->ToString());
  return query;
}

// Takes its arguments by value, since the coroutine may still run after QueryList has returned.
template <class Friend>
Task<std::optional<FriendPageOf<Friend>>> ReadPage(std::string path, DovraMap query,
                                                   Friend (*read)(const DovraValue&)) {
  const DovraValue reply = co_await DovraHttpClient::Get({.path = path, .query = query, .withAPIVersion = false});
  if (!reply["results"].As<DovraList>()) co_return std::nullopt;
  FriendPageOf<Friend> page;
  for (const DovraValue& item : reply["results"].Elements()) {
    if (!item.As<DovraMap>()) throw std::runtime_error("an item of the list is no object");
    page.FriendList.push_back(read(item));
  }
  // The cursor is set only if the reply says outright that more follows. Without a boolean
  // isLastPage, the page counts as the last.
  if (reply["isLastPage"].As<bool>() && !reply["isLastPage"].IsTrue()) page.Cursor = reply["nextSkip"].TextOrNone();
  co_return page;
}

}  // namespace

FollowCache::Result FollowCache::QueryList(std::string path, FriendPage page) {
  return ReadPage(std::move(path), WithPage({}, page), ReadFriend);
}

ThirdPartyFriendCache::Result ThirdPartyFriendCache::QueryThirdPartyFriendList(std::string path, std::string platform,
                                                                               FriendPage page, Policy cachePolicy) {
  const DovraMap query = WithPage({{"platform", platform}}, page);
  // The JSON holds the platform, limit, cursor and sort order, so pages that differ in one of
  // these get separate keys.
  const std::string key = path + DovraValue(query).ToJson();
  if (const auto found = GetKept().entries.find(key);
      cachePolicy == Policy::CacheElseNetwork && found != GetKept().entries.end()) {
    ++found->second.uses;
    co_return found->second.page;
  }

  // Read before the await: if Clear runs during the fetch, the counts differ, for example 3 and 4,
  // and the page is returned without being stored.
  const int clearings = GetKept().clearings;
  auto read = co_await ReadPage(path, query, ReadThirdPartyFriend);
  if (!read) co_return nullptr;
  const auto result = std::make_shared<const ThirdPartyFriendResult>(std::move(*read));
  if (clearings != GetKept().clearings) co_return result;
  auto& entries = GetKept().entries;
  entries[key].page = result;
  ++entries[key].uses;
  // A new page starts with one use, so at 21 entries it is itself dropped if the other 20 have two
  // or more. On a tie, the first key in map order goes.
  if (entries.size() > CACHE_MAX_COUNT)
    entries.erase(std::ranges::min_element(entries, {}, [](const auto& entry) { return entry.second.uses; }));
  co_return result;
}

void ThirdPartyFriendCache::Clear() { GetKept() = {{}, GetKept().clearings + 1}; }

}  // namespace Mordane
