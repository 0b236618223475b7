#pragma once
#include "presentation/cameras/CameraState.h"

namespace Mordane {

// The cameras of the game, and the states that drive the main one. Those who move them ask for the live manager, and do
// nothing when there is none. It takes the objects "Camera" (with its child "BrightCamera") and "UICamera" of the
// scene, and keeps them across scene loads.
class CameraManager final : public Component {
 public:
  static CameraManager* GetInstance() { return instance.Get(); }
  // None without a manager, or when its scene had no such camera.
  static Camera* FindMainCamera() { return instance ? instance->MainCamera.Get() : nullptr; }
  static Camera* FindUICamera() { return instance ? instance->UICamera.Get() : nullptr; }
  // What the current state follows: the middle of the action. None without a manager or such a state.
  static SceneObject* FindFollowTarget();

  void OpenSceneCamera();
  void CloseSceneCamera();  // the UI is drawn alone

  void AddCameraState(CameraState& cameraState);  // throws for a type that is taken, or below 1
  void RemoveCameraState(int stateType);          // destroys it; nothing for the current one
  bool ContainCameraState(int stateType) const { return GetCameraState(stateType) != nullptr; }
  CameraState* GetCameraState(int stateType) const;
  CameraState_TimelineOnly* GetCameraStateOfTimeline() const;  // one that is free, or none
  CameraState* GetCurrentCameraState() const { return current.Get(); }
  int GetCurrentCameraStateType() const { return current ? current->StateType : 0; }
  // Leads over to another state, with the blend that is set for the two, or with a cut. Answers with the current state
  // afterwards: none for an unknown type.
  CameraState* SwitchCameraState(int stateType, bool immediately);

  // The blends between pairs of cameras; for styles see CameraBlend. Nothing for a place outside their list.
  void SetDefaultBlend(int style, float time);
  void SetCountOfCustomBlends(int count);  // all of them empty; at most 1000
  void SetCustomBlend(int index, int fromStateType, int toStateType, int style, float time, std::optional<Curve> curve);
  void SetCustomBlend(int index, std::string fromStateName, std::string toStateName, int style, float time,
                      std::optional<Curve> curve);
  void AddCustomBlend(int fromStateType, int toStateType, int style, float time);
  void AddCustomBlend(std::string fromCameraName, std::string toCameraName, int style, float time);
  void RemoveCustomBlend(int startIndex, std::optional<int> count);  // one, or so many as there are of `count`

  // For the current state. No shake begins during a blend.
  void CameraShake(float maxDuration, float rangeX, float rangeY, int count);
  void CameraZoom(const Vector3& newFollowOffset, float zoomDuration);
  void CameraZoom(const Vector3& newFollowOffset, float zoomInDuration, float stayDuration, float zoomOutDuration);

  // Between the world and what the UI camera sees. These throw when the scene had no such camera.
  Vector3 WorldToUIPosition(const Vector3& worldPos) const;
  Vector3 UIToWorldPosition(const Vector3& uiWorldPos) const;
  Vector3 WorldToViewPortPoint(const Vector3& worldPos) const;
  bool IsInScreen(const Vector3& worldPos) const;  // also behind the camera
  // Whether something on these layers lies below the mouse, and where.
  std::tuple<bool, Vector3> RaycastFromMouseByMainCamera(int mask) const;
  void AddCameraStack(Camera& overlayCamera);
  void RemoveCameraStack(Camera*, Camera& overlayCamera);  // always from the main camera

  void Awake() override;
  void Update() override;
  void OnDestroy() override;

  Ref<Camera> MainCamera, UICamera, AuxiliaryCamera;
  Ref<CameraBrain> MainCameraBrain;
  Ref<SceneObject> VirtualCameraRoot, VirtualCameraTargetRoot;
  int DefaultCameraStateType = 0;  // to which timelines return

 private:
  std::string NameOf(int stateType) const;
  CameraBrain& GetBrain() const;

  static inline Ref<CameraManager> instance;
  std::vector<Ref<CameraState>> cameraStates;
  Ref<CameraState> current;
  int brainOverrideId = -1;
};
DESCRIBE_CLASS(CameraManager)

// For scripts: the bodies and aims of virtual cameras, overlays, and the cameras of the scene found by their names.
struct CameraUtility {
  static Vector3 WorldToUiPosition(const Vector3& worldPos);
  static Vector3 MousePosition();  // of whatever lies below the mouse, or 0
};
DESCRIBE_CLASS(CameraUtility)

}  // namespace Mordane
