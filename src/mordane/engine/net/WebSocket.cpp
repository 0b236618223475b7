// Slow to compile, so this file includes as few of our own headers as possible, and has no precompiled header.
#include "mordane/engine/net/WebSocket.h"

#include <boost/asio/ssl.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket/stream.hpp>
#include <deque>
#include <optional>

#include "mordane/engine/Log.h"
#include "mordane/engine/net/Connector.h"
#include "mordane/engine/objects/World.h"

namespace Mordane::Engine {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using boost::system::error_code;

namespace {

asio::io_context& GetContext() {
  static asio::io_context& context = *[] {
    World::AddStep(World::Stage::Input, [] {
      constexpr int MostPerFrame = 1000;  // a server that never pauses must not hold the frame
      GetContext().restart();
      for (int done = 0; done < MostPerFrame && GetContext().poll_one() > 0;) ++done;
    });
    return new asio::io_context(1);  // never freed: sockets may outlive other statics
  }();
  return context;
}

struct Address {
  bool isSecure = false;
  std::string authority, host, port, target;
};

std::optional<Address> ParseAddress(std::string_view text) {
  Address address;
  address.isSecure = text.starts_with("wss://");
  if (!address.isSecure && !text.starts_with("ws://")) return {};
  if (std::ranges::any_of(text, [](unsigned char c) { return c <= ' '; })) return {};
  text.remove_prefix(text.find("//") + 2);
  text = text.substr(0, text.find('#'));
  const size_t path = std::min(text.find_first_of("/?"), text.size());
  address.authority = text.substr(0, path);
  address.target = (text.substr(path).starts_with('/') ? "" : "/") + std::string(text.substr(path));

  const size_t colon = address.authority.rfind(':');
  const bool hasPort = colon != std::string::npos && !address.authority.ends_with(']');
  address.host = hasPort ? address.authority.substr(0, colon) : address.authority;
  address.port = hasPort ? address.authority.substr(colon + 1) : address.isSecure ? "443" : "80";
  if (address.host.starts_with('[')) address.host = address.host.substr(1, address.host.size() - 2);
  if (address.host.empty()) return {};
  return address;
}

// A socket with or without TLS. It hides the type of its handlers, so that the protocols are compiled once.
struct Wire {
  using executor_type = asio::io_context::executor_type;
  using Handler = std::function<void(error_code, size_t)>;

  tcp::socket socket{GetContext()};
  std::optional<asio::ssl::context> trust;
  std::optional<asio::ssl::stream<tcp::socket&>> tls;

  executor_type get_executor() { return GetContext().get_executor(); }

  void async_read_some(const auto& buffers, auto&& handler) {
    const auto into = FirstOf<asio::mutable_buffer>(buffers);
    tls ? tls->async_read_some(into, Hide(std::move(handler))) : socket.async_read_some(into, Hide(std::move(handler)));
  }
  void async_write_some(const auto& buffers, auto&& handler) {
    const auto from = FirstOf<asio::const_buffer>(buffers);
    tls ? tls->async_write_some(from, Hide(std::move(handler)))
        : socket.async_write_some(from, Hide(std::move(handler)));
  }

  friend void beast_close_socket(Wire& wire) {
    error_code ignored;
    wire.socket.close(ignored);
  }
  // Called when both sides have sent their close frames: there is nothing left to wait for.
  friend void async_teardown(beast::role_type, Wire& wire, auto&& handler) {
    beast_close_socket(wire);
    asio::post(wire.get_executor(), [handler = std::move(handler)]() mutable { handler(error_code()); });
  }

 private:
  template <class Buffer>
  static Buffer FirstOf(const auto& buffers) {
    for (auto at = asio::buffer_sequence_begin(buffers); at != asio::buffer_sequence_end(buffers); ++at)
      if (const Buffer buffer = *at; buffer.size() > 0) return buffer;
    return {};
  }
  static Handler Hide(auto handler) {
    return [held = std::make_shared<decltype(handler)>(std::move(handler))](error_code error, size_t size) {
      (*held)(error, size);
    };
  }
};

}  // namespace

// Lives as long as an operation runs on it, even after its owner.
struct WebSocket::Connection : std::enable_shared_from_this<Connection> {
  struct Outgoing {
    std::string bytes;
    std::optional<Kind> kind;  // nullopt for the close frame
    Done done;
  };
  enum class State { Opening, Open, Ended };

  WebSocket* owner = nullptr;
  Options options;
  Done opened;
  Address address;
  State state = State::Opening;
  bool isClosing = false, isWriting = false;
  std::shared_ptr<Connector> connector;
  websocket::stream<Wire, false> stream;
  websocket::response_type response;
  beast::flat_buffer message;
  std::deque<Outgoing> outgoing;

  void Tell(auto callback, const auto&... arguments) {  // a copy, since the callback may replace itself
    if (owner && callback) Guard("WebSocket", [&] { callback(arguments...); });
  }
  void Later(std::function<void()> step) {
    asio::post(GetContext(), [self = shared_from_this(), step = std::move(step)] { step(); });
  }
  // Makes the handler for one step of opening the connection.
  template <class... Results>
  std::function<void(error_code, Results...)> Then(auto next) {
    return [this, self = shared_from_this(), next](error_code error, Results... results) {
      if (error) return End(error.message());
      if (state == State::Opening) next(std::move(results)...);
    };
  }

