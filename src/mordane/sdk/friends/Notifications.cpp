// The part of QirFriendCore that turns notifications of the friends service into callbacks.
#include "mordane/engine/Log.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/sdk/friends/FriendLists.h"
#include "mordane/sdk/friends/QirFriendConnection.h"

namespace Mordane {

namespace {

using Connection = std::shared_ptr<QirFriendConnection>;
using Delegate = QirFriendStatusChangedDelegate;

// The one current connection. A pointer here means connected or still connecting, and Online
// starts no other until Disconnect has emptied it.
struct KeptConnection {
  Connection connection;
};
Connection& GetConnection() { return Corvane::KeptState<KeptConnection>().connection; }

// Empties the slot before closing, so that Online can start a new connection at once. Does nothing
// if there is none.
void Disconnect() {
  if (const Connection closing = std::move(GetConnection())) Detach(closing->Close());
}

// Calls a copy, since a callback may replace the delegate.
void Fire(auto Delegate::* event, const auto&... arguments) {
  if (const auto callback = QirFriendCore::FriendStatusChangedDelegate().*event)
    Guard("A listener of the friends' events", [&] { callback(arguments...); });
}

// This handler and the next one ask the server first. They call nothing once their connection is closed, since the
// delegate may then belong to another account.
Task<> OnRequestNotification(Connection from, decltype(&Delegate::OnRequestAccepted) event, DovraValue body) {
  // OnNotification detaches this task and awaits no result, so errors end in the log here.
  try {
    QirFriendshipRequest request = co_await QirFriendCore::GetQirFriendshipRequest(std::move(body));
    const DovraFriendshipRequest& record = *request.FriendshipRequest;
    // GetQirFriendshipRequest leaves User null, since only the event tells which side is the other
    // player: the sender of a new request, but the recipient of one that was accepted or declined.
    const auto other = std::dynamic_pointer_cast<QirUser>(event == &Delegate::OnNewRequestComing ? record.GetUser()
                                                                                                 : record.GetFriend());
    request.FriendInfo->User = other;
    if (!from->IsClosed()) Fire(event, request);
    // Checked again after Fire, since the listener may have called Offline. Only an accepted
    // request goes on to a second callback, OnFriendAdd, with presence fetched anew.
    if (from->IsClosed() || event != &Delegate::OnRequestAccepted) co_return;
    const std::vector<QirFriendInfo> infos = co_await QirFriendCore::QueryFriendInfos({other});
    if (!from->IsClosed() && !infos.empty()) Fire(&Delegate::OnFriendAdd, infos.front());
  } catch (const std::exception& error) {
    DovraLogger::Error(error);
  }
}

Task<> OnFriendRichPresenceChangedNotification(Connection from, std::string userId) {
  try {
    const auto user = co_await QirUser::GetQuery().Include("richPresence").Get(userId);
    const std::vector<QirFriendInfo> infos = co_await QirFriendCore::QueryFriendInfos({user});
    if (!from->IsClosed() && !infos.empty()) Fire(&Delegate::OnRichPresenceChanged, userId, infos.front().RichPresence);
  } catch (const std::exception& error) {
    DovraLogger::Error(error);
  }
}

void OnFriendOnlineNotification(const DovraValue& body) {
  // A body without online, or without a textual userId, is ignored. An online that is a text, say,
  // throws instead, and the connection logs that and stays open.
  if (!body.Entries().Find("online") || !body["userId"].As<std::string>()) return;
  if (!body["online"].As<bool>()) throw std::runtime_error("online is neither true nor false");
  Fire(body["online"].IsTrue() ? &Delegate::OnFriendOnline : &Delegate::OnFriendOffline, body["userId"].Text());
}

// Disconnects before it calls the listener, which may therefore call Online right away: the slot
// is already empty.
void OnSessionEnd(const char* logLine, const std::optional<std::string>& message) {
  DovraLogger::Debug("{}", logLine);
  Disconnect();
  Fire(&Delegate::OnConnectionError, QirFriendCore::CONNECTION_ERROR_CODE, message);
}

void OnNotification(const DovraValue& frame) {
  const std::string& path = frame["header"]["path"].Text();
  // Looked up only in the branches that use it, so an unknown path or a kick needs no body.
  const auto body = [&]() -> const DovraValue& { return *Require(frame.Entries().Find("body"), "body"); };
  if (path == "friendship/request/apply")
    Detach(OnRequestNotification(GetConnection(), &Delegate::OnNewRequestComing, body()));
  else if (path == "friendship/request/accept")
    Detach(OnRequestNotification(GetConnection(), &Delegate::OnRequestAccepted, body()));
  else if (path == "friendship/request/refund")
    Detach(OnRequestNotification(GetConnection(), &Delegate::OnRequestDeclined, body()));
  else if (path == "friendship/friend/online")
    OnFriendOnlineNotification(body());
  else if (path == "friendship/rich_presence/update")
    Detach(OnFriendRichPresenceChangedNotification(GetConnection(), body()["userId"].Text()));
  else if (path == "/session/error")
    OnSessionEnd("On Session Error", body().TextOrNone());
  else if (path == "/session/kick")
    OnSessionEnd("On Session Kicked", "Disconnect by kick.");
}

}  // namespace

Task<> QirFriendCore::Online() {
  if (GetConnection()) co_return DovraLogger::Warn("Connection is connected or connecting.");
  // Stored before the first await, so that a second call made while this one is connecting finds
  // it and returns.
  const Connection connection = GetConnection() = std::make_shared<QirFriendConnection>();
  try {
    if (!co_await connection->Connect()) co_return;
    Fire(&Delegate::OnConnected);
  } catch (const std::exception& error) {
    DovraLogger::Error(error);
    // Offline and another Online may have run during the wait. The slot then holds a different
    // connection, which must stay open.
    if (GetConnection() == connection) Disconnect();
    throw;
  }
  // A listener of OnConnected may have called Offline. Setting the callbacks after that would undo
  // their clearing in Close.
  if (connection->IsClosed()) co_return;
  connection->OnNotification = OnNotification;
  connection->OnReconnected = [] { Fire(&Delegate::OnConnected); };
  connection->OnDisconnected = [] { Fire(&Delegate::OnDisconnected); };
}

void QirFriendCore::Offline() {
  Disconnect();
  ThirdPartyFriendCache::Clear();
}

}  // namespace Mordane
