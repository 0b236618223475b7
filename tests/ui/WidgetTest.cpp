/*
 * Checks the larger widgets as a player and a script use them: a carousel, switches, tabs, sprite
 * animations, masked effects and pictures from the web. Each test builds its widget, drives it by
 * touches, script calls or frames, and compares positions, colors and the log of script callbacks.
 * Heard() empties that log, so an empty result means that nothing was reported since the last
 * read.
 */
#include "mordane/engine/render/Renderer.h"
#include "mordane/ui/LoopScrollView.h"
#include "mordane/ui/Pictures.h"
#include "mordane/ui/Switches.h"
#include "shared/HttpServer.h"
#include "shared/UIFixture.h"

namespace Mordane {
namespace {

using enum TouchPhase;

class UIWidgetTest : public UIFixture {
 protected:
  // Creates a carousel of five items, 200 pixels apart. It is filled before it is shown, as scripts prepare a page.
  LoopScrollView& Carousel() {
    // The item's width of 180 and the padding of 20 make the step of 200. Content therefore stands
    // at -200 * index when an item is in focus.
    SceneObject& view = Make(R"({"name": "view", "active": false, "components": [{"type": "UIElement"},
        {"type": "LoopScrollView", "Content": "row", "ItemTemplate": "item", "ItemPadding": 20,
         "AutoMoveMinSpeed": 50, "AutoMoveMaxSpeed": 250}],
      "children": [{"name": "row", "components": [{"type": "UIElement"}]},
        {"name": "item", "components": [{"type": "UIElement", "sizeOffset": [180, 100]}, {"type": "Image"}]}]})");
    Lua(R"(view = Part("view", "LoopScrollView")
           view:Initialize(5, nil)
           view:SetFocusCallback(Hear "focus")
           view.sceneObject.active = true)");
    return *view.GetComponent<LoopScrollView>();
  }
  // Items are named by their index, so a reused object is found under its new number.
  SceneObject& Item(int index) { return *canvas.FindChild(fmt::format("view/row/{}", index)); }
};

TEST_F(UIWidgetTest, ACarouselGlidesToTheNearestItem) {
  LoopScrollView& view = Carousel();
  struct Case {
    float drag, afterOneFrame;
    int focus;
  };
  // Letting go at -290 is 90 from item 1 and 110 from item 2, so it glides to 1, while -300 lies
  // midway and goes to 2. Drags past the ends are held at -800 and 0. The first frame covers 21
  // pixels at a distance of 100 but 5 at 15, so the glide slows down near its goal.
  for (const Case& c :
       {Case{-290, -271, 1}, {-300, -321, 2}, {-270, -255, 1}, {-15, -10, 0}, {-2000, -800, 4}, {90, 0, 0}}) {
    view.FocusItem(0);
    Finger(Began, {960, 540});
    Finger(Ended, {960 + c.drag, 540});
    EXPECT_NEAR(view.Content->GetAnchoredPosition().x, c.afterOneFrame, 0.01f) << c.drag;
    Steps(10);
    EXPECT_EQ(Heard(), fmt::format("focus {}", c.focus));
    ExpectNear(Item(c.focus).GetPosition(), {960, 540, 0});
    // The focused item is the last of the five siblings and is thus drawn over its neighbors.
    EXPECT_EQ(Item(c.focus).GetSiblingIndex(), 4);
  }

  view.AutoHideSmallItems = true;
  view.AutoHideItemScale = 0.8f;
  view.FocusItem(0);
  EXPECT_FALSE(Item(1).IsActive());
  // Dragging brings hidden items back. Item 0 is 90 pixels off the center and has scale 0.875,
  // while item 2 has 0.75 and would be below the limit of 0.8.
  view.OnDragItem(-90);
  EXPECT_TRUE(Item(4).IsActive());
  EXPECT_EQ(Item(0).localScale.x, 0.875f);
  EXPECT_EQ(Item(2).localScale.x, 0.75f);
  // Two fingers may both report the end of a drag. The new drag then stops the glide before it can
  // report a focus.
  for (int fingers = 0; fingers < 2; ++fingers) view.OnEndDragItem();
  view.OnBeginDrag();
  Steps(20);
  EXPECT_EQ(Heard(), "");

  view.OnEndDragItem();
  // FocusItem replaces the running glide: the row goes to -200 * 4 = -800 and no callback is
  // called.
  view.FocusItem(4);
  Steps(20);
  EXPECT_EQ(view.Content->GetAnchoredPosition().x, -800);
  EXPECT_EQ(Heard(), "");
}

