/*
 * Keeps one chat socket for all its users, who share it through Acquire and Release. Connect finds
 * a server and opens the socket; Request numbers a command and waits until Receive gets the answer
 * with the same number. Commands without a number, apart from Echo and Goaway, go to the listener
 * registered for their peer id. When the socket closes, the pulse stops or the server sends
 * Goaway, Reconnect fails the open requests, tells the listeners and starts new attempts.
 */
#include "mordane/sdk/chat/DovraConnection.h"

#include "Commands.pb.h"
#include "mordane/engine/Clock.h"
#include "mordane/engine/Log.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

namespace {

struct Shared {
  std::shared_ptr<DovraConnection> connection;
};

// Tells whether one answer may serve several equal requests. Starting a conversation counts only
// if it is marked unique, as any other start may make a new one.
bool IsIdempotent(const ChatWire::GenericCommand& command) {
  if (command.cmd() == ChatWire::Conv) return command.op() != ChatWire::Start || command.conv().unique();
  return command.cmd() == ChatWire::Logs || command.cmd() == ChatWire::Blacklist;
}

// Leaves out the content, which may be a signature or a player's words.
void LogCommand(const char* direction, const ChatWire::GenericCommand& command) {
  DovraLogger::Debug("{}{}/{}", direction, ChatWire::CommandType_Name(command.cmd()),
                     command.has_op() ? ChatWire::Operation_Name(command.op()) : "");
}

// Limits the number of short texts and records, each of which takes many times the memory of its bytes. In front of
// each stands its length, a byte below 32. The texts themselves have hardly any such bytes. Long binary messages do,
// but their content would not be kept anyway.
bool IsBounded(std::string_view command) {
  constexpr int mostLowBytes = 200'000;
  return std::ranges::count_if(command, [](unsigned char byte) { return byte < 32; }) <= mostLowBytes;
}

Task<> PassFailure(Task<> sent, TaskSource<ChatWire::GenericCommand> answer) {
  try {
    co_await sent;
  } catch (const std::exception&) {
    answer.SetError(std::current_exception());
  }
}

}  // namespace

std::shared_ptr<DovraConnection> DovraConnection::Acquire() {
  auto& connection = Corvane::KeptState<Shared>().connection;
  if (!connection) connection = std::make_shared<DovraConnection>();
  ++connection->users;
  return connection;
}

void DovraConnection::Release() {
  if (--users > 0) return;
  // Clearing the shared pointer below could otherwise destroy this object before Disconnect runs.
  const auto self = shared_from_this();
  // The kept state may already hold a newer connection, which must stay.
  if (auto& shared = Corvane::KeptState<Shared>().connection; shared == self) shared = nullptr;
  Disconnect(State::Closed);
}

void DovraConnection::Unregister(const std::string& id, const Listener& listener) {
  // A newer listener under the same id must not be removed on behalf of the old one.
  if (const auto found = listeners.find(id); found != listeners.end() && found->second.lock().get() == &listener)
    listeners.erase(found);
}

Task<> DovraConnection::Connect() {
  if (state == State::Closed) throw std::runtime_error("the chat connection is closed");
  if (state == State::None) opening = Open();
  // Callers that come during the opening wait for the same task. It is copied because a later
  // opening replaces the member.
  co_await Task<>(*opening);
}

Task<> DovraConnection::FindRoute() {
  if (Clock::UptimeMilliseconds() < route.validUntil) co_return;
  const DovraCore& core = DovraCore::Get();
  const std::string url = core.ApiServer + "/v1/route?appId=" + PercentEncode(core.AppId) + "&secure=1";
  const HttpResponse response = co_await Within(RequestTimeout, Http::Fetch({.url = url}), "Request timeout.");
  if (!response.Succeeded()) throw std::runtime_error("the chat server was not found: " + response.Failure());
  const DovraValue reply = DovraJsonConverter::Read(response.body);
  // The ttl is in seconds: at an uptime of 5,000 ms, a ttl of 60 keeps the route valid until
  // 65,000. The product is computed in 64 bits.
  route = {reply["server"].Text(), reply["secondary"].Text(),
           Clock::UptimeMilliseconds() + int64_t{reply["ttl"].Int()} * 1000};
}

Task<> DovraConnection::Open() {
  const auto self = shared_from_this();
  state = State::Connecting;
  try {
    co_await FindRoute();
    for (const bool isPrimary : {true, false}) {
      // Release may have closed the connection during the wait before this.
      if (state == State::Closed) throw std::runtime_error("the chat connection is closed");
      DovraLogger::Debug("{}", isPrimary ? "Primary Server" : "Secondary Server");
      try {
        co_await socket.Connect(isPrimary ? route.server : route.secondary, SubProtocol);
        break;
      } catch (const std::exception& error) {
        if (!isPrimary || route.secondary.empty()) throw;
        DovraLogger::Error(error);
      }
    }
  } catch (const std::exception&) {
    // A connection closed meanwhile must stay Closed. Only None lets Connect open it again.
    if (state == State::Connecting) state = State::None;
    throw;
  }
  state = State::Open;
  ++openings;
  socket.OnMessage = [this](std::string_view bytes) { Receive(bytes); };
  socket.OnClose = [this] { Detach(Reconnect()); };
  Detach(WatchPulse());
}

