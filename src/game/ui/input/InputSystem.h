#pragma once
#include "Mordane.h"
#include "engine/objects/SceneObject.h"
#include "engine/ui/InputDevices.h"

namespace Mordane {

// Questions about the touches, by finger id. Where there is no such touch, positions are that of the mouse and the
// phases are all false.
struct InputSystem {
  static Vector2 GetFirstPosition();
  static Vector2 GetMousePosition(int touchID);
  static bool IsMouseButtonDown(int touchID);  // it began in this frame
  static bool IsMouseButtonMove(int touchID);
  static bool IsMouseButtonUp(int touchID);  // it ended or was cancelled
  static bool IsPointerOverUIObject();       // at the position of the mouse
};
DESCRIBE_CLASS(InputSystem)

DESCRIBE_ENUM(GuideState, int32_t, None = 1, Running = 2, Finish = 3)

// Knows whether a tutorial runs, and asks the scripts which keys may act in it.
class GuideManager : public Component {
 public:
  static GuideManager& GetInstance();  // made on first use

  GuideState GetState() const { return state; }
  void SetGuideState(int value) { state = static_cast<GuideState>(value); }  // any other number counts as running
  void InitKeyCodeCallback(std::function<bool(KeyCode)> gate) { keyGate = std::move(gate); }
  bool CheckoutKeyCode(KeyCode key) const;

  void Awake() override { GetSceneObject().KeepAcrossScenes(); }

 private:
  GuideState state = GuideState::None;
  std::function<bool(KeyCode)> keyGate;
};
DESCRIBE_CLASS(GuideManager)

}  // namespace Mordane
