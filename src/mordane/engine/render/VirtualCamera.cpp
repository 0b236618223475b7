/*
 * Moves real cameras to where virtual ones stand. Enabled virtual cameras and brains register in
 * one shared rig, whose step first places every active virtual camera and finds the foremost, then
 * lets each active brain step. A brain compares that camera, or its override, with the one it
 * showed before, starts a blend when they differ, and writes the resulting pose to its object and
 * Camera.
 */
#include "mordane/engine/render/VirtualCamera.h"

#include "mordane/engine/Time.h"
#include "mordane/engine/objects/World.h"
#include "mordane/engine/render/Screen.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

// The enabled cameras and brains.
struct CameraRig {
  std::vector<VirtualCamera*> cameras;
  std::vector<CameraBrain*> brains;
  int64_t lastTurn = 0;
};

// The share of the remaining way that is made in this frame: after `seconds`, a hundredth of the way is left.
static float Damped(float seconds) { return seconds > 0 ? 1 - std::pow(0.01f, Time::delta / seconds) : 1; }

Vector3 Transposer::Place(const Vector3& present, const SceneObject& target) const {
  const Vector3 wanted =
      target.GetPosition() + (bindingMode == WorldSpace ? followOffset : target.GetRotation() * followOffset);
  // Each axis catches up by its own share. With a damping of 1 second and a frame of 0.5 seconds
  // the share is 0.9, so a way from 0 to 10 reaches 9. A damping of 0 arrives at once.
  return {std::lerp(present.x, wanted.x, Damped(damping.x)), std::lerp(present.y, wanted.y, Damped(damping.y)),
          std::lerp(present.z, wanted.z, Damped(damping.z))};
}

static Quaternion Facing(const SceneObject& camera, const Vector3& point) {
  const Vector3 direction = Normalized(point - camera.GetPosition());
  // A point at the camera's own position gives no direction, so the camera keeps its rotation.
  return direction == Vector3{} ? camera.GetRotation() : Quaternion::LookRotation(direction);
}

Quaternion HardLookAt::Turn(const SceneObject& camera, const LensSettings&, const SceneObject& target) const {
  return Facing(camera, target.GetPosition());
}

Quaternion Composer::Turn(const SceneObject& camera, const LensSettings& lens, const SceneObject& target) const {
  // Height of the visible area at distance 1: 2 for a field of view of 90 degrees.
  const float height = 2 * std::tan(lens.fieldOfView * DegreesToRadians / 2);
  const Vector2 screen = Screen::GetSize();
  // Direction of the wanted screen place as seen by the camera; y is flipped because it counts
  // from the top. At 90 degrees on a 1600 by 800 screen, the place (0.75, 0.5) gives (1, 0, 1),
  // which is 45 degrees to the right. Taking this turn off the facing rotation leaves the target
  // at that place.
  const Vector3 inPicture{(screenPosition.x - 0.5f) * height * screen.x / screen.y, (0.5f - screenPosition.y) * height,
                          1};
  const Quaternion wanted = Facing(camera, target.GetPosition() + target.GetRotation() * trackedObjectOffset) *
                            Inverse(Quaternion::LookRotation(inPicture));
  return Slerp(camera.GetRotation(), wanted, Damped(damping));
}

void VirtualCamera::SetPriority(int value) {
  priority = value;
  // A new turn is taken even if the value is unchanged, which moves the camera ahead of others
  // with equal priority. OnEnable relies on this.
  turn = ++CameraBrain::GetRig().lastTurn;
}

void VirtualCamera::OnEnable() {
  CameraBrain::GetRig().cameras.push_back(this);
  SetPriority(priority);
}
void VirtualCamera::OnDisable() { std::erase(CameraBrain::GetRig().cameras, this); }

void VirtualCamera::TakePlace() {
  SceneObject& object = GetSceneObject();
  // The position comes first, because the aim is computed from the new place.
  if (body && follow) object.SetPosition(body->Place(object.GetPosition(), *follow));
  if (aim && lookAt) object.SetRotation(aim->Turn(object, lens, *lookAt));
}

// Needs a time above 0. Step ends a blend before this call once the time is up, so a time of 0
// does not get here. After 0.5 of 2 seconds, t is 0.25 and the soft weight about 0.16.
float CameraBlend::Weight(float elapsed) const {
  const float t = std::clamp(elapsed / time, 0.0f, 1.0f);
  if (style != Custom) return t * t * (3 - 2 * t);
  return curve.keys.empty() ? t : std::clamp(curve.Evaluate(t), 0.0f, 1.0f);
}

