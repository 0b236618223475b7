/*
 * Finds what lies under a pointer and turns its positions into widget events. RaycastAll walks the
 * canvases in drawing order and reverses the hits; FindHandler climbs from the front one to an
 * object that wants the event, and Execute calls its widgets. PointerTracker keeps the handlers
 * chosen at the press until the release, so a drag goes on when the pointer leaves its object.
 */
#include "mordane/engine/ui/Pointers.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/ui/Canvas.h"

namespace Mordane::Engine {

namespace {

std::vector<Widget*> EnabledWidgets(const SceneObject& object) {
  std::vector<Widget*> widgets;
  for (const Ref<Component>& component : object.GetComponents())
    if (component->IsActiveAndEnabled() && component->GetType()->IsA(TypeOf<Widget>()))
      widgets.push_back(static_cast<Widget*>(component.Get()));
  return widgets;
}

// Collects the hit objects from back to front.
void CollectHits(SceneObject& object, Vector2 point, Camera* camera, std::vector<RaycastResult>& hits) {
  if (!object.IsActiveInHierarchy()) return;
  // A disabled canvas takes its whole subtree out of the search.
  if (const auto* canvas = object.GetComponent<Canvas>(); canvas && !canvas->IsEnabled()) return;
  for (const Widget* widget : EnabledWidgets(object))
    if (!widget->IsHitAt(point, camera)) return;
  const auto* graphic = object.GetComponent<Graphic>();
  if (graphic && graphic->IsEnabled() && graphic->raycastTarget &&
      graphic->GetElement().ContainsScreenPoint(point, camera))
    hits.push_back({&object, camera});
  // Children come after their parent because they are drawn over it.
  for (const Ref<SceneObject>& child : object.GetChildren()) CollectHits(*child, point, camera, hits);
}

}  // namespace

std::vector<RaycastResult> Pointers::RaycastAll(Vector2 screenPoint) {
  std::vector<RaycastResult> hits;
  for (const Canvas* canvas : Canvas::InDrawingOrder())
    CollectHits(canvas->GetSceneObject(), screenPoint, canvas->worldCamera.Get(), hits);
  std::ranges::reverse(hits);
  return hits;
}

SceneObject* Pointers::FindHandler(SceneObject* from, PointerEvent event) {
  for (; from; from = from->GetParent())
    for (const Widget* widget : EnabledWidgets(*from))
      if (widget->Handles(event)) return from;
  return nullptr;
}

void Pointers::Execute(SceneObject* target, PointerEvent event, const PointerEventData& data) {
  if (!target) return;
  // The widgets of the target share this copy: what one handler changes in it the next one sees,
  // but the caller's data stays as it was.
  const Ref<PointerEventData> own = New<PointerEventData>(data);
  // The list is made before the first handler runs, so adding or removing components does not
  // disturb the loop.
  for (Widget* widget : EnabledWidgets(*target))
    if (widget->IsActiveAndEnabled() && widget->Handles(event))  // an earlier handler may have disabled it
      Guard([&] { return widget->Label(); }, [&] { widget->OnPointer(event, *own); });
}

RaycastResult PointerTracker::Aim(Vector2 position) {
  const auto hits = Pointers::RaycastAll(position);
  const RaycastResult front = hits.empty() ? RaycastResult{} : hits.front();
  data.position = position;
  data.currentObject = front.object;
  Hover(front.object.Get());
  return front;
}

void PointerTracker::Hover(SceneObject* object) {
  // Compares handlers, not hit objects: moving between two children of the same handler sends
  // neither Exit nor Enter.
  const Ref<SceneObject> left = std::exchange(hovered, Pointers::FindHandler(object, PointerEvent::Enter));
  if (left == hovered) return;
  Pointers::Execute(left.Get(), PointerEvent::Exit, data);
  Pointers::Execute(hovered.Get(), PointerEvent::Enter, data);
}

void PointerTracker::Press(Vector2 position) {
  Release(false);  // ends an earlier press whose end was lost
  data.delta = {};
  data.pressPosition = position;
  const RaycastResult hit = Aim(position);
  // Stays fixed until the next press, so a whole drag is converted with the same camera.
  data.pressEventCamera = hit.camera;
  // The three may differ. For a Button inside a ScrollRect, the click belongs to the Button and
  // the drag to the ScrollRect.
  pressed = Pointers::FindHandler(hit.object.Get(), PointerEvent::Down);
  clicked = Pointers::FindHandler(hit.object.Get(), PointerEvent::Click);
  dragged = Pointers::FindHandler(hit.object.Get(), PointerEvent::Drag);
  Pointers::Execute(pressed.Get(), PointerEvent::Down, data);
}

void PointerTracker::Move(Vector2 position) {
  constexpr float dragThreshold = 10;  // pixels that a finger may slip in a click
  // Must come before Aim, which overwrites the old position.
  data.delta = position - data.position;
  Aim(position);
  if (!dragged || data.delta == Vector2{}) return;
  if (!isDragging) {
    // Measured from the press, not from the last step: a slip of (3, 4) has length 5 and stays a
    // click, while (6, 8) reaches 10 and starts the drag.
    if (Length(position - data.pressPosition) < dragThreshold) return;
    isDragging = true;
    clicked = nullptr;
    Pointers::Execute(dragged.Get(), PointerEvent::BeginDrag, data);
    // If another object takes over the drag, the pressed one gets its Up now. Emptying `pressed`
    // keeps Release from sending a second one.
    if (pressed != dragged) Pointers::Execute(std::exchange(pressed, nullptr).Get(), PointerEvent::Up, data);
  }
  Pointers::Execute(dragged.Get(), PointerEvent::Drag, data);
}

void PointerTracker::Release(bool mayClick) {
  Pointers::Execute(pressed.Get(), PointerEvent::Up, data);
  // If both are null they are equal too, but Execute ignores a null target.
  if (mayClick && clicked == Pointers::FindHandler(data.currentObject.Get(), PointerEvent::Click))
    Pointers::Execute(clicked.Get(), PointerEvent::Click, data);
  if (std::exchange(isDragging, false)) Pointers::Execute(dragged.Get(), PointerEvent::EndDrag, data);
  pressed = clicked = dragged = nullptr;
}

SCRIPT_CLASS(RaycastResult, FIELD(object), FIELD(camera))

SCRIPT_CLASS(Pointers, OPERATION(RaycastAll), OPERATION(FindHandler), OPERATION(Execute))

}  // namespace Mordane::Engine
