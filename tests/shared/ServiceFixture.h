#pragma once
#include <nlohmann/json.hpp>

#include "Common.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/host/SourceFolder.h"
#include "mordane/sdk/ServiceSettings.h"
#include "mordane/sdk/bridge/HeadlessServices.h"
#include "mordane/start/LuaBinder.h"
#include "shared/HttpServer.h"

namespace Mordane {

// A phone with scripts, a start object that only runs routines, and a native side that records its commands.
// Hear.lua tells how the scripts note calls.
class ServiceFixture : public testing::Test {
 protected:
  ServiceFixture() {
    End();
    Application::persistentFolder = folder / "persistent";
    SceneObject::Create("start").AddComponent<GameMain>().SetEnabled(false);
    LuaBinder::BindFirst(scripts);
    Lua(ReadFile(SourceFolder() + "/tests/shared/Hear.lua"));
  }
  ~ServiceFixture() override {
    End();
    RemoveLogListener(listener);
    Application::persistentFolder = folderBefore;
    Application::platform = Platform::Android;
    Application::systemLanguage = "English";
    Application::isNetworkReachable = true;
  }
  static void End() {
    World::Clear();
    Corvane::ResetSingletons();
    PhoneSystem::calls.clear();
    PhoneSystem::answers.clear();
    Application::openedUrls.clear();
  }

  void Lua(std::string_view text) { scripts.RunText(text, "test"); }
  // The error that the text raises; empty if there is none.
  std::string LuaError(std::string_view text) try {
    Lua(text);
    return "";
  } catch (const ScriptError& error) {
    return error.what();
  }
  // Waits until the scripts have noted at least `count` calls, and returns what they noted since the last Heard().
  static std::string Heard(int count = 0) {
    EXPECT_TRUE(StepUntil([&] { return CallScript<int>("HeardCount") >= count; }));
    return CallScript<std::string>("Heard");
  }
  static void Steps(int count, float seconds = 0) {
    while (count-- > 0) World::Step(seconds);
  }
  bool Logged(std::string_view part) const { return log.find(part) != log.npos; }

  // The commands to the native side since the last call of this function, each with or without its arguments.
  using Texts = std::vector<std::string>;
  static Texts Commands(bool withArguments = true) {
    Texts commands;
    for (const PhoneSystem::Call& call : std::exchange(PhoneSystem::calls, {})) {
      if (!call.method.ends_with("Handler") || call.className != EngineBridge::NativeClass) continue;
      const Json command = ParseJson(call.arguments[0]);
      commands.push_back(command["method"].get<std::string>() +
                         (withArguments ? command["args"].get<std::string>() : ""));
    }
    return commands;
  }
  // From now on the native side answers this method with `result`.
  static void Answer(const std::string& method, Result result) {
    HeadlessServices::Get().replies[method] = [result](const Json&) { return result; };
  }
  static void Push(const std::string& method, int code, const std::string& message = "") {
    HeadlessServices::Get().Reply(method, {.content = DumpJson({{"code", code}, {"message", message}})});
    Steps(1);
  }

  const std::string folderBefore = Application::persistentFolder;
  const TemporaryFolder folder;
  ScriptState scripts{nullptr};
  std::string log;
  const int listener = AddLogListener([this](LogLevel, std::string_view message) { (log += message) += '\n'; });
};

}  // namespace Mordane
