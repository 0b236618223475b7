/*
 * Points that shake, zoom, mask or switch cameras. Their parameters are read into const members
 * when a point is built, and Act or Execute uses them in each play. One point sets up the
 * timeline's own camera state and blends to it; another blends back to the default state, and does
 * so when the timeline ends if it has not run by then. The table at the end ties each kind to its
 * class.
 */
#include "mordane/characters/Character.h"
#include "mordane/presentation/ModelUtility.h"
#include "mordane/presentation/TimelinePoints.h"

namespace Mordane::Timeline {

struct TimelineCameraShakePoint final : CameraPoint {
  using CameraPoint::CameraPoint;
  void Act(CameraManager& cameras) override { cameras.CameraShake(maxDuration, rangeX, rangeY, count); }

  // Each type of parameter has its own list, so the ints and the floats both count from 0.
  const int count = Int(0, "shakes");
  const float maxDuration = Float(0, "seconds"), rangeX = Float(1, "width"), rangeY = Float(2, "height");
};

class TimelineCameraZoomPoint final : public CameraPoint {
 public:
  using CameraPoint::CameraPoint;

 private:
  void Act(CameraManager& cameras) override {
    if (comesBack)
      cameras.CameraZoom(followOffset, zoomInDuration, stayDuration, zoomOutDuration);
    else
      cameras.CameraZoom(followOffset, zoomInDuration);
  }

  // Stands in for durations that the config leaves out; 1/6 s is five frames of a timeline.
  static constexpr float Usual = 1.0f / 6;
  // Any value but 0 means yes here, while Flag accepts only 1.
  const bool comesBack = Int(0, "comes back?") != 0;
  const float zoomInDuration = Float(0, "seconds there", Usual), stayDuration = Float(1, "seconds it stays", Usual),
              zoomOutDuration = Float(2, "seconds back", Usual);
  const Vector3& followOffset = Vector(0, "offset from the target");
};

struct TimelineCameraLayerPoint final : TimelinePoint {
  using TimelinePoint::TimelinePoint;
  void Execute() override {
    // Replaces the whole mask, so the value has to include each layer that should stay visible.
    if (Camera* camera = FindCamera(isUICamera)) camera->cullingMask = cullingMask;
  }

  const bool isUICamera = Flag(0, "UI camera?");
  const int cullingMask = Int(1, "mask of layers");
};

constexpr const char* BlendName = "blend (0 cut, 7 by the curve, others soft)";

// Blends the picture from the present camera to the next one.
static void BlendTo(CameraManager& cameras, const CameraState& next, int style, float duration, const Curve& curve) {
  // The blend belongs to a pair of state types, from the current one to the next, so it has to be
  // set before the switch changes the current one.
  cameras.SetCustomBlend(0, cameras.GetCurrentCameraStateType(), next.StateType, style, duration, curve);
  cameras.SwitchCameraState(next.StateType, false);
}

// Switches to a camera of the timeline's own, until another one is chosen.
class TimelineVirtualCameraPoint final : public CameraPoint {
 public:
  using CameraPoint::CameraPoint;

 private:
  enum TargetType { OfCharacter, OfSceneObject, FixedPosition };

  void Act(CameraManager& cameras) override {
    CameraState_TimelineOnly* const state = cameras.GetCameraStateOfTimeline();
    if (!state) return;
    state->StartAnew();
    // Comes before BlendTo because it may throw: without a target, the switch is not made and the
    // present camera stays.
    Focus(*state);
    // Only binding 4 turns this off; every other value syncs the rotation.
    state->SyncRotation = followBindingMode != WorldSpace;
    state->SetLensSetting(fov, 0, nearClip, farClip, static_cast<float>(dutch));
    state->SetFollowOffset(followOffset);
    state->SetTransposerBindingMode(followBindingMode);
    state->SetFocusType(focusType, focusOffset);
    BlendTo(cameras, *state, blendStyle, blendDuration, blendCurve);
    // The state is only freed when it is left. If the script of the previous state has chosen another one, it was never
    // entered.
    state->IsInUse = cameras.GetCurrentCameraState() == state;
  }

