/*
 * Plays the start of the game in simulated frames and checks what the player, the phone, the
 * server and the scripts get to see. Launch begins a start, Until waits for a condition, and
 * further calls of World::Step show that nothing more happens. The replies in HeadlessServices
 * answer for the SDK. Preferences, Application and ServiceSettings are shared state, so the tests
 * set or clear the parts they depend on before they look.
 */
#include <nlohmann/json.hpp>

#include "mordane/audio/SoundManager.h"
#include "mordane/engine/Time.h"
#include "mordane/presentation/cameras/CameraManager.h"
#include "mordane/sdk/ServiceSettings.h"
#include "mordane/sdk/bridge/HeadlessServices.h"
#include "mordane/services/SDKManager.h"
#include "mordane/ui/SystemWindows.h"
#include "shared/FullDisk.h"
#include "shared/StartFixture.h"

namespace Mordane {
namespace {

using StartSequenceTest = StartFixture;

TEST_F(StartSequenceTest, NothingLeavesTheDeviceBeforeThePlayerAgrees) {
  Preferences::Remove("privacy_agreement_value");
  // Emptied before the launch, so that the check below sees just the calls of this start.
  PhoneSystem::calls.clear();
  GameMain& start = Launch();
  ASSERT_TRUE(Until(LoginBackgroundWindow::IsOpend));
  // The tolerance is slightly more than one frame of 0.05 seconds, so any time from 2.0 to 2.1
  // passes.
  EXPECT_NEAR(Time::time, 2.05f, 0.051f);
  // One second passes without an answer. The dialog has to stay open, with no request to the
  // server and no call to the phone.
  for (int frame = 0; frame < 20; ++frame) World::Step(0.05f);
  ASSERT_TRUE(ModalDialogWindow::IsOpend());
  EXPECT_EQ(Asked(), "");
  EXPECT_TRUE(PhoneSystem::calls.empty());

  // The condition also plays the part of the player: it agrees whenever a dialog is open, and it
  // holds once there is a script state.
  ASSERT_TRUE(Until([] {
    if (auto* dialog = ModalDialogWindow::GetOpen()) dialog->Choose(true);
    return ScriptState::Current();
  }));
  EXPECT_EQ(Scene::GetActive()->name, "gamemain");
  EXPECT_FALSE(start.GetGameStartCanvas());
  EXPECT_TRUE(SceneObject::Find("Canvas/Main/login_background"));
  EXPECT_TRUE(CameraManager::GetInstance()->MainCamera);
  EXPECT_TRUE(SoundManager::FindStarted()->OBJDefalutListener);
  // Mordane.Battle is absent until BindCsToLua runs, so the order of the asserts matters. The
  // login background stays until the scripts close it.
  ScriptState::Current()->RunText(R"(
    local start = Mordane.GameMain.Instance
    assert(Mordane.Battle == nil)
    start:BindCsToLua()
    assert(Mordane.Battle and start.GameStartCanvas == nil and start.IsDevelopmentMode == false)
    assert(start:GetCurVersion() == "1.2.5" and start.RemoteVersion.Build == 5)
    start:CloseLoginBackground())",
                                  "test");
  EXPECT_FALSE(LoginBackgroundWindow::IsOpend());

