/*
 * Runs the start and gamemain scenes with a small script project and checks the canvas layout, the
 * language, a text with its font and the place of a bar at four screen sizes. The scripts are
 * packed together with the repository's content once. Each round then loads both scenes, runs some
 * frames, questions the script functions and clears the world.
 */
#include "Common.h"
#include "mordane/engine/Application.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/objects/Scene.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/engine/script/Script.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/host/Packer.h"
#include "mordane/host/SourceFolder.h"
#include "mordane/start/LuaBinder.h"

namespace Mordane {
namespace {

TEST(UIStartSceneTest, TheScriptsFindTheCanvasScaledTheLanguageSetAndBarsOverTheWorld) {
  const TemporaryFolder folder;
  Application::packagedFolder = folder / "packaged";
  Application::persistentFolder = folder / "persistent";
  // bar and label are nil until main fills them, so Read and Look work only after it has run.
  WriteFile(folder / "game/scripts/main.lua", R"(
    require "texts"
    local Object, bar, label = Engine.SceneObject
    function main()
      Mordane.GameMain.BindCsToLua()
      bar = Object.Create("bar", Object.Find "Canvas/Blood"):AddComponent "UIBloodBar"
      bar.FollowTarget = Object.Create "fighter"
      bar.FollowTarget.position = Object.Find "Camera":GetComponent "Camera":ViewportToWorldPoint {0.75, 0.5, 10}
      label = Object.Create("label", Object.Find "Canvas/Main"):AddComponent "MultilingualText"
      label.MultilingualTextId = 1
      label:Refresh()
    end
    function Read() return label.text .. " in " .. label.font.name end
    function Look()
      local size = Object.Find "Canvas/Blood":GetComponent "UIElement".rect.size
      return ("%.0fx%.0f bar %.2f language %d"):format(size.x, size.y, bar.sceneObject.localPosition.x / size.x,
                                                       Mordane.MultilanguageManager.Language)
    end)");
  PackContent({folder / "game", SourceFolder() + "/content"}, Application::packagedFolder);
  // The language must be stored before the scenes load, since they take it from there.
  Preferences::SetInt("local_language", 6);
  LuaBinder::RegisterAllTypes();

  struct Case {
    int width, height;
    const char* layout;
  };
  // Layouts derive from 1920x1080. The wide screen is fitted by height and the square one by
  // width. 1400x900 uses the geometric mean of 0.729 and 0.833, which is 0.7795, and 1400 / 0.7795
  // = 1796.
  for (const Case& c : {Case{2400, 1080, "2400x1080"},
                        {1000, 1000, "1920x1920"},
                        {1400, 900, "1796x1155"},
                        {1920, 1080, "1920x1080"}}) {
    Screen::SetResolution(c.width, c.height, false);
    Scene::Load(ReadFile(SourceFolder() + "/resources/start.json"), "start", false);
    GameMain::GetInstance()->IsDevelopmentMode = true;
    Scene::Load(ReadFile(SourceFolder() + "/content/scenes/gamemain.json"), "gamemain", false);
    for (int step = 0; step < 8; ++step) World::Step(0.05f);
    // The target stands at 0.75 of the view and positions count from the middle, hence 0.75 - 0.5
    // = 0.25.
    EXPECT_EQ(CallScript<std::string>("Look"), std::string(c.layout) + " bar 0.25 language 6");
    EXPECT_EQ(CallScript<std::string>("Read"), "Victory in mordane_font_content_en");
    // Objects go first, while the singletons still exist. Both must go for the next round to start
    // afresh.
    World::Clear();
    Corvane::ResetSingletons();
  }
}

}  // namespace
}  // namespace Mordane
