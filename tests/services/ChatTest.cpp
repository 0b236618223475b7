#include <ctime>

#include "Commands.pb.h"
#include "mordane/services/SDKChatModule.h"
#include "shared/ChatServer.h"
#include "shared/CloudFixture.h"

using namespace Mordane;

namespace {

std::string Words(const std::string& text) {
  return R"({"userName":"Bob","text":")" + text + R"(","bubbleType":0,"fromType":2,"head":"h","_dovratype":1})";
}

struct ChatTest : CloudFixture {
  ChatTest() {
    Hear({EventType::SDKChatAddMsg, EventType::SDKAddFriendItem});
    chat->SetCallBack({[this](int from, int length, const std::string& id) {
                         heard += fmt::format("sent({},{},{}) ", from, length, id);
                       },
                       [this] { heard += "failed "; },
                       [this](const std::string& id) { heard += "selected(" + id + ") "; }});
    chat->EnableReceiveQuilbitMsg(true);
  }
  Task<> Open(const std::string& id) { return chat->Open({LogIn(id), "Nick", "head.png", friends}, nullptr); }
  void Enter(const std::string& id = "ann") {
    Await(Open(id));
    Await(chat->JoinChatRoom("world", nullptr));
  }
  static std::string Texts(const SDKChatModule::Messages& messages) {
    std::string texts;
    for (const auto& message : messages) texts += message->GetText().value_or("?") + " ";
    return texts;
  }
  std::string Settled() {
    Settle();
    return Heard();
  }

