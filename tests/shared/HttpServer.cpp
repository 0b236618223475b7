/*
 * Serves HTTP/1.1 over real sockets from inside the engine's frames. Constructed servers enter a
 * shared list, and a step of the World's Input stage calls Pump on them. Pump accepts clients,
 * then takes a connection through reading, parsing, routing, an optional delay and writing, and
 * removes it once it is closed or done. Connection and a handler that takes over share a Stream,
 * whose input Read fills and whose output Write drains. StepUntil steps the frames that drive all
 * this.
 */
#include "shared/HttpServer.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <list>
#include <thread>

#include "mordane/engine/Clock.h"
#include "mordane/engine/Common.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/objects/World.h"

using namespace Mordane::Engine;

namespace {

// A key and its self-signed certificate, made when they are first needed.
struct Identity {
  TemporaryFolder folder;
  SSL_CTX* context = SSL_CTX_new(TLS_server_method());

  Identity() {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_set_version(certificate, X509_VERSION_3);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    // Valid from an hour ago until 86400 seconds, which is one day, from now.
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 86400);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("stand-in"), -1, -1, 0);
    // Issuer and subject are the same, so ca.pem serves clients as the root that they trust.
    X509_set_issuer_name(certificate, name);
    // Clients that connect to an IP address compare it with this extension, not with the common
    // name.
    X509_EXTENSION* address = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
    X509_add_ext(certificate, address, -1);
    X509_sign(certificate, key, EVP_sha256());
    BIO* file = BIO_new_file((folder / "ca.pem").c_str(), "w");
    PEM_write_bio_X509(file, certificate);
    SSL_CTX_use_certificate(context, certificate);
    SSL_CTX_use_PrivateKey(context, key);
    // Write erases sent bytes and the output may grow, so a repeated SSL_write can come from
    // another address. Without the moving-buffer mode OpenSSL would reject that retry.
    SSL_CTX_set_mode(context, SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
    BIO_free(file);
    file = BIO_new_file((folder / "key.pem").c_str(), "w");
    PEM_write_bio_PrivateKey(file, key, nullptr, nullptr, 0, nullptr, nullptr);
    BIO_free(file);
    X509_EXTENSION_free(address);
    // The context holds its own references to the certificate and the key, so these can go.
    X509_free(certificate);
    EVP_PKEY_free(key);
  }
  static Identity& Get() {
    static Identity identity;
    return identity;
  }
};

// A connection carries one request. A stream may follow it.
struct Connection {
  int socket;
  SSL* tls = nullptr;
  std::shared_ptr<HttpServer::Stream> stream = std::make_shared<HttpServer::Stream>();
  bool hasRequest = false;
  std::optional<HttpServer::Reply> reply;  // waits here until `replyAt`
  int64_t replyAt = 0;

  Connection(int accepted, bool isSecure) : socket(accepted) {
    const int on = 1;
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    if (!isSecure) return;
    tls = SSL_new(Identity::Get().context);
    SSL_set_fd(tls, socket);
    // No handshake happens here. The first SSL_read calls carry it out, over as many frames as it
    // takes.
    SSL_set_accept_state(tls);
  }
  ~Connection() {
    // A handler may keep the stream for longer than the connection lives, and learns of the end by
    // this flag. Dropping the callback also breaks a cycle if it captured the stream.
    stream->isClosed = true;
    stream->onInput = {};
    if (tls) SSL_shutdown(tls);
    SSL_free(tls);
    ERR_clear_error();
    close(socket);
  }

