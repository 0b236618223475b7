#include "mordane/services/SDKFriendModule.h"

#include <ranges>
#include <set>

#include "mordane/characters/EventSystem.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/services/ScriptTasks.h"

namespace Mordane {

namespace {

constexpr int PageSize = 100;

auto HasId(const std::string& userID) {
  return [&userID](const Ref<FriendInfo>& info) { return info->userID == userID; };
}

Ref<FriendInfo> Find(const SDKFriendModule::Infos& infos, const std::string& userID) {
  const auto found = std::ranges::find_if(infos, HasId(userID));
  return found == infos.end() ? nullptr : *found;
}

void TellOfRequests(bool isNew) {
  EventParameter& parameter = EventSystem::GetDefaultParameter();
  parameter.value1 = isNew;
  EventSystem::SendEvent(EventType::SDKRefreshFriendReq, parameter);
}

}  // namespace

FriendInfo::FriendInfo(const QirFriendInfo& info)
    : userID(Require(info.User, "user")->ObjectId),
      headUrl(info.User->Get("avater").TextOrNone()),
      name(info.User->GetUsername()),
      state(info.Online) {}

Task<> SDKFriendModule::Init() {
  const Session session(*this);
  const Ref self = this;
  QirFriendStatusChangedDelegate& heard = QirFriendCore::FriendStatusChangedDelegate() = {};
  heard.OnFriendAdd = [self](const QirFriendInfo& info) { self->OnFriendAdd(info); };
  heard.OnNewRequestComing = [self](const QirFriendshipRequest& request) {
    Detach(self->OnNewRequestComing(request.FriendshipRequest));
  };
  heard.OnRequestAccepted = [self](const QirFriendshipRequest&) {
    Detach(self->QueryFriendList());
    TellOfRequests(false);
  };
  heard.OnFriendOnline = [self](const std::string& userID) { self->SetState(userID, 1); };
  heard.OnFriendOffline = [self](const std::string& userID) { self->SetState(userID, 0); };
  co_await QirFriendCore::Online();
  if (session.HasEnded()) co_return;
  Detach(QueryFriendList());
  Detach(QueryFriendReqList());
}

void SDKFriendModule::SetFriendCallBack(std::function<void()> queryFriendCb, std::function<void()> queryFriendReqCb) {
  queryFriendListCb = std::move(queryFriendCb);
  queryFriendReqListCb = std::move(queryFriendReqCb);
}

void SDKFriendModule::OnDestroy() {
  EndSession();
  QirFriendCore::Offline();
  QirFriendCore::FriendStatusChangedDelegate() = {};
}

void SDKFriendModule::ResetData() {
  OnDestroy();
  friends = tempFriends = waitFriendShipReqList = {};
  dicWaitFriendShipReq.clear();
  answeredReqs.clear();
  EventSystem::GetDefaultParameter().StringValue1.clear();  // may still contain the last sender
}

Task<> SDKFriendModule::QueryFriendList() {
  const Session session(*this);
  const int query = ++lastQuery;
  const std::vector<QirFriendInfo> found = co_await QirFriends::QueryFriendList(0, PageSize);
  if (session.HasEnded() || query < oldestQuery) co_return;
  oldestQuery = query;
  friends.clear();
  std::set<std::string> ids;  // the server may name somebody twice
  for (const QirFriendInfo& info : found)
    if (ids.insert(info.User->ObjectId).second) friends.push_back(New<FriendInfo>(info));
  if (const auto callback = queryFriendListCb) callback();
}

// Call it after a change of the list, which the answers to earlier queries may lack.
void SDKFriendModule::Refresh() {
  oldestQuery = lastQuery + 1;
  Detach(QueryFriendList());
}

Ref<FriendInfo> SDKFriendModule::GetFriendInfo(const std::string& userID) const { return Find(friends, userID); }

SDKFriendModule::Infos SDKFriendModule::GetFriendInfoByName(const std::string& name) const {
  Infos found = friends;
  std::erase_if(found, [&](const Ref<FriendInfo>& info) { return info->name.find(name) == std::string::npos; });
  return found;
}

Ref<FriendshipCheck> SDKFriendModule::CheckFriendShip(const std::string& userID) const {
  const Ref<FriendshipCheck> check = New<FriendshipCheck>();
  Detach(Fill(check, userID));
  return check;
}

Task<> SDKFriendModule::Fill(Ref<FriendshipCheck> check, std::string userID) const {
  const Session session(*this);
  try {
    const bool isFriend = co_await QirFriends::CheckFriendship(userID);
    check->IsFaulted = session.HasEnded();
    check->Result = isFriend && !check->IsFaulted;
    check->IsCompleted = true;
  } catch (const std::exception&) {
    check->IsCompleted = check->IsFaulted = true;
    throw;
  }
}

Task<> SDKFriendModule::DeleteFriend(std::string aimUserID) {
  if (aimUserID.empty()) co_return;
  const Session session(*this);
  co_await QirFriends::DeleteFriend(aimUserID);
  if (session.HasEnded()) co_return;
  std::erase_if(friends, HasId(aimUserID));
  Refresh();
  EventSystem::SendEvent(EventType::SDKRefreshFriend, EventSystem::GetDefaultParameter());
}

void SDKFriendModule::OnFriendAdd(const QirFriendInfo& info) {
  std::erase_if(tempFriends, HasId(info.User->ObjectId));
  if (!IsFriendShip(info.User->ObjectId)) friends.push_back(New<FriendInfo>(info));
  RemoveFriendReq(info.User->ObjectId);
  Refresh();
}

void SDKFriendModule::SetState(const std::string& userID, int state) {
  if (const Ref<FriendInfo> info = GetFriendInfo(userID)) info->state = state;
}

Task<> SDKFriendModule::QueryFriendReqList() {
  const Session session(*this);
  const size_t answersBefore = answeredReqs.size();
  const std::vector<QirFriendshipRequest> requests =
      co_await QirFriends::QueryFriendRequestWithFriendStateList(DovraFriendshipRequest::STATUS_PENDING, 0, PageSize);
  if (session.HasEnded()) co_return;
  waitFriendShipReqList.clear();
  dicWaitFriendShipReq.clear();
  for (const QirFriendshipRequest& request : requests)
    if (!co_await AddFriendReq(request.FriendshipRequest, answersBefore)) co_return;
  if (const auto callback = queryFriendReqListCb) callback();
}

// Looks up the sender first. Returns false if the session has ended meanwhile. `answersBefore` is the size of
// answeredReqs when the server was asked: a request that the player has answered since then stays away.
Task<bool> SDKFriendModule::AddFriendReq(QirFriends::Request request, size_t answersBefore) {
  const Session session(*this);
  const auto sender = std::dynamic_pointer_cast<QirUser>(request->GetUser());
  const std::optional<QirFriendInfo> found = co_await QirFriendCore::SearchUserById(Require(sender, "user")->ObjectId);
  if (session.HasEnded()) co_return false;
  if (std::ranges::count(answeredReqs | std::views::drop(answersBefore), request->ObjectId)) co_return true;
  const Ref<FriendInfo> info = New<FriendInfo>(found.value_or(QirFriendInfo{{}, sender}));
  dicWaitFriendShipReq[sender->ObjectId] = request;
  if (Find(waitFriendShipReqList, sender->ObjectId))
    std::ranges::replace_if(waitFriendShipReqList, HasId(sender->ObjectId), info);
  else
    waitFriendShipReqList.push_back(info);
  co_return true;
}

void SDKFriendModule::RemoveFriendReq(const std::string& userID) {
  dicWaitFriendShipReq.erase(userID);
  std::erase_if(waitFriendShipReqList, HasId(userID));
}

Task<> SDKFriendModule::OnNewRequestComing(QirFriends::Request request) {
  if (co_await AddFriendReq(request, answeredReqs.size())) TellOfRequests(true);
}

Task<> SDKFriendModule::RequestAddFriend(std::string aimUserID) {
  if (!aimUserID.empty()) co_await QirFriends::AddFriend(aimUserID);
}

Task<> SDKFriendModule::AnswerOne(std::string userID, Answer answer) {
  if (const Ref<FriendInfo> sender = Find(waitFriendShipReqList, userID)) co_await AnswerRequests({sender}, answer);
}

Task<> SDKFriendModule::AnswerRequests(Infos senders, Answer answer) {
  const Session session(*this);
  for (const Ref<FriendInfo>& sender : senders) {
    const auto held = dicWaitFriendShipReq.find(sender->userID);
    if (held == dicWaitFriendShipReq.end()) continue;
    const QirFriends::Request request = held->second;
    co_await (answer == Answer::Accept ? QirFriends::AcceptFriendshipRequest(request)
                                       : QirFriends::DeleteFriendshipRequest(request));
    if (session.HasEnded()) co_return;
    answeredReqs.push_back(request->ObjectId);
    RemoveFriendReq(sender->userID);
  }
  if (answer == Answer::Accept) Detach(QueryFriendList());
  TellOfRequests(false);
}

void SDKFriendModule::AddTempFriend(Ref<FriendInfo> info) {
  if (IsTempFriend(Require(info, "info")->userID)) return;
  tempFriends.push_back(info);
  EventParameter& parameter = EventSystem::GetDefaultParameter();
  parameter.Fill(1, info->userID);
  EventSystem::SendEvent(EventType::SDKAddFriendItem, parameter);
}

Ref<FriendInfo> SDKFriendModule::GetTempFriendInfo(const std::string& userID) const {
  return Find(tempFriends, userID);
}

using OptionalId = std::optional<std::string>;

SCRIPT_CLASS(SDKFriendModule, OPERATION(Init), OPERATION(OnDestroy), OPERATION(QueryFriendList),
             OPERATION(GetFriendCount), OPERATION(GetFriendInfo), OPERATION(GetAllFriendList),
             OPERATION(GetFriendInfoByName), OPERATION(IsFriendShip), OPERATION(CheckFriendShip),
             OPERATION(QueryFriendReqList), OPERATION(GetAllFriendReqList), OPERATION(AcceptFriendRequest),
             OPERATION(DeleteFriendshipRequest), OPERATION(ConfirmAllFriendReq), OPERATION(CancelAllFriendReq),
             OPERATION(AddTempFriend), OPERATION(GetTempFriendInfo), OPERATION(GetAllTempFriendInfo),
             OPERATION(GetTempFriendCount),
             FUNCTION("SetFriendCallBack",
                      [](Self& self, ScriptValue table, ScriptValue friendsCb, ScriptValue requestsCb) {
                        self.SetFriendCallBack(BindToTable(table, friendsCb), BindToTable(table, requestsCb));
                      }),
             FUNCTION("RequestAddFriend",
                      [](Self& self, OptionalId id) { Detach(self.RequestAddFriend(id.value_or(""))); }),
             FUNCTION("DeleteFriend", [](Self& self, OptionalId id) { Detach(self.DeleteFriend(id.value_or(""))); }),
             FUNCTION("BlockFriend", [](Self&, std::string id) { Detach(QirFriends::BlockFriend(id)); }),
             FUNCTION("UnBlockFriend", [](Self&, std::string id) { Detach(QirFriends::UnblockFriend(id)); }),
             // Asks the server for the blocked players, but scripts can't see the answer.
             FUNCTION("QueryBlockList", [](Self&) { Detach(QirFriends::QueryBlockList(0, PageSize)); }))

}  // namespace Mordane
