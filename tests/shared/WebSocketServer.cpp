// This file is slow to compile. It includes as little of our own code as it can and has no precompiled header, so that
// few changes rebuild it.
#include "shared/WebSocketServer.h"

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>
#include <boost/beast/core/buffers_to_string.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http/empty_body.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <boost/beast/websocket/stream.hpp>
#include <deque>
#include <optional>

#include "mordane/engine/objects/World.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
using asio::ip::tcp;
using boost::system::error_code;

namespace {

asio::io_context& GetContext() {
  static asio::io_context& context = *[] {
    Mordane::Engine::World::AddStep(Mordane::Engine::World::Stage::Input, [] {
      // poll runs the handlers that are ready and does not wait. It leaves the context stopped
      // when no work is left, and a stopped context runs nothing, so restart has to come first in
      // each frame.
      GetContext().restart();
      GetContext().poll();
    });
    return new asio::io_context(1);
  }();
  return context;
}

template <class Wire>
struct Session : WebSocketServer::Peer, std::enable_shared_from_this<Session<Wire>> {
  std::shared_ptr<WebSocketServer*> server;  // points to null once the server is gone
  beast::websocket::stream<Wire, false> stream;
  beast::flat_buffer buffer;
  beast::http::request<beast::http::empty_body> request;
  // The front message is the one being written. Its bytes must stay in place until the write
  // completes, and appending to a deque does not move them.
  std::deque<std::pair<std::string, bool>> outgoing;

  explicit Session(auto&&... wire) : stream(std::forward<decltype(wire)>(wire)...) {}

  // Wraps the next step of a chain of asynchronous calls. The captured self keeps the session
  // alive while an operation is pending, so next may hold a bare this. An error, or a server that
  // is gone, ends the chain with Drop.
  std::function<void(error_code, size_t)> Then(std::function<void()> next) {
    return [this, self = this->shared_from_this(), next](error_code error, size_t) {
      if (error == beast::websocket::error::closed) closeCode = stream.reason().code;
      error || !*server ? Drop() : next();
    };
  }

  void Accept() {
    // The HTTP request is read here and not by the WebSocket stream, so that its target and
    // headers can be kept for the test. If a header occurs twice, the later value wins.
    beast::http::async_read(stream.next_layer(), buffer, request, Then([this] {
                              target = request.target();
                              for (const auto& field : request) headers[field.name_string()] = field.value();
                              stream.accept(request);
                              isOpen = true;
                              (*server)->peers.push_back(this->shared_from_this());
                              Read();
                            }));
  }
  void Read() {
    // async_read appends to the buffer, so the last message would otherwise stand in front of the
    // next one.
    buffer.clear();
    stream.async_read(buffer, Then([this] {
                        wasText = stream.got_text();
                        messages.push_back(beast::buffers_to_string(buffer.data()));
                        if ((*server)->onMessage) (*server)->onMessage(*this, messages.back());
                        Read();
                      }));
  }
  void Write() {
    stream.text(outgoing.front().second);
    stream.async_write(asio::buffer(outgoing.front().first), Then([this] {
                         outgoing.pop_front();
                         if (!outgoing.empty()) Write();
                       }));
  }

  void Send(std::string message, bool isText) override {
    outgoing.emplace_back(std::move(message), isText);
    // A stream allows one async_write at a time. A size of 1 means that none is running; otherwise
    // the handler in Write gets to this message.
    if (outgoing.size() == 1) Write();
  }
  void SendRaw(const std::string& bytes) override { asio::write(stream.next_layer(), asio::buffer(bytes)); }
  // A close frame made by hand: a final frame with opcode 8, a payload of two bytes, then the code
  // with its high byte first, so 1000 goes out as 3 and 232. The client's answer ends the pending
  // read, which sets closeCode.
  void Close(int code) override { SendRaw({'\x88', 2, static_cast<char>(code >> 8), static_cast<char>(code)}); }
  void Drop() override {
    isOpen = false;
    error_code ignored;
    beast::get_lowest_layer(stream).close(ignored);
  }
};

}  // namespace

struct WebSocketServer::Listener : std::enable_shared_from_this<Listener> {
  std::shared_ptr<WebSocketServer*> server;
  tcp::acceptor acceptor{GetContext(), {asio::ip::address_v4::loopback(), 0}};
  std::optional<asio::ssl::context> tls;
  // A silent server has to hold these sockets, since destroying one would close its connection.
  std::vector<tcp::socket> unanswered;

  void Listen() {
    acceptor.async_accept([this, self = shared_from_this()](error_code error, tcp::socket socket) {
      if (error || !*server) return;
      ++(*server)->attempts;
      socket.set_option(tcp::no_delay(true), error);
      // With Refuses neither branch takes the socket, so it closes when the handler returns,
      // though the attempt was counted.
      if ((*server)->mood == Mood::Accepts) Welcome(std::move(socket));
      if ((*server)->mood == Mood::IsSilent) unanswered.push_back(std::move(socket));
      Listen();
    });
  }
  void Welcome(tcp::socket socket) {
    if (!tls) {
      const auto session = std::make_shared<Session<tcp::socket>>(std::move(socket));
      session->server = server;
      return session->Accept();
    }
    const auto session = std::make_shared<Session<asio::ssl::stream<tcp::socket>>>(std::move(socket), *tls);
    session->server = server;
    session->stream.next_layer().async_handshake(asio::ssl::stream_base::server, [session](error_code error) {
      if (!error) session->Accept();
    });
  }
};

WebSocketServer::WebSocketServer(const std::string& certificateFile, const std::string& keyFile)
    : listener(std::make_shared<Listener>()) {
  listener->server = std::make_shared<WebSocketServer*>(this);
  if (!certificateFile.empty()) {
    listener->tls.emplace(asio::ssl::context::tls_server).use_certificate_chain_file(certificateFile);
    listener->tls->use_private_key_file(keyFile, asio::ssl::context::pem);
  }
  listener->Listen();
}

// Handlers that are still pending find the null pointer and stop before they use the server.
WebSocketServer::~WebSocketServer() {
  *listener->server = nullptr;
  listener->acceptor.close();
  for (const auto& peer : peers) peer->Drop();
}

std::string WebSocketServer::GetAddress(const std::string& host) const {
  return (listener->tls ? "wss://" : "ws://") + host + ":" + std::to_string(listener->acceptor.local_endpoint().port());
}

int WebSocketServer::CountOpen() const {
  return static_cast<int>(std::ranges::count_if(peers, [](const auto& peer) { return peer->isOpen; }));
}
