#pragma once
#include "mordane/engine/net/WebSocket.h"
#include "mordane/sdk/cloud/DovraCore.h"

namespace Mordane {

// A WebSocket for tasks, with time limits and a log, that can be connected again and again.
class DovraWebSocketClient {
 public:
  static constexpr int ConnectTimeout = 10'000, CloseTimeout = 5'000;

  // Replaces an earlier connection. The client must exist until the task is done. Close makes the task fail.
  Task<> Connect(std::string server, std::string subProtocol = {}, HttpHeaders headers = {}, int keepAliveSeconds = 0);
  // The task never ends if the connection is replaced first, so wait for it with a time limit.
  Task<> Send(std::string bytes, WebSocket::Kind kind = WebSocket::Kind::Text);
  // Removes both callbacks at once, and never fails. The client need not outlive the task.
  Task<> Close();
  // Calls `connect` every ten seconds until it no longer throws, and `renewRouter` after every ten failures. The first
  // call comes at once, but not within ten seconds after the last reconnect: some servers accept a connection only to
  // end it. Returns the result of `connect`, which is false if the connection was closed meanwhile. The client must
  // exist until the task is done.
  Task<bool> KeepReconnecting(std::function<Task<bool>()> connect, std::function<void()> renewRouter);

  std::function<void(std::string_view message)> OnMessage;
  std::function<void()> OnClose;  // the connection has ended without Close

 private:
  std::shared_ptr<WebSocket> socket;
  int64_t nextReconnect = 0;  // the uptime from which KeepReconnecting may call `connect`
};

}  // namespace Mordane