  // Returns whether a read or write moved any bytes, and notes when the connection has ended.
  bool Moved(ssize_t count) {
    if (count > 0) return true;
    const int why = tls ? SSL_get_error(tls, static_cast<int>(count)) : 0;
    // A plain read of 0 means that the peer has ended the connection, while -1 with EAGAIN means
    // that nothing has come yet.
    const bool waits = tls ? why == SSL_ERROR_WANT_READ || why == SSL_ERROR_WANT_WRITE : count < 0 && errno == EAGAIN;
    stream->isClosed |= !waits;
    // OpenSSL's error queue belongs to the thread, which the client may share. A leftover error
    // would spoil the next SSL_get_error.
    ERR_clear_error();
    return false;
  }
  void Read() {
    const size_t before = stream->input.size();
    char bytes[1 << 16];
    for (ssize_t count; Moved(count = tls ? SSL_read(tls, bytes, sizeof bytes) : read(socket, bytes, sizeof bytes));)
      stream->input.append(bytes, count);
    // Runs once after all reading, not per chunk. It calls a copy, because the callback may
    // replace `onInput` while it runs.
    if (stream->input.size() > before && stream->onInput) std::function(stream->onInput)();
  }
  void Write() {
    std::string& bytes = stream->output;
    size_t sent = 0;
    while (sent < bytes.size()) {
      const int left = static_cast<int>(bytes.size() - sent);
      const ssize_t count = tls ? SSL_write(tls, &bytes[sent], left) : write(socket, &bytes[sent], left);
      if (!Moved(count)) break;
      sent += count;
    }
    bytes.erase(0, sent);
  }

  // Returns nothing, and leaves the input as it is, until the head and the whole body are there.
  // Bytes after the first request stay in the input for whoever takes over the stream.
  std::optional<HttpServer::Request> TakeRequest() {
    std::string& input = stream->input;
    const size_t headEnd = input.find("\r\n\r\n");
    if (hasRequest || headEnd == input.npos) return {};
    HttpServer::Request request;
    const size_t space = input.find(' ');
    request.method = input.substr(0, space);
    // In "GET /a?b=1 HTTP/1.1" the spaces are at 3 and 10, so the target has 10 - 3 - 1 = 6
    // characters.
    request.target = input.substr(space + 1, input.find(' ', space + 1) - space - 1);
    request.path = request.target.substr(0, request.target.find('?'));
    for (size_t at = input.find("\r\n") + 2; at < headEnd; at = input.find("\r\n", at) + 2) {
      const std::string line = input.substr(at, input.find("\r\n", at) - at);
      const size_t colon = line.find(':');
      // Skips the colon and one space. For "Name:" the minimum keeps the start within the line,
      // which gives an empty value.
      request.headers.emplace_back(line.substr(0, colon), line.substr(std::min(colon + 2, line.size())));
    }
    const size_t length = std::strtoull(request.headers.Get("Content-Length").c_str(), nullptr, 10);
    if (input.size() < headEnd + 4 + length) return {};
    request.body = input.substr(headEnd + 4, length);
    input.erase(0, headEnd + 4 + length);
    hasRequest = true;
    return request;
  }

  // With `drops` the output stays empty, so Pump removes the connection in the same call. After a
  // takeover `closes` is left to the handler. With a body of 10 bytes and `cutAfter` 4, the client
  // is told 10 but gets 4.
  void Answer(const HttpServer::Reply& given) {
    stream->closes = given.drops || !given.takeOver;
    if (given.drops) return;
    std::string& output = stream->output;
    output = fmt::format("HTTP/1.1 {} Stand-in\r\n", given.status);
    for (const auto& [name, value] : given.headers) output += name + ": " + value + "\r\n";
    if (!given.takeOver) output += fmt::format("Connection: close\r\nContent-Length: {}\r\n", given.body.size());
    output += "\r\n" + given.body.substr(0, given.cutAfter);
    // The head is already in the output, so what the handler appends follows it.
    if (given.takeOver) given.takeOver(stream);
  }
};

bool Fits(std::string_view route, const HttpServer::Request& request) {
  const std::string_view method = route.substr(0, route.find(' ')), path = route.substr(method.size() + 1);
  if (method != "*" && method != request.method) return false;
  return path.ends_with('*') ? request.path.starts_with(path.substr(0, path.size() - 1)) : request.path == path;
}

std::vector<HttpServer*>& Servers() {
  static std::vector<HttpServer*> servers = [] {
    // Otherwise a write to a connection that the client has closed would kill the process.
    std::signal(SIGPIPE, SIG_IGN);
    World::AddStep(World::Stage::Input, [] {
      // Goes by index and asks for the size anew, since a handler may create a server and so
      // reallocate the list.
      for (size_t i = 0; i < Servers().size(); ++i) Servers()[i]->Pump();
    });
    return std::vector<HttpServer*>();
  }();
  return servers;
}

}  // namespace

