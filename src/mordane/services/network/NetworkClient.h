#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "mordane/foundation/Modules.h"

namespace Mordane::Corvane {

// What a connection is doing, or how it has ended.
DESCRIBE_ENUM(NetworkState, int32_t, Connecting, Connected, ConnectFailure, Disconnected, Error)

// One TCP socket. The main thread uses it, and a thread that all clients share serves it. An error is logged, closes
// the socket and sets the state.
class NetworkClient {
 public:
  // Called on the sockets' thread, but never after Disconnect or the client's end.
  struct Reader {
    std::function<void(std::string_view bytes)> receiveHandler;  // may throw, which ends the connection
    std::function<bool()> isFull;  // called before each read; true pauses reading until ResumeReceiving
  };
  explicit NetworkClient(Reader reader);
  ~NetworkClient();

  // Returns false if it is already connecting or connected, else true, even if the attempt has failed at once. `ip` may
  // be a host name: then the first of its addresses that answers counts.
  bool Connect(std::string ip, int port);
  bool Reconnect() { return Connect(ip, port); }
  // A pending connect or send then fails, and sets the state to ConnectFailure or Error.
  void Disconnect();
  NetworkState State() const;
  bool IsClosed() const;  // neither connecting nor connected

  // Drops the bytes if the socket is closed. Closes it if the server leaves 16 MB unread.
  void Send(std::string_view bytes);
  void ResumeReceiving();

 private:
  std::string ip;
  int port = 0;
  const std::shared_ptr<class ClientSocket> socket;
};

}  // namespace Mordane::Corvane
