#pragma once
#include "mordane/engine/ui/Widget.h"

namespace Mordane::Engine {

// What a child asks of the LayoutGroup above it.
class LayoutElement : public Widget {
 public:
  bool ignoreLayout = false;             // the child stays where it is, and takes no room
  std::optional<Vector2> preferredSize;  // if absent, the child keeps its size
};
DESCRIBE(LayoutElement, ignoreLayout, preferredSize)

// Lines up its visible children in rows from its upper left corner, late in each frame.
class LayoutGroup : public Widget {
 public:
  void LineUp();  // at once
  void LateUpdate() override { LineUp(); }

  int columns = 1;           // 0: all in one row
  Vector2 spacing;           // between two children
  bool fitsContent = false;  // takes the size of its children, as the content of a ScrollRect must
};
DESCRIBE_CLASS(LayoutGroup)

}  // namespace Mordane::Engine
