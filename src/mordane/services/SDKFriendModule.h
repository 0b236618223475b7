#pragma once
#include "mordane/sdk/friends/QirFriends.h"
#include "mordane/services/PlayerModule.h"

namespace Mordane {

// Another player, as shown by the scripts.
struct FriendInfo : Counted {
  FriendInfo() = default;
  explicit FriendInfo(const QirFriendInfo& info);

  std::string userID;
  std::optional<std::string> headUrl;
  std::string name;
  int state = 0;  // 1 if online
};
DESCRIBE(FriendInfo, userID, headUrl, name, state)

// The result of CheckFriendShip. Scripts wait until IsCompleted is true.
struct FriendshipCheck : Counted {
  bool IsCompleted = false, IsFaulted = false, Result = false;
};
DESCRIBE(FriendshipCheck, IsCompleted, IsFaulted, Result)

// The player's friends, the requests that wait for an answer, and temporary friends from the chat. Reports changes to
// the scripts with the events SDKAddFriendItem, SDKRefreshFriendReq and SDKRefreshFriend. A failed operation sends no
// event and calls no callback.
class SDKFriendModule : public PlayerModule {
 public:
  using Infos = std::vector<Ref<FriendInfo>>;  // in the order in which they were added

  // Goes online and fetches friends and requests.
  Task<> Init();
  // Sets the functions that are called after each refresh of the friends, and of the requests.
  void SetFriendCallBack(std::function<void()> queryFriendCb, std::function<void()> queryFriendReqCb);
  // Goes offline. Operations that still run have no further effect.
  void OnDestroy();
  void ResetData() override;

  Task<> QueryFriendList();  // refreshes the list of friends
  int GetFriendCount() const { return static_cast<int>(friends.size()); }
  Ref<FriendInfo> GetFriendInfo(const std::string& userID) const;  // null for anybody else
  const Infos& GetAllFriendList() const { return friends; }
  Infos GetFriendInfoByName(const std::string& name) const;  // the friends whose name contains this text
  bool IsFriendShip(const std::string& userID) const { return GetFriendInfo(userID) != nullptr; }
  Ref<FriendshipCheck> CheckFriendShip(const std::string& userID) const;  // asks the server, not the list
  Task<> DeleteFriend(std::string aimUserID);

  Task<> QueryFriendReqList();                                                // refreshes the list of requests
  const Infos& GetAllFriendReqList() const { return waitFriendShipReqList; }  // who has sent the requests
  // Asks another player to become a friend.
  Task<> RequestAddFriend(std::string aimUserID);
  Task<> AcceptFriendRequest(std::string userID) { return AnswerOne(std::move(userID), Answer::Accept); }
  Task<> DeleteFriendshipRequest(std::string userID) { return AnswerOne(std::move(userID), Answer::Delete); }
  // Accepts all requests. Those that arrive meanwhile stay.
  Task<> ConfirmAllFriendReq() { return AnswerRequests(waitFriendShipReqList, Answer::Accept); }
  // Refuses all requests. Those that arrive meanwhile stay.
  Task<> CancelAllFriendReq() { return AnswerRequests(waitFriendShipReqList, Answer::Delete); }

  void AddTempFriend(Ref<FriendInfo> info);
  Ref<FriendInfo> GetTempFriendInfo(const std::string& userID) const;  // null for anybody else
  bool IsTempFriend(const std::string& userID) const { return GetTempFriendInfo(userID) != nullptr; }
  const Infos& GetAllTempFriendInfo() const { return tempFriends; }
  int GetTempFriendCount() const { return static_cast<int>(tempFriends.size()); }

 private:
  enum class Answer { Accept, Delete };

  void Refresh();
  Task<> Fill(Ref<FriendshipCheck> check, std::string userID) const;
  Task<> AnswerOne(std::string userID, Answer answer);
  Task<> AnswerRequests(Infos senders, Answer answer);
  Task<bool> AddFriendReq(QirFriends::Request request, size_t answersBefore);
  void RemoveFriendReq(const std::string& userID);
  void OnFriendAdd(const QirFriendInfo& info);
  Task<> OnNewRequestComing(QirFriends::Request request);
  void SetState(const std::string& userID, int state);

  Infos friends, tempFriends, waitFriendShipReqList;
  // Numbers of queries for the list of friends: the last one, and the oldest whose answer still counts.
  int lastQuery = 0, oldestQuery = 0;
  std::map<std::string, QirFriends::Request> dicWaitFriendShipReq;  // the same requests, by the sender's id
  std::vector<std::string> answeredReqs;                            // ids of those that the player has answered
  std::function<void()> queryFriendListCb, queryFriendReqListCb;
};
DESCRIBE_CLASS(SDKFriendModule)

}  // namespace Mordane
