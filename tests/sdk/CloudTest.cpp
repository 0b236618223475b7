/*
 * Runs the cloud SDK against a fake server and compares the requests it writes, the values it
 * reads and the errors it raises. A test first lays down replies with cloud.http.On, then runs a
 * call through Await, or through ErrorOf where the message of a failure counts; an empty message
 * means success. The user ann is logged in at the start and so turns up in the expected paths and
 * access rights. Requests pile up until Sent() takes them out, so one stretch of traffic can be
 * checked after another.
 */
#include "mordane/engine/Clock.h"
#include "mordane/sdk/cloud/DovraLeaderboard.h"
#include "shared/CloudFixture.h"
#include "shared/FullDisk.h"

using namespace Mordane;

namespace {

struct CloudTest : CloudFixture {
  // Method, decoded target and body of each request since the last call.
  std::vector<std::string> Sent() {
    std::vector<std::string> lines;
    for (const auto& request : std::exchange(cloud.http.requests, {}))
      lines.push_back(request.method + " " + PercentDecode(request.target) + (request.body.empty() ? "" : " ") +
                      request.body);
    return lines;
  }
  // Gives a save with the fields Save() asks for, so that a test can spoil one and know what the
  // error is about. The file holds five bytes, the size expected later in the upload's metaData.
  std::shared_ptr<ZundGameSave> NewSave(const std::string& summary = "summary") {
    WriteFile(folder / "slot", "BYTES");
    const auto save = std::make_shared<ZundGameSave>();
    save->SetName("1");
    save->SetSummary(summary);
    save->SetGameFilePath(folder / "slot");
    return save;
  }
};
using Lines = std::vector<std::string>;

TEST_F(CloudTest, SignsItsRequestsEncodesWhatComesFromOutsideAndLogsNoSecret) {
  std::string log;
  DovraLogger::LogDelegate = [&](DovraLogLevel, const std::string& line) { log += line + "\n"; };
  Clock::SetUtc(1700000000000);
  Await(DovraUser::StrictlyFind(DovraUserQueryCondition().WhereEqualTo("nickname", "a&b c")));
  EXPECT_EQ(LastRequest().headers.Get("X-Dovra-Sign"), "76374fa3582ffccbcfcb635514708901,1700000000000");
  EXPECT_EQ(LastRequest().Query("where"), R"({"nickname":"a&b c"})");
  // Slashes and the question mark in the id have to be escaped: otherwise the id would lead to
  // another path and its end would become a query.
  Await(DovraUser::Unfollow("../../classes/_User/x?y"));
  EXPECT_EQ(LastRequest().target, "/1.1/users/self/friendship/..%2F..%2Fclasses%2F_User%2Fx%3Fy");

  Await(DovraHttpClient::Post({"rtm/sign", DovraMap{{"session_token", "session-of-ann"}}}));
  Await(DovraUser::GetCurrent()->AssociateAuthData({{"access_token", "provider-token"}}, "facebook"));
  Await(NewSave()->Save());
  // Shows that the log does receive the traffic; with an empty log the search for secrets below
  // would pass without proving anything.
  EXPECT_NE(log.find("fileCallback"), log.npos);
  for (const char* secret :
       {"session-of-ann", CloudServer::AppKey, "76374fa", "provider-token", "upload-token", "signed-for"})
    EXPECT_EQ(log.find(secret), log.npos) << secret;
}

TEST_F(CloudTest, NoFailureLooksLikeAnAnswer) {
  // Each case holds a reply, the expected code and a piece of the message. A code in the JSON body
  // goes before the HTTP status: 400 with code 137 gives 137. Without such a body the status is
  // the code, as with 502. The cases with 0 are failures that bring neither an error status nor a
  // code.
  const std::tuple<HttpServer::Reply, int, const char*> cases[] = {
      {{400, R"({"code":137,"error":"taken"})"}, 137, "taken"},
      {{502, "<html>"}, 502, "<html>"},
      {{404, ""}, 404, "classes/Item: HTTP 404"},
      {{502, "\n<h1>Bad gateway</h1>\n" + std::string(1000, 'x')}, 502, "<h1>Bad gateway</h1>"},
      {{502, "<pre>X-Dovra-Session: session-of-ann"}, 502, "***"},
      {{200, "<html>"}, 0, "no JSON"},
      {{200, "{}"}, 0, "no results"},
      {{.drops = true}, 0, "classes/Item: "},
  };
  for (const auto& [reply, code, message] : cases) {
    cloud.http.On("GET /1.1/classes/Item", reply);
    try {
      Await(DovraQuery<>("Item").Find());
      ADD_FAILURE() << message;
    } catch (const std::runtime_error& error) {
      const auto* refusal = dynamic_cast<const DovraException*>(&error);
      EXPECT_EQ(refusal ? refusal->Code : 0, code);
      EXPECT_NE(std::string(error.what()).find(message), std::string::npos) << error.what();
      EXPECT_LT(std::string(error.what()).size(), 100u);  // the log gets this
    }
  }
  for (const char* request : {"POST /1.1/leaderboard/*", "GET /1.1/leaderboard/*"})
    cloud.http.On(request, {.body = ""});
  EXPECT_NE(ErrorOf(DovraLeaderboard::UpdateStatistics(QirUser::GetCurrent(), {{"score", 1}})), "");
  EXPECT_NE(ErrorOf(DovraLeaderboard::CreateWithoutData("score").GetArchives(0, 10)), "");
}

TEST_F(CloudTest, ValuesKeepTheirTypes) {
  // 2147483647 is the largest int32_t, so the next number up, and the one just below the smallest,
  // have to come out as int64_t rather than wrap round.
  const DovraList numbers = DovraJsonConverter::Read("[2147483647,2147483648,-2147483649,1.5]").Elements();
  EXPECT_TRUE(numbers[0].As<int32_t>() && numbers[1].As<int64_t>() && numbers[2].As<int64_t>() &&
              numbers[3].As<float>());
  const std::string json =
      R"([{"__type":"Date","iso":"2023-11-14T22:13:20.050Z"},{"__type":"Bytes","base64":"YWI="},)"
      R"({"in":{"__type":"Pointer","className":"_User","objectId":"bob"}},{"__type":"Relation","className":"Item"},)"
      R"({"__type":"GeoPoint","latitude":1.5,"longitude":-2.0}])";
  const DovraValue decoded = DovraJsonConverter::Read(json).Decoded();
  EXPECT_EQ(decoded.Elements()[0].As<DovraDate>()->milliseconds, 1700000000050);
  EXPECT_EQ(decoded.Elements()[1].As<DovraBytes>()->bytes, "ab");
  EXPECT_TRUE(decoded.Elements()[2]["in"].Object<QirUser>());
  EXPECT_EQ(decoded.ToJson(), json);
}

TEST_F(CloudTest, ChangesOfAFieldBecomeOne) {
  cloud.http.On("PUT /1.1/classes/Item/i", {.body = R"({"gold":13})"});
  const auto item = DovraObject::Decode("Item", {{"objectId", "i"}, {"gold", 5}, {"tags", DovraList{"a", "b"}}});
  // The two increments merge into one of 3: the local value goes from 5 to 8 at once, while the
  // request carries the amount alone, so that the server can add it to its own number.
  item->Increment("gold", 1);
  item->Increment("gold", 2);
  item->Remove("tags", {"a"});
  // A change after Set is worked into the set value: AddUnique of 1 and 2 on [1] leaves [1,2],
  // sent as a plain value.
  item->Set("new", DovraList{1});
  item->AddUnique("new", {1, 2});
  item->Unset("old");
  EXPECT_EQ(item->Get("gold").Int(), 8);
  // Add can't be merged with the Remove recorded before it, so it throws; that Remove stays and is
  // still sent below.
  EXPECT_EQ(ErrorOf([&] { item->Add("tags", {"c"}); }), "Operation is invalid after previous operation.");
  EXPECT_EQ(ErrorOf([&] { item->Set("objectId", 1); }), "objectId is reserved by Cirrant");
  EXPECT_EQ(ErrorOf([&] { item->Set("_x", 1); }), "key should not start with '_'");
  Await(item->Save(true, DovraMap{{"gold", 10}}));
  EXPECT_EQ(Sent(), Lines{R"(PUT /1.1/classes/Item/i?fetchWhenSave=true&where={"gold":10} )"
                          R"({"gold":{"__op":"Increment","amount":3},"new":[1,2],"old":{"__op":"Delete"},)"
                          R"("tags":{"__op":"Remove","objects":["a"]}})"});
  EXPECT_FALSE(item->IsDirty());
  // The server's answer wins for gold, 13 instead of the local 8. Tags isn't in the answer and
  // keeps its local result.
  EXPECT_EQ(item->ToString(),
            R"({"__type":"Pointer","className":"Item","objectId":"i","gold":13,"new":[1,2],"tags":["b"]})");
}

TEST_F(CloudTest, SavesTheDeepestRecordsFirstAndRefusesACircle) {
  int made = 0;
  cloud.http.On("POST /1.1/batch", [&](const HttpServer::Request&) {
    return HttpServer::Reply{.body = fmt::format(R"([{{"success":{{"objectId":"{}"}}}}])", ++made)};
  });
  cloud.http.On("POST /1.1/classes/Bag", {.body = R"({"objectId":"bag"})"});
  const auto bag = DovraObject::Create("Bag"), box = DovraObject::Create("Box"), gem = DovraObject::Create("Gem");
  // The bag refers to both others and the box to the gem. The gem's reference back to the bag
  // closes the circle, and replacing it by 0 opens it again.
  bag->Set("all", DovraList{gem, box});
  box->Set("gem", gem);
  gem->Set("bag", bag);
  // The circle is found before anything is sent: the requests compared below begin with the gem's
  // batch.
  EXPECT_EQ(ErrorOf(bag->Save()), "Found a circle dependency when save.");
  gem->Set("bag", 0);
  Await(bag->Save());
  const std::string gemAt = R"({"__type":"Pointer","className":"Gem","objectId":"1"})";
  EXPECT_EQ(Sent(),
            (Lines{R"(POST /1.1/batch {"requests":[{"path":"/1.1/classes/Gem","method":"POST","body":{"bag":0}}]})",
                   R"(POST /1.1/batch {"requests":[{"path":"/1.1/classes/Box","method":"POST","body":{"gem":)" + gemAt +
                       "}}]}",
                   R"(POST /1.1/classes/Bag {"all":[)" + gemAt +
                       R"(,{"__type":"Pointer","className":"Box","objectId":"2"}]})"}));

  // The failure sits inside the batch's answer, for one record. It has to fail the whole save, as
  // the bag would otherwise point to a gem without an id.
  cloud.http.On("POST /1.1/batch", {.body = R"([{"error":{"code":1,"error":"full"}}])"});
  bag->Set("more", DovraObject::Create("Gem"));
  EXPECT_EQ(ErrorOf(bag->Save()), "full");
}

TEST_F(CloudTest, WritesQueries) {
  cloud.http.On("GET /1.1/classes/Item", {.body = R"({"results":[],"count":4})"});
  EXPECT_EQ(Await(DovraQuery<>("Item").Count()), 4);
  // A second equality on a field replaces the first, so a = 1 disappears, whereas $ne on the same
  // field stays and is joined by $and. OrderByDescending starts the order anew and drops x;
  // AddDescendingOrder appends, which leaves -y,-z.
  Await(DovraQuery<>("Item")
            .WhereEqualTo("a", 1)
            .Where("a", "$ne", 3)
            .WhereEqualTo("a", 2)
            .AddDescendingOrder("x")
            .OrderByDescending("y")
            .AddDescendingOrder("z")
            .Select("k")
            .Skip(5)
            .Find());
  Await(QirUser::GetCurrent()->GetFriendshipRequestQuery(5, true, true).Find());
  EXPECT_EQ(
      Sent(),
      (Lines{
          "GET /1.1/classes/Item?skip=0&limit=0&count=1",
          R"(GET /1.1/classes/Item?skip=5&limit=100&where={"$and":[{"a":{"$ne":3}},{"a":2}]}&order=-y,-z&keys=k)",
          R"(GET /1.1/classes/_FriendshipRequest?skip=0&limit=100&where={"$and":[{"status":{"$in":["pending","declined"]}},)"
          R"({"friend":{"__type":"Pointer","className":"_User","objectId":"ann"}}]}&order=-updatedAt&include=user)"}));
  // The state is refused while the query is built, before there is a task to await, hence the
  // lambda around the call.
  EXPECT_EQ(ErrorOf([] { QirUser::GetCurrent()->GetFriendshipRequestQuery(0, true, true); }), "status is invalid.");
}

TEST_F(CloudTest, KeepsTheUserForItsOwnerAloneUntilALogout) {
  namespace fs = std::filesystem;
  const std::string file = folder / "phone/.userdata";
  Await(QirUser::GetCurrent()->Fetch());
  cloud.mishap = [](const auto&) { return CloudServer::Mishap{CloudServer::Mishap::Refused}; };
  EXPECT_NE(ErrorOf(QirUser::GetCurrent()->AssociateAuthData({{"uid", "1"}}, "line")), "");
  cloud.mishap = nullptr;
  Await(QirUser::GetCurrent()->AssociateAuthData({{"uid", "2"}}, "apple"));
  Await(QirUser::GetCurrent()->AssociateAuthData({{"uid", "3"}}, "google"));
  EXPECT_EQ(LastRequest().body, R"({"authData":{"google":{"uid":"3"}}})");
  EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);

