#include "presentation/ModelUtility.h"
#include "presentation/TimelinePoints.h"

namespace Mordane::Timeline {

struct TimelineCameraShakePoint final : CameraPoint {
  using CameraPoint::CameraPoint;
  void Act(CameraManager& cameras) override { cameras.CameraShake(Float(0), Float(1), Float(2), Int(0)); }
};

class TimelineCameraZoomPoint final : public CameraPoint {
 public:
  using CameraPoint::CameraPoint;

 private:
  void Act(CameraManager& cameras) override {
    if (Int(0) == 0)
      cameras.CameraZoom(Vector(0), Duration(0));
    else
      cameras.CameraZoom(Vector(0), Duration(0), Duration(1), Duration(2));
  }
  float Duration(int index) const { return index < std::ssize(config.FloatParams) ? Float(index) : 1.0f / 6; }
};

struct TimelineCameraLayerPoint final : TimelinePoint {
  using TimelinePoint::TimelinePoint;
  void Execute() override {
    if (Camera* camera = FindCamera(Flag(0))) camera->cullingMask = Int(1);
  }
};

// Leads the picture from the present camera to the next one.
static void BlendTo(CameraManager& cameras, const CameraState& next, int style, float duration, const Curve& curve) {
  cameras.SetCustomBlend(0, cameras.GetCurrentCameraStateType(), next.StateType, style, duration, curve);
  cameras.SwitchCameraState(next.StateType, false);
}

// A camera of the timeline's own, for as long as no other one is chosen.
class TimelineVirtualCameraPoint final : public CameraPoint {
 public:
  using CameraPoint::CameraPoint;

 private:
  enum TargetType { OfCharacter, OfSceneObject, FixedPosition };

  void Act(CameraManager& cameras) override {
    CameraState_TimelineOnly* const state = cameras.GetCameraStateOfTimeline();
    if (!state) return;
    Focus(*state);
    state->IsInUse = true;
    state->SyncRotation = followBindingMode != WorldSpace;
    state->SetLensSetting(Float(0), 0, Float(1), Float(2), static_cast<float>(Int(4)));
    state->SetFollowOffset(Vector(0));
    state->SetTransposerBindingMode(followBindingMode);
    state->SetFocusType(Int(3), Vector(1));
    BlendTo(cameras, *state, Int(2), Float(3), config.Curve1);
  }

  // Fails when there is nothing to look at; then the state stays free.
  void Focus(CameraState_TimelineOnly& state) const {
    const int index = Int(5);
    const std::string& mountPoint = String(0);
    switch (Int(0)) {
      case OfCharacter: {
        const Character* const character = timeline.GetCharacter(index);
        if (!character) Fail("角色", index);
        return state.SetFocusTarget(mountPoint.empty() ? character->GetSceneObject()
                                                       : character->GetMountPoint(mountPoint));
      }
      case OfSceneObject: {
        SceneObject* const object = timeline.GetSceneObject(index);
        if (!object) Fail("SceneObject", index);
        return state.SetFocusTarget(*ModelUtility::GetMountPoint(object, mountPoint));
      }
      case FixedPosition: return state.SetFocusPosition(Vector(2));
      default: return state.SetFocusPosition(timeline.data->GetPosition(0));
    }
  }
  [[noreturn]] void Fail(const char* target, int index) const {
    throw std::runtime_error(fmt::format("timeline中的VirtualCameraPoint无法获取到对应{} timelineID为{}，角色索引为{}",
                                         target, timeline.config->ID, index));
  }

  static constexpr int WorldSpace = 4;
  const int followBindingMode = Int(1);
};

// Back to the game's own camera, at the latest when the timeline ends.
class TimelineVirtualToDefaultCameraPoint final : public CameraPoint {
 public:
  using CameraPoint::CameraPoint;
  void OnTimelineDestroy() override {
    if (!std::exchange(executed, true)) Execute();
  }

 private:
  void Act(CameraManager& cameras) override {
    CameraState* const state = cameras.GetCameraState(cameras.DefaultCameraStateType);
    if (!state) return;
    if (auto* follow = dynamic_cast<CameraState_Follow*>(state)) follow->ForceRefreshPosition();
    BlendTo(cameras, *state, Int(0), Float(0), config.Curve1);
  }
};

extern const std::vector<TimelinePointRow> TimelineCameraPoints = {
    PointRow<TimelineCameraShakePoint>(TimelinePointType::CameraShake),
    PointRow<TimelineVirtualCameraPoint>(TimelinePointType::VirtualCamera),
    PointRow<TimelineVirtualToDefaultCameraPoint>(TimelinePointType::VirtualToDefaultCamera),
    PointRow<TimelineCameraZoomPoint>(TimelinePointType::CameraZoom),
    PointRow<TimelineCameraLayerPoint>(TimelinePointType::CameraLayer),
};

}  // namespace Mordane::Timeline
