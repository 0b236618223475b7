#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Mordane::Engine {

// One connection to a WebSocket server, "ws://" or "wss://". It never blocks: all callbacks come on the main thread at
// the start of a frame, never inside the call that caused them, and never after the socket is destroyed. Destroying it
// drops the connection at once, and is allowed inside a callback.
class WebSocket {
 public:
  // The connection ends if the server announces a longer message.
  static constexpr size_t LongestMessage = 16 << 20;

  struct Options {
    std::string address;
    std::string subProtocol{};
    std::vector<std::pair<std::string, std::string>> headers{};
    int keepAliveSeconds = 0;  // silence after which the server is pinged, and dropped after as long again; 0: never
    std::string trustedCertificates{};  // a PEM file that replaces the system's; the server is always checked
  };
  enum class Kind { Text, Binary };
  using Done = std::function<void(const std::string& error)>;  // empty when all went well

  WebSocket(Options options, Done opened);
  ~WebSocket();
  WebSocket(const WebSocket&) = delete;

  // Called with each message, whole.
  std::function<void(std::string_view message)> onMessage;
  // Called when the open connection ends without Close: with the code of the server's close frame, or else with an
  // error.
  std::function<void(int closeCode, const std::string& error)> onEnd;

  // Messages leave in the order of these calls.
  void Send(std::string bytes, Kind kind, Done sent);
  // Closes the connection normally, after all messages that wait to be sent.
  void Close(Done closed);

 private:
  struct Connection;
  std::shared_ptr<Connection> connection;
};

}  // namespace Mordane::Engine
