#pragma once
#include "mordane/engine/ui/Widget.h"

namespace Mordane::Engine {

// An object under a pointer.
struct RaycastResult {
  Ref<SceneObject> object;
  Ref<Camera> camera;  // of its canvas; null on an overlay canvas
};
DESCRIBE_CLASS(RaycastResult)

// Finds the widgets under a pointer and hands them its events. An error of a handler is logged.
struct Pointers {
  // The objects whose graphics are hit at this pixel, from front to back.
  static std::vector<RaycastResult> RaycastAll(Vector2 screenPoint);
  // The nearest object from this one upwards that has an enabled widget for the event, or null.
  static SceneObject* FindHandler(SceneObject* from, PointerEvent event);
  // Runs the handlers of this object only. Does nothing for null.
  static void Execute(SceneObject* target, PointerEvent event, const PointerEventData& data);
};
DESCRIBE_CLASS(Pointers)

// Turns the moves of one finger or mouse button into events. Down goes to the nearest handler at or above the object
// that is hit, and Up to the same one. Click follows if the pointer is still over its handler, and no drag has begun.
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
  Ref<SceneObject> hovered, pressed, clicked, dragged;  // the objects that handle these events
  bool isDragging = false;
};

}  // namespace Mordane::Engine
