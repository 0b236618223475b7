#pragma once
#include "engine/math/Curve.h"
#include "engine/render/Camera.h"

// The camera rig. Virtual cameras draw nothing: each only knows where a camera should stand and look. After the late
// updates of each frame all of them take their places. A brain then moves its real camera to the place of the one with
// the highest priority.
namespace engine {

struct LensSettings {
  float fieldOfView = 60, orthographicSize = 5, nearClipPlane = 0.1f, farClipPlane = 1000;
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
  int bindingMode = WorldSpace;  // in any other mode the offset turns with the target
  Vector3 damping;               // seconds in which it catches up, on each axis
};
DESCRIBE(Transposer, followOffset, bindingMode, damping)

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

class VirtualCamera final : public Component {
 public:
  // The camera with the highest priority is shown; among equal ones, the one that was set or enabled last.
  int GetPriority() const { return priority; }
  void SetPriority(int value);

  void OnEnable() override;
  void OnDisable() override;

  LensSettings lens;
  // `follow` needs a body to move the object, and `lookAt` needs an aim to turn it.
  Ref<SceneObject> follow, lookAt;
  Ref<CameraBody> body;
  Ref<CameraAim> aim;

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

  std::string from, to;  // names of the cameras' objects
  int style = Cut;
  float time = 0;  // scaled seconds
  Curve curve;     // for the custom style, over 0 to 1
};
DESCRIBE(CameraBlend, from, to, style, time, curve)

// Moves its object, and sets the lens of the camera on it.
class CameraBrain final : public Component {
 public:
  bool IsBlending() const { return blend.has_value(); }
  VirtualCamera* GetActiveVirtualCamera() const { return live.Get(); }  // the one that it shows or blends to

  // Cuts to this camera and shows it, whatever the priorities, until the returned id is released or another override is
  // set.
  int SetCameraOverride(VirtualCamera& camera);
  void ReleaseCameraOverride(int id);

  void OnEnable() override;
  void OnDisable() override;

  CameraBlend defaultBlend{"", "", 1, 2, {}};
  std::vector<CameraBlend> customBlends;  // the first one that has both names counts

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

}  // namespace engine
