/*
 * Plays touches, mouse events and key queries into the UI and checks what scripts hear of them,
 * from joystick directions to clicks that pass through overlays. Script listeners made with Hear
 * write into one log shared with the C++ side. Heard() returns the entries since the last read and
 * empties the log, so the order of reads matters within a test. Finger feeds one touch phase and
 * runs a frame, so the number of calls decides how many repeated events are expected.
 */
#include "mordane/characters/EventSystem.h"
#include "mordane/ui/UIUtility.h"
#include "mordane/ui/input/JoyStick.h"
#include "mordane/ui/input/PointerTriggerSystem.h"
#include "mordane/ui/input/UIEventThrough.h"
#include "shared/UIFixture.h"

namespace Mordane {
namespace {

using enum TouchPhase;

class UIInputTest : public UIFixture {
 protected:
  UIInputTest() {
    // Listen logs each trigger under the name of its type. Events 2001 and 2002 become "move" and
    // "stop", with the direction rounded to two decimals so that the log can be compared as text.
    Lua(R"(
      Triggers, Type = Mordane.PointerTriggerSystem, Mordane.PointerTriggerType
      function Listen(name, ...)
        for _, type in ipairs {...} do Triggers.AddTriggerListener(Engine.SceneObject.Find(name), Type[type], Hear(type)) end
      end
      Mordane.EventSystem.AddListener(2001, function(move)
        Hear "move"(("%.2f %.2f"):format(move.Position.x, move.Position.y))
      end)
      Mordane.EventSystem.AddListener(2002, function() Hear "stop"() end))");
  }

  // Creates a joystick whose area covers the screen and has its origin at the lower left.
  JoyStick& Stick(std::string_view more = "") {
    // Doubled braces are literal for fmt. The single pair takes more, which must end in a comma
    // because another field follows it.
    return *Make(fmt::format(R"({{"name": "stick", "components": [
          {{"type": "UIElement", "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeOffset": [0, 0], "pivot": [0, 0]}},
          {{"type": "Image"}},
          {{"type": "JoyStick", {} "joyStickOuterRadius": 100, "joyStickOuterCircle": "ring",
            "joyStickInnerCircle": "ring/knob", "joyStickBg": "ring/ornament"}}],
        "children": [{{"name": "ring", "components": [{{"type": "UIElement", "anchorMin": [0, 0], "anchorMax": [0, 0]}}],
          "children": [{{"name": "knob", "components": [{{"type": "UIElement"}}]}},
                       {{"name": "ornament", "components": [{{"type": "UIElement"}}]}}]}}]}})",
                             more))
                .GetComponent<JoyStick>();
  }
};

TEST_F(UIInputTest, TheStickSendsItsDirectionWhileOneFingerHoldsIt) {
  JoyStick& stick = Stick();
  const SceneObject& knob = stick.joyStickInnerCircle->GetSceneObject();
  // The stick must send its events without writing to this shared parameter. The value is read
  // again further down.
  EventSystem::GetDefaultParameter().value1 = 77;
  Finger(Began, {200, 150});
  ExpectAt(stick.joyStickOuterCircle->GetAnchoredPosition(), {200, 150});
  // Both pixels give the same knob position. (260, 230) - (200, 150) = (60, 80) is exactly 100
  // long, while (120, 160) is 200 long and is cut to the outer radius of 100.
  for (const Vector2 pixel : {Vector2{260, 230}, {320, 310}}) {
    Finger(Moved, pixel);
    ExpectNear(knob.GetLocalPosition(), {60, 80, 0}, 0.01f);
    EXPECT_NEAR(stick.joyStickBg->GetSceneObject().GetEulerAngles().z, 13.13f, 0.01f);
  }
  // A second finger neither takes over the stick nor releases it. Its two frames repeat the first
  // finger's direction, which makes five moves for five frames.
  Finger(Began, {900, 900}, 1);
  Finger(Ended, {900, 900}, 1);
  EXPECT_EQ(Heard(), "move 0.00 0.00|move 0.60 0.80|move 0.60 0.80|move 0.60 0.80|move 0.60 0.80");

  // Touches can vanish without an Ended phase, and the stick must still send stop. The knob
  // returns to the origin but keeps its last rotation, unlike after the normal release below.
  InputDevices::FeedLostTouches();
  Steps(2);
  EXPECT_EQ(Heard(), "stop");
  ExpectNear(knob.GetPosition(), {});
  ExpectNear(knob.GetUp(), {0.6f, 0.8f, 0});
  // Scripts may release a stick that nobody holds, and stop is sent all the same.
  Lua(R"(Part("stick", "JoyStick"):ReleaseJoyStick())");
  EXPECT_EQ(Heard(), "stop");

  Finger(Began, {200, 150});
  // An offset of 30 is inside the radius, so the knob moves just 30 pixels, yet the direction sent
  // has length 1.
  Finger(Moved, {200, 120});
  ExpectNear(knob.GetLocalPosition(), {0, -30, 0}, 0.01f);
  Finger(Ended, {200, 120});
  EXPECT_EQ(Heard(), "move 0.00 0.00|move 0.00 -1.00|stop");
  ExpectNear(knob.GetUp(), Up);
  EXPECT_EQ(EventSystem::GetDefaultParameter().value1, 77);

  Finger(Began, {200, 150});
  // No frame runs before the log is read, so deactivation itself has to send stop.
  stick.GetSceneObject().SetActive(false);
  EXPECT_EQ(Heard(), "move 0.00 0.00|stop") << "a window is closed while the player holds the stick";
}

