/*
 * Checks the widgets that show health, follow fighters or display numbers and device information.
 * Bar builds a blood bar from named images, Watch changes it through Lua and steps the world, and
 * Look turns the result into one line of text to compare. The other tests call the widgets from
 * C++ and check positions, angles, visibility or what the scripts hear. Steps takes a number of
 * frames and, optionally, their length in seconds, on which the expected numbers depend.
 */
#include "mordane/characters/Character.h"
#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/HudManager.h"
#include "mordane/presentation/cameras/CameraManager.h"
#include "mordane/ui/LoginSystemInfo.h"
#include "mordane/ui/UIBloodBar.h"
#include "mordane/ui/UIHud.h"
#include "shared/UIFixture.h"

namespace Mordane {
namespace {

class UIHudTest : public UIFixture {
 protected:
  // Creates a bar whose trail needs 2 seconds to drain from full to empty.
  template <class T>
  T& Bar() {
    T& bar = Box<T>("bar", {});
    SceneObject* object = &bar.GetSceneObject();
    bar.RealBloodText = &Box<Text>("text", {}, {}, object);
    bar.RealBlood = &Box("health", {}, {}, object);
    bar.TransitionBlood = &Box("trail", {}, {}, object);
    bar.ShieldBlood = &Box("shield", {}, {}, object);
    // UIBloodBar has a second trail for its shield, below a root of its own. UIBloodBarSingle has
    // to do with one trail.
    if constexpr (std::is_same_v<T, UIBloodBar>) {
      bar.ShieldRoot = &bar.ShieldBlood->GetSceneObject();
      bar.TransitionBlood2 = &Box("trail", {}, {}, bar.ShieldRoot.Get());
    }
    bar.TotalTransitionDuration = 2;
    return bar;
  }
  // The bar's text, then its visible images from back to front, each with its fill amount.
  static std::string Look(const BloodBar& bar) {
    std::string look = bar.RealBloodText->GetText();
    for (const Image* image : bar.GetSceneObject().GetComponentsInChildren<Image>())
      look += fmt::format(" {} {:.3g}", image->GetSceneObject().GetName(), image->GetFillAmount());
    return look;
  }

