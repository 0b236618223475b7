#include "Common.h"
#include "mordane/engine/net/WebSocket.h"
#include "mordane/engine/objects/World.h"
#include "shared/HttpServer.h"
#include "shared/WebSocketServer.h"

using namespace Mordane::Engine;

namespace {

struct WebSocketTest : testing::Test {
  ~WebSocketTest() override { World::Clear(); }

  // Returns the error, or an empty text if the connection opens.
  std::string Open(WebSocket::Options options) {
    std::optional<std::string> result;
    ended.reset();
    socket = std::make_unique<WebSocket>(std::move(options), [&](const std::string& error) { result = error; });
    socket->onMessage = [this](std::string_view message) { messages.emplace_back(message); };
    socket->onEnd = [this](int code, const std::string&) { ended = code; };
    EXPECT_FALSE(result);
    EXPECT_TRUE(StepUntil([&] { return result.has_value(); }));
    return result.value_or("no answer");
  }

  std::unique_ptr<WebSocket> socket;
  std::vector<std::string> messages;
  std::optional<int> ended;
};

TEST_F(WebSocketTest, CarriesWholeMessagesInOrderAndClosesBehindThem) {
  WebSocketServer plain, secure(HttpServer::CaFile(), HttpServer::KeyFile());
  for (WebSocketServer* server : {&plain, &secure}) {
    server->onMessage = [](WebSocketServer::Peer& peer, const std::string& message) { peer.Send(message); };
    ASSERT_EQ(Open({server->GetAddress() + "?a=1", "words", {{"X-Key", "k"}}, 45, HttpServer::CaFile()}), "");
    WebSocketServer::Peer& peer = *server->peers.at(0);
    EXPECT_EQ(peer.target + peer.headers["Sec-WebSocket-Protocol"] + peer.headers["X-Key"], "/?a=1wordsk");

    const std::vector<std::string> sent = {std::string(30'000, '\xff'), "", std::string(3'000'000, '\0'), "end"};
    messages.clear();
    for (const std::string& message : sent) socket->Send(message, WebSocket::Kind::Binary, nullptr);
    ASSERT_TRUE(StepUntil([&] { return messages.size() == sent.size(); }));
    EXPECT_TRUE(messages == sent);

    server->onMessage = nullptr;
    socket->Send("last", WebSocket::Kind::Text, nullptr);
    std::optional<std::string> closed, late;
    socket->Close([&](const std::string& error) { closed = error; });
    socket->Send("late", WebSocket::Kind::Text, [&](const std::string& error) { late = error; });
    ASSERT_TRUE(StepUntil([&] { return closed && late && !peer.isOpen; }));
    EXPECT_EQ(closed, "");
    EXPECT_NE(late, "");
    EXPECT_TRUE(peer.messages.back() == "last" && peer.wasText);
    EXPECT_FALSE(ended);
  }
  EXPECT_EQ(plain.peers[0]->closeCode, 1000);
}

TEST_F(WebSocketTest, OpensNothingThatItCannotTrust) {
  WebSocketServer plain, secure(HttpServer::CaFile(), HttpServer::KeyFile());
  const WebSocket::Options cases[] = {
      {.address = secure.GetAddress()},                                                          // unknown issuer
      {.address = secure.GetAddress("localhost"), .trustedCertificates = HttpServer::CaFile()},  // name does not match
      {.address = plain.GetAddress(), .headers = {{"X-Key", "k\r\nX-Other: 1"}}},
      {.address = plain.GetAddress() + "/a b"},
      {.address = "http" + plain.GetAddress().substr(2)},
      {.address = "ws://"},
  };
  for (const WebSocket::Options& options : cases) EXPECT_NE(Open(options), "") << options.address;
  EXPECT_EQ(secure.attempts, 2);
  EXPECT_TRUE(plain.peers.empty() && secure.peers.empty());
}

TEST_F(WebSocketTest, TellsOnceOfAServerThatLeavesOrTalksNonsense) {
  using Peer = WebSocketServer::Peer;
  const std::pair<std::function<void(Peer&)>, int> cases[] = {
      {[](Peer& peer) { peer.Close(1001); }, 1001},
      {[](Peer& peer) { peer.Drop(); }, 0},
      {[](Peer& peer) { peer.SendRaw("\xff\xff nonsense, and more of it"); }, 0},
      {[](Peer& peer) { peer.SendRaw({"\x82\x7f\0\0\x10\0\0\0\0\0", 10}); }, 0},  // announces 16 TB
  };
  WebSocketServer server;
  for (const auto& [act, code] : cases) {
    ASSERT_EQ(Open({server.GetAddress()}), "");
    act(*server.peers.back());
    ASSERT_TRUE(StepUntil([&] { return ended.has_value(); }));
    EXPECT_EQ(ended, code);
  }
  EXPECT_TRUE(messages.empty());
}

TEST_F(WebSocketTest, MayBeDestroyedInsideItsCallback) {
  WebSocketServer server;
  ASSERT_EQ(Open({server.GetAddress()}), "");
  socket->onMessage = [this](std::string_view message) {
    socket = nullptr;
    messages.emplace_back(message);
  };
  server.peers[0]->SendRaw("\x81\x01z\x81\x01y");
  ASSERT_TRUE(StepUntil([&] { return server.CountOpen() == 0; }));
  EXPECT_EQ(messages, std::vector<std::string>{"z"});
  EXPECT_FALSE(ended);
}

}  // namespace