  ChatServer server{cloud};
  const Ref<SDKFriendModule> friends = New<SDKFriendModule>();
  const Ref<SDKChatModule> chat = New<SDKChatModule>();
};

// The bytes are written by hand, so that a wrong field number in Commands.proto makes this test fail.
TEST_F(ChatTest, SpeaksTheServersFieldNumbers) {
  using namespace std::string_literals;
  Enter();
  const std::string& open = server.sockets.peers[0]->messages.at(0);
  EXPECT_TRUE(
      open.starts_with("\x08\x00\x10\x01\x1a\x05"
                       "app-1\x22\x03"
                       "ann\x28\x01\xb2\x06"s));
  EXPECT_TRUE(open.ends_with("\x28\x00\x32\x06unique\x98\x01\xab\x01"s));
  server.sessions["ann"]->Send(
      "\x08\x02\x22\x03"
      "ann\xc2\x06\x23"
      "\x0a\x10{\"_dovratype\":1}"
      "\x1a\x03"
      "bob\x20\x07\x5a\x05world\x62\x01x"s);
  EXPECT_EQ(Settled(), "58(0,1,bob) ");
  EXPECT_EQ(chat->GetWorldMsgByIdx(0)->SentTimestamp, 7);
  EXPECT_FALSE(chat->GetWorldMsgByIdx(0)->GetText());
  EXPECT_EQ(server.sockets.peers[0]->messages.back(),
            "\x08\x03\x1a\x05"
            "app-1\x22\x03"
            "ann\xca\x06\x0a\x1a\x01x\x22\x05world");
}

TEST_F(ChatTest, TheWorldRoom) {
  Await(Open("ann"));
  EXPECT_NE(ErrorOf(chat->SendWorldMsg("too early", 0)), "");
  const auto joined = [this](bool isIn) { heard += isIn ? "in " : "out "; };
  EXPECT_NE(ErrorOf(chat->JoinChatRoom("moon", joined)), "");
  server.beforeAnswer = [&](const auto& command) {
    if (command.op() == ChatWire::Add) server.refused = {ChatWire::Conv};
  };
  Await(chat->JoinChatRoom("world", joined));
  server.beforeAnswer = nullptr;
  server.refused = {ChatWire::Direct};
  Await(chat->JoinChatRoom("world", joined));
  Await(chat->SendWorldMsg("refused", 0));
  server.refused = {};
  Await(chat->SendWorldMsg("hi", 3));
  EXPECT_EQ(server.history.at(0).content,
            R"({"userName":"Nick","text":"hi","bubbleType":3,"fromType":0,"head":"head.png","_dovratype":1})");
  server.sessions["ann"]->Send("\xff nonsense");
  server.Deliver("ann", {"world", "bob", R"({"_dovratype":-1,"_dovratext":"of another type"})"});
  server.Deliver("ann", {"world", "bob", Words("ho")}, true);
  EXPECT_EQ(Settled(), "out in failed sent(0,1,) 58(0,2,bob) ");
  EXPECT_EQ(Texts(chat->GetWorldMsgList()), "hi ho ");
  EXPECT_FALSE(chat->GetWorldMsgByIdx(2) || chat->GetWorldMsgByIdx(-1));
  EXPECT_EQ(server.Received(ChatWire::Ack).size(), 1u);

  chat->EnableReceiveQuilbitMsg(false);
  server.Deliver("ann", {"world", "bob", Words("unheard")});
  EXPECT_EQ(Settled() + Texts(chat->GetWorldMsgList()), "");
}

TEST_F(ChatTest, AStrangerBecomesATemporaryFriend) {
  Await(Open("ann"));
  for (const char* text : {"one", "two"}) server.Deliver("ann", {"ann+bob", "bob", Words(text)});
  EXPECT_EQ(Settled(), "59(1,0,bob) 58(2,1,bob) 58(2,2,bob) ");
  EXPECT_EQ(friends->GetTempFriendInfo("bob")->name, "Bob");
  ChatServer::Command unread;
  unread.set_cmd(ChatWire::Unread);
  unread.mutable_unread()->add_convs()->set_cid("ann+cy");
  server.Push("ann", unread);
  Settle();
  Await(chat->SendPVPMsg("three", "bob", 0, 1));
  Await(chat->BlockMember("cy", [this] { heard += "blocked "; }));
  EXPECT_EQ(Heard() + Texts(chat->GetMsgList("bob")), "sent(1,3,bob) blocked one two three ");
  EXPECT_EQ(server.Received(ChatWire::Blacklist).at(0).blacklist().src_cid(), "ann+cy");
  EXPECT_EQ(server.Received(ChatWire::Conv).size(), 2u);  // only one query for each of the two conversations
}

TEST_F(ChatTest, TheHistoryHoldsTheLastHundredOnce) {
  Await(Open("ann"));
  for (int i = 1; i < 150; ++i) server.Store({"ann+bob", "bob", Words(std::to_string(i))});
  server.beforeAnswer = [&](const auto& command) {
    if (command.cmd() == ChatWire::Logs) server.Deliver("ann", {"ann+bob", "bob", Words("150")});
  };
  Await(chat->SelectFriendMsg("bob"));
  EXPECT_TRUE(Settled().ends_with("selected(bob) "));
  ASSERT_EQ(chat->GetMsgList("bob").size(), 100u);
  for (int i = 0; i < 100; ++i) ASSERT_EQ(chat->GetMsgByIdx("bob", i)->GetText(), std::to_string(51 + i));
  EXPECT_EQ(server.Received(ChatWire::Read).at(0).read().mid(), "m150");
}

TEST_F(ChatTest, OthersCannotFillTheMemory) {
  Await(Open("ann"));
  const std::string padding(10'000, 'x');
  server.Deliver("ann", {"ann+bob", "bob", R"({"_dovratype":1,"more":")" + padding + R"(","text":"hi"})"});
  Settle();
  EXPECT_EQ(chat->GetMsgByIdx("bob", 0)->Encode(), R"({"text":"hi","_dovratype":1})");

  SDKChatModule::mostMessages = 4;
  for (const char* text : {"1", "2", "3", "4"}) server.Deliver("ann", {"ann+bob", "bob", Words(text)});
  server.Deliver("ann", {"ann+cy", "cy", Words("a")});
  Settle();
  EXPECT_EQ(Texts(chat->GetMsgList("bob")) + Texts(chat->GetMsgList("cy")), "2 3 4 a ");
  SDKChatModule::mostMessages = 10'000;
}

TEST_F(ChatTest, LongListsAndWideObjectsAreReadInTimeByTheirLength) {
  Await(Open("ann"));
  ChatServer::Command joined;
  joined.set_cmd(ChatWire::Conv);
  joined.set_op(ChatWire::MembersJoined);
  joined.mutable_conv()->set_cid("ann+bob");
  for (int i = 0; i < 50'000; ++i) joined.mutable_conv()->add_m(fmt::format("member{:06}", i));
  std::string wide = R"({"_dovratype":1,"text":"hello","more":[0)";
  for (int object = 0; object < 10; ++object) {
    wide += R"(,{"k":0)";
    for (int key = 1; key < 10'000; ++key) wide += fmt::format(R"(,"aaaaaaaaaaaaaaaaaa{:05}":0)", key);
    wide += "}";
  }
  const std::clock_t start = std::clock();
  server.Push("ann", joined);
  server.Deliver("ann", {"ann+bob", "bob", wide + "]}"});
  ASSERT_TRUE(StepUntil([&] { return !chat->GetMsgList("bob").empty(); }));
  EXPECT_LT((std::clock() - start) / CLOCKS_PER_SEC, 5) << "seconds";  // each of them took far longer
}

TEST_F(ChatTest, AListOfTooManyShortNamesIsNotRead) {
  const auto client = std::make_shared<DovraIMClient>(LogIn("ann"));
  client->OnMembersJoined = [this](auto&, const auto& members, const auto&) {
    heard += fmt::format("{} ", members.size());
  };
  Await(client->Open(false));
  ChatServer::Command joined;
  joined.set_cmd(ChatWire::Conv);
  joined.set_op(ChatWire::MembersJoined);
  joined.mutable_conv()->set_cid("ann+bob");
  for (const int count : {500'000, 50'000}) {
    joined.mutable_conv()->clear_m();
    for (int i = 0; i < count; ++i) joined.mutable_conv()->add_m("");
    server.Push("ann", joined);
  }
  ASSERT_TRUE(StepUntil([&] { return !heard.empty(); }));
  EXPECT_EQ(Heard(), "50000 ");
}

TEST_F(ChatTest, AMessageStandsOnceAcrossEveryKindOfReconnect) {
  Enter();
  server.echoesToSender = true;
  Await(chat->SendWorldMsg("own", 0));
  const auto inWorld = server.Deliver("ann", {"world", "bob", Words("a")});
  const auto toAnn = server.Deliver("ann", {"ann+bob", "bob", Words("b")});
  Settled();
  const std::function<void()> losses[] = {
      [&] { server.sessions["ann"]->Drop(); },
      [&] { server.sessions["ann"]->Send("\x08\x15"); },  // the command Goaway
      [&] {
        server.refused = {ChatWire::Session};
        server.sessions["ann"]->Close(1001);
        Settle();
        server.refused = {};
        Pass(10'000);
      },
      [&] {
        for (int pulse = 0; pulse < 8; ++pulse) Pass(90'000);
        EXPECT_EQ(server.Received(ChatWire::Echo).size(), 4u);
        server.ignored = {ChatWire::Echo};
        for (int pulse = 0; pulse < 4; ++pulse) Pass(90'000);
      },
  };
  for (const auto& lose : losses) {
    Pass(10'000);  // or the client would wait before it connects again
    const size_t connections = server.sockets.peers.size();
    lose();
    Settle();
    ASSERT_EQ(server.sockets.peers.size(), connections + 1);
    ASSERT_EQ(server.sessions["ann"], server.sockets.peers.back().get());
    EXPECT_TRUE(server.inWorld.contains("ann"));
    server.Deliver("ann", inWorld);
    server.Deliver("ann", toAnn);
    EXPECT_EQ(Settled(), "");
  }
  EXPECT_TRUE(server.Received(ChatWire::Session).back().session().r());
  server.Deliver("ann", {"world", "bob", Words("c")});
  Settle();
  EXPECT_EQ(Texts(chat->GetWorldMsgList()) + Texts(chat->GetMsgList("bob")), "own a c b ");
}

TEST_F(ChatTest, ASignatureThatComesAfterTheNextLossOpensNoSecondSession) {
  Enter();
  for (const int delay : {20'000, 0}) {
    cloud.mishap = [=](const auto&) { return CloudServer::Mishap{.delayMilliseconds = delay}; };
    server.sockets.peers.back()->Drop();
    Settle();
    Pass(10'000);
  }
  ASSERT_TRUE(server.inWorld.contains("ann"));
  Pass(10'000);
  EXPECT_TRUE(server.inWorld.contains("ann"));
}

TEST_F(ChatTest, ASilentServerEndsARequestAfterTenSeconds) {
  Enter();
  server.ignored = {ChatWire::Direct};
  const Task<> sent = chat->SendWorldMsg("hello?", 0);
  Pass(9'000);
  EXPECT_FALSE(sent.IsDone());
  Pass(1'000);
  EXPECT_EQ(ErrorOf(sent) + Texts(chat->GetWorldMsgList()), "Request timeout.");
}

TEST_F(ChatTest, NothingOfOnePlayerReachesTheNext) {
  for (int frames = 0; frames < 30; ++frames) {
    const Task<> open = Open("ann");
    open.Then([&] {
      if (open.GetError()) return;
      server.Deliver("ann", {"world", "bob", Words("to all")});
      server.Deliver("ann", {"ann+bob", "bob", Words("to ann")});
      (void)chat->SendPVPMsg("of ann", "cy", 0, 0);
      (void)chat->SelectFriendMsg("cy");
    });
    for (int frame = 0; frame < frames; ++frame) World::Step(0);
    Heard();
    if (frames % 2) chat->ResetData();  // in the other rounds, Enter alone must clear the data
    Enter("zed");
    ASSERT_EQ(
        Settled() + Texts(chat->GetWorldMsgList()) + Texts(chat->GetMsgList("bob")) + Texts(chat->GetMsgList("cy")), "")
        << frames;
    Await(chat->SendPVPMsg("of zed", "cy", 0, 0));
    EXPECT_EQ(server.history.back().conversation, "cy+zed");
    EXPECT_FALSE(server.sessions.contains("ann"));
    chat->ResetData();
    Settle();
    ASSERT_EQ(server.sockets.CountOpen(), 0);
  }
  EXPECT_FALSE(server.Received(ChatWire::Read).empty());  // the longest rounds got as far as ann's last request
}

TEST_F(ChatTest, TheClientTellsOfPausesMembersAndTheEndOfItsSession) {
  EXPECT_EQ(ErrorOf([] { DovraIMClient(std::make_shared<DovraUser>()); }), "User must be authenticacted.");
  const auto client = std::make_shared<DovraIMClient>(LogIn("ann"));
  client->OnPaused = [this] { heard += "paused "; };
  client->OnResume = [this] { heard += "resumed "; };
  client->OnClose = [this](int code, const std::string&) { heard += std::to_string(code); };
  client->OnMembersJoined = [this](auto& conversation, const auto&, const auto&) {
    heard += Join({conversation.MemberIds.begin(), conversation.MemberIds.end()}) + " ";
  };
  client->OnMessage = [this](auto&, DovraIMMessage& message) {
    heard += dynamic_cast<DovraIMTypedMessage&>(message).Encode() + " ";
  };
  Await(client->Open(false));
  server.sessions["ann"]->Drop();
  EXPECT_EQ(Settled(), "paused resumed ");

  const std::string unknown = R"({"_dovratype":9,"_dovraattrs":{"a":1}})";
  server.Deliver("ann", {"ann+bob", "bob", unknown});
  ChatServer::Command push;
  push.set_cmd(ChatWire::Conv);
  push.set_op(ChatWire::MembersJoined);
  push.mutable_conv()->set_cid("ann+bob");
  push.mutable_conv()->add_m("cy");
  server.Push("ann", push);
  EXPECT_EQ(Settled(), unknown + " ann,bob,cy ");
  push.set_cmd(ChatWire::Session);
  push.set_op(ChatWire::Closed);
  push.mutable_session()->set_code(4111);
  server.Push("ann", push);
  EXPECT_EQ(Settled(), "4111");
  EXPECT_EQ(server.sockets.CountOpen(), 0);
}

}  // namespace
