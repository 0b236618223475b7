#include "mordane/engine/net/Connector.h"

#include <boost/asio/post.hpp>
#include <thread>

namespace Mordane::Engine {

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;

void FindServer(asio::io_context& context, const std::string& host, const std::string& port,
                std::function<void(error_code, const ServerAddresses&)> found) {
  auto find = [&context, host, port, found = std::move(found)](tcp::resolver::flags kind) mutable {
    error_code error;
    ServerAddresses servers;
    for (const auto& entry : tcp::resolver(context).resolve(host, port, kind, error)) servers.push_back(entry);
    if (error && kind == tcp::resolver::numeric_host) return false;
    asio::post(context, [found = std::move(found), error, servers] { found(error, servers); });
    return true;
  };
  // Only a name needs the name server, and so a thread.
  if (!find(tcp::resolver::numeric_host)) std::thread(std::move(find), tcp::resolver::flags()).detach();
}

std::shared_ptr<Connector> Connector::Start(asio::io_context& context, ServerAddresses servers, Done done) {
  const std::shared_ptr<Connector> made(new Connector(context, std::move(servers), std::move(done)));
  asio::post(context, [made] { made->TryNext(asio::error::host_not_found); });
  return made;
}

void Connector::Cancel() {
  asio::post(context, [self = shared_from_this()] {
    self->done = nullptr;
    self->Finish({}, Socket(self->context));
  });
}

void Connector::TryNext(error_code lastError) {
  if (!done) return;
  if (next == servers.size()) {
    if (attempts.empty()) Finish(lastError, Socket(context));
    return;
  }
  const auto attempt = attempts.emplace_back(std::make_shared<Socket>(context));
  attempt->async_connect(servers[next++], [self = shared_from_this(), attempt](error_code error) {
    if (std::erase(self->attempts, attempt) == 0) return;
    error ? self->TryNext(error) : self->Finish(error, std::move(*attempt));
  });
  patience.expires_after(std::chrono::milliseconds(300));
  patience.async_wait([self = shared_from_this()](error_code error) {
    if (!error) self->TryNext(error);
  });
}

void Connector::Finish(error_code error, Socket socket) {
  patience.cancel();
  error_code ignored;
  for (const auto& attempt : std::exchange(attempts, {})) attempt->close(ignored);
  if (const Done tell = std::exchange(done, nullptr)) tell(error, std::move(socket));
}

}  // namespace Mordane::Engine
