/*
 * Lets scripts attach callbacks to what pointers do to an object. PointerTriggerSystem finds or
 * adds a listener component on the object and stores the callback there by type. The listener
 * turns pointer events, and in Update a lasting hold, into trigger types and starts a routine for
 * each, which looks the callback up at the end of the frame.
 */
#include "mordane/ui/input/PointerTriggerSystem.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

// Relies on Press being the first and Up the last of the enumeration. A type added outside this
// range would be ignored.
static bool Exists(PointerTriggerType type) {
  return type >= PointerTriggerType::Press && type <= PointerTriggerType::Up;
}

template <class Listener>
static Listener& ListenerOf(SceneObject& object) {
  Listener* listener = object.GetComponent<Listener>();
  return listener ? *listener : object.AddComponent<Listener>();
}

void PointerTriggerSystem::AddTriggerListener(SceneObject& object, PointerTriggerType type, PointerTrigger callback) {
  if (Exists(type)) ListenerOf<ClickTriggerListener>(object).AddListener(type, std::move(callback));
}

void PointerTriggerSystem::AddTriggerListener(SceneObject& object, PointerTriggerType type, ScrollRect* scrollView,
                                              PointerTrigger callback) {
  // Returns before ListenerOf, so that an unknown type does not add a component.
  if (!Exists(type)) return;
  auto& listener = ListenerOf<ClickTriggerListenerForScrollView>(object);
  // An object has one scroll view for all its callbacks: the one given last.
  listener.ScrollView = scrollView;
  listener.AddListener(type, std::move(callback));
}

void PointerTriggerSystem::SetTriggerListener(SceneObject& object, PointerTriggerType type, PointerTrigger callback) {
  if (Exists(type)) ListenerOf<ClickTriggerListener>(object).SetListener(type, std::move(callback));
}

void PointerTriggerSystem::RemoveTriggerListener(SceneObject& object, PointerTriggerType type) {
  if (auto* listener = object.GetComponent<ClickTriggerListener>()) listener->RemoveListener(type);
}

void PointerTriggerListener::AddListener(PointerTriggerType type, PointerTrigger callback) {
  // try_emplace leaves the present callback untouched if the type is taken, so the throw changes
  // nothing.
  if (!listeners.try_emplace(type, std::move(callback)).second)
    throw std::runtime_error("重复添加相同类型的Listener (there is a listener of this type already)");
}

Routine PointerTriggerListener::CallLater(PointerTriggerType type, Ref<PointerEventData> data) {
  co_await EndOfFrame();
  // Looked up only after the wait, so a callback removed during the frame is no longer called, and
  // one that was replaced gives way to the new one.
  const auto found = listeners.find(type);
  if (found == listeners.end() || !found->second) co_return;
  const PointerTrigger callback = found->second;  // it may remove itself
  callback(GetSceneObject(), data.Get());
}

bool ClickTriggerListener::Handles(PointerEvent event) const {
  return event == PointerEvent::Down || event == PointerEvent::Up || event == PointerEvent::Click;
}

void ClickTriggerListener::OnPointer(PointerEvent event, PointerEventData& data) {
  using enum PointerTriggerType;
  // Anything but a Down ends the hold, and with it the Press calls from Update.
  isPointerDown = event == PointerEvent::Down;
  ExecuteListener(isPointerDown ? Down : event == PointerEvent::Up ? Up : Click, &data);
}

void ClickTriggerListener::Update() {
  // A hold has no event of its own in each frame, hence the null data.
  if (isPointerDown) ExecuteListener(PointerTriggerType::Press, nullptr);
}

bool ClickTriggerListenerForScrollView::Handles(PointerEvent event) const {
  return ClickTriggerListener::Handles(event) || IsDragEvent(event);
}

void ClickTriggerListenerForScrollView::OnPointer(PointerEvent event, PointerEventData& data) {
  // Drags must not reach the base class, which would take them for a click and end the hold.
  // Without a scroll view they are dropped.
  if (!IsDragEvent(event))
    ClickTriggerListener::OnPointer(event, data);
  else if (ScrollView)
    ScrollView->OnPointer(event, data);
}

SCRIPT_CLASS(PointerTriggerSystem, OVERLOAD(AddTriggerListener, void(SceneObject&, PointerTriggerType, PointerTrigger)),
             OVERLOAD(AddTriggerListener, void(SceneObject&, PointerTriggerType, ScrollRect*, PointerTrigger)),
             OPERATION(SetTriggerListener), OPERATION(RemoveTriggerListener))

}  // namespace Mordane