Task<> DovraConnection::WatchPulse() {
  const auto self = shared_from_this();
  const int watched = openings;
  lastPong = Clock::UptimeMilliseconds();
  for (int64_t waited = PulseInterval;; waited += PulseInterval) {
    co_await Delay(PulseInterval);
    // Each opening starts its own watch, so this one ends if the socket was opened anew during the
    // delay.
    if (!IsOpen() || openings != watched) co_return;
    if (Clock::UptimeMilliseconds() - lastPong >= PulseTimeout) co_return co_await Reconnect();
    // A ping goes out when the waited time is a multiple of PingInterval. With a pulse of 10 and a
    // ping of 30, say, that is every third step.
    if (waited % PingInterval != 0) continue;
    Command ping;
    ping.set_cmd(ChatWire::Echo);
    ping.set_app_id(DovraCore::Get().AppId);
    if (!listeners.empty()) ping.set_peer_id(listeners.begin()->first);
    (void)Send(ping);  // a failure also ends the socket, which reports it
  }
}

void DovraConnection::Disconnect(State next) {
  // The state changes first, so that a Reconnect caused by closing the socket finds it no longer
  // open and returns.
  state = next;
  Detach(socket.Close());
  // The map is emptied before the errors are set, because a woken caller may make a new request.
  for (const auto& [number, request] : std::exchange(waiting, {}))
    request->answer.SetError(std::make_exception_ptr(std::runtime_error("the chat connection has ended")));
}

Task<> DovraConnection::Reconnect() {
  if (!IsOpen()) co_return;
  const auto self = shared_from_this();
  Disconnect(State::None);
  TellListeners(&Listener::HandleDisconnected);
  if (std::exchange(isReconnecting, true)) co_return;  // the earlier call is still reconnecting
  const bool isConnected = co_await socket.KeepReconnecting([this] { return TryAgain(); }, [this] { route = {}; });
  isReconnecting = false;
  if (isConnected) TellListeners(&Listener::HandleReconnected);
}

Task<bool> DovraConnection::TryAgain() {
  if (state == State::Closed) co_return false;
  co_await Connect();
  co_return true;
}

void DovraConnection::TellListeners(void (Listener::*event)()) {
  // Goes over a copy, since a listener may register or unregister during its event.
  for (const auto& [id, registered] : std::map(listeners))
    if (const auto listener = registered.lock()) Guard("chat", [&] { (*listener.*event)(); });
}

Task<> DovraConnection::Send(const Command& command) {
  if (!IsOpen()) throw std::runtime_error("the chat is not connected");
  LogCommand(" => ", command);
  co_await Within(RequestTimeout, socket.Send(command.SerializeAsString(), WebSocket::Kind::Binary), "Send timeout");
}

Task<DovraConnection::Command> DovraConnection::Request(Command command) {
  const auto self = shared_from_this();
  const auto request = std::make_shared<Waiting>();
  // Must be taken before the number is set, or equal commands would never have equal keys.
  if (IsIdempotent(command)) request->shareKey = command.SerializeAsString();
  for (const auto& [number, earlier] : waiting) {
    if (request->shareKey.empty() || earlier->shareKey != request->shareKey) continue;
    DovraLogger::Warn("duplicated request");
    co_return co_await earlier->answer.GetTask();
  }

  command.set_i(++serial);
  // Stored before sending, so that an early answer finds it.
  waiting[serial] = request;
  Detach(PassFailure(Send(command), request->answer));
  const Task<Command> answer = request->answer.GetTask();
  co_await FirstOf(answer, Delay(RequestTimeout));
  // The serial may have moved on during the wait, so the command's own number is used.
  waiting.erase(command.i());
  // This also wakes the duplicates that wait for the same answer.
  if (!answer.IsDone()) request->answer.SetError(std::make_exception_ptr(TimeoutError("Request timeout.")));
  co_return answer.Get();
}

void DovraConnection::Receive(std::string_view bytes) {
  // A handler may release the last other reference while this runs.
  const auto self = shared_from_this();
  Command command;
  if (!IsBounded(bytes) || !command.ParseFromArray(bytes.data(), static_cast<int>(bytes.size())) || !command.has_cmd())
    return DovraLogger::Error("the chat server sent what is no command");
  LogCommand(" <= ", command);
  if (command.has_i()) {
    // Extracted, so that a request takes one answer. A second one, or one after the timeout, is
    // only logged.
    const auto found = waiting.extract(command.i());
    if (!found) return DovraLogger::Error(fmt::format("No request for {}", command.i()));
    const TaskSource<Command>& answer = found.mapped()->answer;
    if (command.cmd() != ChatWire::Error) return answer.SetResult(std::move(command));
    answer.SetError(std::make_exception_ptr(DovraException(command.error().code(), command.error().detail())));
  } else if (command.cmd() == ChatWire::Echo) {
    DovraLogger::Debug("Pong ~~~");
    lastPong = Clock::UptimeMilliseconds();
  } else if (command.cmd() == ChatWire::Goaway) {
    route = {};
    Detach(Reconnect());
  } else if (const auto found = listeners.find(command.peer_id()); found != listeners.end()) {
    if (const auto listener = found->second.lock()) listener->HandleCommand(command);
  }
}

}  // namespace Mordane
