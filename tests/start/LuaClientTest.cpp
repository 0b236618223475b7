#include "Common.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/files/BundleStore.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/files/Zip.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/foundation/LuaBehaviour.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/host/Packer.h"
#include "mordane/host/SourceFolder.h"
#include "mordane/resources/BuildRules.h"
#include "mordane/resources/LoadManager.h"
#include "mordane/resources/PathHelper.h"
#include "mordane/resources/ResourceManager.h"
#include "mordane/start/MordaneLuaFileUtils.h"

using namespace Mordane;

namespace {

// Starts the game with a main script that the test provides.
class LuaClientTest : public ::testing::Test {
 protected:
  void SetUp() override {
    Application::packagedFolder = folder / "packaged";
    Application::persistentFolder = folder / "persistent";
    Application::exitCode.reset();
    SetLogListener([this](LogLevel level, std::string_view message) {
      if (level == LogLevel::Error) errors += std::string(message) + "\n";
    });
    ::testing::internal::CaptureStdout();
  }
  void TearDown() override {
    World::Clear();
    Mordane::Corvane::ResetSingletons();
    SetLogListener({});
    if (!hasPrinted) fmt::print("{}", Printed());  // the captured text may contain reports of failures
  }

  void Start(const std::string& mainScript) {
    WriteFile(folder / "game/scripts/main.lua", mainScript);
    PackContent({folder / "game", SourceFolder() + "/content"}, Application::packagedFolder);
    StartPacked();
  }
  GameMain& StartPacked() {
    GameMain& start = SceneObject::Create("Start").AddComponent<GameMain>();
    start.IsDevelopmentMode = true;
    World::Step(0.125f);
    return start;
  }
  // What the scripts printed until now. A test can call this only once.
  std::string Printed() {
    hasPrinted = true;
    std::fflush(stdout);
    return ::testing::internal::GetCapturedStdout();
  }

  TemporaryFolder folder;
  std::string errors;
  bool hasPrinted = false;
};

}  // namespace

TEST_F(LuaClientTest, TellsTheScriptsOfTheirStartOfLowMemoryAndOfTheEnd) {
  Start(R"(
    print "run"
    function main() print "main" end
    function OnLowMemory() print "low memory" end
    function OnApplicationQuit() print("quit", Mordane.GameMain.Instance ~= nil) end)");
  Application::NotifyLowMemory();
  World::Clear();
  Application::NotifyLowMemory();
  World::Clear();
  EXPECT_EQ(Printed(), "run\nmain\nlow memory\nquit\ttrue\n");  // all that a last save needs still stands
  EXPECT_EQ(errors, "");
}

TEST_F(LuaClientTest, AScriptMayEndTheObjectThatRunsIt) {
  Start(R"(
    function OnApplicationQuit() print "quit" end
    function main()
      for _, root in ipairs(Engine.SceneObject.roots) do root:DestroyImmediate() end
      print "still here"
    end)");
  EXPECT_EQ(CallScript<std::string>("tostring", 1), "");  // the scripts were closed at the end of the frame
  EXPECT_EQ(Printed(), "quit\nstill here\n");
  EXPECT_EQ(errors, "");
}

TEST_F(LuaClientTest, HandsTheCallbacksOfAnObjectToATable) {
  Start(R"(
    local Table = {}
    for _, name in ipairs { "start", "update", "lateUpdate", "onEnable", "onDisable", "onDestroy" } do
      Table[name] = function(self) print(name, self == Table) end
    end
    function Table:setInternalBehaviour(behaviour) print("set", behaviour.LuaObject == self) end
    function Attach(behaviour) behaviour.LuaObject = Table end
    function main() end)");
  SceneObject& object = SceneObject::Create("Scripted");
  CallScript("Attach", object.AddComponent<LuaBehaviour>());
  World::Step(0.125f);
  object.SetActive(false);
  World::Step(0.125f);
  object.SetActive(true);
  object.Destroy();
  World::Step(0.125f);
  LuaBehaviour& survivor = SceneObject::Create("Survivor").AddComponent<LuaBehaviour>();
  CallScript("Attach", survivor);
  GameMain::GetInstance()->GetSceneObject().Destroy();  // the scripts end with this object
  World::Step(0.125f);
  World::Step(0.125f);
  const std::string oneFrame = "set\ttrue\nstart\ttrue\nupdate\ttrue\nlateUpdate\ttrue\n";
  EXPECT_EQ(Printed(), oneFrame + "onDisable\ttrue\nonEnable\ttrue\nonDisable\ttrue\nonDestroy\ttrue\n" + oneFrame);
  EXPECT_EQ(errors, "");
}

