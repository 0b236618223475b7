#include "mordane/services/network/NetworkClient.h"

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>
#include <mutex>
#include <thread>

#include "mordane/engine/Log.h"
#include "mordane/engine/net/Connector.h"
#include "mordane/engine/tasks/MainThread.h"

namespace Mordane::Corvane {

namespace {

namespace asio = boost::asio;
using asio::ip::tcp;
using Address = asio::ip::address;
using ErrorCode = boost::system::error_code;

constexpr int BufferSize = 524'288;
constexpr size_t MostUnsentBytes = 16 << 20;

// Its thread runs from the first client to the end of the process.
asio::io_context& Sockets() {
  static auto& context = *new asio::io_context;  // never freed: a client may end after the thread
  static struct Runner {
    std::thread thread{[] {
      const auto staysAlive = asio::make_work_guard(context);
      context.run();
    }};
    ~Runner() {
      context.stop();
      thread.join();
    }
  } runner;
  return context;
}

const char* FamilyOf(const Address& address) { return address.is_v6() ? "IPv6" : "IPv4"; }

bool SupportsIPv6() {
  ErrorCode error;
  tcp::socket(Sockets()).open(tcp::v6(), error);
  return !error;
}

void LogAddress(const Address& address) {
  LogError(
      fmt::format("域名解析 2AddressFamily ={} IP ={} (the server's address)", FamilyOf(address), address.to_string()));
}

// Returns the addresses in the order in which they are tried: the last one found comes first, and IPv6 before IPv4.
ServerAddresses Order(const ServerAddresses& found) {
  for (const auto& server : found)
    LogError(fmt::format("域名解析 1AddressFamily ={} IP ={} (an address of the server's name)",
                         FamilyOf(server.address()), server.address().to_string()));
  ServerAddresses servers;
  for (const bool isIPv6 : {true, false})
    for (auto server = found.rbegin(); server != found.rend(); ++server)
      if (server->address().is_v6() == isIPv6 && (!isIPv6 || SupportsIPv6())) servers.push_back(*server);
  LogError(fmt::format("域名解析 connectIp ={} (the address that is tried first)",
                       servers.empty() ? "" : servers[0].address().to_string()));
  return servers;
}

}  // namespace

// Everything that both threads use, under one lock. Pending completions hold a reference, so it may outlive its client.
// They only report that the socket is ready: reads and writes never block, and the system never keeps a buffer.
class ClientSocket : public std::enable_shared_from_this<ClientSocket> {
 public:
  explicit ClientSocket(NetworkClient::Reader given) : reader(std::move(given)) {}

  void Open(const tcp::endpoint& server) {
    const std::lock_guard locked(clientSocketLock);
    StartConnect({server});
  }

  // Finds the addresses of the name first. The frame does not wait for the name server.
  void OpenByName(const std::string& name, uint16_t port) {
    const std::lock_guard locked(clientSocketLock);
    FindServer(Sockets(), name, std::to_string(port), WhileConnecting(&ClientSocket::OnResolved));
  }

  // Closes the socket and ignores its pending completions, for the next connect or the client's end.
  void Reset(NetworkState next) {
    const std::lock_guard locked(clientSocketLock);
    ++generation;
    Close(next);
  }

  void Disconnect() {
    const std::lock_guard locked(clientSocketLock);
    const bool wasConnecting = state == NetworkState::Connecting;
    Close(NetworkState::Disconnected);
    if (wasConnecting) asio::post(Sockets(), Completion(&ClientSocket::OnCancelled));
  }

  void Send(std::string_view bytes) {
    const std::lock_guard locked(clientSocketLock);
    if (state > NetworkState::Connected) return;
    if (unsent.size() + bytes.size() > MostUnsentBytes)
      return Fail("The game server reads nothing of what is sent",
                  state == NetworkState::Connecting ? NetworkState::ConnectFailure : NetworkState::Error);
    const bool isIdle = unsent.empty() && state == NetworkState::Connected;
    unsent += bytes;
    if (isIdle) Write({});
  }

  void ResumeReceiving() {
    if (!isPaused) return;
    const std::lock_guard locked(clientSocketLock);
    if (isPaused) Receive();
  }

  std::atomic<NetworkState> state = NetworkState::Disconnected;

 private:
  struct Step {
    std::shared_ptr<ClientSocket> self;
    uint64_t generation;
    void (ClientSocket::*step)(ErrorCode);

    void operator()(const ErrorCode& error = {}) const {
      const std::lock_guard locked(self->clientSocketLock);
      if (generation != self->generation) return;
      (*self.*step)(self->clientSocket.is_open() ? error : asio::error::operation_aborted);
    }
  };
  Step Completion(void (ClientSocket::*step)(ErrorCode)) { return {shared_from_this(), generation, step}; }

  // Makes the callback for a part of the current connect.
  template <class Result>
  std::function<void(ErrorCode, Result)> WhileConnecting(void (ClientSocket::*step)(ErrorCode, Result)) {
    return [self = shared_from_this(), asked = generation, step](ErrorCode error, Result result) {
      const std::lock_guard locked(self->clientSocketLock);
      if (asked == self->generation && self->state == NetworkState::Connecting)
        (*self.*step)(error, std::forward<Result>(result));
    };
  }