TEST_F(UIInputTest, AFixedStickStaysAndAMouseHoldsNone) {
  const SceneObject& ring =
      Stick(R"("autoHide": true, "originalPosition": [100, 100],)").joyStickOuterCircle->GetSceneObject();
  Lua(R"(Part("stick", "JoyStick"):SetFixed(true))");
  EXPECT_FALSE(ring.IsActive());
  // A fixed stick measures from its own center at (100, 100) and not from the touch, so the first
  // contact already gives (1, 0).
  Finger(Began, {150, 100});
  EXPECT_TRUE(ring.IsActive());
  Finger(Cancelled, {150, 100});
  EXPECT_FALSE(ring.IsActive());
  EXPECT_EQ(Heard(), "move 1.00 0.00|stop");
  // If an offset of 0.0001 were normalized, it would send a full move to the right.
  Finger(Began, {100.0001f, 100});
  Finger(Ended, {100, 100});
  EXPECT_EQ(Heard(), "move 0.00 0.00|stop") << "the center, but for rounding";
  // Neither button starts a hold, so no move is heard, though button 0 still brings a stop.
  for (const auto& [button, heard] : {std::pair{1, ""}, {0, "stop"}}) {
    InputDevices::FeedMouseButton(button, true);
    Steps(2);
    EXPECT_EQ(Heard(), heard);
  }
}

TEST_F(UIInputTest, TriggersRunAtTheEndOfTheFrameAsTheyAreThen) {
  SceneObject& button = Box("button", {500, 500}).GetSceneObject();
  Lua(R"(
    button = Engine.SceneObject.Find "button"
    for _, type in ipairs {-1, 4} do Triggers.AddTriggerListener(button, type, Hear "never") end)");
  EXPECT_EQ(button.GetComponent<ClickTriggerListener>(), nullptr);
  // AddTriggerListener refuses a second listener of the same type, whereas SetTriggerListener
  // below replaces the old one.
  Lua(R"(
    Listen("button", "Press", "Click", "Down", "Up")
    local isAdded, message = pcall(Listen, "button", "Click")
    assert(not isAdded and message:find "重复添加相同类型的Listener"))");
  // Press repeats while the finger is held and carries nil instead of event data. Up comes before
  // Click.
  Finger(Began, {500, 500});
  Steps();
  Finger(Ended, {500, 500});
  EXPECT_EQ(Heard(),
            "Down button PointerEventData|Press button nil|Press button nil|Up button PointerEventData|"
            "Click button PointerEventData");

  // The Down callback changes the listeners in the middle of a tap. The removed Up stays silent,
  // and the click of the same tap already goes to the new callback.
  Lua(R"(Triggers.SetTriggerListener(button, Type.Down, function()
    Triggers.RemoveTriggerListener(button, Type.Down)
    Triggers.RemoveTriggerListener(button, Type.Up)
    Triggers.SetTriggerListener(button, Type.Click, {"table"}, Hear "new")
  end))");
  Tap(button);
  EXPECT_EQ(Heard(), "new table button PointerEventData");

  // Hiding the button ends the press, even if it is shown again before the next frame. No Press
  // follows in the two later frames.
  Finger(Began, {500, 500});
  button.SetActive(false);
  button.SetActive(true);
  Steps(2);
  EXPECT_EQ(Heard(), "Press button nil");
}

TEST_F(UIInputTest, AnItemWithTriggersLetsItsViewScroll) {
  ScrollRect& view = Box<ScrollRect>("view", {500, 500}, {100, 200});
  view.content = &Box("item", {500, 400}, {100, 400}, &view.GetSceneObject()).GetElement();
  Lua(R"(Triggers.AddTriggerListener(Engine.SceneObject.Find "item", Type.Click, Part("view", "ScrollRect"), {"t"}, Hear "click"))");
  // The item is 400 high in a view of 200, so its center can lie between -100 and 100. A drag from
  // 450 to 500 takes it from -100 to -50, and the long one stops at 100. The drag causes no click.
  Finger(Began, {500, 450});
  Finger(Moved, {520, 500});
  ExpectAt(view.content->GetAnchoredPosition(), {0, -50});
  Finger(Moved, {520, 900});
  Finger(Ended, {520, 900});
  ExpectAt(view.content->GetAnchoredPosition(), {0, 100});
  Tap({500, 500});
  EXPECT_EQ(Heard(), "click t item PointerEventData");
}