  struct Moment {
    const char* script;
    int steps;
    const char* look;
  };
  // The moments build on each other: a row starts from the state in which the one before left the
  // bar. Part finds the bar by its name, and the Lua variable stays set for all rows.
  void Watch(const BloodBar& bar, const std::vector<Moment>& moments) {
    Lua(R"(bar = Part("bar", "BloodBar"))");
    for (const auto& [script, steps, look] : moments) {
      Lua(script);
      Steps(steps);
      EXPECT_EQ(Look(bar), look) << script;
    }
  }
};

// The health trail falls 0.05 a step: after a hit from 500 to 350 it stands at 0.85 after 3 steps
// and stops at 0.7. A rise to 400 moves it to 0.8 at once. After SetMaxBloodValue(1000, 1000), 4
// steps take it to 0.9, which is 25 points a step, still the pace of the former maximum of 500. A
// hit shows the value alone, as in "350", and a rise shows "400/500".
TEST_F(UIHudTest, ATrailDrainsDownToHealthOrShield) {
  // Without an initial shield, the largest value since the shield was last empty counts as full:
  // 40 after 160 gives 0.25, and so does 25 after 0 and 100. An initial shield of 200 stays the
  // measure, so 100 gives 0.5 even after 0. While the shield's trail drains from 1 to 0.5, the
  // health trail waits at 1, and it drops to 0.8 when the shield is gone. A maximum of zero gives
  // empty images, not a division by zero.
  Watch(
      Bar<UIBloodBar>(),
      {{"bar:SetInitialBloodValue(500) bar.ShieldBloodValue = 80", 0, "500/500 health 1 trail 1 shield 1 trail 1"},
       {"bar.ShieldBloodValue = 20", 9, "500/500 health 1 trail 1 shield 0.25 trail 0.25"},
       {"bar.ShieldBloodValue = 160 bar.ShieldBloodValue = 40", 9, "500/500 health 1 trail 1 shield 0.25 trail 0.25"},
       {"bar.ShieldBloodValue = 0 bar.ShieldBloodValue = 100 bar.ShieldBloodValue = 25", 9,
        "500/500 health 1 trail 1 shield 0.25 trail 0.25"},
       {"bar:SetInitialBloodValue(500) bar.ShieldBloodValue = 40", 0, "500/500 health 1 trail 1 shield 1 trail 1"},

       {"bar:SetInitialBloodValue(500, 0) bar.RealBloodValue = 350", 3, "350 health 0.7 trail 0.85"},
       {"bar:SetInitialBloodValue(500)", 0, "500/500 health 1 trail 1"},
       {"bar.RealBloodValue = 350", 3, "350 health 0.7 trail 0.85"},
       {"", 5, "350 health 0.7 trail 0.7"},
       {"bar.RealBloodValue = 400", 0, "400/500 health 0.8 trail 0.8"},
       {"bar:SetMaxBloodValue(1000, 1000)", 0, "1000 health 1 trail 1"},
       {"bar.RealBloodValue = 500", 4, "500 health 0.5 trail 0.9"},

       {"bar:SetInitialBloodValue(500, 200) bar.RealBloodValue = 300", 1, "300 health 0.6 trail 0.9 shield 1 trail 1"},
       {"bar.RealBloodValue = 400 bar.ShieldBloodValue = 50", 5, "400/500 health 0.8 trail 0.8 shield 0.25 trail 0.75"},
       {"bar:SetMaxBloodValue(400, 800)", 10, "400/500 health 0.8 trail 0.8 shield 0.25 trail 0.25"},

       {"bar:SetInitialBloodValue(500) bar:SetInitialBloodValue(500, 200) bar.RealBloodValue = 400", 0,
        "400 health 0.8 trail 1 shield 1 trail 1"},
       {"bar.ShieldBloodValue = 50", 10, "400 health 0.8 trail 1 shield 0.25 trail 0.5"},
       {"bar.ShieldBloodValue = 0", 0, "400 health 0.8 trail 0.8"},
       {"bar.RealBloodValue = 300", 2, "300 health 0.6 trail 0.7"},
       {"bar.ShieldBloodValue = 100", 2, "300 health 0.6 trail 0.7 shield 0.5 trail 0.5"},

       {"bar.TotalTransitionDuration = 0 bar:SetInitialBloodValue(10) bar.RealBloodValue = -5", 1,
        "-5 health 0 trail 0"},
       {"bar:SetInitialBloodValue(0)", 1, "0/0 health 0 trail 0"},
       {"bar:SetMaxBloodValue(5, 0) bar.RealBloodValue = 3", 1, "3 health 0 trail 0"}});
}

TEST_F(UIHudTest, ASingleBarLendsItsTrailToTheShield) {
  // Without a shield the trail lies behind the health, with one it lies between health and shield
  // and follows the shield. After 5 steps it has come from 1 down to 0.75, on its way to 50 / 200
  // = 0.25. When the shield is gone, it returns to the health's 0.4 at once. A new shield of 180
  // is still measured against 200, hence 0.9.
  Watch(Bar<UIBloodBarSingle>(),
        {{"bar:SetInitialBloodValue(500)", 0, "500 trail 1 health 1"},
         {"bar:SetInitialBloodValue(500, 200)", 0, "500 health 1 trail 1 shield 1"},
         {"bar.RealBloodValue = 100 bar.ShieldBloodValue = 50", 5, "100 health 0.2 trail 0.75 shield 0.25"},
         {"bar.RealBloodValue = 200", 0, "200 health 0.4 trail 0.75 shield 0.25"},
         {"bar.ShieldBloodValue = 0", 1, "200 trail 0.4 health 0.4"},
         {"bar.ShieldBloodValue = 180", 1, "200 trail 0.9 health 0.4 shield 0.9"}});
}

TEST_F(UIHudTest, AnIdleBarHidesUntilItIsWritten) {
  UIBloodBar& rows = Bar<UIBloodBar>();
  UIBloodBarSingle& single = Bar<UIBloodBarSingle>();
  const auto both = {static_cast<BloodBar*>(&rows), static_cast<BloodBar*>(&single)};
  for (BloodBar* bar : both) {
    bar->AutoHide = true;
    bar->AutoHideTime = 3;
    bar->SetInitialBloodValue(100);
  }
  // The steps last one second here. The first bar is idle for 3 seconds and hides. Writing to the
  // second after 2 seconds starts its wait anew, so it hides 2 seconds after the first.
  Steps(2, 1);
  single.SetRealBloodValue(90);
  Steps(1, 1);
  EXPECT_TRUE(rows.GetIsHide());
  EXPECT_TRUE(single.IsActiveAndEnabled());
  Steps(2, 1);
  EXPECT_FALSE(single.GetSceneObject().IsActive());
  // The same write brings back the hidden single bar but not the one with two rows, which returns
  // when its shield is written, even with 0.
  for (BloodBar* bar : both) bar->SetRealBloodValue(0);
  EXPECT_FALSE(rows.GetSceneObject().IsActive());
  EXPECT_TRUE(single.IsActiveAndEnabled());
  rows.SetShieldBloodValue(0);
  EXPECT_TRUE(rows.IsActiveAndEnabled() && !rows.GetIsHide());
}

TEST_F(UIHudTest, WidgetsStandOverTheirTargetsWhileThoseLive) {
  SceneObject& fighter = SceneObject::Create("fighter");
  UIBloodBar& bar = Bar<UIBloodBar>();
  UIFollow& name = Box<UIFollow>("name", {});
  bar.FollowTarget = name.FollowTarget = &fighter;
  name.Offset = {0, 2, 0};
  Steps(2);  // the lack of cameras is no error

  Camera& main = SceneObject::Create("Camera").AddComponent<Camera>();
  Camera& ui = SceneObject::Create("UICamera").AddComponent<Camera>();
  main.fieldOfView = 90;
  ui.orthographic = true;
  ui.GetSceneObject().SetPosition({0, 1000, 0});
  canvas.GetComponent<Canvas>()->worldCamera = &ui;
  SceneObject::Create("cameras").AddComponent<CameraManager>();
  fighter.SetPosition({5, 0, 10});
  for (int round = 0; round < 2; ++round) {
    Steps(2);
    // With a field of view of 90 degrees, half the screen's height covers 10 units at distance 10.
    // The fighter is 5 units to the side, so 5 / 10 * 540 = 270, and the offset of 2 gives 2 / 10
    // * 540 = 108.
    ExpectAt(UIElement::Of(bar.GetSceneObject()).GetAnchoredPosition(), {270, 0});
    ExpectAt(UIElement::Of(name.GetSceneObject()).GetAnchoredPosition(), {270, 108});
    // The second round runs without the target: the widgets must stay where they were.
    if (round == 0) fighter.Destroy();
  }
}

TEST_F(UIHudTest, ANumberVeersOffWhileItsDigitsStayUpright) {
  UIHud& hud = Box<UIHud>("hud", {});
  hud.RotateTarget = &hud.GetSceneObject();
  hud.CorrectTargets = {&SceneObject::Create("digits", &hud.GetSceneObject())};
  float least = 0, most = 0;
  for (int round = 0; round < 40; ++round) {
    // Turns the number straight down at once, whatever the length of the direction, so each round
    // starts from the same angle. The turn away from it is gradual: less than 0.6 degrees in the
    // first 0.01 seconds.
    hud.SetTargetDirection({0, -3});
    ExpectNear(hud.RotateTarget->GetUp(), -Up);
    Steps(1, 0.01f);
    EXPECT_LT(Angle(hud.RotateTarget->GetUp(), -Up), 0.6f);
    Steps(20, 0.02f);
    // Pointing down is 180 degrees, so this is the signed deviation. Over 40 rounds the extremes
    // must come close to 15 degrees on both sides.
    const float degrees = hud.RotateTarget->GetEulerAngles().z - 180;
    least = std::min(least, degrees);
    most = std::max(most, degrees);
    ExpectNear(hud.CorrectTargets[0]->GetUp(), Up);
  }
  EXPECT_NEAR(least, -15, 5);
  EXPECT_NEAR(most, 15, 5);
}

TEST_F(UIHudTest, AColoredNumberGoesToTheScriptsIfTheyTakeIt) {
  Character& fighter = CharacterManager::CreateCharacter(1, 1, 1);
  const auto show = [&] { HudManager::ShowHudColor(fighter, 2, 30, Up, nullptr, {0.5f, 0, 0, 1}); };
  // No script function exists yet, so this call must not be heard. The one after the definition
  // must be, which is why a single line is expected.
  show();
  Lua(R"(function HudManager_showHudColor(who, type, value, at, caster, color)
           Hear "hud"(who, type, value, at.y, caster, color.r)
         end)");
  show();
  EXPECT_EQ(Heard(), "hud Character 2 30 1 nil 0.5");
}

TEST_F(UIHudTest, ThePanelShowsDeviceInformation) {
  SceneObject& panel = Make(R"({"name": "panel", "active": false, "components": [
      {"type": "LoginSystemInfo", "uiTxtProcessorCount": "count", "uiTxtScreenSize": "size"}],
    "children": [{"name": "count", "components": [{"type": "Text"}]}, {"name": "size", "components": [{"type": "Text"}]}]})");
  LoginSystemInfo& info = *panel.GetComponent<LoginSystemInfo>();
  // The device is shared by all tests, so its real count is put back right after the call that
  // reads it.
  const int count = std::exchange(Application::device.processorCount, 6);
  info.ShowSystemInfo();
  Application::device.processorCount = count;
  EXPECT_EQ(info.uiTxtProcessorCount->GetText(), "ProcessorCount = 6");
  EXPECT_EQ(info.uiTxtScreenSize->GetText(), "2 ScreenSize = 1920x1080");
  // The panel starts inactive. The first call shows it and a second one hides it again.
  info.ShowSystemInfo();
  EXPECT_FALSE(panel.IsActive());
}

}  // namespace
}  // namespace Mordane
