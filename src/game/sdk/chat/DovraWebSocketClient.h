#pragma once
#include "engine/net/WebSocket.h"
#include "sdk/cloud/DovraCore.h"

namespace Mordane {

// A WebSocket for tasks, with time limits and a log, that can be connected again and again.
class DovraWebSocketClient {
 public:
  static constexpr int ConnectTimeout = 10'000, CloseTimeout = 5'000;

  // In the place of an earlier connection. The client must live until this is done; Close makes it fail.
  Task<> Connect(std::string server, std::string subProtocol = {}, HttpHeaders headers = {}, int keepAliveSeconds = 0);
  // Never done when the connection is replaced first: wait for it with a time limit.
  Task<> Send(std::string bytes, WebSocket::Kind kind = WebSocket::Kind::Text);
  // Detaches both callbacks at once, and never fails. The client need not outlive it.
  Task<> Close();

  std::function<void(std::string_view message)> OnMessage;
  std::function<void()> OnClose;  // the connection has ended without Close

 private:
  std::shared_ptr<WebSocket> socket;
};

// Calls `connect` until it no longer fails, ten seconds apart, and `renewRouter` after each ten failures. Answers what
// `connect` did: false gives up, as a connection does that was closed meanwhile.
Task<bool> KeepReconnecting(std::function<Task<bool>()> connect, std::function<void()> renewRouter);

}  // namespace Mordane