TEST_F(UIInputTest, OverlaysLetPointersThrough) {
  Stick();
  for (const char* name : {"back", "front"})
    Box("label", {500, 500}, {50, 50}, &Box<Widget>(name, {500, 500}).GetSceneObject());
  Box("plain", {500, 500});
  SceneObject& overlay = Box("overlay", {500, 500}, {600, 600}).GetSceneObject();
  UIEventThrough& through = overlay.AddComponent<UIEventThrough>();
  Lua(R"(Listen("back", "Click") Listen("front", "Click"))");
  // plain lies over front but has no listener, so the click goes on to front and stops there.
  Tap({500, 500});
  EXPECT_EQ(Heard(), "Click front PointerEventData");
  Finger(Began, {300, 300});
  Finger(Ended, {300, 300});
  EXPECT_EQ(Heard(), "move 0.00 0.00|stop");
  Lua(R"(Part("overlay", "UIEventThrough"):SetIsThroughAll(true))");
  Tap({500, 500});
  EXPECT_EQ(Heard(), "stop|Click front PointerEventData|Click back PointerEventData");

  through.isThroughAll = false;
  // The hint is a child of the overlay, so the overlay passes clicks on the hint to itself. It must not do so forever.
  Box("hint", {500, 500}, {50, 50}, &overlay);
  Lua(R"(Listen("overlay", "Click"))");
  Tap({500, 500});
  // Which listeners speak is left open. Getting here shows that the passing on comes to an end.
  EXPECT_NE(Heard(), "");

  through.Destroy();
  // plain covers front at (500, 500) and would take the tap. At (300, 300), outside the target,
  // the overlay takes the click itself.
  canvas.FindChild("plain")->Destroy();
  overlay.AddComponent<UIEventPenetrate>().target = canvas.FindChild("front");
  Tap({500, 500});
  Tap({300, 300});
  EXPECT_EQ(Heard(), "Click front PointerEventData|Click overlay PointerEventData");
}

TEST_F(UIInputTest, ScriptsAskForTouchesAndPlaces) {
  Box("box", {500, 500});
  // Ask prints false if the id is in none of the three phases. The canvas has its origin in the
  // middle, so pixel 500 becomes 500 - 960 = -460 across and 500 - 540 = -40 up.
  Lua(R"(
    local input = Mordane.InputSystem
    function Ask(id)
      local phase = input.IsMouseButtonDown(id) and "down" or input.IsMouseButtonMove(id) and "move" or input.IsMouseButtonUp(id) and "up"
      return ("%s %d %d %s"):format(phase, input.GetMousePosition(id).x, input.MousePosition.x, input.IsPointerOverUIObject())
    end
    local middle = Mordane.RectTransformUtilityEx.GetTargetCenter(Part("box", "UIElement"), Part(".", "Canvas"))
    assert(middle.x == -460 and middle.y == -40)
    assert(Mordane.RectTransformUtilityEx.GetWorldCorners(Part("box", "UIElement"))[2].y == 550))");
  const auto ask = [](int id) { return CallScript<std::string>("Ask", id); };
  InputDevices::FeedMouseMove({7, 7});
  Steps();
  EXPECT_EQ(ask(3), "false 7 7 false");
  // MousePosition follows finger 5, which came first, and not the lowest id. Asking for an id
  // without a finger falls back to that same position.
  Finger(Began, {500, 500}, 5);
  Finger(Began, {20, 20}, 3);
  EXPECT_EQ(ask(3), "down 20 500 true");
  EXPECT_EQ(ask(5), "false 500 500 true");
  Finger(Moved, {30, 20}, 3);
  EXPECT_EQ(ask(3), "move 30 500 true");
  Finger(Cancelled, {30, 20}, 3);
  EXPECT_EQ(ask(3), "up 30 500 true");
  Steps();
  EXPECT_EQ(ask(3), "false 500 500 true");
}

TEST_F(UIInputTest, ATutorialDecidesWhichKeysAct) {
  // With a callback set, states 1 and 3 still let A through, while 2 and 9 leave the decision to
  // the callback. pairs has no fixed order, so no state may depend on the one before.
  Lua(R"(
    local guide, keys = Mordane.GuideManager.Instance, Engine.KeyCode
    guide:SetGuideState(2)
    assert(guide:CheckoutKeyCode(keys.A) and guide.sceneObject.name == "GuideManager[Instance]")
    guide:InitKeyCodeCallback({allowed = keys.W}, function(self, key) return key == self.allowed end)
    for state, isFree in pairs {[1] = true, [2] = false, [3] = true, [9] = false} do
      guide:SetGuideState(state)
      assert(guide.State == state and guide:CheckoutKeyCode(keys.A) == isFree and guide:CheckoutKeyCode(keys.W))
    end)");
}

}  // namespace
}  // namespace Mordane
