#pragma once
#include "sdk/cloud/DovraUser.h"

namespace Mordane {

// What a player shows of what he is doing. A value that is no text is none.
using RichPresenceMap = std::map<std::string, std::optional<std::string>>;

struct QirRichPresence {
  // From the "online" and "richPresence" of an item of a reply.
  static QirRichPresence Read(const DovraValue& item);
  bool Online = false;
  std::optional<RichPresenceMap> RichPresence;
};

struct QirFriendInfo : QirRichPresence {
  std::shared_ptr<QirUser> User;
};

struct QirFriendshipRequest {
  std::shared_ptr<DovraFriendshipRequest> FriendshipRequest;
  std::optional<QirFriendInfo> FriendInfo;
};

// What an invitation link carries.
struct QirFriendLinkInfo : DovraMap {
  std::optional<std::string> GetRoleName() const { return (*this)["role_name"].TextOrNone(); }
  std::optional<std::string> GetIdentity() const { return (*this)["identity"].TextOrNone(); }
  const DovraMap* GetQueries() const { return (*this)["query"].As<DovraMap>(); }  // the link's other parameters
};

// Who hears the notifications; each may be left out.
struct QirFriendStatusChangedDelegate {
  std::function<void(const QirFriendshipRequest&)> OnNewRequestComing, OnRequestAccepted, OnRequestDeclined;
  std::function<void(const QirFriendInfo&)> OnFriendAdd;
  std::function<void(const std::string& userId)> OnFriendOnline, OnFriendOffline;
  std::function<void(const std::string& userId, const std::optional<RichPresenceMap>&)> OnRichPresenceChanged;
  std::function<void(int code, const std::optional<std::string>& message)> OnConnectionError;
  std::function<void()> OnConnected, OnDisconnected;
};

// What friends and follows share: finding users, their presence, invitation links and the live notifications.
class QirFriendCore {
 public:
  static constexpr int CONNECTION_ERROR_CODE = 9004;
  using FriendInfos = Task<std::vector<QirFriendInfo>>;

  // The order of a list.
  class SortCondition {
   public:
    explicit SortCondition(std::string first) : conditions{std::move(first)} {}
    static SortCondition OnlineCondition() { return SortCondition("online"); }
    SortCondition& Append(const std::string& richPresenceKey);
    std::string ToString() const { return Join(conditions); }

   private:
    std::vector<std::string> conditions;
  };
  enum class ThirdPartyFriendRequestCachePolicy { CacheElseNetwork, OnlyNetwork };

  static QirFriendStatusChangedDelegate& FriendStatusChangedDelegate();
  // Opens the socket of the notifications, which comes back by itself after a loss, until Offline or a kick.
  static Task<> Online();
  // No notification is told after this. Also forgets the lists of other platforms.
  static void Offline();

  static FriendInfos SearchUserByName(const std::string& nickname);
  static Task<std::optional<QirFriendInfo>> SearchUserById(std::string id);
  static Task<std::optional<QirFriendInfo>> SearchUserByShortCode(std::string code);

  // An empty value clears its key. A missing argument fails the call itself.
  static Task<> SetRichPresence(const std::string& key, const std::string& value);
  static Task<> SetRichPresences(const std::vector<std::pair<std::string, std::string>>& richPresences);
  static Task<> ClearRichPresence(const std::string& key) { return SetRichPresence(key, ""); }
  static Task<> ClearRichPresences(const std::vector<std::string>& keys);

  // The page to which links lead. It unwraps their parameter "p", and hands the game a link with "ext".
  static void SetShareLink(std::string url);
  // Without a role name it names the player's nickname.
  static std::string GenerateFriendInvitationLink(std::optional<std::string> roleName = {},
                                                  const DovraMap& queries = {});
  static std::string GenerateShareLink(const std::optional<std::string>& roleName, const std::string& funcName,
                                       const std::string& id, const DovraMap& queries);
  // Throws for what is no such link.
  static QirFriendLinkInfo ParseFriendInvitationLink(std::string_view url);

  // Throws "Not logged in.".
  static std::shared_ptr<QirUser> GetCurrentUser();
  static Task<std::shared_ptr<QirUser>> GetUserByCode(std::string code);
  // In the order of the reply; empty when that has no list.
  static Task<std::vector<QirRichPresence>> QueryRichPresences(std::vector<std::string> userIds);
  // The users with their presence; empty when the server does not tell of exactly as many.
  static FriendInfos QueryFriendInfos(std::vector<std::shared_ptr<QirUser>> users);
  // The request that a notification names, with the presence of its sender.
  static Task<QirFriendshipRequest> GetQirFriendshipRequest(DovraValue body);
};

}  // namespace Mordane
