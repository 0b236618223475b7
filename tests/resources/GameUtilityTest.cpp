/*
 * Tests tweens called from Lua, the loading of templates from the resources folder, and the Rotate
 * component. The fixture gives each test a script state with the needed types registered. Tweens
 * and rotation advance only through World::Step, so the tests choose the exact amount of time that
 * passes.
 */
#include "Common.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/objects/World.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/resources/GameUtility.h"

using namespace Mordane;

namespace {

class GameUtilityTest : public ::testing::Test {
 protected:
  GameUtilityTest() { scripts.Register(Types<SceneObject, Template, GameUtility, TextAssetUtility, TweenUtility>()); }
  // The body of a destructor runs before the members are destroyed, so the world is emptied while
  // the script state still exists.
  ~GameUtilityTest() override { World::Clear(); }

  ScriptState scripts{[](std::string_view) { return std::nullopt; }};
};

}  // namespace

TEST_F(GameUtilityTest, TweensTellTheScriptsWhenTheyAreDone) {
  // A callback is either a function or a table with a method name or function, and the table is
  // then passed as the first argument. An empty method name or nil means that nobody is told.
  scripts.RunText(R"(
    local Tween = Mordane.TweenUtility
    calls = ""
    local Table = { Done = function(self) calls = calls .. self.name end, name = "moved " }
    function Move(object)
      Tween.MoveLocal(object, 1, 2, 3, 1, Table, "Done")
      Tween.MoveLocal(object, 1, 2, 3, 1, Table, "")
      Tween.MoveLocal(object, 1, 2, 3, 1, nil, nil)
    end
    function Turn(object)
      Tween.Move(object, 0, 0, 5, 1, function() calls = calls .. "there " end)
      local wheel = Engine.SceneObject.Create("Wheel")
      local turn = Tween.RotateZ(wheel, 90, 100, Table, function(table) calls = calls .. "turned " .. table.name end)
      Tween.DestoryTween(turn, object)
      Tween.DestoryTween(nil, object)
    end
    function Calls() return calls end)",
                  "test");
  SceneObject& object = SceneObject::Create("Moved");
  CallScript("Move", object);
  // Five steps of 0.25 seconds make 1.25, enough for tweens that last 1 second. Of the three moves
  // only the one with a method name adds to the text.
  for (int i = 0; i < 5; ++i) World::Step(0.25f);
  EXPECT_EQ(object.GetLocalPosition(), Vector3(1, 2, 3));
  EXPECT_EQ(CallScript<std::string>("Calls"), "moved ");
  CallScript("Turn", object);
  for (int i = 0; i < 5; ++i) World::Step(0.25f);
  EXPECT_EQ(object.GetPosition(), Vector3(0, 0, 5));
  // The turn would take 100 seconds, but DestoryTween ends it early and still runs its callback,
  // so "turned moved " comes before "there ". Its wheel is gone afterwards, while the object
  // passed along still finishes its move, also after the call with nil.
  EXPECT_EQ(CallScript<std::string>("Calls"), "moved turned moved there ");
  EXPECT_EQ(SceneObject::Find("Wheel"), nullptr);
}

TEST_F(GameUtilityTest, LoadsTemplatesThatShipWithTheProgram) {
  const TemporaryFolder folder;
  Application::resourcesFolder = folder / "resources";
  WriteFile(folder / "resources/prefabs/hotfix.json", R"({"name": "Hotfix"})");
  // This file does exist, so the null for "../secret" below comes from refusing to leave the
  // resources folder and not from a missing file.
  WriteFile(folder / "secret.json", R"({"name": "Secret"})");
  EXPECT_EQ(GameUtility::LoadTemplateAtResources("prefabs/hotfix")->name, "Hotfix");
  EXPECT_EQ(GameUtility::LoadTemplateAtResources("prefabs/other"), nullptr);
  EXPECT_EQ(GameUtility::LoadTemplateAtResources("../secret"), nullptr);
}

TEST_F(GameUtilityTest, RotateFollowsTheTimeScale) {
  SceneObject& object = SceneObject::Create("Spinning");
  object.SetEulerAngles({0, 30, 0});
  object.AddComponent<Rotate>();
  World::Step(0.25f);
  // The speed is 100 degrees a second: 30 + 0.25 * 100 = 55.
  EXPECT_NEAR(object.GetEulerAngles().y, 55, 0.01f);
  Time::scale = 0;
  World::Step(0.25f);
  EXPECT_NEAR(object.GetEulerAngles().y, 55, 0.01f);

  Time::scale = 1;
  // This adds 10,000,000 degrees, which is 27,777 turns and 280 degrees, so the angle ends near
  // 335. A float of that size has a spacing of 1 and would lose the 0.1 degrees of the next step,
  // so the angle must not be kept as an ever growing sum.
  for (int second = 0; second < 100'000; ++second) World::Step(1);
  const float dayLater = object.GetEulerAngles().y;
  World::Step(0.001f);
  EXPECT_NEAR(object.GetEulerAngles().y - dayLater, 0.1f, 0.01f);
}
