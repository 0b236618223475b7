#pragma once
#include "engine/ui/Widget.h"

namespace engine {

struct RaycastResult {
  Ref<SceneObject> object;
  Ref<Camera> camera;  // of its canvas
};
DESCRIBE_CLASS(RaycastResult)

// Finds the widgets under a pointer and hands them its events. An error of a handler is logged.
struct Pointers {
  // The objects whose graphics take pointers at this pixel, from front to back.
  static std::vector<RaycastResult> RaycastAll(Vector2 screenPoint);
  // The nearest object from this one upwards that has an enabled widget for the event, or none.
  static SceneObject* FindHandler(SceneObject* from, PointerEvent event);
  // Runs the handlers of this one object; nothing for none.
  static void Execute(SceneObject* target, PointerEvent event, const PointerEventData& data);
};
DESCRIBE_CLASS(Pointers)

// Turns what one finger or mouse button does into events. Down goes to the nearest handler above what is hit, and Up to
// the same. Click follows if the pointer is still over it, and no drag has begun.
class PointerTracker {
 public:
  explicit PointerTracker(int pointerId) { data.pointerId = pointerId; }

  void Press(Vector2 position);
  void Move(Vector2 position);
  void Release(bool mayClick);
  void Leave() { Hover(nullptr); }  // a finger that has lifted is over nothing

 private:
  RaycastResult Aim(Vector2 position);
  void Hover(SceneObject* object);

  PointerEventData data;
  Ref<SceneObject> hovered, pressed, clicked, dragged;  // the handlers of these events
  bool isDragging = false;
};

}  // namespace engine