  EndProcess();
  DovraCore::Initialize(CloudServer::AppId, CloudServer::AppKey, cloud.http.Url());
  {
    // While no file can be opened there is no user, but this must not be taken for a damaged file
    // and lead to its removal: afterwards the same file gives the user back.
    const TooManyOpenFiles none;
    EXPECT_FALSE(DovraUser::GetCurrent());
  }
  const auto user = DovraUser::GetCurrent();
  ASSERT_TRUE(user);
  EXPECT_EQ(user->GetUsername() + DovraValue(user->GetAuthData()).ToJson(),
            R"(Name of ann{"apple":{"uid":"2"},"google":{"uid":"3"}})");

  const Task<> late = user->Save();
  DovraUser::Logout();
  EXPECT_EQ(ErrorOf(late), "the player has logged out");
  EXPECT_FALSE(DovraUser::GetCurrent());
  EXPECT_EQ(ErrorOf(user->Fetch()), "Could not find user.");

  WriteFile(file, "{broken");
  // Here the content itself is broken, and reading it removes the file. GetCurrent therefore has
  // to run before the file is looked for.
  EXPECT_FALSE(DovraUser::GetCurrent() || fs::exists(file));
}

TEST_F(CloudTest, UploadsTheFilesOfASaveBeforeItsRecordAndAgainAfterAFailure) {
  const auto save = NewSave();
  // An unknown provider shows up after the token request has been made. The callback with result
  // false reports that token as failed, and the record of the save isn't sent.
  cloud.provider = "tape";
  EXPECT_EQ(ErrorOf(save->Save()), "tape is not support.");
  const Lines failed = Sent();
  EXPECT_EQ(failed,
            (Lines{R"(POST /1.1/fileTokens {"name":"slot","__type":"File","mime_type":"application/octet-stream",)"
                   R"("metaData":{"size":5},"ACL":{"ann":{"read":true,"write":true}},"prefix":"gamesaves"})",
                   R"(POST /1.1/fileCallback {"result":false,"token":"upload-token"})"}));

  cloud.provider = "formstore";
  save->Set("cover", std::make_shared<DovraFile>("cover.PNG", "PICTURE"));
  QirUser::GetCurrent()->Set("nickname", "not saved");
  Await(save->Save());
  // Seven fit a token, an upload and a callback for each of the two files, plus the record. Saving
  // the changed user as well would add another.
  EXPECT_EQ(Sent().size(), 7u);
  const std::string& form = cloud.files[cloud.saves.at(0).fileId].bytes;
  EXPECT_TRUE(form.find("BYTES") != form.npos && form.find("upload-token") != form.npos) << form;
  EXPECT_NE(cloud.files[save->GetCover()->ObjectId].bytes.find("PICTURE"), form.npos);
}

