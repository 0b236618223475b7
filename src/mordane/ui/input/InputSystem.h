#pragma once
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/engine/ui/InputDevices.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Answers questions about touches, by finger id. If there is no such touch, positions are those of the mouse and the
// IsMouseButton functions return false.
struct InputSystem {
  static Vector2 GetFirstPosition();
  static Vector2 GetMousePosition(int touchID);
  static bool IsMouseButtonDown(int touchID);  // the touch began in this frame
  static bool IsMouseButtonMove(int touchID);
  static bool IsMouseButtonUp(int touchID);  // the touch ended or was cancelled in this frame
  static bool IsPointerOverUIObject();       // at the position of the mouse
};
DESCRIBE_CLASS(InputSystem)

DESCRIBE_ENUM(GuideState, int32_t, None = 1, Running = 2, Finish = 3)

// Knows whether a tutorial is running, and asks the scripts which keys work during it.
class GuideManager : public Component {
 public:
  static GuideManager& GetInstance();  // made on first use

  GuideState GetState() const { return state; }
  void SetGuideState(int value) { state = static_cast<GuideState>(value); }  // an unknown number counts as Running
  void InitKeyCodeCallback(std::function<bool(KeyCode)> gate) { keyGate = std::move(gate); }
  bool CheckoutKeyCode(KeyCode key) const;

  void Awake() override { GetSceneObject().KeepAcrossScenes(); }

 private:
  GuideState state = GuideState::None;
  std::function<bool(KeyCode)> keyGate;
};
DESCRIBE_CLASS(GuideManager)

}  // namespace Mordane