TEST_F(LuaClientTest, ADamagedBundleEndsTheProgramAndIsNamed) {
  PackContent({SourceFolder() + "/content"}, Application::packagedFolder);
  const char* const bundles[] = {"assets/res/luascripts_encrypted.orbel3d", BuildRuleManager::ConfigBundle};
  for (const std::string bundle : bundles) {
    SCOPED_TRACE(bundle);
    const std::string downloaded = PathHelper::GetAssetsPersistentUrl() + bundle;
    WriteFile(downloaded, "half a downl");
    Application::exitCode.reset();
    errors.clear();
    StartPacked();
    EXPECT_EQ(Application::exitCode, 1);
    EXPECT_NE(errors.find(downloaded), errors.npos) << errors;
    World::Clear();
    std::filesystem::remove(downloaded);
  }
}

TEST_F(LuaClientTest, FindsScriptsByTheLastPartOfTheirName) {
  BuildRuleAsset rules;
  rules.Rules = {{"assets/res/", BuildRuleType::TopFolderPath, {}}};
  BuildRuleManager::Initialize(rules);
  const std::string scripts = PathHelper::LuaEncryptedRelPath;
  Bundle::Write(PathHelper::GetAssetsPersistentUrl() + "assets/res/.orbel3d",
                {{scripts + "lua_files.bytes", "util:a/util\nutil:b/util\nlost:a/lost\n\n"},
                 {scripts + "a/util.bytes", "first"},
                 {scripts + "b/util.bytes", "second"}});

  const MordaneLuaFileUtils files;
  const std::pair<const char*, std::optional<std::string>> cases[] = {
      {"util", "first"},
      {"util.lua", "first"},
      {"common.util", "first"},
      {"any.common.util.lua", "first"},
      {"common/util", {}},
      {"", {}},
      {"other", {}},
      {"lost", {}},
  };
  for (const bool isBundleLoading : {false, true}) {
    if (isBundleLoading) {
      Mordane::Corvane::LoadManager::GetInstance().ClearUnusedCache();
      ResourceManager::GetLoader().Load<TextAsset>(scripts + "lua_files.bytes", [](TextAsset*) {});
    }
    for (const auto& [name, text] : cases) EXPECT_EQ(files.ReadFile(name), text) << name << isBundleLoading;
  }
  for (int i = 0; i < 3; ++i) World::Step(0.05f);
  // The bundle is open now, but somebody else waits for the same script.
  ResourceManager::GetLoader().Load<TextAsset>(scripts + "a/util.bytes", [](TextAsset*) {});
  EXPECT_EQ(files.ReadFile("util"), "first");
}

TEST_F(LuaClientTest, ObjectsLetGoOfTheTablesThatKeepThem) {
  Start(ReadFile(SourceFolder() + "/tests/start/KeptTables.lua"));
  for (int i = 0; i < 3; ++i) {  // what one round frees may hold the next
    World::Step(0.125f);
    ScriptState::Current()->CollectGarbage();
  }
  EXPECT_EQ(CallScript<std::string>("Left"), "");
  EXPECT_EQ(Printed(), "11\n");
  EXPECT_EQ(errors, "");
}

TEST_F(LuaClientTest, TheHighestPriorityKeepsTheTimeScale) {
  Start("function main() end");
  struct Call {
    int priority;
    std::optional<float> scale;  // without a value, the case reverts the scale of its priority
    float after;
  };
  const Call calls[] = {
      {-1, 0.5f, 1},    {50, 0.25f, 0.25f}, {10, 1, 0.25f},   {10, {}, 0.25f},
      {50, 0.5f, 0.5f}, {50, {}, 1},        {-1, 0.5f, 0.5f}, {0, std::numeric_limits<float>::infinity(), 100},
  };
  for (const auto& [priority, scale, after] : calls) {
    scale ? GameMain::SetTimeScale(priority, *scale) : GameMain::RevertTimeScale(priority);
    EXPECT_EQ(Time::scale, after) << priority;
  }
}

TEST_F(LuaClientTest, RagdollsKeepThePhysicsOnForAWhile) {
  Start("function main() end");
  SceneObject::Create("Second").AddComponent<GameMain>();  // a second GameMain removes itself
  GameMain& start = *GameMain::GetInstance();
  EXPECT_EQ(start.GetSceneObject().GetName(), "Start");

  start.OpenPhysics();
  int frames = 0;
  for (; Application::simulatesPhysics && frames < 1000; ++frames) {
    if (frames == 100) start.OpenPhysics();
    World::Step(0.01f);
  }
  EXPECT_NEAR(frames, 250, 2);
  EXPECT_EQ(SceneObject::Find("Second"), nullptr);
  start.OpenPhysics();
  World::Clear();
  EXPECT_FALSE(Application::simulatesPhysics);  // the next game begins without physics
}
