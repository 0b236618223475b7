#include "mordane/characters/Character.h"
#include "mordane/characters/CharacterManager.h"
#include "mordane/engine/Clock.h"
#include "mordane/sdk/common/DataStorage.h"
#include "mordane/services/SDKChatModule.h"
#include "mordane/services/SDKManager.h"
#include "shared/ChatServer.h"
#include "shared/ServiceFixture.h"

namespace Mordane {
namespace {

constexpr const char* Status = "addUserStatusChangeCallback";

class SdkFacade : public ServiceFixture {
 protected:
  SdkFacade() {
    ServiceSettings& settings = ServiceSettings::Get();
    settings.serverUrl = cloud.http.Url();
    settings.clientId = CloudServer::AppId;
    settings.clientToken = {CloudServer::AppKey};
    UseAccount("ann");
    LuaBinder::BindSecond(scripts);
    Lua(R"(
      sdk = Mordane.SDKManager.Instance
      for _, event in ipairs {50, 52, 55, 56} do
        Mordane.EventSystem.AddListener(event, function(told) Hear(event)(told and told.value1) end)
      end)");
  }
  static void UseAccount(const std::string& id) {
    ServiceSettings::Get().account = {id, "Account of " + id, "", CloudServer::SessionOf(id)};
  }
  void Start() {
    sdk.Init();
    Steps(2);
    Commands();
  }
  // Logs in, and waits until the cloud save and the nickname have come.
  void LogIn(LoginType type = LoginType::Guest) {
    bool isDone = false;
    sdk.LoginWithoutUI(type, [&](const KelvGUser&) { isDone = true; });
    ASSERT_TRUE(StepUntil([&] { return isDone && sdk.GetUserName().starts_with("Nick"); }));
  }