  // Throws if there is nothing to look at; then the state stays free.
  void Focus(CameraState_TimelineOnly& state) const {
    switch (targetType) {
      case OfCharacter: {
        const Character* const character = timeline.GetCharacter(index);
        // Fail never returns, so the character is not null below.
        if (!character) Fail("角色");
        return state.SetFocusTarget(mountPoint.empty() ? character->GetSceneObject()
                                                       : character->GetMountPoint(mountPoint));
      }
      case OfSceneObject: {
        SceneObject* const object = timeline.GetSceneObject(index);
        if (!object) Fail("SceneObject");
        // The object is not null here, so neither is the result: an empty or unknown mount point
        // gives the object itself.
        return state.SetFocusTarget(*ModelUtility::GetMountPoint(object, mountPoint));
      }
      case FixedPosition: return state.SetFocusPosition(focusPosition);
      // Takes 3, and any number without a case of its own.
      default: return state.SetFocusPosition(timeline.data->GetPosition(0));
    }
  }
  [[noreturn]] void Fail(const char* target) const {
    throw std::runtime_error(
        fmt::format("timeline中的VirtualCameraPoint无法获取到对应{} timelineID为{}，角色索引为{} "
                    "(the camera has nothing to look at)",
                    target, timeline.config->ID, index));
  }

  static constexpr int WorldSpace = 4;
  const int targetType = Int(0, "looks at (0 character, 1 scene object, 2 fixed position, 3 first position)");
  const int followBindingMode = Int(1, "binding (4 never turns with the target)");
  const int blendStyle = Int(2, BlendName);
  const int focusType = Int(3, "aim (0 the target with the offset, 1 the target, 2 straight ahead)");
  const int dutch = Int(4, "tilt");
  const int index = Int(5, "which character or scene object");
  const float fov = Float(0, "field of view"), nearClip = Float(1, "near clip"), farClip = Float(2, "far clip");
  const float blendDuration = Float(3, "seconds of the blend");
  const std::string& mountPoint = String(0, MountPointName);
  // These refer into the config, which the timeline keeps alive as long as its points.
  const Vector3 &followOffset = Vector(0, "offset from the target"), &focusOffset = Vector(1, "offset of the focus"),
                &focusPosition = Vector(2, "fixed position");
  const Curve& blendCurve = CurveAt(1, "curve of the blend");
};

// Switches back to the game's own camera, at the latest when the timeline ends.
class TimelineVirtualToDefaultCameraPoint final : public CameraPoint {
 public:
  using CameraPoint::CameraPoint;
  // With a replay to frame 30, a switch at frame 40 is marked as not run, so a timeline ended
  // before 40 still switches back. One at frame 20 is not run again and keeps its mark.
  void OnTimelineReplay() override {
    if (frame >= timeline.replayFrameIndex) executed = false;  // due again: the next round may be cut off before it
  }
  void OnTimelineDestroy() override {
    // RunPoints sets the flag when the point runs in time, so the switch is not repeated here. If
    // the play ends earlier, the switch is made now, whether or not a virtual camera point has
    // run.
    if (!std::exchange(executed, true)) Execute();
  }

 private:
  void Act(CameraManager& cameras) override {
    CameraState* const state = cameras.GetCameraState(cameras.DefaultCameraStateType);
    if (!state) return;
    // Only a state that follows a target has a position to refresh, and this is done before the
    // blend to it starts.
    if (auto* follow = dynamic_cast<CameraState_Follow*>(state)) follow->ForceRefreshPosition();
    BlendTo(cameras, *state, blendStyle, blendDuration, blendCurve);
  }

  const int blendStyle = Int(0, BlendName);
  const float blendDuration = Float(0, "seconds of the blend");
  const Curve& blendCurve = CurveAt(1, "curve of the blend");
};

// A const at namespace scope is local to its file unless it is declared extern, and the list of
// point files in Timeline.cpp has to link to this one.
extern const std::vector<TimelinePointRow> TimelineCameraPoints = {
    PointRow<TimelineCameraShakePoint>(TimelinePointType::CameraShake),
    PointRow<TimelineVirtualCameraPoint>(TimelinePointType::VirtualCamera),
    PointRow<TimelineVirtualToDefaultCameraPoint>(TimelinePointType::VirtualToDefaultCamera),
    PointRow<TimelineCameraZoomPoint>(TimelinePointType::CameraZoom),
    PointRow<TimelineCameraLayerPoint>(TimelinePointType::CameraLayer),
};

}  // namespace Mordane::Timeline