TEST_F(UIWidgetTest, ACarouselUsesItsItemsAgainIfItMay) {
  Carousel();
  // Refs follow the objects themselves and turn false once these are destroyed, which is how reuse
  // and destruction are told apart.
  const Ref last = &Item(4), first = &Item(0);
  // Old items are taken from the back, so 4 becomes 0 and 3 becomes 1. The other three wait
  // inactive.
  Lua(R"(view.ClearCache = false
         view:Initialize(2, {"table"}, Hear "made"))");
  EXPECT_EQ(Heard(), "made table 0 0|made table 1 1");
  EXPECT_EQ(last, &Item(0));
  EXPECT_FALSE(first->IsActive());
  // The two items in use are now destroyed. The waiting 2, 1 and 0 become 0, 1 and 2, and a fourth
  // is made. The absurd count must fail without harming the row, which is read afterwards.
  Lua(R"(view.ClearCache = true
         view:Initialize(4, nil)
         assert(not pcall(view.Initialize, view, 2e9, nil)))");
  EXPECT_FALSE(last);
  EXPECT_EQ(first, &Item(2));
}

TEST_F(UIWidgetTest, ACarouselThatIsFilledAnewWhileItIsFilledHasOnlyTheNewItems) {
  Carousel();
  // The callback refills the row while the outer call is still filling it. The outer call must
  // then stop, or its items 1 and 2 would join the new ones.
  Lua("view:Initialize(3, function(index) if index == 0 then view:Initialize(2, nil) end end)");
  Steps();
  EXPECT_EQ(canvas.FindChild("view/row")->GetChildren().size(), 2);
}

TEST_F(UIWidgetTest, OnlyClicksCallTheCallbacksOfSwitches) {
  constexpr Color on{1, 0, 0, 1}, off{0, 0, 1, 1};
  Image& track = Box("toggle", {100, 100});
  Toggle& toggle = track.GetSceneObject().AddComponent<Toggle>();
  toggle.Handler = &Box("knob", {100, 100}, {20, 20}, &track.GetSceneObject()).GetElement();
  toggle.HandlerOffset = {30, 5};
  toggle.ButtonImages = {&track};
  auto& choices = Box<OneOutofThreeButton>("choices", {});
  for (const float x : {300.f, 500.f, 700.f}) choices.ButtonImages.push_back(&Box("choice", {x, 100}));
  choices.ButtonTexts = {&Box<Text>("text", {}), &Box<Text>("text", {})};
  // Text colors are set the other way round from the backgrounds, so a mix-up of the two would
  // show.
  toggle.EnabledBackgroundColor = choices.EnabledBackgroundColor = choices.DisabledTextColor = on;
  toggle.DisabledBackgroundColor = choices.DisabledBackgroundColor = choices.EnabledTextColor = off;
  Lua(R"(Part("toggle", "Toggle"):SetClickCallback(Hear "toggle")
         Part("choices", "OneOutofThreeButton"):SetClickCallback({"table"}, Hear "choice"))");
  Steps();
  // A closed toggle puts its handler at the negated x offset. The y offset stays the same in both
  // states.
  ExpectAt(toggle.Handler->GetAnchoredPosition(), {-30, 5});

  // The tap at 300 on choice 0 leaves no entry in the log, while the one at 700 reports index 2.
  // No text belongs to that index, as there are just two.
  for (const float x : {100.f, 300.f, 700.f}) Tap({x, 100});
  ExpectAt(toggle.Handler->GetAnchoredPosition(), {30, 5});
  EXPECT_EQ(track.color, on);
  EXPECT_EQ(choices.ButtonImages[2]->color, on);
  EXPECT_EQ(choices.ButtonImages[0]->color, off);
  // Changes made by a script recolor the widgets but must not call the callbacks.
  Lua(R"(Part("toggle", "Toggle").IsOpen = false
         Part("choices", "OneOutofThreeButton").SelectIndex = 1)");
  EXPECT_EQ(track.color, off);
  EXPECT_EQ(choices.ButtonTexts[1]->color, off);
  EXPECT_EQ(choices.ButtonTexts[0]->color, on);
  // The images outlive the component, and a tap on one of them must no longer reach it.
  choices.Destroy();
  Tap({300, 100});
  EXPECT_EQ(Heard(), "toggle true|choice table 2");
}

