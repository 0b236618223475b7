#pragma once
#include "mordane/presentation/cameras/CameraState.h"

namespace Mordane {

// The cameras of the game, and the states that control the main one: a game adds camera states, and switches between
// them.
//
// It takes the objects "Camera" (with its child "BrightCamera") and "UICamera" of the scene, and keeps them across
// scene loads. There may be no manager: code that moves the cameras then does nothing.
class CameraManager final : public Component {
 public:
  static CameraManager* GetInstance() { return instance.Get(); }  // null if the game has no cameras
  // Null without a manager, or if its scene had no such camera.
  static Camera* FindMainCamera() { return instance ? instance->MainCamera.Get() : nullptr; }
  static Camera* FindUICamera() { return instance ? instance->UICamera.Get() : nullptr; }
  // Returns what the current state follows: the center of the action. Null without a manager or such a state.
  static SceneObject* FindFollowTarget();

  void OpenSceneCamera();   // draws the scene again
  void CloseSceneCamera();  // only the UI is drawn then

  void AddCameraState(CameraState& cameraState);  // throws if the type is taken or below 1
  void RemoveCameraState(int stateType);          // destroys the state; ignored for the current one
  bool ContainCameraState(int stateType) const { return GetCameraState(stateType) != nullptr; }
  CameraState* GetCameraState(int stateType) const;
  CameraState_TimelineOnly* GetCameraStateOfTimeline() const;  // one that no timeline uses, or null
  CameraState* GetCurrentCameraState() const { return current.Get(); }
  int GetCurrentCameraStateType() const { return current ? current->StateType : 0; }
  // Switches to another state, with the blend that is set for the two, or at once. Returns the state that is current
  // afterwards, or null for an unknown type.
  CameraState* SwitchCameraState(int stateType, bool immediately);

  // The blends between pairs of cameras. An index outside the list is ignored.

  void SetDefaultBlend(int style, float time);  // for pairs of states without a blend of their own, see CameraBlend
  void SetCountOfCustomBlends(int count);       // makes this many empty ones, at most 1000
  // Sets the blend from one state to another, see CameraBlend. Indices count from 0; one outside the list is ignored.
  void SetCustomBlend(int index, int fromStateType, int toStateType, int style, float time, std::optional<Curve> curve);
  // Sets the blend between two virtual cameras, given by the names of their objects.
  void SetCustomBlend(int index, std::string fromStateName, std::string toStateName, int style, float time,
                      std::optional<Curve> curve);
  void AddCustomBlend(int fromStateType, int toStateType, int style, float time);  // at the end of the list
  void AddCustomBlend(std::string fromCameraName, std::string toCameraName, int style, float time);
  void RemoveCustomBlend(int startIndex, std::optional<int> count);  // `count` of them, or one if it is left out

  // Shakes the current state, see CameraState::Shake. Does nothing during a blend.
  void CameraShake(float maxDuration, float rangeX, float rangeY, int count);
  // Zooms the current state, see CameraState::Zoom.
  void CameraZoom(const Vector3& newFollowOffset, float zoomDuration);
  void CameraZoom(const Vector3& newFollowOffset, float zoomInDuration, float stayDuration, float zoomOutDuration);

  // These throw if the scene had no such camera.

  Vector3 WorldToUIPosition(const Vector3& worldPos) const;     // where the UI camera sees what the main one sees there
  Vector3 UIToWorldPosition(const Vector3& uiWorldPos) const;   // the way back from WorldToUIPosition
  Vector3 WorldToViewPortPoint(const Vector3& worldPos) const;  // see Camera::WorldToViewportPoint
  bool IsInScreen(const Vector3& worldPos) const;               // also true for points behind the camera
  // Returns whether something on these layers is under the mouse, and where.
  std::tuple<bool, Vector3> RaycastFromMouseByMainCamera(int mask) const;
  void AddCameraStack(Camera& overlayCamera);  // lets this overlay camera draw on top of the main camera
  // Removes an overlay camera from the main camera, whatever the first argument is.
  void RemoveCameraStack(Camera*, Camera& overlayCamera);

  void Awake() override;
  void Update() override;
  void OnDestroy() override;

  Ref<Camera> MainCamera, UICamera;
  Ref<Camera> AuxiliaryCamera;  // the one for bright things, or null
  Ref<CameraBrain> MainCameraBrain;
  Ref<SceneObject> VirtualCameraRoot;        // parent of the virtual cameras
  Ref<SceneObject> VirtualCameraTargetRoot;  // parent of what they follow
  int DefaultCameraStateType = 0;            // the state to which timelines return

 private:
  std::string NameOf(int stateType) const;
  CameraBrain& GetBrain() const;

  static inline Ref<CameraManager> instance;
  std::vector<Ref<CameraState>> cameraStates;
  Ref<CameraState> current;
  int brainOverrideId = -1;
};
DESCRIBE_CLASS(CameraManager)

// Works on the cameras of a scene without a CameraManager: finds them by their names "Camera" and "UICamera", and gives
// virtual cameras their bodies and aims.
struct CameraUtility {
  static Vector3 WorldToUiPosition(const Vector3& worldPos);  // see CameraManager::WorldToUIPosition
  static Vector3 MousePosition();  // place in the world of whatever is under the mouse, or (0, 0, 0)
};
DESCRIBE_CLASS(CameraUtility)

}  // namespace Mordane