struct HttpServer::Parts {
  bool isSecure = false;
  int listener = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  int port = 0;
  std::list<std::pair<std::string, Handler>> routes;  // the newest first
  std::list<Connection> connections;
};

// For "b" in "/u?a=1&b=2" it tries "a=1", then "b=2", and returns "2". The first match wins, and a
// name without "=" counts as missing.
std::string HttpServer::Request::Query(std::string_view name) const {
  for (size_t at = target.find('?'); at != target.npos; at = target.find('&', at + 1)) {
    const std::string pair = target.substr(at + 1, target.find('&', at + 1) - at - 1);
    const size_t equals = pair.find('=');
    if (equals != pair.npos && PercentDecode(pair.substr(0, equals)) == name)
      return PercentDecode(pair.substr(equals + 1));
  }
  return {};
}

HttpServer::HttpServer(Security security) : parts(std::make_unique<Parts>()) {
  parts->isSecure = security == Tls;
  // Port 0 lets the system choose a free port, which getsockname then writes into `address`.
  sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
  socklen_t size = sizeof address;
  auto* named = reinterpret_cast<sockaddr*>(&address);
  if (bind(parts->listener, named, size) || listen(parts->listener, 128) || getsockname(parts->listener, named, &size))
    throw std::runtime_error("the stand-in server cannot listen");
  parts->port = ntohs(address.sin_port);
  Servers().push_back(this);
}

HttpServer::~HttpServer() {
  std::erase(Servers(), this);
  close(parts->listener);
}

void HttpServer::On(std::string route, Handler handler) {
  parts->routes.emplace_front(std::move(route), std::move(handler));
}
void HttpServer::On(std::string route, Reply reply) {
  On(std::move(route), Handler([reply](const Request&) { return reply; }));
}

int HttpServer::Port() const { return parts->port; }
std::string HttpServer::Url(const std::string& path) const {
  return fmt::format("{}://127.0.0.1:{}{}", parts->isSecure ? "https" : "http", Port(), path);
}
std::string HttpServer::CaFile() { return Identity::Get().folder / "ca.pem"; }
std::string HttpServer::KeyFile() { return Identity::Get().folder / "key.pem"; }

void HttpServer::Pump() {
  for (int accepted; (accepted = accept4(parts->listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC)) >= 0;)
    parts->connections.emplace_back(accepted, parts->isSecure);
  for (Connection& connection : parts->connections) {
    connection.Read();
    if (const auto request = connection.TakeRequest()) {
      // Noted before routing, so requests that end in 404 are listed too.
      requests.push_back(*request);
      const auto route =
          std::ranges::find_if(parts->routes, [&](const auto& one) { return Fits(one.first, *request); });
      connection.reply = route == parts->routes.end() ? Reply{.status = 404} : route->second(*request);
      // The delay counts from the complete request. With a delay of 0 the reply goes out in this
      // same call.
      connection.replyAt = Clock::UptimeMilliseconds() + connection.reply->delayMilliseconds;
    }
    if (connection.reply && connection.replyAt <= Clock::UptimeMilliseconds())
      connection.Answer(*std::exchange(connection.reply, std::nullopt));
    connection.Write();
  }
  // Comes after Write, so that a finished reply closes at once, while a partly sent one stays for
  // the next frame.
  parts->connections.remove_if(
      [](const Connection& one) { return one.stream->isClosed || (one.stream->closes && one.stream->output.empty()); });
}

bool StepUntil(const std::function<bool()>& isDone, float frameSeconds) {
  using namespace std::chrono;
  // Real time, because the engine's time may stand still when `frameSeconds` is 0.
  const auto limit = steady_clock::now() + seconds(20);
  for (int frame = 0; !isDone(); ++frame) {
    if (steady_clock::now() > limit) return false;
    if (frame > 50) std::this_thread::sleep_for(microseconds(200));  // what `isDone` waits for comes from outside
    World::Step(frameSeconds);
  }
  return true;
}
