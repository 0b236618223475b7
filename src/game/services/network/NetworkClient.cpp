#include "services/network/NetworkClient.h"

#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <mutex>
#include <thread>

#include "engine/Log.h"
#include "engine/tasks/MainThread.h"

namespace Corvane {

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

// Returns the last IPv6 address of a name if the machine supports IPv6, else the last IPv4 address.
std::optional<Address> Resolve(const std::string& ip) {
  ErrorCode isName;
  if (const Address literal = asio::ip::make_address(ip, isName); !isName) return literal;
  LogError("域名解析");
  std::optional<Address> v4, v6;
  for (const auto& entry : tcp::resolver(Sockets()).resolve(ip, "", tcp::resolver::flags())) {
    const Address address = entry.endpoint().address();
    LogError(fmt::format("域名解析 1AddressFamily ={} IP ={}", FamilyOf(address), address.to_string()));
    (address.is_v6() ? v6 : v4) = address;
  }
  const auto chosen = v6 && SupportsIPv6() ? v6 : v4;
  LogError("域名解析 connectIp =" + (chosen ? chosen->to_string() : ""));
  return chosen;
}

}  // namespace

// Everything that both threads use, under one lock. Pending completions hold a reference, so it may outlive its client.
// They only report that the socket is ready: reads and writes never block, and the system never keeps a buffer.
class ClientSocket : public std::enable_shared_from_this<ClientSocket> {
 public:
  explicit ClientSocket(NetworkClient::Reader given) : reader(std::move(given)) {}

  void Open(const tcp::endpoint& server) {
    const std::lock_guard locked(clientSocketLock);
    clientSocket.open(server.protocol());
    clientSocket.set_option(tcp::socket::receive_buffer_size(BufferSize));
    clientSocket.set_option(tcp::socket::send_buffer_size(BufferSize));
    clientSocket.non_blocking(true);
    receiveBuffer.resize(BufferSize);
    clientSocket.async_connect(server, Completion(&ClientSocket::OnConnectSuccess));
  }

  // Closes the socket. `ignoresPending` also ignores its pending completions, for the next connect or the client's end.
  void Enter(NetworkState next, bool ignoresPending) {
    const std::lock_guard locked(clientSocketLock);
    generation += ignoresPending;
    Close(next);
  }

  void Send(std::string_view bytes) {
    const std::lock_guard locked(clientSocketLock);
    if (!clientSocket.is_open()) return;
    if (unsent.size() + bytes.size() > MostUnsentBytes) return Fail("The game server reads nothing of what is sent");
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

    void operator()(const ErrorCode& error) const {
      const std::lock_guard locked(self->clientSocketLock);
      if (generation != self->generation) return;
      (*self.*step)(self->clientSocket.is_open() ? error : asio::error::operation_aborted);
    }
  };
  Step Completion(void (ClientSocket::*step)(ErrorCode)) { return {shared_from_this(), generation, step}; }

  void OnConnectSuccess(ErrorCode error) {
    if (error) return Fail(error.message(), NetworkState::ConnectFailure);
    state = NetworkState::Connected;
    Receive();
    if (!unsent.empty()) Write({});
  }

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

  // While there are unsent bytes, exactly one call of this is pending.
  void Write(ErrorCode error) {
    if (!error) unsent.erase(0, clientSocket.write_some(asio::buffer(unsent), error));
    if (error && error != asio::error::would_block) return Fail(error.message());
    if (!unsent.empty()) clientSocket.async_wait(tcp::socket::wait_write, Completion(&ClientSocket::Write));
  }

  void Fail(const std::string& message, NetworkState next = NetworkState::Error) {
    ++generation;  // so that pending completions report no further failure
    Close(next);
    // Logs later, even on the main thread, since log listeners must not run under the lock.
    MainThread::Post([message] { LogError(message); });
  }

  void Close(NetworkState next) {
    ErrorCode ignored;
    clientSocket.shutdown(tcp::socket::shutdown_both, ignored);
    clientSocket.close(ignored);
    unsent.clear();
    isPaused = false;
    state = next;
  }

  std::mutex clientSocketLock;
  tcp::socket clientSocket{Sockets()};
  const NetworkClient::Reader reader;
  uint64_t generation = 0;
  std::atomic<bool> isPaused = false;
  std::vector<char> receiveBuffer;
  std::string unsent;
};

NetworkClient::NetworkClient(Reader reader) : socket(std::make_shared<ClientSocket>(std::move(reader))) {}

NetworkClient::~NetworkClient() { socket->Enter(NetworkState::Disconnected, true); }

bool NetworkClient::Connect(std::string newIp, int newPort) {
  if (!IsClosed()) return false;
  socket->Enter(NetworkState::Connecting, true);
  ip = std::move(newIp);
  port = newPort;
  try {
    if (const auto address = Resolve(ip)) {
      LogError(fmt::format("域名解析 2AddressFamily ={} IP ={}", FamilyOf(*address), address->to_string()));
      socket->Open({*address, InRange<uint16_t>(port)});
      return true;
    }
    LogError("域名解析 DNSGetHostEntry 失败2");
  } catch (const std::exception& error) {
    LogError(fmt::format("域名解析 DNSGetHostEntry 失败3 error ={}", error.what()));
  }
  socket->Enter(NetworkState::ConnectFailure, true);
  return true;
}

void NetworkClient::Disconnect() { socket->Enter(NetworkState::Disconnected, false); }
NetworkState NetworkClient::State() const { return socket->state; }
bool NetworkClient::IsClosed() const { return State() > NetworkState::Connected; }
void NetworkClient::Send(std::string_view bytes) { socket->Send(bytes); }
void NetworkClient::ResumeReceiving() { socket->ResumeReceiving(); }

}  // namespace Corvane
