#include "mordane/engine/render/Screen.h"
#include "mordane/engine/ui/Controls.h"
#include "mordane/engine/ui/Pointers.h"
#include "shared/UIFixture.h"

namespace Mordane {
namespace {

using enum TouchPhase;
using UIToolkitTest = UIFixture;

TEST_F(UIToolkitTest, ALayoutFollowsItsParentAndTheScreen) {
  canvas.AddComponent<CanvasScaler>().matchWidthOrHeight = 1;
  SceneObject& panel = Make(R"({"name": "panel", "components": [
      {"type": "UIElement", "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeOffset": [-200, -80]}],
    "children": [{"name": "corner", "components": [{"type": "UIElement", "anchoredPosition": [-10, -20],
      "anchorMin": [1, 1], "anchorMax": [1, 1], "pivot": [1, 1], "sizeOffset": [60, 40]}]}]})");
  SceneObject& object = *panel.FindChild("corner");
  UIElement& corner = UIElement::Of(object);
  ExpectNear(corner.GetWorldCorners()[0], {1750, 980, 0});
  ExpectNear(corner.GetWorldCorners()[2], {1810, 1020, 0});

  Screen::SetResolution(1200, 540, false);  // half the height, and wider in proportion
  Steps();
  Screen::SetResolution(1920, 1080, false);
  ExpectNear(corner.GetWorldCorners()[0], {1115, 490, 0});
  ExpectNear(corner.GetWorldCorners()[2], {1145, 510, 0});
  Steps();

  object.SetLocalPosition(object.GetLocalPosition() - Right * 5);
  ExpectAt(corner.GetAnchoredPosition(), {-15, -20});
  object.SetParent(&canvas, false);
  ExpectNear(object.GetPosition(), {1905, 1060, 0});
  object.SetParent(&panel, true);
  ExpectNear(object.GetPosition(), {1905, 1060, 0});
  ExpectAt(corner.GetAnchoredPosition(), {85, 20});
}

TEST_F(UIToolkitTest, AGroupLinesUpWhatIsShown) {
  SceneObject& list = Make(R"({"name": "list", "components": [{"type": "UIElement", "pivot": [0, 1]},
      {"type": "LayoutGroup", "columns": 2, "spacing": [10, 5], "fitsContent": true}], "children": [
    {"name": "a", "components": [{"type": "Image"}]},
    {"name": "free", "components": [{"type": "Image"}, {"type": "LayoutElement", "ignoreLayout": true}]},
    {"name": "b", "components": [{"type": "Image"}, {"type": "LayoutElement", "preferredSize": [40, 20]}]},
    {"name": "c", "components": [{"type": "Image"}]}]})");
  Steps();
  ExpectNear(list.FindChild("b")->GetLocalPosition(), {130, -10, 0});
  ExpectNear(list.FindChild("c")->GetLocalPosition(), {50, -155, 0});
  ExpectAt(UIElement::Of(list).GetRect().size, {150, 205});
  list.FindChild("a")->SetActive(false);
  Steps();
  ExpectNear(list.FindChild("c")->GetLocalPosition(), {100, -50, 0});
}

TEST_F(UIToolkitTest, ACanvasInFrontOfACameraIsHitAtTheSamePixels) {
  const SceneObject& box = Box("box", {300, 200}).GetSceneObject();
  Camera& camera = SceneObject::Create("camera").AddComponent<Camera>();
  camera.GetSceneObject().SetPosition({5, 6, 7});
  camera.GetSceneObject().SetEulerAngles({20, 70, 0});
  canvas.GetComponent<Canvas>()->worldCamera = &camera;
  for (const bool isFlat : {false, true}) {
    camera.orthographic = isFlat;
    Steps();
    ExpectNear(camera.WorldToScreenPoint(box.GetPosition()), {300, 200, 100}, 0.1f);
    EXPECT_EQ(Pointers::RaycastAll({345, 245}).size(), 1u);
    EXPECT_EQ(Pointers::RaycastAll({355, 245}).size(), 0u);
  }
}

TEST_F(UIToolkitTest, RaysHitFromFrontToBackWhatIsShown) {
  SceneObject& back = Box("back", {500, 500}).GetSceneObject();
  Box("child", {540, 500}, {100, 100}, &back);
  Image& front = Box("front", {500, 500});
  const auto hits = [](Vector2 pixel) {
    std::string names;
    for (const RaycastResult& hit : Pointers::RaycastAll(pixel)) names += hit.object->GetName() + " ";
    return names;
  };
  EXPECT_EQ(hits({510, 500}), "front child back ");
  EXPECT_EQ(hits({570, 500}), "child ");
  back.AddComponent<Mask>();
  front.raycastTarget = false;
  EXPECT_EQ(hits({570, 500}), "");
  EXPECT_EQ(hits({510, 500}), "child back ");

  SceneObject& lower = SceneObject::Create("lower");
  lower.AddComponent<Canvas>().sortingOrder = -1;
  Box("floor", {500, 500}, {100, 100}, &lower);
  EXPECT_EQ(hits({510, 500}), "child back floor ");
  back.AddComponent<CanvasGroup>().blocksRaycasts = false;
  EXPECT_EQ(hits({510, 500}), "floor ");
  lower.Destroy();
  EXPECT_EQ(hits({510, 500}), "");
}