  void OnResolved(ErrorCode error, const ServerAddresses& found) {
    const ServerAddresses servers = error ? ServerAddresses() : Order(found);
    if (servers.empty())
      return Fail("域名解析 DNSGetHostEntry " + (error ? "失败3 error =" + error.message() : "失败2") +
                      " (the server's name was not found)",
                  NetworkState::ConnectFailure);
    LogAddress(servers[0].address());
    StartConnect(servers);
  }

  void StartConnect(const ServerAddresses& servers) {
    connector = Connector::Start(Sockets(), servers, WhileConnecting(&ClientSocket::OnConnectSuccess));
  }

  void OnConnectSuccess(ErrorCode error, tcp::socket connected) {
    if (error) return Fail(error.message(), NetworkState::ConnectFailure);
    clientSocket = std::move(connected);
    clientSocket.set_option(tcp::socket::receive_buffer_size(BufferSize), error);
    clientSocket.set_option(tcp::socket::send_buffer_size(BufferSize), error);
    clientSocket.non_blocking(true, error);
    receiveBuffer.resize(BufferSize);
    state = NetworkState::Connected;
    Receive();
    if (!unsent.empty()) Write({});
  }

  void OnCancelled(ErrorCode error) { Fail(error.message(), NetworkState::ConnectFailure); }

  void Receive() {
    isPaused = reader.isFull();
    if (!isPaused) clientSocket.async_wait(tcp::socket::wait_read, Completion(&ClientSocket::OnReceiveCallback));
  }

  void OnReceiveCallback(ErrorCode error) try {
    if (!clientSocket.is_open()) return;
    const size_t count = error ? 0 : clientSocket.read_some(asio::buffer(receiveBuffer), error);
    if (error && error != asio::error::would_block) return Fail(error.message());
    if (count > 0) reader.receiveHandler({receiveBuffer.data(), count});
    Receive();
  } catch (const std::exception& failure) {
    Fail(failure.what());
  }

  // While there are unsent bytes, exactly one call of this is pending, or the server takes no more. Then the connection
  // ends when everything is read that the server has sent before.
  void Write(ErrorCode error) {
    if (!error) unsent.erase(0, clientSocket.write_some(asio::buffer(unsent), error));
    if (error && error != asio::error::would_block) {
      if (!clientSocket.is_open()) Fail(error.message());
      return;
    }
    if (!unsent.empty()) clientSocket.async_wait(tcp::socket::wait_write, Completion(&ClientSocket::Write));
  }

  void Fail(const std::string& message, NetworkState next = NetworkState::Error) {
    ++generation;  // so that pending completions report no further failure
    Close(next);
    // Logs later, even on the main thread, since log listeners must not run under the lock.
    MainThread::Post([message] { LogError(message); });
  }

  void Close(NetworkState next) {
    if (const auto cancelled = std::exchange(connector, nullptr)) cancelled->Cancel();
    ErrorCode ignored;
    clientSocket.shutdown(tcp::socket::shutdown_both, ignored);
    clientSocket.close(ignored);
    unsent.clear();
    isPaused = false;
    state = next;
  }

  std::mutex clientSocketLock;
  std::shared_ptr<Connector> connector;
  tcp::socket clientSocket{Sockets()};
  const NetworkClient::Reader reader;
  uint64_t generation = 0;
  std::atomic<bool> isPaused = false;
  std::vector<char> receiveBuffer;
  std::string unsent;
};

NetworkClient::NetworkClient(Reader reader) : socket(std::make_shared<ClientSocket>(std::move(reader))) {}

NetworkClient::~NetworkClient() { socket->Reset(NetworkState::Disconnected); }

bool NetworkClient::Connect(std::string newIp, int newPort) {
  if (!IsClosed()) return false;
  socket->Reset(NetworkState::Connecting);
  ip = std::move(newIp);
  port = newPort;
  try {
    ErrorCode isName;
    const Address literal = asio::ip::make_address(ip, isName);
    if (isName)
      LogError("域名解析 (the server's name is looked up)");
    else
      LogAddress(literal);
    const auto target = InRange<uint16_t>(port);
    isName ? socket->OpenByName(ip, target) : socket->Open({literal, target});
    return true;
  } catch (const std::exception& error) {
    LogError(fmt::format("域名解析 DNSGetHostEntry 失败3 error ={} (the server can't be reached)", error.what()));
  }
  socket->Reset(NetworkState::ConnectFailure);
  return true;
}

void NetworkClient::Disconnect() { socket->Disconnect(); }
NetworkState NetworkClient::State() const { return socket->state; }
bool NetworkClient::IsClosed() const { return State() > NetworkState::Connected; }
void NetworkClient::Send(std::string_view bytes) { socket->Send(bytes); }
void NetworkClient::ResumeReceiving() { socket->ResumeReceiving(); }

}  // namespace Mordane::Corvane
