#pragma once
#include "mordane/sdk/cloud/DovraUser.h"

namespace Mordane {

// What a player shows others about the current activity. A value that is not a text is unset.
using RichPresenceMap = std::map<std::string, std::optional<std::string>>;

struct QirRichPresence {
  // Reads "online" and "richPresence" from an item of a reply.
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

// The data in an invitation link.
struct QirFriendLinkInfo : DovraMap {
  std::optional<std::string> GetRoleName() const { return (*this)["role_name"].TextOrNone(); }
  std::optional<std::string> GetIdentity() const { return (*this)["identity"].TextOrNone(); }
  const DovraMap* GetQueries() const { return (*this)["query"].As<DovraMap>(); }  // the link's other parameters
};

// The callbacks for notifications. Each may be empty.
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
  // Opens the socket for notifications. It reconnects after a loss, until Offline or until the server ends the session.
  static Task<> Online();
  // No notification arrives after this. Also clears the cached lists of other platforms.
  static void Offline();

  static FriendInfos SearchUserByName(const std::string& nickname);
  static Task<std::optional<QirFriendInfo>> SearchUserById(std::string id);
  static Task<std::optional<QirFriendInfo>> SearchUserByShortCode(std::string code);

  // An empty value clears its key. A missing argument throws at once, not in the task.
  static Task<> SetRichPresence(const std::string& key, const std::string& value);
  static Task<> SetRichPresences(const std::vector<std::pair<std::string, std::string>>& richPresences);
  static Task<> ClearRichPresence(const std::string& key) { return SetRichPresence(key, ""); }
  static Task<> ClearRichPresences(const std::vector<std::string>& keys);

  // Sets the web page to which links lead. That page unwraps their parameter "p" and gives the game a link with "ext".
  static void SetShareLink(std::string url);
  // Without a role name, the link contains the player's nickname.
  static std::string GenerateFriendInvitationLink(std::optional<std::string> roleName = {},
                                                  const DovraMap& queries = {});
  static std::string GenerateShareLink(const std::optional<std::string>& roleName, const std::string& funcName,
                                       const std::string& id, const DovraMap& queries);
  // Throws if `url` is not such a link.
  static QirFriendLinkInfo ParseFriendInvitationLink(std::string_view url);

  // Throws if nobody is logged in.
  static std::shared_ptr<QirUser> GetCurrentUser();
  static Task<std::shared_ptr<QirUser>> GetUserByCode(std::string code);
  // In the order of the reply; empty if the reply has no list.
  static Task<std::vector<QirRichPresence>> QueryRichPresences(std::vector<std::string> userIds);
  // Returns the users with their presence. Empty unless the server returns as many presences as there are users.
  static FriendInfos QueryFriendInfos(std::vector<std::shared_ptr<QirUser>> users);
  // Fetches the request that a notification names, with the presence of its sender.
  static Task<QirFriendshipRequest> GetQirFriendshipRequest(DovraValue body);
};

}  // namespace Mordane