struct Recorder : Image {
  bool Handles(PointerEvent) const override { return true; }
  void OnPointer(PointerEvent event, PointerEventData&) override {
    told += TypeOf<PointerEvent>().enumerators[static_cast<size_t>(event)].name + " ";
    if (event == fatal) GetSceneObject().DestroyImmediate();
  }
  std::string told;
  std::optional<PointerEvent> fatal;
};

TEST_F(UIToolkitTest, AFingerBecomesEventsOfTheNearestHandler) {
  struct Case {
    std::vector<std::pair<TouchPhase, float>> way;
    const char* told;
    std::optional<PointerEvent> fatal = {};
  };
  for (const Case& c : std::vector<Case>{
           {{{Began, 500}, {Moved, 505}, {Ended, 505}}, "Enter Down Up Click Exit "},
           {{{Began, 500}, {Cancelled, 500}}, "Enter Down Up Exit "},
           {{{Began, 545}, {Ended, 552}}, "Enter Down Exit Up "},
           {{{Began, 500}, {Moved, 520}, {Ended, 530}}, "Enter Down BeginDrag Drag Drag Up EndDrag Exit "},
           {{{Began, 400}, {Moved, 500}, {Ended, 500}}, "Enter Exit "},
           {{{Began, 500}, {Ended, 500}}, "Enter Down ", PointerEvent::Down},
       }) {
    const Ref recorder = &Box<Recorder>("handler", {500, 500});
    Box("label", {500, 500}, {50, 50}, &recorder->GetSceneObject());
    recorder->fatal = c.fatal;
    for (const auto& [phase, x] : c.way) Finger(phase, {x, 500});
    EXPECT_EQ(recorder.Raw()->told, c.told);
    recorder.Raw()->GetSceneObject().Destroy();
  }
}

TEST_F(UIToolkitTest, ControlsTellTheScripts) {
  Box("button", {100, 100}).GetSceneObject().AddComponent<Button>();
  Box("slider", {500, 100}, {200, 20}).GetSceneObject().AddComponent<Slider>().maxValue = 10;
  InputField& field = Box("field", {900, 100}).GetSceneObject().AddComponent<InputField>();
  Make(R"({"name": "list", "components": [{"type": "Dropdown", "options": [{"text": "a"}, {"text": "b"}]}]})");
  Lua(R"(
    Part("button", "Button"):AddClickListener(Hear "click")
    Part("slider", "Slider"):AddValueListener(Hear "slide")
    Mordane.UIControlUtility.SetEndEditorAction(Part("field", "InputField"), {"table"}, Hear "edit")
    for i = 1, 2 do
      Mordane.UIControlUtility.SetDropdownValueChangedAction(Part("list", "Dropdown"), {i}, Hear "choice")
    end
    Part("list", "Dropdown").value = 7)");
  InputDevices::FeedMouseMove({100, 100});
  for (const int button : {0, 1})
    for (const bool isDown : {true, false}) InputDevices::FeedMouseButton(button, isDown);
  Finger(Began, {450, 100});
  Finger(Ended, {800, 100});
  Tap({900, 100});
  EXPECT_TRUE(field.IsEditing());
  field.EndEdit("hello");
  EXPECT_EQ(Heard(), "choice 1 1|choice 2 1|click|slide 2.5|slide 10|edit table hello");
}

TEST(TextLayoutTest, EachVisibleCharacterThatFitsIsOneQuad) {
  struct Case {
    const char* text;
    size_t quads;
    Vector2 lastCorner;  // upper left corner of the last quad
    bool isRich = true;
    int smallestSize = 20;
  };
  for (const Case& c : std::vector<Case>{
           {"a b\r\nc", 3, {0, 20}},
           {"<b>a</b><color=#ff0000>中</color>", 2, {10, 40}},
           {"<b>a", 4, {30, 40}, false},
           {"<size=40>a</size>b", 2, {20, 20}},
           {"a<quad size=20 width=2>b", 3, {0, 20}, false},
           {"<color=red", 10, {40, 20}},
           {"abcdefghijkl", 10, {40, 20}},
           {"abcdefghijkl", 12, {40, 24}, true, 10},
           {"a<size=99999999999999999999>b", 1, {0, 40}},
       }) {
    const auto mesh = LayOutText(c.text, {{{0, 0}, {50, 40}}, {0, 1}, {}, 20, c.smallestSize, c.isRich});
    ASSERT_EQ(mesh.size(), 4 * c.quads) << c.text;
    EXPECT_EQ(mesh[mesh.size() - 4].position, c.lastCorner) << c.text;
  }
}

}  // namespace
}  // namespace Mordane
