/*
 * Answers scripts' questions about touches and decides which keys work during a tutorial. The
 * touch functions hold no state and read InputDevices anew at each call. GuideManager is a single
 * component that keeps the tutorial's state and the scripts' key gate.
 */
#include "mordane/ui/input/InputSystem.h"

#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/ui/Pointers.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

// False for an unknown finger as well as for one in another phase.
static bool IsInPhase(int touchID, TouchPhase phase) {
  const Touch* touch = InputDevices::FindTouch(touchID);
  return touch && touch->phase == phase;
}

// Takes the first touch in the list, whichever finger it is, and the mouse if the list is empty.
Vector2 InputSystem::GetFirstPosition() {
  const auto& touches = InputDevices::GetTouches();
  return touches.empty() ? InputDevices::GetMousePosition() : touches.front().position;
}

Vector2 InputSystem::GetMousePosition(int touchID) {
  const Touch* touch = InputDevices::FindTouch(touchID);
  return touch ? touch->position : InputDevices::GetMousePosition();
}

bool InputSystem::IsMouseButtonDown(int touchID) { return IsInPhase(touchID, TouchPhase::Began); }
bool InputSystem::IsMouseButtonMove(int touchID) { return IsInPhase(touchID, TouchPhase::Moved); }
// A cancelled touch counts as released, so callers that wait for the end do not wait forever.
bool InputSystem::IsMouseButtonUp(int touchID) {
  return IsInPhase(touchID, TouchPhase::Ended) || IsInPhase(touchID, TouchPhase::Cancelled);
}

bool InputSystem::IsPointerOverUIObject() { return !Pointers::RaycastAll(InputDevices::GetMousePosition()).empty(); }

GuideManager& GuideManager::GetInstance() {
  // The reference is checked at each call, so a manager that has been destroyed is replaced by a
  // new one in the state None.
  auto& instance = Corvane::KeptState<Ref<GuideManager>>();
  if (!instance) instance = &SceneObject::Create("GuideManager[Instance]").AddComponent<GuideManager>();
  return *instance;
}

// The gate is asked only while a tutorial runs, and without a gate every key works. After
// SetGuideState(7), for example, the state is neither None nor Finish, so the gate decides. It is
// called through a copy because it may replace itself.
bool GuideManager::CheckoutKeyCode(KeyCode key) const {
  return state == GuideState::None || state == GuideState::Finish || !keyGate || std::function(keyGate)(key);
}

SCRIPT_CLASS(InputSystem, READ_ONLY_AS(MousePosition, GetFirstPosition), OPERATION(GetMousePosition),
             OPERATION(IsMouseButtonDown), OPERATION(IsMouseButtonMove), OPERATION(IsMouseButtonUp),
             OPERATION(IsPointerOverUIObject))

SCRIPT_CLASS(GuideManager, READ_ONLY(Instance), READ_ONLY(State), OPERATION(SetGuideState),
             OPERATION(InitKeyCodeCallback), OPERATION(CheckoutKeyCode))

}  // namespace Mordane
