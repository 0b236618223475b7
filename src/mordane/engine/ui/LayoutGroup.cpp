/*
 * Places the active children of an object row by row, and can then fit the object's own size to
 * them. LineUp reads each child's wish, pins the child to the upper left corner and moves a cursor
 * on.
 */
#include "mordane/engine/ui/LayoutGroup.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

void LayoutGroup::LineUp() {
  Vector2 next, used;  // to the right and downwards
  int column = 0;
  for (const Ref<SceneObject>& child : GetSceneObject().GetChildren()) {
    UIElement* element = child->GetComponent<UIElement>();
    const LayoutElement* wish = child->GetComponent<LayoutElement>();
    if (!element || !child->IsActive() || (wish && wish->ignoreLayout)) continue;

    const Vector2 size = wish && wish->preferredSize ? *wish->preferredSize : element->GetRect().size;
    element->SetAnchorMin({0, 1});
    element->SetAnchorMax({0, 1});
    element->SetSizeOffset(size);
    // The cursor counts downwards but positions count upwards. A first child of 100 by 30 has its
    // lower left corner at (0, -30); a central pivot lands at (50, -15).
    element->SetAnchoredPosition(Rect{{next.x, -next.y - size.y}, size}.At(element->GetPivot()));

    // Measured before the spacing is added, so none remains after the last child.
    used = {std::max(used.x, next.x + size.x), std::max(used.y, next.y + size.y)};
    next.x += size.x + spacing.x;
    // The count is at least 1 here, so with 0 columns no row ever ends.
    if (++column != columns) continue;
    column = 0;
    next = {0, used.y + spacing.y};
  }
  UIElement& own = GetElement();
  if (fitsContent) own.SetSizeOffset(own.GetSizeOffset() + (used - own.GetRect().size));
}

SCRIPT_CLASS(LayoutGroup, FIELD(columns), FIELD(spacing), FIELD(fitsContent), OPERATION(LineUp))

}  // namespace Mordane::Engine