  CloudServer cloud;
  SDKManager& sdk = SDKManager::GetInstance();
};

TEST_F(SdkFacade, TheStartSendsItsCommandsInOrder) {
  Application::systemLanguage = "German";
  Answer("getRegionInfo", {.content = R"({"info":{"city":"Bonn"}})"});
  Lua("assert(sdk.SdkState == 0) sdk:Init() assert(sdk.SdkState == 1 and sdk:GetAddressInfo().city == nil)");
  EXPECT_EQ(Commands(), (Texts{Status, R"(setLanguage{"langType":2})", R"(setPreferredLanguage{"preferredLanguage":2})",
                               "initSDK"}));
  Steps(2);
  const auto calls = PhoneSystem::calls;
  EXPECT_EQ(Commands(false), (Texts{"initWithConfig", "initWithClientID", "initWithRegion", "init", "init", "init",
                                    "setXUA", "initWithRegion", "setCallback", "getRegionInfo", "trackEvent"}));
  Lua("assert(sdk.SdkState == Mordane.SDKConst.SDK_Initialized and sdk:GetAddressInfo().city == 'Bonn')");
  EXPECT_EQ(Preferences::GetInt("IsAgreeProtocol"), 1);

  LogIn();
  Texts provided;
  for (const PhoneSystem::Call& call : calls)
    if (call.method == "registerProperties") provided.push_back(call.arguments[0] + "=" + call.proxy("get", ""));
  EXPECT_EQ(provided, (Texts{"sessionToken=session-of-ann", "objectId=ann"}));
  EXPECT_TRUE(Logged("初始化 ZundBootstrap 成功") && !Logged(CloudServer::AppKey) && !Logged("session-of"));
}

TEST_F(SdkFacade, RepeatedStartsReportEachStatusChangeOnce) {
  const auto success = HeadlessServices::Get().replies["initSDK"];
  Answer("initSDK", {-1, "offline"});
  for (int attempt = 0; attempt < 3; ++attempt) Start();
  EXPECT_EQ(sdk.GetSdkState(), SDKConst::SDK_Uninitialized);
  HeadlessServices::Get().replies["initSDK"] = success;
  Start();
  Start();
  for (const int code : {36865, 5, 4098}) Push(Status, code);
  Push("setCallback", 20000);
  EXPECT_EQ(Heard(), "52 nil|55 nil|56 20000");
}

TEST_F(SdkFacade, ALoginBindsTheCloudUserOnceAndNamesThePlayer) {
  Start();
  sdk.Login();
  EXPECT_EQ(sdk.LoginState, SDKConst::SDK_Logining);
  EXPECT_EQ(Heard(1), "50 1");
  Lua("assert(sdk.LoginState == 2 and sdk:GetUserID() == 'ann' and sdk.LoginParam.nickName == 'Account of ann')");
  ASSERT_TRUE(StepUntil([&] { return sdk.GetUserName() == "Nick of ann"; }));
  EXPECT_EQ(Commands(), (Texts{R"(login{"login":"PLIMBO,GUEST,"})", "showLoading", "loginSync",
                               R"(trackUser{"userId":"ann"})", "getRegionInfo", "loginSuccessEvent", "hideLoading",
                               R"(setUserWithParams{"userId":"ann","loginType":"Guest"})",
                               R"(setName{"name":"Nick of ann"})", R"(setServer{"server":null})"}));

  LogIn(LoginType::Facebook);
  const Texts again = Commands();
  EXPECT_EQ(std::ranges::count(again, "loginSync"), 0);
  EXPECT_EQ(std::ranges::count(again, R"(setUserWithParams{"userId":"ann","loginType":"3"})"), 1);
  EXPECT_EQ(Heard(), "");

  Lua("sdk:SetNickName('') sdk:SetNickName('Annie')");
  ASSERT_TRUE(StepUntil([&] { return cloud.Count("PUT", "/1.1/classes/_User/ann") > 0; }));
  EXPECT_EQ(cloud.http.requests.back().body, R"({"nickname":"Annie"})");
}

TEST_F(SdkFacade, ALoginBeforeTheStartStillCountsAfterIt) {
  sdk.LoginWithoutUI(LoginType::Guest);
  ASSERT_TRUE(StepUntil([&] { return sdk.LoginState == SDKConst::SDK_Logined; }));
  Start();
  Lua("sdk:SetNickName('Annie')");
  EXPECT_TRUE(StepUntil([&] { return cloud.Count("PUT", "/1.1/classes/_User/ann") > 0; }));
}

TEST_F(SdkFacade, AFailedLoginEndsInItsStateWithTheIndicatorHidden) {
  Start();
  const auto sound = HeadlessServices::Get().replies;
  const struct {
    const char* method;
    Result reply;
    int state;
    const char* message;
  } cases[] = {
      {"loginByType", {.content = R"({"error":{"code":5,"errorMsg":"cancelled"}})"}, 3, "cancelled"},
      {"loginByType", {-1, "offline"}, 0, "offline"},
      {"loginByType", {.content = "{}"}, 0, "user is null"},
      {"loginByType", {0, "odd", R"({"user":{"userId":7}})"}, 0, "odd"},
      {"loginSync", {.content = "{}"}, 0, "sessionToken is null"},
      {"loginSync", {.content = R"({"error":{"code":9,"error_msg":"banned"}})"}, 0, "banned"},
      {"loginSync", {0, "odd", R"({"sessionToken":[]})"}, 0, "odd"},
  };
  for (const auto& one : cases) {
    HeadlessServices::Get().replies = sound;
    Answer(one.method, one.reply);
    sdk.LoginWithoutUI(LoginType::Google);
    Steps(3);
    EXPECT_EQ(sdk.LoginState, one.state) << one.message;
    const Texts commands = Commands();
    EXPECT_EQ(std::ranges::count(commands, fmt::format(R"(loginFailEvent{{"loginFailMsg":"{}"}})", one.message)), 1);
    EXPECT_EQ(std::ranges::count(commands, "showLoading"), std::ranges::count(commands, "hideLoading"));
  }
  sdk.Login();
  EXPECT_EQ(Heard(1), "50 2");
}

TEST_F(SdkFacade, AfterALogoutScriptsReachNothingOfThatPlayer) {
  ChatServer chat(cloud);
  cloud.friends["ann"] = {"bob"};
  cloud.AddSave("ann", "3", "Ann's progress");
  Start();
  LogIn();
  Lua(R"(
    files, chat, friends = Mordane.FileSystemUtility, sdk:GetChatModule(), sdk:GetFriendModule()
    assert(files.Read "mordane_data" == "Ann's progress")
    ownFriends = Mordane.SDKFriendModule()
    ownFriends:QueryFriendList()
    friends:Init()
    chat:Init(Hear "chat")
    function Nothing()
      assert(not files.Exist "mordane_data" and not sdk:IsFriendShip "bob" and #chat:GetMsgList "bob" == 0)
      assert(not files.Exist "ann/mordane_data" and not pcall(files.Read, "./ann/mordane_data"))
      assert(ownFriends:GetFriendCount() == 0 and not check.Result)
    end)");
  ASSERT_EQ(Heard(1), "chat");
  chat.Deliver("ann", {"ann+bob", "bob", R"({"_dovratype":1,"text":"psst","fromType":1})"});
  ASSERT_TRUE(StepUntil(
      [&] { return sdk.GetFriendModule().IsFriendShip("bob") && !sdk.GetChatModule().GetMsgList("bob").empty(); }));

  Lua("assert(ownFriends:IsFriendShip 'bob') check = friends:CheckFriendShip 'bob' sdk:LogOut()");
  EXPECT_EQ(Heard(1), "52 nil");
  Lua("Nothing() assert(sdk.LoginState == 0 and sdk.LoginParam == nil and sdk:GetUserName() == '')");
  EXPECT_FALSE(QirUser::GetCurrent());

  // Late answers to ann's requests do not reach the next player.
  cloud.mishap = [](const HttpServer::Request& request) {
    return CloudServer::Mishap{.delayMilliseconds = request.headers.Get("X-Dovra-Session").ends_with("ann") ? 500 : 0};
  };
  const int fetches = cloud.Count("GET", "/1.1/classes/_User/ann");
  sdk.LoginWithoutUI(LoginType::Guest);
  ASSERT_TRUE(StepUntil([&] { return cloud.Count("GET", "/1.1/classes/_User/ann") > fetches; }));
  UseAccount("cid");
  LogIn();
  Steps(200, 0.1f);
  Lua("Nothing() assert(sdk:GetUserName() == 'Nick of cid')");
  EXPECT_EQ(QirUser::GetCurrent()->GetSessionToken(), "session-of-cid");
}

TEST_F(SdkFacade, WhatScriptsFetchDuringALoginDoesNotStayForTheNewPlayer) {
  cloud.friends["ann"] = {"bob"};
  Start();
  LogIn();
  UseAccount("cid");
  HeadlessServices::Get().replies.erase("loginByType");  // the login waits for the Reply below
  sdk.LoginWithoutUI(LoginType::Guest);
  Lua("sdk:GetFriendModule():Init()");
  ASSERT_TRUE(StepUntil([&] { return sdk.GetFriendModule().IsFriendShip("bob"); }));
  HeadlessServices::Get().Reply("loginByType", {.content = R"({"user":{"userId":"cid"}})"});
  ASSERT_TRUE(StepUntil([&] { return sdk.GetUserID() == "cid"; }));
  EXPECT_EQ(sdk.GetFriendModule().GetFriendCount(), 0);
  EXPECT_TRUE(StepUntil([&] { return cloud.notifications.CountOpen() == 0; }));
}

TEST_F(SdkFacade, ALogoutEndsALoginThatIsUnderWay) {
  Start();
  for (const int frames : {0, 1}) {
    sdk.LoginWithoutUI(LoginType::Guest);
    Steps(frames);
    sdk.LogOut();
    Steps(5);
    EXPECT_TRUE(sdk.GetUserID().empty() && !QirUser::GetCurrent()) << frames;
  }
  LogIn();
  cloud.mishap = [](const auto&) { return CloudServer::Mishap{.delayMilliseconds = 5000}; };
  Commands();
  sdk.LoginWithoutUI(LoginType::Guest);
  Steps(2);
  EXPECT_EQ(Commands(false), (Texts{"loginByType", "showLoading"})) << "while it asks the cloud about the kept session";
  sdk.LogOut();
  EXPECT_EQ(Commands(false), (Texts{"logout", "logout", "hideLoading", "loginFailEvent"}));
  HeadlessServices::Get().replies.erase("loginByType");
  sdk.LoginWithoutUI(LoginType::Guest);
  sdk.LogOut();
  EXPECT_EQ(sdk.LoginState, SDKConst::SDK_CancelLogin);  // though no answer ever comes
}

TEST_F(SdkFacade, AnswersToAnEarlierLoginChangeNothing) {
  cloud.friends["ann"] = {"bob"};
  Start();
  HeadlessServices::Get().replies.erase("loginByType");  // each login waits for its answer
  std::vector<PhoneSystem::Proxy> logins;
  for (int tap = 0; tap < 2; ++tap) {
    sdk.LoginWithoutUI(LoginType::Guest);
    logins.push_back(PhoneSystem::calls.back().proxy);
  }
  const auto successOf = [](const char* id) {
    return Result{.content = fmt::format(R"({{"user":{{"userId":"{}"}}}})", id)};
  };
  logins[1]("onResult", successOf("ann").ToJSON());
  ASSERT_TRUE(StepUntil([&] { return sdk.LoginState == SDKConst::SDK_Logined; }));
  Lua("sdk:GetFriendModule():Init()");
  ASSERT_TRUE(StepUntil([&] { return sdk.GetFriendModule().IsFriendShip("bob"); }));
  for (const Result& late : {Result{-1, "offline"}, successOf("ann"), successOf("cid")})
    for (const auto& login : logins) {
      login("onResult", late.ToJSON());
      Steps(20);
      EXPECT_TRUE(sdk.GetUserID() == "ann" && sdk.LoginState == SDKConst::SDK_Logined &&
                  sdk.GetFriendModule().IsFriendShip("bob"))
          << late.ToJSON();
    }
  EXPECT_EQ(Heard(), "");
}

TEST_F(SdkFacade, ALogoutBeforeTheStartRegistersTheServicesThatItCalls) {
  sdk.LogOut();
  Texts registered;
  for (const PhoneSystem::Call& call : PhoneSystem::calls)
    if (call.method == "register") registered.push_back(call.arguments[0]);
  EXPECT_EQ(registered,
            (Texts{"com.plimbo.sdk.wrapper.QirLoginService", "com.kelv.intl.account.hostbridge.KelvGLoginService"}));
}

TEST_F(SdkFacade, ALoginRightAfterALogoutGoesOn) {
  Start();
  LogIn();
  sdk.LogOut();
  sdk.LoginWithoutUI(LoginType::Guest);
  while (sdk.LoginState == SDKConst::SDK_Logining) Steps(1);
  EXPECT_EQ(sdk.LoginState, SDKConst::SDK_Logined);
  EXPECT_EQ(Heard(), "52 nil");
}

TEST_F(SdkFacade, ASessionThatTheCloudRefusesIsReplacedOnce) {
  Start();
  const struct {
    const char *kept, *renewed;
    int state;
    bool isCloudReachable = true;
  } cases[] = {
      {"session-of-ann", "unused", SDKConst::SDK_Logined},         {"refused", "session-of-ann", SDKConst::SDK_Logined},
      {"refused", "refused, too", SDKConst::SDK_NotLogin},         {"refused", "", SDKConst::SDK_NotLogin},
      {"perhaps refused", "unused", SDKConst::SDK_Logined, false},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.renewed);
    const auto user = DovraObject::Decode<QirUser>("_User", {{"objectId", "ann"}});
    user->SetSessionToken(one.kept);
    user->SaveToLocal();
    cloud.mishap = [&](const auto&) {
      return CloudServer::Mishap{one.isCloudReachable ? CloudServer::Mishap::None : CloudServer::Mishap::AnswerLost};
    };
    ServiceSettings::Get().account.sessionToken = {one.renewed};
    Commands();
    sdk.LoginWithoutUI(LoginType::Guest);
    ASSERT_TRUE(StepUntil([&] { return sdk.LoginState != SDKConst::SDK_Logining; }));
    EXPECT_EQ(sdk.LoginState, one.state);
    const bool isReplaced = std::string_view(one.renewed) != "unused";
    EXPECT_EQ(std::ranges::count(Commands(false), "loginSync"), isReplaced);
    if (one.state == SDKConst::SDK_Logined)
      EXPECT_EQ(QirUser::GetCurrent()->GetSessionToken(), isReplaced ? one.renewed : one.kept);
  }
}

TEST_F(SdkFacade, OnePlaysOnADiskThatTakesNoFile) {
  Start();
  WriteFile(folder / "full", "");
  Application::persistentFolder = folder / "full/folder";
  LogIn();
  EXPECT_EQ(sdk.GetUserID(), "ann");
  sdk.LogOut();
  Steps(5);
  EXPECT_TRUE(sdk.GetUserID().empty() && !QirUser::GetCurrent());
}

TEST_F(SdkFacade, TheNextPlayerGetsNoAnswersOfTheLastAndSendsNothingForHim) {
  Start();
  ServiceSettings::Get().textCheck.url = cloud.http.Url();
  const HttpServer::Reply late{.body = R"({"results":[{"rank":5,"user":{"objectId":"ann"}}]})",
                               .delayMilliseconds = 500};
  cloud.http.On("* /1.1/leaderboard/*", late);
  cloud.http.On("POST /v2/text/check", late);
  const std::pair<const char*, const char*> cases[] = {
      {"sdk:GetRank('kills', {}, Hear 'rank')", "GET /1.1/leaderboard"},
      {"sdk:GetRankingList('kills', {}, function(_, lines) Hear 'list'(#lines) end)", "GET /1.1/leaderboard"},
      {"sdk:UpdateStatistics({kills = 8}, {}, Hear 'sent')", "POST /1.1/leaderboard"},
      {"Mordane.WebRequest.RequestSibilo('hi', 0, Hear 'checked')", "POST /v2/text/check"},
      {R"(sdk:SetCheckGameFileFunc({}, function() return true end)
          Mordane.FileSystemUtility.Write("mordane_data", "of ann")
          sdk:WriteSaveInfo()
          sdk:GameSave("mordane_data"))",
       "PUT /upload"},
      {"sdk:GetFriendModule():RequestAddFriend('bob')", "POST /1.1/users"},
  };
  for (const auto& [call, request] : cases) {
    SCOPED_TRACE(call);
    UseAccount("ann");
    LogIn();
    cloud.http.requests.clear();
    cloud.mishap = [](const HttpServer::Request& one) {
      return CloudServer::Mishap{.delayMilliseconds = one.path.starts_with("/upload") ? 500 : 0};
    };
    Lua(call);
    const std::string_view sent = request;
    const size_t space = sent.find(' ');
    ASSERT_TRUE(StepUntil(
        [&] { return cloud.Count(std::string(sent.substr(0, space)), std::string(sent.substr(space + 1))) > 0; }));
    UseAccount("cid");
    LogIn();
    Steps(50, 0.1f);
    EXPECT_EQ(Heard(), "");
    EXPECT_FALSE(Logged("TaskCancelled"));
    for (const auto& one : cloud.http.requests)
      EXPECT_FALSE(one.headers.Get("X-Dovra-Session").ends_with("cid") && one.body.find("ann") != std::string::npos)
          << one.path << one.body;
  }
}

TEST_F(SdkFacade, ScriptsSaveToTheCloud) {
  Start();
  LogIn();
  Lua(R"(
    sdk:SetCheckGameFileFunc({}, function() return true end)
    Mordane.FileSystemUtility.Write(Mordane.SDKConst.SaveFileName, "level 2")
    sdk:WriteSaveInfo()
    sdk:GameSave(Mordane.SDKConst.SaveFileName))");
  ASSERT_TRUE(StepUntil([&] { return !cloud.saves.empty(); }));
  EXPECT_EQ(cloud.files[cloud.saves[0].fileId].bytes, "level 2");
}

TEST_F(SdkFacade, TheProvidersTokenIsRefreshedOnceADay) {
  Start();
  Answer("loginByType", {.content = R"({"user":{"userId":"ann","boundAccounts":["google","Facebook"]}})"});
  Answer("updateThirdPlatformTokenWithCallback", {.content = R"({"success":true})"});
  Answer("getFacebookToken", {.content = R"({"userID":"f1","access_token":"fresh-one"})"});
  cloud.http.On("GET /1.1/classes/_User/ann",
                {.body = R"({"nickname":"Nick","authData":{"facebook":{"uid":"f1","access_token":"stale"}}})"});
  const auto refreshesAt = [&](int64_t second) {
    Clock::SetUtc(second * 1000);
    LogIn(LoginType::Default);
    return std::ranges::count(Commands(), "updateThirdPlatformTokenWithCallback");
  };
  EXPECT_EQ(refreshesAt(1000), 0);
  EXPECT_EQ(refreshesAt(1000 + 86399), 0);
  EXPECT_EQ(refreshesAt(1000 + 86400), 1);
  ASSERT_TRUE(StepUntil([] { return DataStorage::LoadString("RefreshFacebookDateKeySDK") == "87400"; }));
  const auto put = std::ranges::find(cloud.http.requests, "PUT", &HttpServer::Request::method);
  EXPECT_EQ(put->body, R"({"authData":{"facebook":{"uid":"f1","access_token":"fresh-one"}}})");
  EXPECT_FALSE(Logged("fresh-one"));
  EXPECT_EQ(refreshesAt(500), 1);  // the clock had been wrong
}

TEST_F(SdkFacade, RanksAnswerScriptsThatGiveATableAndAFunction) {
  Start();
  LogIn();
  const std::string lines = R"({"results":[
    {"rank":4,"statisticName":"kills","statisticValue":9,"user":{"objectId":"bob","username":"Bob"}},
    {"rank":5,"statisticName":"kills","statisticValue":7.5,"user":{"objectId":"ann","username":"Ann"}}]})";
  cloud.http.On("GET /1.1/leaderboard/leaderboards/user/kills/ranks*", {.body = lines});
  cloud.http.On("GET /1.1/leaderboard/leaderboards/user/new/ranks*", {.body = R"({"results":[]})"});
  cloud.http.On("POST /1.1/leaderboard/users/ann/statistics", {.body = R"({"results":[]})"});
  Lua("function Line(t, line) Hear(t[1])(line.Rank, line.Value, line.RankName, line.Name) end");
  const std::pair<const char*, const char*> cases[] = {
      {"GetRank('kills', {'T'}, Line)", "T 5 7.5 kills Ann"},
      {"GetRank('new', {'T'}, Line)", "T -1 -1 nil nil"},
      {"GetRankingList('kills', {'T'}, function(t, list) assert(#list == 2) Line(t, list[1]) end)", "T 4 9 kills Bob"},
      {"UpdateStatistics({kills = 8}, {'T'}, Hear 'sent')", "sent T"},
  };
  for (const auto& [call, heard] : cases) {
    Lua(std::string("sdk:") + call);
    EXPECT_EQ(Heard(1), heard);
  }
  Lua("sdk:UpdateStatistics({kills = 8}, nil, Hear 'no table') sdk:GetRank('unknown', {}, Hear 'no board')");
  ASSERT_TRUE(StepUntil([&] { return Logged("DovraException"); }));
  Steps(50);
  EXPECT_EQ(Heard(), "");
}

