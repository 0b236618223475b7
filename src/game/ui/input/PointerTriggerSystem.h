#pragma once
#include "Mordane.h"
#include "engine/ui/Controls.h"

namespace Mordane {

// Press comes in each frame in which the object is held.
DESCRIBE_ENUM(PointerTriggerType, int32_t, Press, Click, Down, Up)

using PointerTrigger = std::function<void(SceneObject&, PointerEventData*)>;  // Press has no data

// Callbacks for what pointers do to an object, one of each type. They run at the end of the frame. A type that does not
// exist is passed over.
struct PointerTriggerSystem {
  // Throws when the object has one of this type already.
  static void AddTriggerListener(SceneObject& object, PointerTriggerType type, PointerTrigger callback);
  // For an object inside a scroll view, which goes on getting the drags that begin on it.
  static void AddTriggerListener(SceneObject& object, PointerTriggerType type, ScrollRect* scrollView,
                                 PointerTrigger callback);
  static void SetTriggerListener(SceneObject& object, PointerTriggerType type, PointerTrigger callback);  // replaces
  static void RemoveTriggerListener(SceneObject& object, PointerTriggerType type);
};
DESCRIBE_CLASS(PointerTriggerSystem)

// Keeps the callbacks of one object.
class PointerTriggerListener : public Widget {
 public:
  void AddListener(PointerTriggerType type, PointerTrigger callback);
  void SetListener(PointerTriggerType type, PointerTrigger callback) { listeners[type] = std::move(callback); }
  void RemoveListener(PointerTriggerType type) { listeners.erase(type); }
  // At the end of the frame, calls the callback that the type has by then.
  void ExecuteListener(PointerTriggerType type, PointerEventData* data) { StartRoutine(CallLater(type, data)); }

  void OnDestroy() override { listeners.clear(); }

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

// Adds a click trigger that calls `click` with the widget, as long as that lives.
template <class W, class F>
void AddClickTrigger(SceneObject& object, W& widget, F click) {
  PointerTriggerSystem::AddTriggerListener(object, PointerTriggerType::Click,
                                           [widget = Ref(&widget), click](SceneObject&, PointerEventData*) {
                                             if (widget) click(*widget);
                                           });
}

}  // namespace Mordane