  void Open() {
    const std::optional<Address> parsed = ParseAddress(options.address);
    if (!parsed) return Later([this] { End("no WebSocket address"); });
    address = *parsed;
    for (const auto& [name, value] : options.headers)
      if ((name + value).find_first_of("\r\n") != std::string::npos)
        return Later([this] { End("a header holds a line break"); });
    FindServer(GetContext(), address.host, address.port, Then<const ServerAddresses&>([this](const auto& servers) {
                 connector = Connector::Start(GetContext(), servers, Then<tcp::socket>([this](tcp::socket connected) {
                                                stream.next_layer().socket = std::move(connected);
                                                Secure();
                                              }));
               }));
  }

  void Secure() {
    Wire& wire = stream.next_layer();
    error_code error;
    wire.socket.set_option(tcp::no_delay(true), error);
    if (!address.isSecure) return Upgrade();
    asio::ssl::context& trust = wire.trust.emplace(asio::ssl::context::tls_client);
    SSL_CTX_set_min_proto_version(trust.native_handle(), TLS1_2_VERSION);
    trust.set_verify_mode(asio::ssl::verify_peer);
    if (options.trustedCertificates.empty())
      trust.set_default_verify_paths(error);
    else
      trust.load_verify_file(options.trustedCertificates, error);
    if (error) return End("trusted certificates: " + error.message());
    wire.tls.emplace(wire.socket, trust);
    wire.tls->set_verify_callback(asio::ssl::host_name_verification(address.host));
    asio::ip::make_address(address.host, error);
    if (error) SSL_set_tlsext_host_name(wire.tls->native_handle(), address.host.c_str());  // SNI is for names only
    wire.tls->async_handshake(asio::ssl::stream_base::client, Then<>([this] { Upgrade(); }));
  }

  void Upgrade() {
    stream.read_message_max(LongestMessage);
    stream.auto_fragment(false);
    if (options.keepAliveSeconds > 0)
      stream.set_option(websocket::stream_base::timeout{websocket::stream_base::none(),
                                                        std::chrono::seconds(options.keepAliveSeconds) * 2, true});
    stream.set_option(websocket::stream_base::decorator([this](websocket::request_type& request) {
      if (!options.subProtocol.empty()) request.set(beast::http::field::sec_websocket_protocol, options.subProtocol);
      for (const auto& [name, value] : options.headers) request.set(name, value);
    }));
    stream.async_handshake(response, address.authority, address.target, Then<>([this] {
                             state = State::Open;
                             Read();
                             Write();
                             Tell(std::exchange(opened, nullptr), std::string());
                           }));
  }

  void Read() {
    stream.async_read(message, [this, self = shared_from_this()](error_code error, size_t) {
      if (error && isClosing) return;  // Close reports the result
      if (error) return End(error.message(), error == websocket::error::closed ? stream.reason().code : 0);
      if (owner) Tell(owner->onMessage, std::string_view(static_cast<char*>(message.data().data()), message.size()));
      message.clear();
      if (state == State::Open) Read();
    });
  }

  void Queue(Outgoing next) {
    if (state == State::Ended || isClosing)
      return Later([this, done = std::move(next.done)] { Tell(done, std::string("the socket is closed")); });
    isClosing = !next.kind;
    outgoing.push_back(std::move(next));
    Write();
  }

  void Write() {
    if (state != State::Open || isWriting || outgoing.empty()) return;
    isWriting = true;
    const auto next = std::make_shared<Outgoing>(std::move(outgoing.front()));
    outgoing.pop_front();
    const auto written = [this, self = shared_from_this(), next](error_code error, size_t = 0) {
      isWriting = false;
      Tell(next->done, error ? error.message() : "");
      if (error || !next->kind) return End(error.message());
      Write();
    };
    if (!next->kind) return stream.async_close(websocket::close_code::normal, written);
    stream.text(next->kind == Kind::Text);
    stream.async_write(asio::buffer(next->bytes), written);
  }

  void End(const std::string& error, int closeCode = 0) {
    const State before = std::exchange(state, State::Ended);
    if (before == State::Ended) return;
    if (connector) connector->Cancel();
    beast_close_socket(stream.next_layer());
    for (const Outgoing& waiting : std::exchange(outgoing, {})) Tell(waiting.done, error);
    if (before == State::Opening)
      Tell(std::exchange(opened, nullptr), error);
    else if (owner && !isClosing)
      Tell(owner->onEnd, closeCode, closeCode != 0 ? "" : error);
  }
};

WebSocket::WebSocket(Options options, Done opened) : connection(std::make_shared<Connection>()) {
  connection->owner = this;
  connection->options = std::move(options);
  connection->opened = std::move(opened);
  connection->Open();
}

WebSocket::~WebSocket() {
  connection->owner = nullptr;
  connection->End("");
  connection->opened = nullptr;
}

void WebSocket::Send(std::string bytes, Kind kind, Done sent) {
  connection->Queue({std::move(bytes), kind, std::move(sent)});
}

void WebSocket::Close(Done closed) { connection->Queue({"", std::nullopt, std::move(closed)}); }

}  // namespace Mordane::Engine