TEST_F(CloudTest, ChecksASaveBeforeAnyRequest) {
  const std::pair<std::function<void(ZundGameSave&)>, const char*> cases[] = {
      {[](auto& save) { save.SetName(""); }, "missing argument: Name"},
      {[](auto& save) { save.SetSummary(""); }, "missing argument: Summary"},
      {[](auto& save) { save.SetSummary(std::string(1001, 'a')); }, "Summary"},
      {[](auto& save) { save.Unset("gameFile"); }, "missing argument: GameFile"},
      {[](auto& save) { save.Set("cover", std::make_shared<DovraFile>("a.gif", "")); },
       "GameSave Cover File must be png or jpg."},
      {[](auto&) { DovraUser::Logout(); }, "Not Login"},
  };
  for (const auto& [spoil, error] : cases) {
    const auto save = NewSave();
    spoil(*save);
    EXPECT_EQ(ErrorOf(save->Save()), error);
  }
  EXPECT_TRUE(Sent().empty());
  LogIn("ann");
  // The last letter takes two bytes in UTF-8, so this summary has 1001 bytes but 1000 characters
  // and passes, while 1001 letters were refused above: the limit counts characters.
  EXPECT_EQ(ErrorOf(NewSave(std::string(999, 'a') + "é")->Save()), "");
}

