#pragma once
#include "sdk/friends/QirFriends.h"
#include "services/PlayerModule.h"

namespace Mordane {

// Another player, as the scripts show him.
struct FriendInfo : Counted {
  FriendInfo() = default;
  explicit FriendInfo(const QirFriendInfo& info);

  std::string userID;
  std::optional<std::string> headUrl;
  std::string name;
  int state = 0;  // 1 when he is online
};
DESCRIBE(FriendInfo, userID, headUrl, name, state)

// The server's answer to CheckFriendShip, which scripts look at until it is there.
struct FriendshipCheck : Counted {
  bool IsCompleted = false, IsFaulted = false, Result = false;
};
DESCRIBE(FriendshipCheck, IsCompleted, IsFaulted, Result)

// The player's friends, the requests that wait for his answer, and the temporary friends whom he met in the chat. Tells
// the scripts of changes by the events SDKAddFriendItem, SDKRefreshFriendReq and SDKRefreshFriend. An operation that
// fails ends without an event or a callback.
class SDKFriendModule : public PlayerModule {
 public:
  using Infos = std::vector<Ref<FriendInfo>>;  // in the order of their coming

  // Goes online and fetches friends and requests.
  Task<> Init();
  // They are called after each refresh of the friends, and of the requests.
  void SetFriendCallBack(std::function<void()> queryFriendCb, std::function<void()> queryFriendReqCb);
  // Goes offline; what still runs has no further effect.
  void OnDestroy();
  void ResetData() override;

  Task<> QueryFriendList();
  int GetFriendCount() const { return static_cast<int>(friends.size()); }
  Ref<FriendInfo> GetFriendInfo(const std::string& userID) const;
  const Infos& GetAllFriendList() const { return friends; }
  Infos GetFriendInfoByName(const std::string& name) const;  // whose name contains it
  bool IsFriendShip(const std::string& userID) const { return GetFriendInfo(userID) != nullptr; }
  Ref<FriendshipCheck> CheckFriendShip(const std::string& userID) const;  // asks the server, not the list
  Task<> DeleteFriend(std::string aimUserID);

  Task<> QueryFriendReqList();
  const Infos& GetAllFriendReqList() const { return waitFriendShipReqList; }  // their senders
  Task<> RequestAddFriend(std::string aimUserID);
  Task<> AcceptFriendRequest(std::string userID) { return AnswerOne(std::move(userID), Answer::Accept); }
  Task<> DeleteFriendshipRequest(std::string userID) { return AnswerOne(std::move(userID), Answer::Delete); }
  // A request that comes meanwhile stays.
  Task<> ConfirmAllFriendReq() { return AnswerRequests(waitFriendShipReqList, Answer::Accept); }
  Task<> CancelAllFriendReq() { return AnswerRequests(waitFriendShipReqList, Answer::Delete); }

  void AddTempFriend(Ref<FriendInfo> info);
  Ref<FriendInfo> GetTempFriendInfo(const std::string& userID) const;
  bool IsTempFriend(const std::string& userID) const { return GetTempFriendInfo(userID) != nullptr; }
  const Infos& GetAllTempFriendInfo() const { return tempFriends; }
  int GetTempFriendCount() const { return static_cast<int>(tempFriends.size()); }

 private:
  enum class Answer { Accept, Delete };

  Task<> Fill(Ref<FriendshipCheck> check, std::string userID) const;
  Task<> AnswerOne(std::string userID, Answer answer);
  Task<> AnswerRequests(Infos senders, Answer answer);
  Task<bool> AddFriendReq(QirFriends::Request request);
  void RemoveFriendReq(const std::string& userID);
  void OnFriendAdd(const QirFriendInfo& info);
  Task<> OnNewRequestComing(QirFriends::Request request);
  void SetState(const std::string& userID, int state);

  Infos friends, tempFriends, waitFriendShipReqList;
  std::map<std::string, QirFriends::Request> dicWaitFriendShipReq;  // the same requests, by their senders
  std::function<void()> queryFriendListCb, queryFriendReqListCb;
};
DESCRIBE_CLASS(SDKFriendModule)

}  // namespace Mordane