TEST_F(UIWidgetTest, OneTabIsHighlighted) {
  SceneObject& strip = SceneObject::Create("strip", &canvas);
  for (const float x : {100.f, 300.f, 500.f})
    SceneObject::Create("uiSelect", &Box(fmt::format("tab{}", x), {x, 100}, {100, 100}, &strip).GetSceneObject());
  strip.SetActive(false);
  strip.AddComponent<UITapBtns>();
  // Joins the names of all highlighted tabs, so two lit at once would show up as a longer string.
  const auto lit = [&] {
    std::string names;
    for (const auto& tab : strip.GetChildren()) names += tab->FindChild("uiSelect")->IsActive() ? tab->GetName() : "";
    return names;
  };
  // Tab 1 is chosen while the strip is still inactive and has to stay lit once it is shown. Index
  // 7 takes a callback although no such tab exists.
  Lua(R"(tabs = Part("strip", "UITapBtns")
         for _, index in ipairs {0, 1, 7} do tabs:SetTapBtnClickCallback(index, {index}, Hear "tab") end
         tabs:ClickTapBtn(1)
         tabs.sceneObject.active = true)");
  EXPECT_EQ(lit(), "tab300");
  Tap({100, 100});
  EXPECT_EQ(lit(), "tab100");
  // A click on the missing tab 7 does nothing. Tab 2 exists but has no callback, so the click
  // raises an error and the highlight stays on tab300.
  Lua(R"(tabs:ClickTapBtn(1)
         tabs:ClickTapBtn(7)
         assert(not pcall(tabs.ClickTapBtn, tabs, 2)))");
  EXPECT_EQ(lit(), "tab300");
  EXPECT_EQ(Heard(), "tab 1 tab300 nil|tab 0 tab100 PointerEventData|tab 1 tab300 nil");
}

TEST_F(UIWidgetTest, SpritesTakeTurnsAndParticlesLearnTheirMask) {
  SceneObject& mask = Make(R"({"name": "mask", "components": [{"type": "Image"}, {"type": "Mask"},
      {"type": "UIFrameAnimation", "sprites": [{"size": [1, 0]}, {"size": [2, 0]}, {"size": [3, 0]}]}],
    "children": [{"name": "effect", "components": [{"type": "UIEffectWithMask"}, {"type": "UIFrameAnimation"},
      {"type": "ParticleSystem"}, {"type": "Renderer", "sharedMaterials": [{}]}]}]})");
  Make(R"({"name": "unmasked", "components": [{"type": "UIEffectWithMask"}]})");
  // Each round lasts 0.4 seconds. The fourth expects the first sprite again, as the animation
  // starts over.
  for (const int size : {1, 2, 3, 1}) {
    Steps(2, 0.2f);
    EXPECT_EQ(mask.GetComponent<Image>()->sprite->size.x, size);
  }
  Renderer& renderer = *mask.GetComponentInChildren<Renderer>();
  // The mask is 100 pixels wide and high around (960, 540), so its edges are 960 - 50 = 910 and
  // 540 - 50 = 490, and so on. The values go into the renderer's own materials, and the shared one
  // must stay untouched.
  const std::map<std::string, float> clip{
      {"_UIMaskMinX", 910}, {"_UIMaskMinY", 490}, {"_UIMaskMaxX", 1010}, {"_UIMaskMaxY", 590}};
  EXPECT_EQ(renderer.GetMaterials()[0]->floats, clip);
  EXPECT_TRUE(renderer.sharedMaterials[0]->floats.empty());
}

TEST_F(UIWidgetTest, OnlyAWholePictureFromTheWebCounts) {
  Texture picture;
  picture.width = picture.height = 2;
  picture.pixels.resize(16);
  HttpServer server;
  server.On("GET /face", {.body = EncodePng(picture)});
  // The body is a valid picture, so only the status can tell that it must be refused.
  server.On("GET /gone", {.status = 404, .body = EncodePng(picture)});
  server.On("GET /page", {.body = "<html>"});
  // The delay is far longer than the test, so the following requests can start only if this
  // download is given up.
  server.On("GET /slow", {.body = EncodePng(picture), .delayMilliseconds = 1'000'000});
  RawImage& icon = Box<RawImage>("icon", {});
  auto& loader = icon.GetSceneObject().AddComponent<UIWWWTexture>();
  loader.InitLoadedCallback([&] { errors.push_back("loaded too early"); });
  for (const char* path : {"/slow", "/gone", "/page"}) {
    const size_t before = server.requests.size();
    ASSERT_TRUE(StepUntil([&] {  // LoadTexture does nothing while another download runs
      if (server.requests.size() > before) return true;
      loader.LoadTexture(server.Url(path));
      return false;
    }));
    EXPECT_EQ(server.requests.back().path, path);
    // Just for /slow the first value is false. Hiding the icon ends its download, and the icon is
    // then shown again. The std::string makes this a comparison of contents instead of pointers.
    for (const bool isShown : {path != std::string("/slow"), true}) icon.GetSceneObject().SetActive(isShown);
  }
  // Replaces the callback that records an error, as from here on a finished picture is expected.
  Lua(R"(Part("icon", "UIWWWTexture"):InitLoadedCallback({"table"}, Hear "loaded"))");
  ASSERT_TRUE(StepUntil([&] {
    if (!icon.texture) loader.LoadTexture(server.Url("/face"));
    return icon.texture != nullptr;
  }));
  EXPECT_EQ(Heard(), "loaded table");
  EXPECT_EQ(icon.texture->width, 2);
  // One request for each path. Asking again in each frame did not start a download twice.
  EXPECT_EQ(server.requests.size(), 4u);
}

}  // namespace
}  // namespace Mordane
