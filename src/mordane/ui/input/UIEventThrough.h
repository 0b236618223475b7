#pragma once
#include "mordane/engine/ui/Widget.h"
#include "mordane/foundation/Modules.h"

// Two ways for pointers to reach what lies beneath an overlay.
namespace Mordane {

// Passes pointer downs, ups, drags and clicks on to the first joystick, input field or object with click triggers
// beneath it.
class UIEventThrough : public Widget {
 public:
  void SetIsThroughAll(bool value) { isThroughAll = value; }

  bool Handles(PointerEvent event) const override;
  void OnPointer(PointerEvent event, PointerEventData& data) override;

  bool isThroughAll = false;  // passes them on to all such objects, from front to back

 private:
  void PassOn(PointerEvent event, const PointerEventData& data) const;

  bool isPassing = false;  // guards against events that come back to this object
};
DESCRIBE_CLASS(UIEventThrough)

// Makes a hole in the graphic of its object: pointers within the target's rectangle pass through.
class UIEventPenetrate : public Widget {
 public:
  bool IsHitAt(Vector2 screenPoint, const Camera* camera) const override;

  Ref<SceneObject> target;
};
DESCRIBE(UIEventPenetrate, target)

}  // namespace Mordane
