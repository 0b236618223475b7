#pragma once
#include "engine/tasks/Routine.h"
#include "services/network/NetworkClient.h"
#include "services/network/NetworkMessage.h"

namespace Mordane {

// A connection to a game server, as the scripts drive it. All callbacks run on the main thread; an error in one is
// logged and the connection goes on.
class NetworkConnection : public Counted {
 public:
  using Action = std::function<void()>;
  // One of them runs for each connect that is accepted, unless another one is accepted first.
  struct Outcomes {
    Action success, failure;
    Action timeout;  // the attempt goes on all the same, until Disconnect
  };
  static constexpr double ConnectionTimeout = 5;  // real seconds

  explicit NetworkConnection(int id);
  Corvane::NetworkState GetState() const { return networkClient.State(); }

  // Refused in silence while it connects or is connected. Complete frames of an earlier connection are still delivered.
  void Connect(const std::string& ip, int port, Outcomes outcomes);
  // To the last address. It stops the delivery even when it is refused.
  void Reconnect(Outcomes outcomes);
  // Drops the frames that wait. Throws inside the message receiver.
  void Disconnect();

  // Once a frame it gets all that has come, in order.
  void SetMessageReceiver(std::function<void(uint16_t id, std::string_view payload)> receiver);
  // Runs once when the connection is found lost, or the device without any network; delivery has then ended.
  void SetPassiveDisconnectHandler(Action handler) { passiveDisconnectHandler = std::move(handler); }
  void SendMessage(uint16_t protoID, std::string_view protoData);

  const int ID;

 private:
  void Open(FunctionRef<void()> connect, Outcomes outcomes);
  // Each routine ends when its number is no longer the last one.
  Routine CheckNetworkConnection(uint64_t number, Outcomes outcomes);
  Routine Update(uint64_t number);
  void DeliverMessages();

  NetworkMessageQueue receivedMessages;
  Corvane::NetworkClient networkClient;  // after the queue, which it fills until its own end
  std::shared_ptr<const std::function<void(uint16_t, std::string_view)>> messageReceiver;
  Action passiveDisconnectHandler;
  uint64_t lastCheck = 0, lastDelivery = 0;
  bool isHandlingReceivedMessage = false;
  std::string sending;
};
DESCRIBE_CLASS(NetworkConnection)

}  // namespace Mordane
