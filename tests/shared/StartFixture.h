#pragma once
#include "Common.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/files/Zip.h"
#include "mordane/engine/objects/Scene.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/host/Packer.h"
#include "mordane/host/SourceFolder.h"
#include "mordane/resources/PathHelper.h"
#include "mordane/start/LuaBinder.h"
#include "shared/HttpServer.h"

namespace Mordane {

// A device with version 1.2.5 of the program, and a resource server. The program starts as it does for players.
class StartFixture : public ::testing::Test {
 protected:
  using Files = std::map<std::string, std::string>;
  using Lines = std::vector<std::string>;
  static inline const std::string FixFolder = "/down/android/AssetBundles_HotFix/1_2_7/1_2_5/";

  StartFixture() {
    Application::packagedFolder = folder / "packaged";
    Application::persistentFolder = folder / "persistent";
    Application::resourcesFolder = SourceFolder() + "/resources";
    WriteFile(folder / "game/version.txt", "1.2.5\n");
    WriteFile(folder / "game/scripts/main.lua", "function main() end");
    PackContent({folder / "game", SourceFolder() + "/content"}, Application::packagedFolder);
    Preferences::SetInt("privacy_agreement_value", 1);
    for (ResourceServer& row : PathHelper::resourceServers) row.address = server.Url();
    server.On("GET /down/version.txt", {.body = "1.2.5"});
  }
  ~StartFixture() override {
    Quit();
    PathHelper::resourceServers = builtInServers;
    RemoveLogListener(listener);
  }

  GameMain& Launch() {
    Quit();
    LuaBinder::RegisterAllTypes();
    const std::string scene = Application::resourcesFolder + "/start.json";
    Scene::Load(ReadFile(scene), scene, false);
    return *GameMain::GetInstance();
  }
  static void Quit() {
    World::Clear();
    Corvane::ResetSingletons();
    Application::exitCode.reset();
  }
  static bool Until(const std::function<bool()>& isDone) { return StepUntil(isDone, 0.05f); }
  static bool UntilScriptsRun() {
    return Until([] { return ScriptState::Current() || Application::exitCode; }) && !Application::exitCode;
  }

  std::string Zip(const Files& files) const {
    ZipWriter archive(folder / "archive.zip");
    for (const auto& [name, bytes] : files) archive.Add(name, bytes);
    archive.Finish();
    return ReadFile(folder / "archive.zip");
  }
  // Puts version 1.2.7 on the server, with the archives that update 1.2.5 to it.
  void Publish(const std::vector<std::string>& archives) {
    server.On("GET /down/version.txt", {.body = "1.2.7\r\n"});
    server.On("GET " + FixFolder + "info.txt", {.body = std::to_string(archives.size()) + "\n"});
    for (size_t i = 0; i < archives.size(); ++i)
      server.On(fmt::format("GET {}1_2_5_{}.zip", FixFolder, i), {.body = archives[i]});
  }
  // The names of the files that the program requested since the last call.
  std::string Asked() {
    std::string names;
    for (const auto& request : std::exchange(server.requests, {}))
      names += request.path.substr(request.path.rfind('/') + 1) + " ";
    return names;
  }

  TemporaryFolder folder;
  HttpServer server;
  Lines complaints;

 private:
  const decltype(PathHelper::resourceServers) builtInServers = PathHelper::resourceServers;
  const int listener = AddLogListener([this](LogLevel level, std::string_view message) {
    if (level != LogLevel::Information) complaints.emplace_back(message);
  });
};

}  // namespace Mordane
