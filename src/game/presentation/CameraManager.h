#pragma once
#include "Mordane.h"
#include "engine/Camera.h"
#include "engine/Curve.h"

namespace Mordane {

// One way to drive the main camera. Each has a camera of its own, and the picture blends from one to the next.
class CameraState : public Counted {
 public:
  explicit CameraState(int type) : StateType(type) {}

  virtual void SetLensSetting(float fov, float orthographicSize, float nearClip, float farClip, float dutch) = 0;
  virtual void SetFollowOffset(const Vector3& followOffset) = 0;  // from the target to the camera
  virtual void SetTransposerBindingMode(int bindingMode) = 0;     // 4: the offset never turns with the target
  virtual void SetFocusType(int focusType, const Vector3& offset) = 0;

  const int StateType;  // above 0
};

// Trails a target that moves.
class CameraState_Follow : public CameraState {
 public:
  using CameraState::CameraState;
  virtual void ForceRefreshPosition() = 0;  // catches up with its target at once
};

// Looks at what a timeline hands it. It is free again when the manager leaves it.
class CameraState_TimelineOnly : public CameraState {
 public:
  using CameraState::CameraState;
  virtual void SetFocusTarget(SceneObject& target) = 0;
  virtual void SetFocusPosition(const Vector3& position) = 0;

  bool IsInUse = false;
  bool SyncRotation = false;  // turns with its target
};

// The cameras of the game. Those who move them ask for the live manager, and do nothing when there is none.
class CameraManager : public Component {
 public:
  static CameraManager* GetInstance() { return instance.Get(); }

  virtual CameraState* GetCameraState(int stateType) const = 0;
  virtual CameraState_TimelineOnly* GetCameraStateOfTimeline() const = 0;  // one that is free, or none
  virtual int GetCurrentCameraStateType() const = 0;                       // 0: none
  // Leads over to another state, with the blend that is set for the two; none ends a state without a next one.
  virtual CameraState* SwitchCameraState(int stateType, bool immediately) = 0;
  // Styles are those of the scripts; 7 follows the curve. Nothing for a place that the manager does not have.
  virtual void SetCustomBlend(int index, int fromStateType, int toStateType, int style, float time,
                              const Curve& curve) = 0;

  virtual void CameraShake(float maxDuration, float rangeX, float rangeY, int count) = 0;
  virtual void CameraZoom(const Vector3& newFollowOffset, float zoomDuration) = 0;  // there and no further
  virtual void CameraZoom(const Vector3& newFollowOffset, float zoomInDuration, float stayDuration,
                          float zoomOutDuration) = 0;  // there and back

  void Awake() override { instance = this; }

  Ref<Camera> MainCamera, UICamera;
  int DefaultCameraStateType = 0;  // to which timelines return

 private:
  static inline Ref<CameraManager> instance;
};
DESCRIBE(CameraManager)

}  // namespace Mordane
