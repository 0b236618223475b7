#pragma once
#include "mordane/sdk/chat/DovraWebSocketClient.h"

namespace Mordane {

struct QirFriendsConfig {
  int Enabled = 0;
  std::string WebSocketUrl;
  bool NeedWebSocket() const { return Enabled == 1; }
};

// The socket on which the friends service notifies the current user. It reconnects after a loss, until it is closed.
// Always hold it in a shared pointer.
class QirFriendConnection : public std::enable_shared_from_this<QirFriendConnection> {
 public:
  static constexpr int SEND_TIMEOUT = 10'000, KEEP_ALIVE_INTERVAL = 45;

  // Returns false if the service needs no socket, or if this was closed meanwhile.
  Task<bool> Connect();
  Task<> SendText(std::string text) { return Within(SEND_TIMEOUT, client.Send(std::move(text)), "Send text time out"); }
  // Closes it for good, without calling a callback.
  Task<> Close();
  bool IsClosed() const { return isClosed; }

  std::function<void(const DovraValue& frame)> OnNotification;
  std::function<void()> OnDisconnected, OnReconnected;

 private:
  void OnWebSocketClientMessage(std::string_view text);
  Task<> Reconnect();

  std::optional<QirFriendsConfig> config;  // fetched once, and again after ten failed attempts
  DovraWebSocketClient client;
  bool isClosed = false;
};

}  // namespace Mordane
