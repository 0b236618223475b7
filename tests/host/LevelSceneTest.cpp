#include "Common.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/render/Picture.h"
#include "mordane/host/Play.h"

using namespace Mordane;

// Covers the whole way from the files in a folder, through the packer and the start-up, to what the scripts see.
TEST(LevelSceneTest, AFolderBringsASceneWithItsFilesAndATimelineMovesTheCamera) {
  const TemporaryFolder folder;
  Texture heights;
  heights.width = heights.height = 1;
  heights.pixels = {51, 0, 0, 255};
  WriteFile(folder / "scenes/arena/height.png", EncodePng(heights));
  WriteFile(folder / "scenes/arena.json", R"({"roots": [
    {"name": "environment", "components": [
      {"type": "SceneEnvironment", "HeightMap": "height.png", "TileSize": 1, "SceneOrigin": [-100, 0, -100]},
      {"type": "LocalNavMeshBuilder", "Size": [80, 40, 80]}]},
    {"name": "floor", "position": [0, 10, 0], "scale": [4, 1, 4], "components": [
      {"type": "MeshRenderer", "mesh": "Plane"}, {"type": "MeshCollider"}, {"type": "NavMeshSourceTag"}]}]})");
  WriteFile(folder / "timelines/9.json", R"({"ID": 9, "PointConfigs": [
    {"ID": 1, "Type": "VirtualCamera", "Frame": 0, "IntParams": [2, 4, 0, 1], "FloatParams": [30, 1, 100, 0],
     "Vector3Params": [[0, 0, -5], [0, 0, 0], [70, 0, 0]]},
    {"ID": 2, "Type": "VirtualToDefaultCamera", "Frame": 15}]})");
  WriteFile(folder / "scripts/main.lua", R"(
    Mordane.GameMain.BindCsToLua()
    local function Whole(number) return math.floor(number + 0.5) end
    local Flow = require "state" { frames = 0 }
    function Flow:Enter()
      Mordane.SceneManager.Instance:LoadScene("assets/res/scenes/arena/arena.scene", "arena", false, self, self.Arrive)
    end
    function Flow:Arrive()
      self.hasArrived = true
      require("cameras").Follow(Engine.SceneObject.Find("floor"))
      Mordane.Timeline.TimelineManager.PlayTimeline(9, Mordane.Timeline.TimelineData.Create())
    end
    function Flow:Update()
      if not self.hasArrived then return end
      self.frames = self.frames + 1
      if self.frames % 8 ~= 0 then return end
      print(Whole(Engine.Camera.main.sceneObject.position.x))
      if self.frames < 16 then return end
      local floor, point = Engine.Physics.CastRay({3, 50, 3}, {0, -1, 0}, 100)
      print(floor.name, Whole(point.y), Whole(Mordane.SceneEnvironment.GetSceneHeight({50, 0, 0}).y),
            Whole(Engine.Navigation.Sample({50, 10, 0}, 100).x - 0.2))
      require "rows"
      print(require("fighter").New(11, {50, 0, 0}).character.Position.y)
      Mordane.GameMain.QuitGame()
    end
    function main()
      Mordane.GameStateManager.Instance:AddLuaState(1, Flow)
      Mordane.GameStateManager.Instance:SwitchState(1)
    end)");
  ::testing::internal::CaptureStdout();
  const LogListener before = SetLogListener([](LogLevel level, std::string_view message) {
    if (level != LogLevel::Information) ADD_FAILURE() << message;
  });
  const int exitCode = Play(PlayOptions::Parse({folder.ToString(), "--steps", "100", "--quiet"}));
  SetLogListener(before);
  std::fflush(stdout);
  EXPECT_EQ(::testing::internal::GetCapturedStdout(), "70\n0\nfloor\t10\t10\t19\n10\n");
  EXPECT_EQ(exitCode, 0);
}
