#include <thread>

#include "mordane/engine/Strings.h"
#include "mordane/engine/files/Json.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/sdk/Secrets.h"
#include "mordane/sdk/analytics/ZundMoment.h"
#include "mordane/sdk/bridge/SafeDictionary.h"
#include "mordane/sdk/common/DataStorage.h"
#include "mordane/sdk/common/KelvGCommon.h"
#include "shared/ServiceFixture.h"

namespace Mordane {
namespace {

using Bridge = ServiceFixture;
using CommonSdk = ServiceFixture;

TEST_F(Bridge, CommandsTravelAsAsciiJsonWithObjectsAsTexts) {
  EXPECT_EQ(Command("S", "m", false, true, {{"é", {{"k", 1}}}, {"list", {1.5, true}}}).ToJSON(),
            R"({"service":"S","method":"m","args":"{\"\\u00e9\":\"{\\\"k\\\":1}\",\"list\":[1.5,true]}",)"
            R"("callback":false,"callbackId":"","onceTime":true})");
  const Command one("S", "m", true, false, nullptr), other("S", "m", true, false, nullptr);
  EXPECT_TRUE(one.args.empty() && one.callbackId.size() == 36 && one.callbackId != other.callbackId);
}

TEST_F(Bridge, RepliesOfAnotherThreadComeWithTheNextFrameInOrder) {
  Texts told;
  NativeService("S").Ask(
      "m", [&](const Result& result) { told.push_back(checkResultSuccess(result) ? result.content : "-"); });
  std::thread([proxy = PhoneSystem::calls.back().proxy] {
    for (const char* reply : {R"({"content":"true"})", R"({"code":0})", R"({"code":-1,"content":"x"})", "no JSON",
                              R"({"code":"zero","content":"x"})", R"({"code":"0","content":"last"})"})
      proxy("onResult", reply);
    proxy("toString", R"({"content":"other"})");
  }).join();
  EXPECT_EQ(told, Texts{});
  Steps(1);
  EXPECT_EQ(told, (Texts{"true", "-", "-", "-", "-", "last"}));
}

TEST_F(Bridge, AFailedRegistrationIsLoggedAndADesktopSendsNothing) {
  PhoneSystem::answers["com.qir.common.bridge.Bridge.register"] = [](auto&) -> std::string {
    throw std::runtime_error("no class");
  };
  KelvGCommon::StoreReview();
  EXPECT_TRUE(Logged("register Failed:no class"));
  EXPECT_EQ(Commands(), Texts{"storeReview"});

  End();
  Application::platform = Platform::Desktop;
  ServiceSettings::Get().pages.feedMainland = "https://feed/";
  KelvGCommon::StoreReview();
  ZundMoment::Open(ZundMoment::ORIENTATION_DEFAULT);
  EXPECT_TRUE(PhoneSystem::calls.empty());
  EXPECT_EQ(Application::openedUrls, Texts{"https://feed//topic?utm_medium=link&utm_source=pc_sdk"});
}

TEST_F(Bridge, JsonOfAnyDepthOrWidthIsReadOrRefused) {
  EXPECT_TRUE(ParseJson(std::string(200, '[') + R"("[[\"[")" + std::string(200, ']')).is_array());
  EXPECT_TRUE(ParseJson(std::string(1'000'000, '[') + std::string(1'000'000, ']')).is_null());
  EXPECT_TRUE(ParseJson("[" + Join(std::vector<std::string>(600'000, "0")) + "]").is_null());
  std::string wide = "{";
  for (int key = 0; key < 20'000; ++key) wide += fmt::format("\"{}\":1,", key);
  EXPECT_TRUE(ParseJson(wide + "\"\":1}").is_null());
}

TEST_F(CommonSdk, SettingsShowNoSecretEvenInTheirErrors) {
  WriteFile(folder / "s.json", R"({"clientToken": "hush", "account": {"userId": "ann", "sessionToken": "hush"}})");
  ServiceSettings::Load(folder / "s.json");
  EXPECT_EQ(ServiceSettings::Get().account.sessionToken.Reveal(), "hush");
  std::string shown = ToJson(ServiceSettings::Get()) + MaskSecrets(R"({"sessionToken":"hush)");
  for (const char* broken : {R"({"clientToken": "hush)", R"({"clientToken": 1234})"}) {
    WriteFile(folder / "s.json", broken);
    try {
      ServiceSettings::Load(folder / "s.json");
      ADD_FAILURE() << broken;
    } catch (const ValueError& error) {
      shown += error.what();
    }
  }
  EXPECT_TRUE(shown.find("hush") == shown.npos && shown.find("1234") == shown.npos) << shown;
}

TEST_F(CommonSdk, TheStartTellsWhatTheNativeSideSaid) {
  const std::pair<Result, const char*> cases[] = {
      {{-1, "down"}, "false Init SDK Fail"},
      {{.content = R"({"success":"yes"})"}, "false Init SDK Fail"},
      {{.content = R"({"success":false,"message":"banned","configInfo":{"clientToken":"hush"}})"}, "false banned"},
      {{.content = R"({"success":true,"message":"bare"})"}, "true bare"},
  };
  for (const auto& [reply, wanted] : cases) {
    Answer("initSDK", reply);
    std::string told;
    KelvGCommon::InitSDK([&](bool isUp, const std::string& message) { told = fmt::format("{} {}", isUp, message); });
    Steps(2);
    EXPECT_EQ(told, wanted);
    EXPECT_EQ(std::ranges::count(Commands(false), "initWithConfig"), 0);
  }
  EXPECT_TRUE(Logged("初始化失败2") && !Logged("hush"));
}

TEST_F(CommonSdk, AFailedDeviceIdRequestIsNotCached) {
  for (const Result& reply : {Result{-1, "busy"}, Result{.content = "d1"}, Result{.content = "d2"}}) {
    Answer("getDid", reply);
    KelvGTool::LogError("oops");
    Steps(1);
  }
  EXPECT_TRUE(Logged("did: 【getDid Failed:busy】, msg:oops") && Logged("did: 【d1】") && !Logged("d2"));
}

TEST_F(CommonSdk, AnErrorIsLoggedEvenIfNoDeviceIdEverComes) {
  HeadlessServices::Get().replies.erase("getDid");
  KelvGTool::LogError("on a silent phone");
  Steps(2, 10);
  EXPECT_TRUE(Logged("on a silent phone"));
  End();
  Application::platform = Platform::Desktop;
  KelvGTool::LogError("on a desktop");
  Steps(1);
  EXPECT_TRUE(Logged("on a desktop"));
}

TEST_F(CommonSdk, ADesktopKeepsItsTextsEnciphered) {
  const auto restart = [](const char* address) {
    Corvane::ResetSingletons();
    Application::networkInterfaces = {{"lo", ""}, {"eth0", address}};
    ServiceSettings::Get().storageVector = {"12345678"};
  };
  Application::platform = Platform::Desktop;
  restart("A1B2C3D4E5F6");
  EXPECT_EQ(DataStorage::LoadString("k"), std::nullopt);
  DataStorage::SaveString("k", "1700000000");
  const std::string stored = "3c9ssf1CPoriM36vUqPhAg==";  // as `openssl enc -des-cbc` writes it
  EXPECT_EQ(Preferences::GetString("k"), stored);
  restart("A1B2C3D4E5F6");
  EXPECT_EQ(DataStorage::LoadString("k"), "1700000000");
  restart("short");
  EXPECT_EQ(DataStorage::LoadString("k"), stored);
  DataStorage::SaveString("k", "plain");
  EXPECT_EQ(Preferences::GetString("k"), "plain");
  Application::networkInterfaces.clear();
}

TEST_F(CommonSdk, TheFeedTurnsTheScreenAndGivesItBack) {
  const auto screen = [] {
    const ApplicationSwitches& may = Application::switches;
    return may.rotatesAutomatically                             ? may.portrait ? "free" : "landscapes"
           : Screen::orientation == ScreenOrientation::Portrait ? "portrait"
                                                                : "left";
  };
  std::vector<int> codes;
  ZundMoment::SetCallback([&](int code, const std::string&) { codes.push_back(code); });
  Push("setCallback", 600);
  ZundMoment::Open(ZundMoment::ORIENTATION_PORTRAIT);
  EXPECT_EQ(Commands(), (Texts{"setCallback", R"(open{"config":1})"}));
  for (const auto& [code, wanted] :
       {std::pair{30000, "portrait"}, {500, "landscapes"}, {600, "landscapes"}, {30000, "portrait"}}) {
    Push("setCallback", code);
    EXPECT_STREQ(screen(), wanted) << code;
  }
  EXPECT_EQ(Commands(), Texts{R"(setRequestOrientation{"orientation":1})"});

  ZundMoment::Open(ZundMoment::ORIENTATION_DEFAULT);  // while the feed is open
  Push("setCallback", 30000);
  EXPECT_STREQ(screen(), "free");
  HeadlessServices::Get().Reply("setCallback", {-1, "", R"({"code":7})"});
  Push("setCallback", 30100);
  EXPECT_STREQ(screen(), "landscapes");
  EXPECT_EQ(codes, (std::vector{30000, 30000, 30000, 30100}));

  const ScreenOrientation before = Screen::orientation;
  ZundMoment::Open(ZundMoment::ORIENTATION_PORTRAIT);
  Push("setCallback", 30000);
  End();
  EXPECT_EQ(Screen::orientation, before) << "the next game begins as this one did";
}

}  // namespace
}  // namespace Mordane
