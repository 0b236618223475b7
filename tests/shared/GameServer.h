#pragma once
#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <unistd.h>

#include <stdexcept>
#include <string>
#include <string_view>

// The game server's end of a connection on the loopback address. The test reads and writes by hand. Only Accept waits.
class GameServer {
 public:
  explicit GameServer(int backlog = 8) {
    socklen_t size = sizeof address;
    if (bind(listener, Address(), size) || listen(listener, backlog) || getsockname(listener, Address(), &size))
      throw std::runtime_error("the stand-in server cannot listen");
    const timeval patience{20, 0};
    setsockopt(listener, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
  }
  ~GameServer() {
    for (const int one : {peer, filler, listener}) close(one);
  }
  GameServer(const GameServer&) = delete;
  int Port() const { return ntohs(address.sin_port); }

  // Waits for the next client, which replaces the last one.
  void Accept() {
    Close();
    if ((peer = accept4(listener, nullptr, nullptr, SOCK_NONBLOCK)) < 0) throw std::runtime_error("no client came");
    const int on = 1;
    setsockopt(peer, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  }
  void Close() { close(std::exchange(peer, -1)); }
  // After this a server with a backlog of 0 answers no handshake.
  void FillBacklog() {
    filler = socket(AF_INET, SOCK_STREAM, 0);
    if (connect(filler, Address(), sizeof address)) throw std::runtime_error("the backlog cannot be filled");
  }

  // Returns how many bytes the system accepted.
  size_t Write(std::string_view bytes) const {
    return std::max<ssize_t>(send(peer, bytes.data(), bytes.size(), MSG_NOSIGNAL), 0);
  }
  // Returns all bytes received so far.
  const std::string& Read() {
    char bytes[1 << 16];
    for (ssize_t count; (count = read(peer, bytes, sizeof bytes)) > 0;) received.append(bytes, count);
    return received;
  }

 private:
  sockaddr* Address() { return reinterpret_cast<sockaddr*>(&address); }

  sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
  int listener = socket(AF_INET, SOCK_STREAM, 0), peer = -1, filler = -1;
  std::string received;
};