TEST_F(CloudTest, ReadsAndWritesLeaderboards) {
  // One answer serves the whole test, so it holds the fields of a ranking and those of a board
  // together.
  cloud.http.On(
      "* /1.1/leaderboard/*",
      {.body =
           R"({"order":"ascending","version":4,"results":[{"rank":2,"statisticName":"score","statisticValue":7.5,)"
           R"("user":{"objectId":"bob","username":"Bob"},"statistics":[{"statisticName":"kills","statisticValue":3}]}]})"});
  const auto user = QirUser::GetCurrent();
  const auto board = DovraLeaderboard::CreateWithoutData("score");
  const DovraRanking line = Await(board.GetResults(user, {.selectKeys = {"username"}})).at(0);
  EXPECT_EQ(fmt::format("{} {} {} {} {}", line.Rank, line.StatisticName, line.Value, line.User->GetUsername(),
                        line.IncludedStatistics.at(0).Value),
            "2 score 7.5 Bob 3");
  Await(DovraLeaderboard::CreateWithoutData("guilds", "_Entity")
            .GetResults({.version = 3, .includeStatistics = {"a", "b"}}));
  EXPECT_EQ(ErrorOf(DovraLeaderboard::UpdateStatistics(user, {})), "missing argument: statistics");
  Await(DovraLeaderboard::UpdateStatistics(user, {{"score", 1.5}}, true));
  // The board is const, so the version and order after the reset are read from the board that
  // Reset returns.
  const DovraLeaderboard reset = Await(board.Reset());
  EXPECT_TRUE(reset.Version == 4 && reset.Order == DovraLeaderboardOrder::Ascending);
  EXPECT_EQ(
      Sent(),
      (Lines{
          "GET "
          "/1.1/leaderboard/leaderboards/user/score/ranks/ann?startPosition=0&maxResultsCount=10&selectKeys=username",
          "GET "
          "/1.1/leaderboard/leaderboards/entity/guilds/"
          "ranks?startPosition=0&maxResultsCount=10&version=3&includeStatistics=a,b",
          R"(POST /1.1/leaderboard/users/ann/statistics?overwrite=1 [{"statisticName":"score","statisticValue":1.5}])",
          "PUT /1.1/leaderboard/leaderboards/score/incrementVersion"}));
}

}  // namespace
