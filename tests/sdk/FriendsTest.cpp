/*
 * Checks the friend and follow calls of the SDK in two ways: by the HTTP requests they send and by
 * the callbacks that a fake notification socket sets off. The callbacks add short texts to heard,
 * and Heard() hands over what has gathered and empties it, so the expected strings also fix the
 * order of events. Time is moved by hand: Settle lets pending work go on and Pass moves the clock
 * by milliseconds, which makes the waits for a reconnection exact.
 */
#include "mordane/engine/files/Encoding.h"
#include "mordane/sdk/friends/QirFollows.h"
#include "mordane/sdk/friends/QirFriends.h"
#include "shared/CloudFixture.h"

using namespace Mordane;

namespace {

using Policy = QirFriends::ThirdPartyFriendRequestCachePolicy;
constexpr const char* ConfigPath = "/friend/v1/rich-presence/config";

struct FriendsTest : CloudFixture {
  FriendsTest() {
    const auto note = [this](std::string line) { heard += line + "; "; };
    const auto ofRequest = [note](std::string what) {
      return [=](const QirFriendshipRequest& request) { note(what + request.FriendInfo->User->ObjectId); };
    };
    // The callbacks are filled in by position, so their order here must be that of the delegate's
    // members.
    QirFriends::FriendStatusChangedDelegate() = {
        ofRequest("request of "),
        ofRequest("accepted by "),
        ofRequest("declined by "),
        [=](const QirFriendInfo& info) { note("friend " + info.User->ObjectId); },
        [=](const std::string& id) { note(id + " comes"); },
        [=](const std::string& id) { note(id + " goes"); },
        [=](const std::string& id, const auto& presence) { note(id + " at " + *presence->at("at")); },
        [=](int code, const auto& message) { note(fmt::format("{} {}", code, message.value_or("-"))); },
        [=] { note("connected"); },
        [=] { note("lost"); }};
  }
  void LoseTheSocket() {
    Await(QirFriends::Online());
    // The server must refuse before the connection drops, or the first retry would succeed at
    // once. The counter restarts so that it holds retries alone; one has already happened when
    // this returns.
    cloud.notifications.mood = WebSocketServer::Mood::Refuses;
    cloud.notifications.attempts = 0;
    cloud.notifications.peers.back()->Drop();
    Settle();
    EXPECT_EQ(Heard(), "connected; lost; ");
  }
};

TEST_F(FriendsTest, EachVerbHasItsPathAndBody) {
  cloud.http.On("POST /friend/*", {.body = R"({"syncCode":3,"message":"ok"})"});
  cloud.http.On("* /1.1/users/self/friendBlocklist/*", {.body = "{}"});
  const std::string link = "game://open?ext=" + EncodeBase64(R"({"identity":"bob"})");
  const auto expect = [&](const auto& task, const std::string& request) {
    EXPECT_EQ(ErrorOf(task), "");
    EXPECT_EQ(LastRequest().method + " " + LastRequest().target + " " + LastRequest().body, request);
  };
  expect(QirFollows::HandleFriendInvitationLink(link), R"(POST /friend/v2/follow {"objectId":"bob"})");
  expect(QirFollows::UnblockByShortCode("bob"), R"(POST /friend/v2/unblock {"objectId":"bob"})");
  expect(QirFollows::BlockZundUserByShortCode("bob"),
         R"(POST /friend/v1/thirdparty/block {"platform":"plimbo","objectId":"bob"})");
  expect(QirFriends::ClearRichPresence("k"),
         R"(POST /friend/v1/rich-presence/users/me {"config":[{"key":"k","value":""}]})");
  expect(QirFriends::BlockFriend("b/c"), "POST /1.1/users/self/friendBlocklist/b%2Fc ");
  EXPECT_EQ(LastRequest().headers.Get("Content-Type"), "");  // it has no body
  expect(QirFriends::UnblockFriend("bob"), "DELETE /1.1/users/self/friendBlocklist/bob ");
  Await(QirFriends::HandleFriendInvitationLink(link));
  EXPECT_EQ(cloud.friendRequests.begin()->second.from + cloud.friendRequests.begin()->second.to, "annbob");
  const HandleResult result = Await(QirFollows::Unfollow("bob"));
  EXPECT_TRUE(result.Code == 3 && result.Message == "ok");

  // A hidden user counts as no friend when asked about, but is an error when a request is to be
  // sent.
  cloud.hidden = {"nobody"};
  EXPECT_FALSE(Await(QirFriends::CheckFriendshipByShortCode("nobody")));
  EXPECT_EQ(ErrorOf(QirFriends::AddFriendByShortCode("nobody")), "No user was found.");
  // Cleared so that the last check can show that none of the refused calls below reached the
  // server.
  cloud.http.requests.clear();
  EXPECT_EQ(ErrorOf(QirFollows::BlockZundUser(nullptr)), "missing argument: objectId");
  EXPECT_EQ(ErrorOf(QirFriends::HandleFriendInvitationLink("a:b?ext=e30=")), "missing argument: userId");
  EXPECT_NE(ErrorOf([] { (void)QirFriends::ClearRichPresences({"a", "a"}); }), "");
  DovraUser::Logout();
  EXPECT_EQ(ErrorOf(QirFollows::Follow("bob")), "missing argument: current user");
  EXPECT_EQ(ErrorOf(QirFriends::QueryFriendList(0, 10)), "Not logged in.");
  EXPECT_EQ(ErrorOf(QirFriends::Online()), "Not logged in.");
  EXPECT_TRUE(cloud.http.requests.empty());
}

TEST_F(FriendsTest, PairsUsersWithTheirPresenceOrNotAtAll) {
  EXPECT_TRUE(Await(QirFriends::QueryFriendList(0, 10)).empty());
  EXPECT_EQ(cloud.Count("GET", "/friend/"), 0);
  cloud.friends["ann"] = {"a", "b"};
  cloud.online = {"b"};
  const auto friends = Await(QirFriends::QueryFriendList(0, 10));
  EXPECT_EQ(LastRequest().Query("ids"), "{a,b}");
  ASSERT_EQ(friends.size(), 2u);
  EXPECT_TRUE(!friends[0].Online && friends[1].Online);
  EXPECT_EQ(friends[1].RichPresence, (RichPresenceMap{{"at", "b"}, {"level", std::nullopt}}));

  // One empty record for two ids can't be matched to them. The friend list then comes back empty
  // instead of with a wrong state, while friend requests stay in their list without a FriendInfo.
  cloud.http.On("GET /friend/v1/rich-presence/users", {.body = R"({"results":[{}]})"});
  cloud.friendRequests = {{"1", {"a", "ann"}}, {"2", {"b", "ann"}}};
  EXPECT_TRUE(Await(QirFriends::QueryFriendList(0, 10)).empty());
  EXPECT_FALSE(Await(QirFriends::QueryFriendRequestWithFriendStateList(1, 0, 10)).at(1).FriendInfo);
}

TEST_F(FriendsTest, WritesAndReadsLinks) {
  EXPECT_EQ(ErrorOf([] { QirFriends::GenerateFriendInvitationLink(); }), "missing argument: shareLink");
  QirFriends::SetShareLink("https://share.example/i");
  const std::string ext = EncodeBase64(R"({"func":"invitation","identity":"ann","role_name":"Änn"})");
  // A value that isn't a string, such as 1, is written empty. The invitation is wrapped twice in
  // Base64: ext lies inside the JSON of p.
  EXPECT_EQ(QirFriends::GenerateFriendInvitationLink("Änn", {{"a b", "c&d"}, {"n", 1}}),
            "https://share.example/i?p=" +
                PercentEncode(EncodeBase64(R"({"ext":")" + ext + R"(","role_name":"Änn"})")) + "&a%20b=c%26d&n=");
  // A plus sign is read as a space, a name without an equals sign gets an empty value, and the
  // part from # on is left out.
  const auto info = QirFriends::ParseFriendInvitationLink("game://open?a+b=c%26d&ext=" + PercentEncode(ext) + "&n#top");
  EXPECT_TRUE(info.GetIdentity() == "ann" && info.GetRoleName() == "Änn");
  EXPECT_EQ(DovraValue(*info.GetQueries()).ToJson(), R"({"a b":"c&d","n":""})");
  EXPECT_FALSE(QirFriends::ParseFriendInvitationLink("game://open?ext=" + ext).GetQueries());
  for (const char* link :
       {"", "?ext=e30=", "game://open", "game://open?p=e30=", "game://open?ext=e30", "game://open?ext=W10="})
    EXPECT_THROW(QirFriends::ParseFriendInvitationLink(link), std::invalid_argument) << link;
}

TEST_F(FriendsTest, ReadsPagesAndKeepsThoseAskedForMost) {
  cloud.http.On("GET /friend/v*", {.body = R"({"isLastPage":false,"nextSkip":"n","results":[)"
                                           R"({"qirUser":{"objectId":"bob"},"online":true},{"thirdPartyId":"t"}]})"});
  const auto page =
      Await(QirFollows::QueryFollowerList({"c", 5, QirFollows::SortCondition::OnlineCondition().Append("at")}));
  EXPECT_EQ(PercentDecode(LastRequest().target),
            "/friend/v2/fans-list?limit=5&skip=c&sort_field=online,rich_presence_at");
  EXPECT_TRUE(page->Cursor == "n" && page->FriendList[0].Online && page->FriendList[1].User->ObjectId.empty());

  const auto asksServer = [&](FriendPage which, Policy policy = Policy::CacheElseNetwork) {
    cloud.http.requests.clear();
    const auto read = Await(QirFriends::QueryThirdPartyFriendList("line", which, policy));
    EXPECT_TRUE(read->FriendList[0].FriendInfo && read->FriendList[1].Id == "t" && !read->FriendList[1].FriendInfo);
    return !cloud.http.requests.empty();
  };
  EXPECT_TRUE(asksServer({"1", 10}));
  // This page has no cursor and size 110, the one before has cursor 1 and size 10. Joined without
  // a separator, both would give 110, so a request here shows that the cache tells them apart.
  EXPECT_TRUE(asksServer({.size = 110}));
  EXPECT_FALSE(asksServer({"1", 10}));
  EXPECT_TRUE(asksServer({"1", 10}, Policy::OnlyNetwork));
  // Sizes 1 to 18 are read twice, 19 once, as is 110. When room runs out, a page read least has to
  // go: cursor 1 with size 10 is still there afterwards, and at least one of the two read once is
  // asked for again.
  for (int size = 1; size <= 19; ++size)
    EXPECT_TRUE(asksServer({.size = size}) && (size == 19 || !asksServer({.size = size})));
  EXPECT_FALSE(asksServer({"1", 10}));
  EXPECT_TRUE(asksServer({.size = 110}) || asksServer({.size = 19}));

  // The answer arrives after Offline has emptied the cache. It still reaches its caller but must
  // not be stored, so the next read asks the server.
  const auto late = QirFriends::QueryThirdPartyFriendList("line", {"1", 10}, Policy::OnlyNetwork);
  QirFriends::Offline();
  Await(late);
  EXPECT_TRUE(asksServer({"1", 10}));
}

TEST_F(FriendsTest, NotificationsBecomeCallbacks) {
  Await(QirFriends::Online());
  Await(QirFriends::Online());
  ASSERT_EQ(cloud.notifications.attempts, 1);
  auto& headers = cloud.notifications.peers[0]->headers;
  EXPECT_EQ(headers["X-Dovra-Session"] + headers["X-Dovra-Id"] + headers["X-Dovra-Key"],
            "session-of-annapp-1ct-0123456789");
  EXPECT_EQ(Heard(), "connected; ");
  cloud.friendRequests = {{"in", {"bob", "ann"}}, {"out", {"ann", "cy"}}};
  cloud.notifications.peers[0]->Send("no JSON", true);
  // Each case is a path, a body and the callbacks expected. An unknown request id, a number in
  // place of a bool and an error without a body are passed over in silence. An accepted request
  // gives two callbacks. A presence update names just the user, and the presence has to be
  // fetched.
  const std::tuple<const char*, DovraValue, const char*> cases[] = {
      {"friendship/request/apply", DovraMap{{"requestId", "in"}}, "request of bob; "},
      {"friendship/request/apply", DovraMap{{"requestId", "unknown"}}, ""},
      {"friendship/request/accept", DovraMap{{"requestId", "out"}}, "accepted by cy; friend cy; "},
      {"friendship/request/refund", DovraMap{{"requestId", "out"}}, "declined by cy; "},
      {"friendship/friend/online", DovraMap{{"online", false}, {"userId", "bob"}}, "bob goes; "},
      {"friendship/friend/online", DovraMap{{"online", 1}, {"userId", "bob"}}, ""},
      {"friendship/rich_presence/update", DovraMap{{"userId", "bob"}}, "bob at bob; "},
      {"unknown", DovraMap{}, ""},
      {"/session/error", {}, ""},
      {"/session/error", DovraMap{}, "9004 -; "},
      {"/session/kick", {}, "connected; 9004 Disconnect by kick.; "},
  };
  for (const auto& [path, body, told] : cases) {
    // Opens nothing while connected. After /session/error the connection is closed, which is why
    // the kick case hears connected first.
    Await(QirFriends::Online());
    cloud.Notify(path, body);
    Settle();
    EXPECT_EQ(Heard(), told) << path;
  }
  // Twenty seconds would be enough for further retries. The count stays at the first connection
  // and the one after the error, since a kick isn't followed by a reconnection.
  Pass(20'000);
  EXPECT_EQ(cloud.notifications.attempts, 2);
  EXPECT_EQ(cloud.notifications.CountOpen(), 0);
}

TEST_F(FriendsTest, AnErrorOfACallbackIsLoggedAndTheOthersRun) {
  const auto oops = [](const auto&...) { throw std::runtime_error("oops"); };
  QirFriends::FriendStatusChangedDelegate().OnConnected = oops;
  QirFriends::FriendStatusChangedDelegate().OnRequestAccepted = oops;
  int errors = 0;
  SetLogListener([&](LogLevel, std::string_view line) { errors += line.ends_with("oops"); });
  Await(QirFriends::Online());
  cloud.friendRequests = {{"out", {"ann", "cy"}}};
  cloud.Notify("friendship/request/accept", DovraMap{{"requestId", "out"}});
  Settle();
  // The listener refers to a local counter and has to go before that does.
  SetLogListener(nullptr);
  EXPECT_EQ(Heard(), "friend cy; ");
  EXPECT_EQ(errors, 2);
}

TEST_F(FriendsTest, ReconnectsEveryTenSecondsAndAsksForTheAddressAfterTenFailures) {
  LoseTheSocket();
  for (int attempts = 1; attempts <= 10; ++attempts) {
    Pass(9'000);
    EXPECT_EQ(cloud.notifications.attempts, attempts);
    EXPECT_EQ(cloud.Count("GET", ConfigPath), 1);
    // Ten retries have failed by now. The server changes its mood a second before the next try,
    // which asks for the address again, so the count of config requests goes to 2.
    if (attempts == 10) cloud.notifications.mood = WebSocketServer::Mood::Accepts;
    Pass(1'000);
  }
  EXPECT_EQ(cloud.Count("GET", ConfigPath), 2);
  cloud.Notify("friendship/friend/online", DovraMap{{"online", true}, {"userId", "bob"}});
  Settle();
  EXPECT_EQ(Heard(), "connected; bob comes; ");
}

// For example because it is overloaded, or refuses a session that has run out.
TEST_F(FriendsTest, AServerThatEndsEachConnectionAtOnceIsAskedEveryTenSeconds) {
  Await(QirFriends::Online());
  for (int second = 0; second <= 30; ++second) {
    for (int frame = 0; frame < 100; ++frame) {
      for (const auto& peer : cloud.notifications.peers)
        if (peer->isOpen) peer->Drop();
      World::Step(0);
    }
    World::Step(1);
  }
  // Five are the first connection, a retry at once, and one each at 10, 20 and 30 seconds. A
  // connection that opens and is lost straight away must not earn another immediate retry.
  EXPECT_EQ(cloud.notifications.attempts, 5);
}

TEST_F(FriendsTest, StaysOfflineWheneverItIsToldTo) {
  LoseTheSocket();
  QirFriends::Offline();
  cloud.notifications.mood = WebSocketServer::Mood::Accepts;
  Pass(30'000);
  EXPECT_EQ(cloud.notifications.attempts, 1);

  // Calls Offline at twelve points of connecting, after 0 to 11 frames. What was heard until then
  // is thrown away, as connected may already have come; after Offline nothing may follow, not even
  // lost, and the awaited task ends without an error.
  for (int frames = 0; frames < 12; ++frames) {
    const Task<> online = QirFriends::Online();
    for (int frame = 0; frame < frames; ++frame) World::Step(0);
    Heard();
    QirFriends::Offline();
    Pass(10'000);
    EXPECT_EQ(ErrorOf(online), "");
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(cloud.notifications.CountOpen(), 0) << frames;
  }
}

TEST_F(FriendsTest, NeedsNoSocketAndGivesASilentOneUp) {
  cloud.wantsNotifications = false;
  Await(QirFriends::Online());
  // Online has already succeeded without a socket, and calling it again doesn't open one. After
  // Offline the next call does try to connect.
  cloud.wantsNotifications = true;
  Await(QirFriends::Online());
  EXPECT_EQ(cloud.notifications.attempts, 0);

  QirFriends::Offline();
  cloud.notifications.mood = WebSocketServer::Mood::IsSilent;
  const Task<> online = QirFriends::Online();
  Settle();
  Pass(10'000);
  EXPECT_EQ(ErrorOf(online), "Connect timeout");
  EXPECT_EQ(Heard(), "");
}

}  // namespace
