#pragma once
#include "mordane/engine/math/Curve.h"
#include "mordane/engine/render/Camera.h"

// The camera rig. Virtual cameras draw nothing: each only knows where a camera should stand and look. After the late
// updates of each frame all of them take their places. A brain then moves its real camera to the place of the one with
// the highest priority.
namespace Mordane::Engine {

// What a virtual camera sets on the real one.
struct LensSettings {
  float fieldOfView = 60;      // vertical, in degrees
  float orthographicSize = 5;  // half of the visible height
  float nearClipPlane = 0.1f, farClipPlane = 1000;
  float dutch = 0;  // degrees by which the picture is tilted
};
DESCRIBE(LensSettings, fieldOfView, orthographicSize, nearClipPlane, farClipPlane, dutch)

// Places a virtual camera relative to the object that it follows.
struct CameraBody : Counted {
  virtual Vector3 Place(const Vector3& present, const SceneObject& target) const = 0;
};
DESCRIBE(CameraBody)

// Keeps an offset from the target.
struct Transposer final : CameraBody {
  static constexpr int WorldSpace = 4;
  Vector3 Place(const Vector3& present, const SceneObject& target) const override;

  Vector3 followOffset{0, 0, -10};
  int bindingMode = WorldSpace;  // 4 keeps the offset in the world; in any other mode it turns with the target
  Vector3 damping;               // seconds in which it catches up, on each axis
};
DESCRIBE(Transposer, followOffset, bindingMode, damping)

// Stands where the target stands.
struct HardLockToTarget final : CameraBody {
  Vector3 Place(const Vector3&, const SceneObject& target) const override { return target.GetPosition(); }
};
DESCRIBE(HardLockToTarget)

// Turns a virtual camera to the object that it looks at.
struct CameraAim : Counted {
  virtual Quaternion Turn(const SceneObject& camera, const LensSettings& lens, const SceneObject& target) const = 0;
};
DESCRIBE(CameraAim)

// Keeps the target in the middle of the picture.
struct HardLookAt final : CameraAim {
  Quaternion Turn(const SceneObject& camera, const LensSettings& lens, const SceneObject& target) const override;
};
DESCRIBE(HardLookAt)

// Keeps a point near the target at a given place in the picture.
struct Composer final : CameraAim {
  Quaternion Turn(const SceneObject& camera, const LensSettings& lens, const SceneObject& target) const override;

  Vector3 trackedObjectOffset;         // turns with the target
  Vector2 screenPosition{0.5f, 0.5f};  // fraction of the picture, from the top left
  float damping = 0;                   // seconds in which it catches up
};
DESCRIBE(Composer, trackedObjectOffset, screenPosition, damping)

// Knows where a camera should stand and look, but draws nothing. A CameraBrain shows the one with the highest priority.
class VirtualCamera final : public Component {
 public:
  // The enabled camera with the highest priority is shown. Among equal ones, it is the camera whose priority was set
  // last, or that was enabled last.
  int GetPriority() const { return priority; }
  void SetPriority(int value);

  void OnEnable() override;
  void OnDisable() override;

  LensSettings lens;
  Ref<SceneObject> follow;  // what the camera moves with; only with a body
  Ref<SceneObject> lookAt;  // what the camera turns to; only with an aim
  Ref<CameraBody> body;     // how it follows: a Transposer or a HardLockToTarget
  Ref<CameraAim> aim;       // how it looks: a Composer or a HardLookAt

 private:
  friend class CameraBrain;
  void TakePlace();

  int priority = 10;
  int64_t turn = 0;  // order among cameras of equal priority
};
DESCRIBE_CLASS(VirtualCamera)

// The transition from one virtual camera to the next.
struct CameraBlend {
  static constexpr int Cut = 0, Custom = 7;  // every other style starts and ends softly
  float Weight(float elapsed) const;         // of the next camera, 0 to 1

  std::string from, to;  // name of the object of the virtual camera
  int style = Cut;       // 0 cuts, 7 follows `curve`, any other starts and ends softly
  float time = 0;        // scaled seconds
  Curve curve;           // for style 7: the share of the next camera, 0 to 1, over times from 0 to 1
};
DESCRIBE(CameraBlend, from, to, style, time, curve)

// Moves the real camera on its object to where the foremost virtual camera stands.
class CameraBrain final : public Component {
 public:
  bool IsBlending() const { return blend.has_value(); }
  VirtualCamera* GetActiveVirtualCamera() const { return live.Get(); }  // the camera that is shown or blended to

  // Cuts to this camera and shows it, whatever the priorities, until the returned id is released or another override is
  // set.
  int SetCameraOverride(VirtualCamera& camera);
  void ReleaseCameraOverride(int id);

  void OnEnable() override;
  void OnDisable() override;

  CameraBlend defaultBlend{"", "", 1, 2, {}};
  std::vector<CameraBlend> customBlends;  // for pairs of cameras; the first one that has both names counts

 private:
  friend class VirtualCamera;
  struct Pose {
    Vector3 position;
    Quaternion rotation;
    LensSettings lens;
  };
  static Pose PoseOf(const VirtualCamera& camera);
  static struct CameraRig& GetRig();
  void Step(VirtualCamera* foremost);
  void SwitchTo(VirtualCamera& next);
  void Show(const Pose& pose);

  Ref<VirtualCamera> live, overriding;
  int overrideId = 0;
  Pose shown;
  std::optional<CameraBlend> blend;
  float elapsed = 0;
  Ref<VirtualCamera> former;  // the camera that it blends from; null if the blend began during another one
  Pose start;
};
DESCRIBE_CLASS(CameraBrain)

}  // namespace Mordane::Engine
