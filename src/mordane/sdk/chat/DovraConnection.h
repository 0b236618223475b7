#pragma once
#include "mordane/sdk/chat/DovraWebSocketClient.h"

namespace Mordane {

namespace ChatWire {
class GenericCommand;
}

// The connection to the chat service, which all chat clients share. It finds the server, matches replies to requests,
// checks that the server still answers, and reconnects after a loss as long as anybody uses it.
class DovraConnection : public std::enable_shared_from_this<DovraConnection> {
 public:
  using Command = ChatWire::GenericCommand;
  static constexpr const char* SubProtocol = "dovra.protobuf2.3";
  static constexpr int RequestTimeout = 10'000, PingInterval = 180'000, PulseInterval = 90'000, PulseTimeout = 360'000;

  // A client with an open session.
  struct Listener {
    virtual ~Listener() = default;
    virtual void HandleCommand(const Command& command) = 0;
    virtual void HandleDisconnected() = 0;
    virtual void HandleReconnected() = 0;
  };

  // Each Acquire needs one Release. The last Release closes the connection for good.
  static std::shared_ptr<DovraConnection> Acquire();
  void Release();

  // Done at once if the connection is open.
  Task<> Connect();
  bool IsOpen() const { return state == State::Open; }

  // The listener gets what the server pushes for this id. It replaces an earlier one.
  void Register(const std::string& id, std::weak_ptr<Listener> listener) { listeners[id] = std::move(listener); }
  void Unregister(const std::string& id, const Listener& listener);

  // Returns the reply; throws a DovraException if the server refuses. An idempotent request shares the reply of an
  // equal one that is still waiting.
  Task<Command> Request(Command command);
  // For commands without a reply.
  Task<> Send(const Command& command);
  // Handles one message of the server.
  void Receive(std::string_view bytes);

 private:
  enum class State { None, Connecting, Open, Closed };
  struct Route {
    std::string server, secondary;
    int64_t validUntil = 0;
  };
  struct Waiting {
    TaskSource<Command> answer;
    std::string shareKey;  // requests with equal texts share a reply; empty to share none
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
