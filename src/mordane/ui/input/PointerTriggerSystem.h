#pragma once
#include "mordane/engine/ui/Controls.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Press is raised in each frame while the object is held down.
DESCRIBE_ENUM(PointerTriggerType, int32_t, Press, Click, Down, Up)

using PointerTrigger = std::function<void(SceneObject&, PointerEventData*)>;  // the data is null for Press

// Callbacks for what pointers do to an object, at most one of each type. They run at the end of the frame, with the
// object and the data of the pointer, which is null for Press. Unknown types are ignored. No Up follows a Down if the
// object is hidden meanwhile, or if the game loses the screen.
struct PointerTriggerSystem {
  // Adds a callback. Throws if the object already has one of this type.
  static void AddTriggerListener(SceneObject& object, PointerTriggerType type, PointerTrigger callback);
  // Adds a callback to an object inside a scroll view: a drag that begins on the object still scrolls the view.
  static void AddTriggerListener(SceneObject& object, PointerTriggerType type, ScrollRect* scrollView,
                                 PointerTrigger callback);
  static void SetTriggerListener(SceneObject& object, PointerTriggerType type,
                                 PointerTrigger callback);  // replaces the one that is there
  static void RemoveTriggerListener(SceneObject& object, PointerTriggerType type);
};
DESCRIBE_CLASS(PointerTriggerSystem)

// Keeps the callbacks of one object.
class PointerTriggerListener : public Widget {
 public:
  void AddListener(PointerTriggerType type, PointerTrigger callback);
  void SetListener(PointerTriggerType type, PointerTrigger callback) { listeners[type] = std::move(callback); }
  void RemoveListener(PointerTriggerType type) { listeners.erase(type); }
  // Calls the callback that is set for the type at the end of the frame.
  void ExecuteListener(PointerTriggerType type, PointerEventData* data) { StartRoutine(CallLater(type, data)); }

  void DropCallbacks() override { listeners.clear(); }

 private:
  Routine CallLater(PointerTriggerType type, Ref<PointerEventData> data);

  std::map<PointerTriggerType, PointerTrigger> listeners;
};
DESCRIBE(PointerTriggerListener)

class ClickTriggerListener : public PointerTriggerListener {
 public:
  bool Handles(PointerEvent event) const override;
  void OnPointer(PointerEvent event, PointerEventData& data) override;
  void Update() override;
  void OnDisable() override { isPointerDown = false; }

 private:
  bool isPointerDown = false;
};
DESCRIBE(ClickTriggerListener)

class ClickTriggerListenerForScrollView : public ClickTriggerListener {
 public:
  bool Handles(PointerEvent event) const override;
  void OnPointer(PointerEvent event, PointerEventData& data) override;

  Ref<ScrollRect> ScrollView;
};
DESCRIBE(ClickTriggerListenerForScrollView, ScrollView)

// Adds a click trigger that calls `click` with the widget, as long as the widget exists.
template <class W, class F>
void AddClickTrigger(SceneObject& object, W& widget, F click) {
  PointerTriggerSystem::AddTriggerListener(object, PointerTriggerType::Click,
                                           [widget = Ref(&widget), click](SceneObject&, PointerEventData*) {
                                             if (widget) click(*widget);
                                           });
}

}  // namespace Mordane