  // The agreement given above is still stored, so this start must reach the scripts with nobody
  // there to answer a dialog.
  Launch();
  ASSERT_TRUE(UntilScriptsRun()) << "the second start asks nothing";
  ScriptState::Current()->RunText("Mordane.GameMain.Instance:InitializeSDK()", "test");
  for (int frame = 0; frame < 20; ++frame) World::Step(0.05f);
  EXPECT_FALSE(Application::exitCode) << "a game that runs does not start again";
  EXPECT_EQ(complaints, Lines{});
}

TEST_F(StartSequenceTest, AFullDiskKeepsNobodyFromPlaying) {
  const std::string key = "privacy_agreement_value";
  Preferences::Remove(key);
  // In an optional, so that the full disk can end in the middle of the test, before the
  // preferences are written again.
  std::optional<FullDisk> full(std::in_place, 0);
  Launch();
  const bool hasStarted = Until([] {
    if (auto* dialog = ModalDialogWindow::GetOpen()) dialog->Choose(true);
    return ScriptState::Current();
  });
  full.reset();
  EXPECT_TRUE(hasStarted);
  EXPECT_EQ(Preferences::GetInt(key), 1);
  ASSERT_EQ(complaints.size(), 1);
  EXPECT_TRUE(complaints[0].starts_with("the preferences last only until the game ends: ")) << complaints[0];

  const std::string file = folder / "persistent/local/.preferences.json";
  EXPECT_EQ(ReadFile(file).find(key), std::string::npos);
  // Setting another preference writes the earlier agreement to the file too, so a failed write
  // loses nothing if a later one succeeds.
  Preferences::SetInt("local_language", 2);
  EXPECT_NE(ReadFile(file).find(key), std::string::npos) << "written with the next one";
}

TEST_F(StartSequenceTest, RetriesTheSdkUntilItStarts) {
  Launch();
  auto& reply = HeadlessServices::Get().replies["initSDK"];
  // A copy, because reply is a reference to the entry replaced below. Calling through the
  // reference would make the new handler call itself.
  const auto success = reply;
  int attempts = 0;
  reply = [&](const Json& arguments) {
    // Attempts 1 to 3 fail and the fourth gets the usual answer. The window must show at the
    // third, and the server must not be asked before the SDK has started.
    return ++attempts < 4 ? Result{.content = R"({"success": false, "message": "no net"})"} : success(arguments);
  };
  ASSERT_TRUE(Until([&] { return attempts == 3; }));
  EXPECT_TRUE(ConnectingNetworkWindow::IsOpend());
  EXPECT_EQ(Asked(), "");
  ASSERT_TRUE(Until([&] { return !server.requests.empty(); }));
  EXPECT_FALSE(ConnectingNetworkWindow::IsOpend());
  EXPECT_EQ(attempts, 4);
}

TEST_F(StartSequenceTest, ANewProgramEndsTheStartAtTheStore) {
  server.On("GET /down/version.txt", {.body = "1.3.0"});
  Launch();
  Application::openedUrls.clear();
  ServiceSettings::Get().pages.shop = "https://store.invalid/game";
  ASSERT_TRUE(Until([] { return !Application::openedUrls.empty(); }));
  // Another second shows that the store opens once and that the start goes no further: after
  // version.txt nothing is requested, and no scripts run.
  for (int frame = 0; frame < 20; ++frame) World::Step(0.05f);
  EXPECT_EQ(Application::openedUrls, Lines{"https://store.invalid/game"});
  EXPECT_EQ(Asked(), "version.txt ");
  EXPECT_FALSE(ScriptState::Current());
}

TEST_F(StartSequenceTest, ALoginEndsInOneEvent) {
  Launch();
  ServiceSettings& settings = ServiceSettings::Get();
  settings.serverUrl = server.Url();  // this server knows no user, but only the steps after a login need one
  settings.clientId = "game";
  settings.clientToken = settings.account.sessionToken = {"token"};
  ASSERT_TRUE(UntilScriptsRun());
  ScriptState& scripts = *ScriptState::Current();
  // The listener appends to the results, so a second event for the same login would show as "11"
  // instead of "1".
  scripts.RunText("Mordane.EventSystem.AddListener(50, function(event) results = results .. event.value1 end)", "test");
  const std::string in = R"({"user": {"userId": "7"}})", failure = R"({"error": {"code": 1}})",
                    cancel = R"({"error": {"code": 5}})";
  struct Case {
    std::string operation, type;
    Lines answers;
    std::string result;
  };
  // A success ends in 1, and code 5 in 3 without another try. After code 1, Visitor and Google try
  // again, while Default gives up at once with 2. The operation Visitor asks the SDK for the type
  // "Guest".
  for (const Case& c : std::vector<Case>{{"Default", "Default", {in}, "1"},
                                         {"Default", "Default", {failure}, "2"},
                                         {"Visitor", "Guest", {failure, failure, in}, "1"},
                                         {"Zund", "Plimbo", {cancel}, "3"},
                                         {"Google", "Google", {failure, cancel}, "3"},
                                         {"Apple", "Apple", {in}, "1"}}) {
    SCOPED_TRACE(c.operation + " " + c.result);
    Lines types;
    HeadlessServices::Get().replies["loginByType"] = [&](const Json& arguments) {
      // At the first try no type is recorded yet and the window must be closed. At a repeated try
      // it must be open.
      EXPECT_EQ(ConnectingNetworkWindow::IsOpend(), !types.empty());
      types.push_back(arguments.at("loginType"));
      // One try too many finds no answer, and at() throws.
      return Result{.content = c.answers.at(types.size() - 1)};
    };
    scripts.RunText("results = '' Mordane.GameMain.Instance:SDKLogin_" + c.operation + "()", "test");
    for (int frame = 0; frame < 10; ++frame) World::Step(0.05f);
    scripts.RunText("assert(results == '" + c.result + "', results)", "test");
    // Expects one try for each answer, all with the same login type.
    EXPECT_EQ(types, Lines(c.answers.size(), c.type));
    EXPECT_FALSE(ConnectingNetworkWindow::IsOpend());
  }
  // The player logs out while the second try waits for its answer.
  int tries = 0;
  // These logins would fail again and again, so it is the logout that has to end them: with result
  // 3, no third try and the window closed.
  HeadlessServices::Get().replies["loginByType"] = [&](const Json&) { return ++tries, Result{.content = failure}; };
  scripts.RunText("results = '' Mordane.GameMain.Instance:SDKLogin_Google()", "test");
  while (tries < 2) World::Step(0.05f);
  SDKManager::LogOut();
  for (int frame = 0; frame < 10; ++frame) World::Step(0.05f);
  scripts.RunText("assert(results == '3', results)", "test");
  EXPECT_TRUE(tries == 2 && !ConnectingNetworkWindow::IsOpend());

  HeadlessServices::Get().replies["loginByType"] = [&](const Json&) { return Result{.content = in}; };
  // Two taps in the same frame must lead to a single event.
  scripts.RunText("results = '' for tap = 1, 2 do Mordane.GameMain.Instance:SDKLogin_Visitor() end", "test");
  for (int frame = 0; frame < 10; ++frame) World::Step(0.05f);
  scripts.RunText("assert(results == '1', results)", "test");
}

}  // namespace
}  // namespace Mordane
