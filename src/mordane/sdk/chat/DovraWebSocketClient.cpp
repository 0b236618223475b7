#include "mordane/sdk/chat/DovraWebSocketClient.h"

#include "mordane/engine/Clock.h"

namespace Mordane {

static WebSocket::Done Completing(const TaskSource<>& source) {
  return [source](const std::string& error) {
    error.empty() ? source.SetResult() : source.SetError(std::make_exception_ptr(std::runtime_error(error)));
  };
}

Task<> DovraWebSocketClient::Connect(std::string server, std::string subProtocol, HttpHeaders headers,
                                     int keepAliveSeconds) {
  const std::string shown = server.substr(0, server.find('?'));  // the query may hold a token
  DovraLogger::Debug("Connecting WebSocket: {}", shown);
  const TaskSource<> opened;
  socket = std::make_shared<WebSocket>(WebSocket::Options{server, subProtocol, headers, keepAliveSeconds, Http::caFile},
                                       Completing(opened));
  const auto made = socket;
  try {
    co_await Within(ConnectTimeout, opened.GetTask(), "Connect timeout");
  } catch (const std::exception&) {
    if (socket == made) socket = nullptr;
    throw;
  }
  if (socket != made) throw std::runtime_error("the socket was closed while it connected");
  DovraLogger::Debug("Connected WebSocket: {}", shown);

  // Both call a copy, since a callback may close this client or destroy its owner.
  socket->onMessage = [this](std::string_view message) {
    if (const auto callback = OnMessage) callback(message);
  };
  socket->onEnd = [this](int closeCode, const std::string& error) {
    error.empty() ? DovraLogger::Debug("Receive Closed: {}", closeCode) : DovraLogger::Error(error);
    socket = nullptr;
    if (const auto callback = OnClose) callback();
  };
}

Task<> DovraWebSocketClient::Send(std::string bytes, WebSocket::Kind kind) {
  const TaskSource<> sent;
  if (socket)
    socket->Send(std::move(bytes), kind, Completing(sent));
  else
    Completing(sent)("the socket is closed");
  return sent.GetTask();
}

Task<> DovraWebSocketClient::Close() {
  DovraLogger::Debug("Closing WebSocket");
  OnMessage = nullptr;
  OnClose = nullptr;
  if (const auto closing = std::move(socket)) {
    closing->onMessage = nullptr;
    closing->onEnd = nullptr;
    const TaskSource<> closed;
    closing->Close(Completing(closed));
    try {
      co_await Within(CloseTimeout, closed.GetTask(), "Close timeout");
    } catch (const std::exception& error) {
      DovraLogger::Error(error);
    }
  }
  DovraLogger::Debug("Closed WebSocket");
}

Task<bool> DovraWebSocketClient::KeepReconnecting(std::function<Task<bool>()> connect,
                                                  std::function<void()> renewRouter) {
  constexpr int MaxReconnectTimes = 10, ReconnectInterval = 10'000;
  co_await Delay(nextReconnect - Clock::UptimeMilliseconds());
  for (;; renewRouter()) {
    for (int attempt = 0; attempt < MaxReconnectTimes; ++attempt) {
      DovraLogger::Debug("Reconnecting... {}", attempt);
      try {
        const bool isConnected = co_await connect();
        if (isConnected) DovraLogger::Debug("Reconnected");
        nextReconnect = Clock::UptimeMilliseconds() + ReconnectInterval;
        co_return isConnected;
      } catch (const std::exception& error) {
        DovraLogger::Error(error);
      }
      DovraLogger::Debug("Reconnect after {}ms", ReconnectInterval);
      co_await Delay(ReconnectInterval);
    }
  }
}

}  // namespace Mordane