TEST_F(SdkFacade, ACallThatComesTooEarlyTellsWhatMustComeFirst) {
  const auto problemOf = [&](const std::string& call) {
    log.clear();
    Lua("sdk:" + call);
    return log;
  };
  EXPECT_EQ(problemOf("GetRankingList('kills', {}, Hear 'list')"),
            "logic_error: the SDK has not started, or the settings name no serverUrl\n");
  Start();
  EXPECT_EQ(problemOf("GetRank('kills', {}, Hear 'rank')"), "runtime_error: Not logged in.\n");
  EXPECT_EQ(problemOf("GetChatModule():Init()"), "runtime_error: Not logged in.\n");
  LogIn();
  EXPECT_EQ(problemOf("GetChatModule():SendPVPMsg('hi', 'bob', 0, 1)"),
            "runtime_error: the chat is not open: call Init first\n");
  EXPECT_EQ(problemOf("GetChatModule():SendWorldMsg('hi', 0)"),
            "runtime_error: the player is in no world room: call JoinChatRoom first\n");
  EXPECT_EQ(problemOf("GameSave('mordane_data')"), "The save is not uploaded: call SetCheckGameFileFunc first.\n");
}

TEST_F(SdkFacade, ScriptCallsBecomeTheCommandsOfTheirServices) {
  const std::pair<const char*, const char*> cases[] = {
      {"TrackEvent('won')", R"(trackEvent{"eventName":"won"})"},
      {"TrackEvent('won', '{}')", R"(trackEvent{"eventName":"won","properties":"{}"})"},
      {"TrackRole('s', 'r', 'n', 3)", R"(trackRole{"serverId":"s","roleId":"r","roleName":"n","level":3})"},
      {"UnregisterStaticProperty('x')", R"(unregisterStaticProperty{"unregisterStaticProperty":"x"})"},
      {"DeviceInitialize('{}')", R"(deviceInitialize{"deviceInitialize":"{}"})"},
      {"Report()", R"(report{"serverId":"plimbo","roleId":"no_login","roleName":"no_login"})"},
      {"DirectlyOpen('7')",
       R"(directlyOpen{"config":-1,"page":"zund://moment/scene/","extras":"{\"scene_id\":\"7\"}"})"},
      {"PublishMoment({'a', 'b'}, 'look')", R"(publish{"config":0,"imagePaths":["a","b"],"content":"look"})"},
      {"CloseMoment('t', 'c', true)", R"(closeWithConfirmWindow{"title":"t","content":"c"})"},
      {"CloseMoment(nil, nil, false)", "close"},
      {"Share(1, 'a.png')", R"(shareWithImage{"shareFlavors":1,"imagePath":"a.png"})"},
      {"Share(2, 'u', 'm')", R"(shareWithUriMessage{"shareFlavors":2,"uri":"u","message":"m"})"},
      {"OpenUnregister()", "accountCancellation"},
  };
  for (const auto& [call, command] : cases) {
    Lua(std::string("sdk:") + call);
    EXPECT_EQ(Commands(), Texts{command});
  }
}

TEST_F(SdkFacade, SharesReportToTheFunctionsThatAreSet) {
  Lua("sdk:SetShareCallback({'T'}, Hear 'done', Hear 'cancelled', Hear 'failed')");
  for (const char* content :
       {"{}", R"({"cancel":true,"error":{"error_msg":"x"}})", R"({"error":{"error_msg":"x"}})", ""}) {
    Answer("shareWithImage", {.content = content});
    Lua("sdk:Share(0, 'a.png')");
  }
  Steps(1);
  Lua("sdk:Share(0, 'a.png') sdk:ClearShareCallback()");
  Steps(1);
  EXPECT_EQ(Heard(), "done T|cancelled T|failed T|failed T");
}

TEST_F(SdkFacade, AnalyticsAskForTheHeroThatWasUsedLast) {
  Lua("sdk:RegisterDynamicProperties()");
  const PhoneSystem::Proxy ask = PhoneSystem::calls.back().proxy;
  EXPECT_EQ(ask("get", ""), "{}");
  Character& hero = CharacterManager::CreateCharacter(1001, 1, 1);
  CharacterManager::SetMainPlayer(&hero);
  EXPECT_EQ(ask("get", ""), R"({"#heroID":1001})");
  CharacterManager::SetMainPlayer(nullptr);
  EXPECT_EQ(ask("get", ""), R"({"#heroID":1001})");
}

}  // namespace
}  // namespace Mordane
