#pragma once
#include "sdk/chat/DovraWebSocketClient.h"

namespace Mordane {

namespace ChatWire {
class GenericCommand;
}

// The one connection to the chat service, which all chat clients share. It finds the server, pairs answers with their
// requests, watches the server's pulse, and connects again after a loss for as long as anybody uses it.
class DovraConnection : public std::enable_shared_from_this<DovraConnection> {
 public:
  using Command = ChatWire::GenericCommand;
  static constexpr const char* SubProtocol = "dovra.protobuf2.3";
  static constexpr int RequestTimeout = 10'000, PingInterval = 180'000, PulseInterval = 90'000, PulseTimeout = 360'000;

  // Who has an open session.
  struct Listener {
    virtual ~Listener() = default;
    virtual void HandleCommand(const Command& command) = 0;
    virtual void HandleDisconnected() = 0;
    virtual void HandleReconnected() = 0;
  };

  // Each Acquire is followed by one Release; the last one closes the connection for good.
  static std::shared_ptr<DovraConnection> Acquire();
  void Release();

  // Done at once when it is open.
  Task<> Connect();
  bool IsOpen() const { return state == State::Open; }

  // Pushes for this id go to the listener, in the place of an earlier one.
  void Register(const std::string& id, std::weak_ptr<Listener> listener) { listeners[id] = std::move(listener); }
  void Unregister(const std::string& id, const Listener& listener);

  // The answer; a refusal is a DovraException. A request that does the same however often it is sent shares the answer
  // of its like that still waits.
  Task<Command> Request(Command command);
  // For commands without an answer.
  Task<> Send(const Command& command);
  // One message of the server.
  void Receive(std::string_view bytes);

 private:
  enum class State { None, Connecting, Open, Closed };
  struct Route {
    std::string server, secondary;
    int64_t validUntil = 0;
  };
  struct Waiting {
    TaskSource<Command> answer;
    std::string likeness;  // empty when it shares with none
  };

  Task<> FindRoute();
  Task<> Open();
  Task<> WatchPulse();
  void Disconnect(State next);
  Task<> Reconnect();
  Task<bool> TryAgain();
  void TellListeners(void (Listener::*event)());

  State state = State::None;
  int users = 0;
  int openings = 0;  // tells one connection from the next
  int32_t serial = 0;
  int64_t lastPong = 0;
  bool isReconnecting = false;
  Route route;
  std::optional<Task<>> opening;
  DovraWebSocketClient socket;
  std::map<int32_t, std::shared_ptr<Waiting>> waiting;
  std::map<std::string, std::weak_ptr<Listener>> listeners;
};

}  // namespace Mordane
