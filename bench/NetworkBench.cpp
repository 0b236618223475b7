#include <benchmark/benchmark.h>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <thread>

#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/services/network/NetworkManager.h"
#include "shared/GameServer.h"

// Frames of 100 bytes over the loopback. The rates use the processor time of all threads, including the sender, so they
// tell what one core can do.
namespace Mordane {
namespace {

constexpr int FramesAtOnce = 4000;

// All payloads differ, since the scripts create a text much faster if they have it already.
std::string Burst() {
  std::string burst, frame;
  for (int i = 0; i < FramesAtOnce; ++i) {
    NetworkSendMessage::Build(frame, 5, fmt::format("{:047}{:047}", i, i));
    burst += frame;
  }
  return burst;
}

template <class Receive>
void Pour(benchmark::State& state, const GameServer& server, Receive receive) {
  std::string burst = Burst();
  int64_t wanted = 0;
  for (auto _ : state) {
    wanted += FramesAtOnce;
    for (size_t at = 6; at < burst.size(); at += 100) std::memcpy(&burst[at], &wanted, sizeof wanted);
    std::string_view unsent = burst;
    do unsent.remove_prefix(unsent.empty() ? 0 : server.Write(unsent));
    while (receive() < wanted);
  }
  state.SetItemsProcessed(wanted);
}

void FramesToAScript(benchmark::State& state) {
  GameServer server;
  ScriptState scripts(nullptr);
  scripts.Register(Types<NetworkManager, NetworkConnection>());
  SceneObject::Create("start").AddComponent<GameMain>().SetEnabled(false);
  NetworkManager::Initialize();
  const LogLevel printed = std::exchange(lowestPrintedLevel, LogLevel::Exception);
  scripts.RunText(fmt::format(R"(
    local count, connection = 0, Mordane.NetworkManager.CreateConnection(1)
    connection:SetMessageReceiver(function(id, payload) if #payload == 94 then count = count + 1 end end)
    connection:Connect("127.0.0.1", {})
    function Count() return count end)",
                              server.Port()),
                  "bench");
  server.Accept();
  Pour(state, server, [] {
    std::this_thread::sleep_for(std::chrono::microseconds(100));  // the rest of a frame, in which the bytes arrive
    World::Step(0);
    return CallScript<int64_t>("Count");
  });
  lowestPrintedLevel = printed;
  World::Clear();
  Corvane::ResetSingletons();
}
BENCHMARK(FramesToAScript)->MeasureProcessCPUTime();

// The yardstick: finds the frames, but passes them to nobody.
void FramesInAPlainAsioLoop(benchmark::State& state) {
  namespace asio = boost::asio;
  GameServer server;
  asio::io_context context;
  asio::ip::tcp::socket socket(context);
  socket.connect({asio::ip::address_v4::loopback(), static_cast<uint16_t>(server.Port())});
  server.Accept();
  std::vector<char> bytes(524'288);
  size_t held = 0;
  int64_t count = 0;
  Pour(state, server, [&] {
    held += socket.read_some(asio::buffer(bytes) + held);
    size_t at = 0;
    for (uint32_t length = 0; held - at >= 4; at += 4 + length, ++count) {
      std::memcpy(&length, &bytes[at], 4);
      if (held - at < 4 + length) break;
    }
    std::memmove(bytes.data(), bytes.data() + at, held -= at);
    return count;
  });
}
BENCHMARK(FramesInAPlainAsioLoop)->MeasureProcessCPUTime();

}  // namespace
}  // namespace Mordane
