#include "mordane/engine/physics/Physics.h"
#include "mordane/engine/render/FrameRecord.h"
#include "mordane/engine/ui/InputDevices.h"
#include "mordane/resources/CurveManager.h"
#include "shared/CameraStage.h"
#include "shared/FightFixture.h"

using namespace Mordane;

namespace {

// Camera state 1 stands 10 m behind the hero, camera state 2 stands 10 m behind the point (8, 0, 0).
class CameraTest : public FightFixture {
 protected:
  CameraTest() {
    CommonCurveAsset curves;
    curves.CurveDatas = {{1, Curve::Linear(0, 0, 1, 1)}};
    CurveManager::Initialize(curves);
    follow.SetFollowTarget(hero);
    other.SetFocusPosition({8, 0, 0});
    cameras.SwitchCameraState(1, true);
    Steps(1);
  }
  static void Steps(int count) {
    for (int i = 0; i < count; ++i) World::Step(0.05f);
  }
  SceneObject& Eye() const { return cameras.MainCamera->GetSceneObject(); }
  float Followed() const { return follow.GetRealFollowTarget()->GetPosition().x; }
  float Distance() const { return -follow.GetFollowOffset().z; }

  CameraManager& cameras = AddCameras();
  SceneObject& hero = SceneObject::Create("hero");
  CameraState_Follow& follow = AddCameraState<CameraState_Follow>(1, "Follow");
  CameraState_TimelineOnly& other = AddCameraState<CameraState_TimelineOnly>(2, "Other");
};

TEST_F(CameraTest, TrailsAWalkerAndEasesOntoItWhenItStops) {
  const std::map<int, float> expected = {{3, 0.25f}, {10, 2}, {12, 2.0263f}, {20, 2.2368f}, {30, 2.5f}};
  for (int step = 1; step <= 30; ++step) {
    if (step <= 10) hero.SetLocalPosition(hero.GetLocalPosition() + Right * 0.25f);
    Steps(1);
    if (expected.contains(step)) EXPECT_NEAR(Followed(), expected.at(step), 1e-4) << step;
  }
  EXPECT_EQ(follow.followState, CameraState_Follow::FollowState::Idle);
  ExpectNear(Eye().GetPosition(), {2.5f, 0, -10});

  for (const auto state : {CameraState_Follow::FollowState::Idle, CameraState_Follow::FollowState::Follow}) {
    hero.SetLocalPosition(hero.GetLocalPosition() + Right * 0.04f);  // small moves add up
    Steps(1);
    EXPECT_EQ(follow.followState, state);
  }
  for (const auto& [scale, reached] : {std::pair{1.0f, 4.5f}, {0.5f, 8.5f}, {0.0f, 302.08f}}) {
    Time::scale = scale;
    hero.SetLocalPosition(hero.GetLocalPosition() + Right * 100);
    Steps(1);
    EXPECT_NEAR(Followed(), reached, 1e-3) << "at time scale " << scale;
  }
}

TEST_F(CameraTest, AZoomThereAndBackAlwaysComesBack) {
  const auto zoom = [&] { cameras.CameraZoom({0, 0, -6}, 0.1f, 0.1f, 0.1f); };
  zoom();
  for (const float distance : {8.0f, 6.0f, 6.0f, 6.0f, 6.0f, 6.0f, 8.0f, 10.0f, 10.0f, 10.0f}) {
    EXPECT_FLOAT_EQ(Distance(), distance);
    Steps(1);
  }
  zoom();
  Steps(3);
  zoom();
  Steps(12);
  EXPECT_EQ(Distance(), 10) << "after two in a row";

  const auto leaveAndReturn = [&] {
    cameras.SwitchCameraState(2, true);
    cameras.SwitchCameraState(1, true);
  };
  zoom();
  leaveAndReturn();
  EXPECT_EQ(Distance(), 10) << "cut off by a switch";
  zoom();
  follow.SetFollowOffset({0, 0, -3});
  leaveAndReturn();
  EXPECT_EQ(Distance(), 3) << "what was set meanwhile stays";
  cameras.CameraZoom({0, 0, -20}, 0);
  EXPECT_EQ(Distance(), 20);
}

TEST_F(CameraTest, AShakeSwingsTheViewAndEndsOnTheTargetHoweverItEnds) {
  cameras.CameraShake(0.4f, 10, 0, 4);
  for (const float side : {1.0f, 0.0f, -1.0f}) {
    Steps(1);
    EXPECT_NEAR(Eye().GetForward().x, side * std::sqrt(0.5f), 1e-3);
  }
  cameras.SwitchCameraState(2, true);
  cameras.SwitchCameraState(1, true);
  Steps(1);
  ExpectNear(Eye().GetForward(), Forward);

  cameras.CameraShake(0.06f, 10, 0, 1);
  Steps(3);
  EXPECT_EQ(follow.GetVirtualCamera()->lookAt, follow.GetRealFollowTarget());
  cameras.SwitchCameraState(2, false);
  Steps(1);
  cameras.CameraShake(1, 10, 0, 1);
  EXPECT_EQ(other.GetVirtualCamera()->lookAt, other.GetRealFollowTarget()) << "none begins during a blend";
}

TEST_F(CameraTest, SwitchesBlendByThePairOfCameras) {
  cameras.SetDefaultBlend(1, 0.2f);
  cameras.AddCustomBlend(2, 1, CameraBlend::Cut, 5);
  cameras.SwitchCameraState(2, false);
  for (const float x : {1.25f, 4.0f, 6.75f, 8.0f}) {
    Steps(1);
    EXPECT_NEAR(Eye().GetPosition().x, x, 1e-3);
  }
  cameras.SwitchCameraState(1, false);
  Steps(1);
  EXPECT_EQ(Eye().GetPosition().x, 0);

  cameras.RemoveCustomBlend(0, {});
  cameras.SwitchCameraState(2, false);
  Steps(2);
  cameras.SwitchCameraState(1, false);
  cameras.RemoveCameraState(2);
  Steps(2);
  EXPECT_NEAR(Eye().GetPosition().x, 2, 1e-3) << "half way back from where it was";
  EXPECT_EQ(SceneObject::Find("Other"), nullptr);

  cameras.RemoveCameraState(1);
  EXPECT_TRUE(cameras.ContainCameraState(1)) << "it is current";
  EXPECT_EQ(cameras.SwitchCameraState(9, true), nullptr);
  EXPECT_EQ(cameras.GetCurrentCameraStateType(), 0);
  cameras.CameraShake(1, 1, 1, 1);
  for (const int type : {1, 0}) EXPECT_THROW(cameras.AddCameraState(*New<CameraState>(type)), std::invalid_argument);
}

TEST_F(CameraTest, BlendsAreRemovedByPlace) {
  const std::tuple<int, std::optional<int>, std::string> cases[] = {
      {3, 5, "012"}, {1, 2, "034"}, {4, {}, "0123"}, {5, {}, "01234"}, {-1, 2, "01234"}, {1, -1, "01234"}};
  for (const auto& [start, count, left] : cases) {
    cameras.SetCountOfCustomBlends(5);
    for (int i = -1; i <= 5; ++i) cameras.SetCustomBlend(i, std::to_string(i), "", 0, 0, {});
    cameras.RemoveCustomBlend(start, count);
    std::string names;
    for (const CameraBlend& blend : cameras.MainCameraBrain->customBlends) names += blend.from;
    EXPECT_EQ(names, left);
  }
}

TEST_F(CameraTest, TheFocusMayStandAnywhereInThePicture) {
  follow.SetFocusType(0, {0, 3, 0});
  follow.SetScreenOffset(0.25f, 0.5f);
  Steps(1);
  const Vector3 seen = cameras.WorldToViewPortPoint({0, 3, 0});
  ExpectNear({seen.x, seen.y, 0}, {0.25f, 0.5f, 0});
  follow.SetFocusType(2, {});
  const Vector3 forward = Eye().GetForward();
  follow.SetFollowOffset({5, 5, 5});
  Steps(1);
  ExpectNear(Eye().GetForward(), forward);
}

TEST_F(CameraTest, FindsWhatLiesBelowTheMouseAndCarriesPointsToTheUI) {
  SceneObject& wall = SceneObject::Create("wall");
  wall.AddComponent<BoxCollider>();
  wall.SetLayer(3);
  InputDevices::FeedMouseMove({960, 540});
  Steps(1);
  ExpectNear(std::get<Vector3>(cameras.RaycastFromMouseByMainCamera(1 << 3)), {0, 0, -0.5f}, 0.02f);
  EXPECT_EQ(cameras.RaycastFromMouseByMainCamera(1), std::tuple(false, Vector3{}));
  ExpectNear(CameraUtility::MousePosition(), {0, 0, -0.5f}, 0.02f);

  cameras.UICamera->orthographic = true;
  const Vector3 top{0, 10 * std::tan(Pi / 6), 0};
  ExpectNear(cameras.WorldToUIPosition(top), {0, 5, 10});
  ExpectNear(cameras.UIToWorldPosition({0, 5, 10}), top);
  EXPECT_TRUE(cameras.IsInScreen(top * 0.99f));
  EXPECT_FALSE(cameras.IsInScreen(top * 1.01f));

  FrameRecord::SwitchOn(true);
  cameras.CloseSceneCamera();
  Steps(1);
  ASSERT_EQ(FrameRecord::cameras.size(), 1u);
  EXPECT_EQ(FrameRecord::Of("UICamera").kind, CameraRecord::Base);
  cameras.OpenSceneCamera();
  Steps(1);
  EXPECT_EQ(FrameRecord::Of("UICamera").kind, CameraRecord::Overlay);
  FrameRecord::SwitchOn(false);
}

TEST_F(CameraTest, ScriptsDriveStatesOfTheirOwn) {
  Lua(R"(
    cameras, heard = Mordane.CameraManager.Instance, ""
    local own = {}
    for _, name in ipairs {"Initialize", "Enter", "Update", "Exit", "Destroy"} do
      own[name] = function(self) assert(self == own) heard = heard .. name .. " " end
    end
    cameras:AddCameraState(Mordane.CameraState_Custom(3, "unused", own))
    cameras:SwitchCameraState(3, true)
    cameras:SwitchCameraState(3, false)
    cameras:CameraShake(1, 1, 1, 1)
    cameras:SetCountOfCustomBlends(1)
    cameras:SetCustomBlend(0, 3, 1, 1, 0.5, nil))");
  Steps(1);
  Lua(R"(
    local state = cameras:SwitchCameraState(1, false)
    cameras:GetCameraState(3):CreateVirtualCamera("Own")
    cameras:RemoveCameraState(3)
    assert(heard == "Initialize Enter Update Exit Destroy ", heard)
    assert(not Engine.SceneObject.Find("Own"))

    local rig, view = Mordane.CameraUtility, state.VirtualCamera
    rig.GetTransposerFromVirtualCamera(view).followOffset = {1, 2, 3}
    assert(state:GetFollowOffset().z == 3)
    rig.DestroyHardLockToTargetFromVirtualCamera(view)
    assert(state.Body)
    rig.GetHardLockToTargetToVirtualCamera(view)
    assert(not rig.GetTransposerFromVirtualCamera(view))

    -- A state that switches on while it is left.
    cameras:AddCameraState(Mordane.CameraState_Custom(4, "", {Exit = function() cameras:SwitchCameraState(2, true) end}))
    cameras:SwitchCameraState(4, false)
    assert(cameras:SwitchCameraState(1, false).StateType == 2 and state.Priority == 0))");
}

}  // namespace
