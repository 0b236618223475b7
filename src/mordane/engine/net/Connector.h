#pragma once
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <functional>
#include <memory>
#include <string>
#include <vector>

// How the sockets of boost::asio reach a server by its name. Its addresses may be many, and some of them dead.
namespace Mordane::Engine {

using ServerAddresses = std::vector<boost::asio::ip::tcp::endpoint>;

// Looks the name up on a thread of its own, so that a silent name server keeps no other lookup waiting. The context
// calls `found`.
void FindServer(boost::asio::io_context& context, const std::string& host, const std::string& port,
                std::function<void(boost::system::error_code, const ServerAddresses&)> found);

// Connects to the first address that answers. The next one is tried as soon as one fails, or is silent for a moment.
class Connector : public std::enable_shared_from_this<Connector> {
 public:
  using Socket = boost::asio::ip::tcp::socket;
  using Done = std::function<void(boost::system::error_code, Socket)>;

  // The context calls `done`, never inside this call.
  static std::shared_ptr<Connector> Start(boost::asio::io_context& context, ServerAddresses servers, Done done);
  // Any thread may call this. A `done` that is running already goes on.
  void Cancel();

 private:
  Connector(boost::asio::io_context& where, ServerAddresses given, Done callback)
      : context(where), servers(std::move(given)), done(std::move(callback)) {}
  void TryNext(boost::system::error_code lastError);
  void Finish(boost::system::error_code error, Socket socket);

  boost::asio::io_context& context;
  const ServerAddresses servers;
  Done done;  // empty once it is called or cancelled
  size_t next = 0;
  std::vector<std::shared_ptr<Socket>> attempts;
  boost::asio::steady_timer patience{context};
};

}  // namespace Mordane::Engine
