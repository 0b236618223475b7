/*
 * Runs the main thread's side of a game server connection. The socket fills a message queue from
 * its own thread, while routines look once a frame at how a connect went, deliver the queue and
 * report a loss. An accepted connect starts a check, and a successful check starts the delivery.
 * Routines are not cancelled: each compares its number with a counter and ends once a newer number
 * is given out. The network manager must be initialized before a connect, since it hosts the
 * routines.
 */
#include "mordane/services/network/NetworkConnection.h"

#include "mordane/engine/Application.h"
#include "mordane/engine/Clock.h"
#include "mordane/engine/Log.h"
#include "mordane/services/ScriptTasks.h"
#include "mordane/services/network/NetworkManager.h"

namespace Mordane {

using Corvane::NetworkState;

// Above 0 while an outcome or disconnect handler of any connection runs. A check started from
// inside one then waits a frame.
static int runningCallbacks = 0;

// Takes the callback by value, so the handler may be replaced or dropped while it runs.
static void Run(NetworkConnection::Action callback) {
  ++runningCallbacks;
  if (callback) Guard("network connection", callback);
  --runningCallbacks;
}

// Both functions run on the sockets' thread, so the queue is used by two threads.
NetworkConnection::NetworkConnection(int id)
    : ID(id),
      networkClient({[this](std::string_view bytes) { receivedMessages.ParseMessage(bytes); },
                     [this] { return receivedMessages.IsFull(); }}) {}

void NetworkConnection::Connect(const std::string& ip, int port, Outcomes outcomes) {
  NetworkManager::SetIP(ip);
  Open([&] { networkClient.Connect(ip, port); }, std::move(outcomes));
}

void NetworkConnection::Reconnect(Outcomes outcomes) {
  // Ends the current delivery. On a live connection, messages then wait in the queue until the new
  // check succeeds and starts another one.
  ++lastDelivery;
  if (GetState() != NetworkState::Connected)
    Open([&] { networkClient.Reconnect(); }, std::move(outcomes));
  else
    NetworkManager::GetHost().StartRoutine(CheckNetworkConnection(++lastCheck, std::move(outcomes)));
}

void NetworkConnection::Open(FunctionRef<void()> connect, Outcomes outcomes) {
  NetworkManager& host = NetworkManager::GetHost();  // first, since it throws without a manager
  // The new outcomes are discarded here, and a check that is already running keeps its own.
  if (!networkClient.IsClosed()) return;
  // Must come before the connect: the start of a message that was cut off would otherwise be
  // joined to the first bytes from the new connection.
  receivedMessages.DropPartialMessage();
  connect();
  host.StartRoutine(CheckNetworkConnection(++lastCheck, std::move(outcomes)));
}

void NetworkConnection::Disconnect() {
  if (isHandlingReceivedMessage)
    throw std::logic_error(
        "在处理接受到的消息的回调里面触发了断开连接的操作,即在foreach里进行了删除操作 "
        "(the receiver of a message can't disconnect)");
  ++lastDelivery;
  // Lets a pending check report `failure` instead of waiting for the timeout. If lastCheck is 3,
  // check 3 ends so, while the next connect gets 4 and is not affected.
  endedCheck = lastCheck;
  networkClient.Disconnect();
  // Cleared after the socket is closed, when its thread can add nothing more.
  receivedMessages.Clear();
}

void NetworkConnection::SetMessageReceiver(std::function<void(uint16_t, std::string_view)> receiver) {
  // Each call makes a new pointer, by which DeliverMessages notices a change.
  messageReceiver = receiver ? std::make_shared<decltype(receiver)>(std::move(receiver)) : nullptr;
}

void NetworkConnection::DropCallbacks() {
  messageReceiver = nullptr;
  passiveDisconnectHandler = nullptr;
}

void NetworkConnection::SendMessage(uint16_t protoID, std::string_view protoData) {
  NetworkSendMessage::Build(sending, protoID, protoData);
  // The client copies the bytes or drops them, so the next message may reuse the buffer at once.
  networkClient.Send(sending);
}

Routine NetworkConnection::CheckNetworkConnection(uint64_t number, Outcomes outcomes) {
  // Keeps the connection alive while the routine waits, even if the manager has removed it.
  const Ref held = this;
  const double began = Clock::UptimeSeconds();
  // Waits a frame, so that a loss is told before a connect that succeeds at once, and a script that connects again
  // after each failure does not recurse.
  if (GetState() != NetworkState::ConnectFailure || runningCallbacks > 0 || isHandlingReceivedMessage)
    co_await NextFrame();
  while (number == lastCheck) {
    const NetworkState state = GetState();
    if (state == NetworkState::ConnectFailure || number == endedCheck) co_return Run(outcomes.failure);
    // After an error, the server had accepted the connection, and may have said why it closed it.
    const bool wasAccepted = state == NetworkState::Connected || state == NetworkState::Error;
    // An error also leads to `success`, so that Update can deliver what arrived before it and then
    // tell the loss. Without a network, the loop goes on until the timeout.
    if (wasAccepted && Application::isNetworkReachable) {
      Run(outcomes.success);
      // `success` may have disconnected or connected again, and then this check must not start a
      // delivery.
      if (number == lastCheck && number != endedCheck) NetworkManager::GetHost().StartRoutine(Update(++lastDelivery));
      co_return;
    }
    // Ends the check but not the attempt. If the server accepts later, Reconnect finds a live
    // connection and starts a new check.
    if (Clock::UptimeSeconds() - began > ConnectionTimeout) co_return Run(outcomes.timeout);
    co_await NextFrame();
  }
}

Routine NetworkConnection::Update(uint64_t number) {
  const Ref held = this;
  const uint64_t check = lastCheck;
  while (number == lastDelivery) {
    // A script may notice a loss first and connect again. What the server sends then waits for `success`.
    const bool isConnected = GetState() == NetworkState::Connected, isRenewed = isConnected && check != lastCheck;
    // The state is read before the delivery, so once the socket is seen closed, the queue already
    // holds its last message. If this routine began under check 1 and lastCheck is now 2 with a
    // live socket, it only tells the old loss and leaves the messages to the routine that check 2
    // starts.
    const bool isLost = isRenewed || !isConnected || !Application::isNetworkReachable;
    if (!isRenewed) DeliverMessages();  // also those that came before the loss
    // The receiver may have called Reconnect during the delivery, which makes this routine
    // outdated.
    if (isLost && number == lastDelivery) co_return Run(passiveDisconnectHandler);
    co_await NextFrame();
  }
}

void NetworkConnection::DeliverMessages() {
  isHandlingReceivedMessage = true;
  auto receiver = messageReceiver;  // a copy, since it may replace itself
  receivedMessages.Deliver([&](const NetworkReceiveMessage& message) {
    // A receiver set during one message gets the next one. After DropCallbacks, the rest of the
    // messages reach nobody.
    if (receiver != messageReceiver) receiver = messageReceiver;
    if (receiver) Guard("message receiver", [&] { (*receiver)(message.ID, message.Body); });
  });
  isHandlingReceivedMessage = false;
  // The client stops reading while the queue is full, so it has to be woken after the delivery.
  networkClient.ResumeReceiving();
}

static NetworkConnection::Outcomes OutcomesOf(const ScriptValue& success, const ScriptValue& failure,
                                              const ScriptValue& timeout, const ScriptValue& table) {
  // A missing function becomes an empty action, which Run skips.
  return {BindToTable(table, success), BindToTable(table, failure), BindToTable(table, timeout)};
}

// Here the table comes after the functions, and may be left out.
SCRIPT_CLASS(NetworkConnection, FUNCTION("New", [](int id) { return New<NetworkConnection>(id); }),
             COMPUTED("ID", [](NetworkConnection& self) { return self.ID; }), READ_ONLY(State), OPERATION(Disconnect),
             OPERATION(SendMessage),
             FUNCTION("Connect",
                      [](NetworkConnection& self, const std::string& ip, int port, ScriptValue success,
                         ScriptValue failure, ScriptValue timeout,
                         ScriptValue table) { self.Connect(ip, port, OutcomesOf(success, failure, timeout, table)); }),
             FUNCTION("Reconnect",
                      [](NetworkConnection& self, ScriptValue success, ScriptValue failure, ScriptValue timeout,
                         ScriptValue table) { self.Reconnect(OutcomesOf(success, failure, timeout, table)); }),
             FUNCTION("SetMessageReceiver",
                      [](NetworkConnection& self, ScriptValue function, ScriptValue table) {
                        // Without a function this removes the receiver.
                        self.SetMessageReceiver(BindToTable<uint16_t, std::string_view>(table, function));
                      }),
             FUNCTION("SetPassiveDisconnectHandler",
                      [](NetworkConnection& self, ScriptValue function, ScriptValue table) {
                        self.SetPassiveDisconnectHandler(BindToTable(table, function));
                      }))

}  // namespace Mordane
