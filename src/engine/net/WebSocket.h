#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

// One connection to a WebSocket server, "ws://" or "wss://". It never blocks: all callbacks come on the main thread at
// the start of a frame, none inside the call that asked for it, and none after the socket was destroyed, which drops
// the connection at once and may be done inside a callback.
class WebSocket {
 public:
  // A server that announces a longer message loses its connection.
  static constexpr size_t LongestMessage = 16 << 20;

  struct Options {
    std::string address;
    std::string subProtocol{};
    std::vector<std::pair<std::string, std::string>> headers{};
    int keepAliveSeconds = 0;  // pings a server that was silent so long, and gives up after as long again; 0 for never
    std::string trustedCertificates{};  // a PEM file that replaces the system's; the server is always checked
  };
  enum class Kind { Text, Binary };
  using Done = std::function<void(const std::string& error)>;  // empty when all went well

  WebSocket(Options options, Done opened);
  ~WebSocket();
  WebSocket(const WebSocket&) = delete;

  // Each message, whole.
  std::function<void(std::string_view message)> onMessage;
  // The open connection has ended without Close: with the code of the server's close frame, or else with an error.
  std::function<void(int closeCode, const std::string& error)> onEnd;

  // Messages leave in the order of these calls.
  void Send(std::string bytes, Kind kind, Done sent);
  // A normal close, behind what waits to be sent.
  void Close(Done closed);

 private:
  struct Connection;
  std::shared_ptr<Connection> connection;
};

}  // namespace engine