CameraRig& CameraBrain::GetRig() {
  static CameraRig& rig = []() -> CameraRig& {
    World::AddStep(World::Stage::CameraBlend, [] {
      VirtualCamera* foremost = nullptr;
      for (VirtualCamera* camera : GetRig().cameras) {
        if (!camera->IsActiveAndEnabled()) continue;
        // Cameras behind the foremost are placed as well, since a brain may still be blending away
        // from one.
        camera->TakePlace();
        // Priority decides first, then the later turn: (10, 5) beats (10, 3) but loses to (11, 1).
        if (!foremost || std::pair(camera->priority, camera->turn) > std::pair(foremost->priority, foremost->turn))
          foremost = camera;
      }
      for (CameraBrain* brain : GetRig().brains)
        if (brain->IsActiveAndEnabled()) brain->Step(foremost);
    });
    return *new CameraRig;  // never freed: cameras may outlive other statics
  }();
  return rig;
}

void CameraBrain::OnEnable() { GetRig().brains.push_back(this); }
void CameraBrain::OnDisable() {
  std::erase(GetRig().brains, this);
  // Forgetting the live camera makes the brain cut, not blend, when it is enabled again.
  live = nullptr;
  blend.reset();
}

int CameraBrain::SetCameraOverride(VirtualCamera& camera) {
  live = overriding = &camera;
  // Set at once, so that a switch before the next step starts from this pose.
  shown = PoseOf(camera);
  blend.reset();
  return ++overrideId;
}

void CameraBrain::ReleaseCameraOverride(int id) {
  // An id from before a newer override does nothing. After a release, `live` is still the
  // override's camera, so the next step can blend away from it.
  if (id == overrideId) overriding = nullptr;
}

CameraBrain::Pose CameraBrain::PoseOf(const VirtualCamera& camera) {
  return {camera.GetSceneObject().GetPosition(), camera.GetSceneObject().GetRotation(), camera.lens};
}

void CameraBrain::SwitchTo(VirtualCamera& next) {
  const Ref<VirtualCamera> last = std::exchange(live, &next);
  if (!last.Raw()) return;  // the first picture has nothing to blend from
  const auto custom = std::ranges::find_if(customBlends, [&](const CameraBlend& one) {
    return one.from == last.Raw()->GetSceneObject().GetName() && one.to == next.GetSceneObject().GetName();
  });
  // A blend that interrupts another starts from the fixed pose shown last, which avoids a jump.
  // Otherwise Step follows the former camera while it moves.
  former = blend ? nullptr : last;
  start = shown;
  elapsed = 0;
  blend = custom == customBlends.end() ? defaultBlend : *custom;
}

void CameraBrain::Step(VirtualCamera* foremost) {
  VirtualCamera* const wanted = overriding ? overriding.Get() : foremost;
  // Without any camera to show, the real one stays where it is.
  if (!wanted) return blend.reset();
  if (live.Raw() != wanted) SwitchTo(*wanted);
  elapsed += Time::delta;
  if (blend && (blend->style == CameraBlend::Cut || !(elapsed < blend->time))) blend.reset();
  const Pose end = PoseOf(*wanted);
  if (!blend) return Show(end);

  if (former) start = PoseOf(*former);
  const float weight = blend->Weight(elapsed);
  const auto mix = [&](float LensSettings::* value) { return Lerp(start.lens.*value, end.lens.*value, weight); };
  Show({Lerp(start.position, end.position, weight),
        Slerp(start.rotation, end.rotation, weight),
        {mix(&LensSettings::fieldOfView), mix(&LensSettings::orthographicSize), mix(&LensSettings::nearClipPlane),
         mix(&LensSettings::farClipPlane), mix(&LensSettings::dutch)}});
}

void CameraBrain::Show(const Pose& pose) {
  // Kept without the tilt, which is applied only to the object's rotation; otherwise a blend from
  // this pose would tilt twice.
  shown = pose;
  SceneObject& object = GetSceneObject();
  object.SetPosition(pose.position);
  object.SetRotation(pose.rotation * Quaternion::AngleAxis(pose.lens.dutch, Forward));
  Camera* const camera = object.GetComponent<Camera>();
  if (!camera) return;
  camera->fieldOfView = pose.lens.fieldOfView;
  camera->orthographicSize = pose.lens.orthographicSize;
  camera->nearClipPlane = pose.lens.nearClipPlane;
  camera->farClipPlane = pose.lens.farClipPlane;
}

SCRIPT_CLASS(VirtualCamera, PROPERTY_AS(priority, GetPriority, SetPriority), FIELD(lens), FIELD(follow), FIELD(lookAt),
             FIELD(body), FIELD(aim))

SCRIPT_CLASS(CameraBrain, FIELD(defaultBlend), FIELD(customBlends), READ_ONLY_AS(isBlending, IsBlending),
             READ_ONLY_AS(activeVirtualCamera, GetActiveVirtualCamera))

}  // namespace Mordane::Engine
