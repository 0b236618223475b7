/*
 * Brings up a scripted user interface for tests that act by touch and then look at widgets or at
 * what the script function Heard returns. The constructor binds the Lua classes to the script
 * state before any script text runs. Tests then put widgets under the canvas, feed touches and run
 * frames of the world, so that the input gets handled.
 */
#pragma once
#include "mordane/engine/objects/Template.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/engine/ui/Canvas.h"
#include "mordane/engine/ui/InputDevices.h"
#include "mordane/host/SourceFolder.h"
#include "mordane/start/LuaBinder.h"
#include "shared/BundleFixture.h"

namespace Mordane {

// An overlay canvas of 1920 x 1080 pixels, a script state with the game's classes, and fingers that touch the screen.
class UIFixture : public BundleFixture {
 protected:
  // The members scripts and canvas have initialisers of their own, so both exist before this body
  // uses them.
  UIFixture() {
    Application::resourcesFolder = SourceFolder() + "/resources";
    LuaBinder::RegisterAllTypes();
    LuaBinder::BindFirst(*scripts);
    LuaBinder::BindSecond(*scripts);
    canvas.AddComponent<Canvas>();
    Lua(ReadFile(SourceFolder() + "/tests/shared/Hear.lua"));
    Lua(R"(
      function Part(path, class) return Engine.SceneObject.Find("Canvas"):FindChild(path):GetComponent(class) end)");
  }
  // A test that provokes an error on purpose has to empty errors before it ends.
  void TearDown() override { EXPECT_EQ(errors, std::vector<std::string>{}); }

  void Lua(std::string_view text) { scripts->RunText(text, "test"); }
  static std::string Heard() { return CallScript<std::string>("Heard"); }
  static void Steps(int count = 1, float seconds = 0.1f) {
    while (count-- > 0) World::Step(seconds);
  }

  SceneObject& Make(std::string_view json) { return Template::Parse(json, "test")->Instantiate(&canvas); }
  // A widget whose middle is at this pixel.
  template <class T = Image>
  T& Box(const std::string& name, Vector2 middle, Vector2 size = {100, 100}, SceneObject* parent = nullptr) {
    SceneObject& object = SceneObject::Create(name, parent ? parent : &canvas);
    UIElement::Of(object).SetSizeOffset(size);
    object.SetPosition({middle.x, middle.y, 0});
    return object.AddComponent<T>();
  }

  // Each of these functions runs one frame.
  static void Finger(TouchPhase phase, Vector2 pixel, int id = 0) {
    InputDevices::FeedTouch(id, phase, pixel);
    Steps();
  }
  static void Tap(Vector2 pixel) {
    // No frame runs between the two phases, so the finger is pressed and released within a single
    // frame of 0.1 s.
    InputDevices::FeedTouch(0, TouchPhase::Began, pixel);
    Finger(TouchPhase::Ended, pixel);
  }
  static void Tap(const SceneObject& object) { Tap({object.GetPosition().x, object.GetPosition().y}); }

  Ref<ScriptState> scripts = New<ScriptState>(nullptr);
  SceneObject& canvas = SceneObject::Create("Canvas");
};

inline void ExpectAt(Vector2 a, Vector2 b) { ExpectNear({a.x, a.y, 0}, {b.x, b.y, 0}, 0.01f); }

}  // namespace Mordane
