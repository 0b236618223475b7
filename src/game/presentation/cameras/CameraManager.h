#pragma once
#include "presentation/cameras/CameraState.h"

namespace Mordane {

// The cameras of the game, and the states that control the main one. It takes the objects "Camera" (with its child
// "BrightCamera") and "UICamera" of the scene, and keeps them across scene loads. There may be no manager: code that
// moves the cameras then does nothing.
class CameraManager final : public Component {
 public:
  static CameraManager* GetInstance() { return instance.Get(); }
  // Null without a manager, or if its scene had no such camera.
  static Camera* FindMainCamera() { return instance ? instance->MainCamera.Get() : nullptr; }
  static Camera* FindUICamera() { return instance ? instance->UICamera.Get() : nullptr; }
  // Returns what the current state follows: the centre of the action. Null without a manager or such a state.
  static SceneObject* FindFollowTarget();

  void OpenSceneCamera();
  void CloseSceneCamera();  // only the UI is drawn then

  void AddCameraState(CameraState& cameraState);  // throws if the type is taken or below 1
  void RemoveCameraState(int stateType);          // destroys it; ignored for the current one
  bool ContainCameraState(int stateType) const { return GetCameraState(stateType) != nullptr; }
  CameraState* GetCameraState(int stateType) const;
  CameraState_TimelineOnly* GetCameraStateOfTimeline() const;  // a free one, or null
  CameraState* GetCurrentCameraState() const { return current.Get(); }
  int GetCurrentCameraStateType() const { return current ? current->StateType : 0; }
  // Switches to another state, with the blend that is set for the two, or at once. Returns the state that is current
  // afterwards, or null for an unknown type.
  CameraState* SwitchCameraState(int stateType, bool immediately);

  // The blends between pairs of cameras; for styles see CameraBlend. An index outside the list is ignored.
  void SetDefaultBlend(int style, float time);
  void SetCountOfCustomBlends(int count);  // at most 1000; all are empty then
  void SetCustomBlend(int index, int fromStateType, int toStateType, int style, float time, std::optional<Curve> curve);
  void SetCustomBlend(int index, std::string fromStateName, std::string toStateName, int style, float time,
                      std::optional<Curve> curve);
  void AddCustomBlend(int fromStateType, int toStateType, int style, float time);
  void AddCustomBlend(std::string fromCameraName, std::string toCameraName, int style, float time);
  void RemoveCustomBlend(int startIndex, std::optional<int> count);  // removes `count` or one, as far as there are

  // For the current state. No shake begins during a blend.
  void CameraShake(float maxDuration, float rangeX, float rangeY, int count);
  void CameraZoom(const Vector3& newFollowOffset, float zoomDuration);
  void CameraZoom(const Vector3& newFollowOffset, float zoomInDuration, float stayDuration, float zoomOutDuration);

  // These convert between positions in the world and in the view of the UI camera. They throw if the scene had no such
  // camera.
  Vector3 WorldToUIPosition(const Vector3& worldPos) const;
  Vector3 UIToWorldPosition(const Vector3& uiWorldPos) const;
  Vector3 WorldToViewPortPoint(const Vector3& worldPos) const;
  bool IsInScreen(const Vector3& worldPos) const;  // also true for points behind the camera
  // Whether something on these layers is under the mouse, and where.
  std::tuple<bool, Vector3> RaycastFromMouseByMainCamera(int mask) const;
  void AddCameraStack(Camera& overlayCamera);
  void RemoveCameraStack(Camera*, Camera& overlayCamera);  // always from the main camera

  void Awake() override;
  void Update() override;
  void OnDestroy() override;

  Ref<Camera> MainCamera, UICamera, AuxiliaryCamera;
  Ref<CameraBrain> MainCameraBrain;
  Ref<SceneObject> VirtualCameraRoot, VirtualCameraTargetRoot;
  int DefaultCameraStateType = 0;  // the state to which timelines return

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
  static Vector3 MousePosition();  // position of whatever is under the mouse, or 0
};
DESCRIBE_CLASS(CameraUtility)

}  // namespace Mordane
