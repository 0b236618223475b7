/*
 * Lets pointers act on what lies under an overlay. UIEventThrough receives the event itself, casts
 * a ray at its position and executes the event on suitable objects there. UIEventPenetrate instead
 * denies being hit inside its hole.
 */
#include "mordane/ui/input/UIEventThrough.h"

#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/ui/Pointers.h"
#include "mordane/ui/input/JoyStick.h"
#include "mordane/ui/input/PointerTriggerSystem.h"

namespace Mordane {

// A joystick or input field must be on the hit object itself, while click triggers are also found
// on a parent, as when the label of a button is hit.
static SceneObject* TargetOf(SceneObject& hit) {
  if (hit.GetComponent<JoyStick>() || hit.GetComponent<InputField>()) return &hit;
  const auto* listener = hit.GetComponentInParent<ClickTriggerListener>();
  return listener ? &listener->GetSceneObject() : nullptr;
}

bool UIEventThrough::Handles(PointerEvent event) const {
  using enum PointerEvent;
  return event == Down || event == Up || event == Drag || event == Click;
}

void UIEventThrough::OnPointer(PointerEvent event, PointerEventData& data) {
  // An event that comes back while one is being passed on ends here; otherwise the two would call
  // each other endlessly.
  if (std::exchange(isPassing, true)) return;
  // A click reaches the target twice, as Submit and then as Click, each with its own raycast.
  if (event == PointerEvent::Click) PassOn(PointerEvent::Submit, data);
  PassOn(event, data);
  isPassing = false;
}

void UIEventThrough::PassOn(PointerEvent event, const PointerEventData& data) const {
  for (const RaycastResult& hit : Pointers::RaycastAll(data.position)) {
    SceneObject* target = hit.object && hit.object != data.currentObject ? TargetOf(*hit.object) : nullptr;
    if (!target) continue;
    Pointers::Execute(target, event, data);
    if (!isThroughAll) return;
  }
}

// Without a target, or with one that has no UIElement, there is no hole and every point is a hit.
bool UIEventPenetrate::IsHitAt(Vector2 screenPoint, const Camera* camera) const {
  const UIElement* hole = target ? target->GetComponent<UIElement>() : nullptr;
  return !hole || !hole->ContainsScreenPoint(screenPoint, camera);
}

SCRIPT_CLASS(UIEventThrough, FIELD(isThroughAll), OPERATION(SetIsThroughAll))

}  // namespace Mordane
