#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "Mordane.h"

namespace Corvane {

DESCRIBE_ENUM(NetworkState, int32_t, Connecting, Connected, ConnectFailure, Disconnected, Error)

// One TCP socket, used from the main thread and served by the one thread that all clients share. What goes wrong is
// logged, closes the socket and shows in the state.
class NetworkClient {
 public:
  // Called on the sockets' thread, and never after Disconnect or the client's end.
  struct Reader {
    std::function<void(std::string_view bytes)> receiveHandler;  // may throw, which ends the connection
    std::function<bool()> isFull;  // asked before each read: true pauses the reading until ResumeReceiving
  };
  explicit NetworkClient(Reader reader);
  ~NetworkClient();

  // False while it connects or is connected; else true, also when the attempt has failed already. `ip` may be a name,
  // which is resolved inside the call.
  bool Connect(std::string ip, int port);
  bool Reconnect() { return Connect(ip, port); }
  // A connect or a send that was under way fails afterwards, and leaves ConnectFailure or Error.
  void Disconnect();
  NetworkState State() const;
  bool IsClosed() const;  // neither connecting nor connected

  // Without a socket the bytes are dropped. A server that lets 16 MB wait unread loses its connection.
  void Send(std::string_view bytes);
  void ResumeReceiving();

 private:
  std::string ip;
  int port = 0;
  const std::shared_ptr<class ClientSocket> socket;
};

}  // namespace Corvane
