#pragma once
#include "Mordane.h"
#include "engine/ui/Widget.h"

// Two ways for pointers to reach what lies beneath an overlay.
namespace Mordane {

// Hands its downs, ups, drags and clicks on to the first joystick, input field or object with triggers beneath it.
class UIEventThrough : public Widget {
 public:
  void SetIsThroughAll(bool value) { isThroughAll = value; }

  bool Handles(PointerEvent event) const override;
  void OnPointer(PointerEvent event, PointerEventData& data) override;

  bool isThroughAll = false;  // to all of them, from front to back

 private:
  void PassOn(PointerEvent event, const PointerEventData& data) const;

  bool isPassing = false;  // what it passes on may come back to it
};
DESCRIBE_CLASS(UIEventThrough)

// Its graphic has a hole where the rectangle of the target is.
class UIEventPenetrate : public Widget {
 public:
  bool IsHitAt(Vector2 screenPoint, const Camera* camera) const override;

  Ref<SceneObject> target;
};
DESCRIBE(UIEventPenetrate, target)

}  // namespace Mordane
