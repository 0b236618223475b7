#pragma once
#include "mordane/engine/tasks/Routine.h"
#include "mordane/services/network/NetworkClient.h"
#include "mordane/services/network/NetworkMessage.h"

namespace Mordane {

// A connection to a game server. Where a function and a table are wanted, the function gets the table first, or nothing
// for null. An error in such a function is logged, and the connection goes on.
class NetworkConnection : public Counted {
 public:
  using Action = std::function<void()>;
  // One of them runs for each accepted connect, unless another connect is accepted first.
  struct Outcomes {
    Action success;  // the server has accepted, and the device has a network
    Action failure;  // also after Disconnect
    Action timeout;  // the attempt still goes on, until Disconnect
  };
  static constexpr double ConnectionTimeout = 5;  // real seconds

  explicit NetworkConnection(int id);
  Corvane::NetworkState GetState() const { return networkClient.State(); }

  // Connects, and then calls `success` or `failure`. After 5 seconds without either it calls `timeout`, and goes on
  // trying. Ignored while it is connecting or connected.
  //
  // Complete messages of an earlier connection are still delivered.
  void Connect(const std::string& ip, int port, Outcomes outcomes);
  // Connects to the last address, with the functions of Connect. A live connection stays, and delivers its messages
  // again, which it stops doing when the device loses its network.
  void Reconnect(Outcomes outcomes);
  // Disconnects, and drops the waiting messages. Throws if the message receiver calls it.
  void Disconnect();

  // Calls the function with the number and the bytes of each message, in order. It does so in each frame, for all
  // messages that have arrived.
  void SetMessageReceiver(std::function<void(uint16_t id, std::string_view payload)> receiver);
  // Calls the function once when the connection is lost or the device has no network, after all messages that arrived
  // before.
  void SetPassiveDisconnectHandler(Action handler) { passiveDisconnectHandler = std::move(handler); }
  void SendMessage(uint16_t protoID, std::string_view protoData);  // dropped while nothing is connected
  // Lets go of the functions that were set. They keep a table of the scripts alive, which often holds the connection
  // itself, so neither would ever go.
  void DropCallbacks();

  const int ID;

 private:
  void Open(FunctionRef<void()> connect, Outcomes outcomes);
  // Each routine ends once its number is no longer the last one.
  Routine CheckNetworkConnection(uint64_t number, Outcomes outcomes);
  Routine Update(uint64_t number);
  void DeliverMessages();

  NetworkMessageQueue receivedMessages;
  Corvane::NetworkClient networkClient;  // declared after the queue, which it fills until it is destroyed
  std::shared_ptr<const std::function<void(uint16_t, std::string_view)>> messageReceiver;
  Action passiveDisconnectHandler;
  uint64_t lastCheck = 0, lastDelivery = 0;
  uint64_t endedCheck = 0;  // the value of lastCheck in the last Disconnect
  bool isHandlingReceivedMessage = false;
  std::string sending;
};
DESCRIBE_CLASS(NetworkConnection)

}  // namespace Mordane
