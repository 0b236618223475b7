#pragma once
#include "engine/math/Curve.h"
#include "engine/render/Camera.h"

// The camera rig. Virtual cameras draw nothing: each only knows where a camera should stand and look. After the late
// updates of each frame all of them take their places, and a brain gives its real camera the place of the foremost one.
namespace engine {

struct LensSettings {
  float fieldOfView = 60, orthographicSize = 5, nearClipPlane = 0.1f, farClipPlane = 1000;
  float dutch = 0;  // degrees by which the picture leans
};
DESCRIBE(LensSettings, fieldOfView, orthographicSize, nearClipPlane, farClipPlane, dutch)

// Places a virtual camera by what it follows.
struct CameraBody : Counted {
  virtual Vector3 Place(const Vector3& present, const SceneObject& target) const = 0;
};
DESCRIBE(CameraBody)

// Keeps an offset from the target.
struct Transposer final : CameraBody {
  static constexpr int WorldSpace = 4;
  Vector3 Place(const Vector3& present, const SceneObject& target) const override;

  Vector3 followOffset{0, 0, -10};
  int bindingMode = WorldSpace;  // in every other one the offset turns with the target
  Vector3 damping;               // seconds in which it catches up, on each axis
};
DESCRIBE(Transposer, followOffset, bindingMode, damping)

struct HardLockToTarget final : CameraBody {
  Vector3 Place(const Vector3&, const SceneObject& target) const override { return target.GetPosition(); }
};
DESCRIBE(HardLockToTarget)

// Turns a virtual camera by what it looks at.
struct CameraAim : Counted {
  virtual Quaternion Turn(const SceneObject& camera, const LensSettings& lens, const SceneObject& target) const = 0;
};
DESCRIBE(CameraAim)

// Has the target in the middle of the picture.
struct HardLookAt final : CameraAim {
  Quaternion Turn(const SceneObject& camera, const LensSettings& lens, const SceneObject& target) const override;
};
DESCRIBE(HardLookAt)

// Has a point near the target at a place of the picture.
struct Composer final : CameraAim {
  Quaternion Turn(const SceneObject& camera, const LensSettings& lens, const SceneObject& target) const override;

  Vector3 trackedObjectOffset;         // turns with the target
  Vector2 screenPosition{0.5f, 0.5f};  // from the top left
  float damping = 0;                   // seconds in which it catches up
};
DESCRIBE(Composer, trackedObjectOffset, screenPosition, damping)

class VirtualCamera final : public Component {
 public:
  // The highest one is shown; of equal ones that which was set or enabled last.
  int GetPriority() const { return priority; }
  void SetPriority(int value);

  void OnEnable() override;
  void OnDisable() override;

  LensSettings lens;
  // Without a body and something to follow its object stays where it is; likewise for the aim.
  Ref<SceneObject> follow, lookAt;
  Ref<CameraBody> body;
  Ref<CameraAim> aim;

 private:
  friend class CameraBrain;
  void TakePlace();

  int priority = 10;
  int64_t turn = 0;  // among those of its priority
};
DESCRIBE_CLASS(VirtualCamera)

// The way from one virtual camera to the next.
struct CameraBlend {
  static constexpr int Cut = 0, Custom = 7;  // every other style starts and ends softly
  float Weight(float elapsed) const;         // of the next camera

  std::string from, to;  // names of their objects
  int style = Cut;
  float time = 0;  // scaled seconds
  Curve curve;     // of the custom style, over 0 to 1
};
DESCRIBE(CameraBlend, from, to, style, time, curve)

// Drives its object, and the lens of the camera on it.
class CameraBrain final : public Component {
 public:
  bool IsBlending() const { return blend.has_value(); }
  VirtualCamera* GetActiveVirtualCamera() const { return live.Get(); }  // which it shows, or blends to

  // Cuts to this camera and shows it, whatever the priorities, until the id is released or another one is set.
  int SetCameraOverride(VirtualCamera& camera);
  void ReleaseCameraOverride(int id);

  void OnEnable() override;
  void OnDisable() override;

  CameraBlend defaultBlend{"", "", 1, 2, {}};
  std::vector<CameraBlend> customBlends;  // the first with both names counts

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
  Ref<VirtualCamera> former;  // it moves on during the blend; none when that began in the middle of another
  Pose start;
};
DESCRIBE_CLASS(CameraBrain)

}  // namespace engine
