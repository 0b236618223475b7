#pragma once
#include "mordane/sdk/friends/QirFriendCore.h"

namespace Mordane {

// Which page of a list to fetch.
struct FriendPage {
  std::optional<std::string> cursor = {};  // the Cursor of the previous page; unset for the first
  int size = 50;
  std::optional<QirFriendCore::SortCondition> condition = {};
};

template <class Friend>
struct FriendPageOf {
  std::vector<Friend> FriendList;
  std::optional<std::string> Cursor;  // unset on the last page
};

// A user of another platform.
struct ThirdPartyFriend {
  std::optional<std::string> Id, Name, Avatar;
  std::optional<QirFriendInfo> FriendInfo;  // set if the user plays this game, too
};

using FriendResult = FriendPageOf<QirFriendInfo>;
using ThirdPartyFriendResult = FriendPageOf<ThirdPartyFriend>;

// Reads the pages of the follow lists. Despite its name, it caches none.
struct FollowCache {
  using Result = Task<std::optional<FriendResult>>;  // none for a reply without a list
  static Result QueryList(std::string path, FriendPage page);
};

// Reads the pages of other platforms' lists, and caches those that are asked for most.
struct ThirdPartyFriendCache {
  static constexpr size_t CACHE_MAX_COUNT = 20;
  using Policy = QirFriendCore::ThirdPartyFriendRequestCachePolicy;
  using Result = Task<std::shared_ptr<const ThirdPartyFriendResult>>;  // none for a reply without a list

  static Result QueryThirdPartyFriendList(std::string path, std::string platform, FriendPage page, Policy cachePolicy);
  // Pages that are still being fetched are not cached either.
  static void Clear();
};

}  // namespace Mordane
