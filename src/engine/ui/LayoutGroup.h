#pragma once
#include "engine/ui/Widget.h"

namespace engine {

// What a child asks of the LayoutGroup above it.
class LayoutElement : public Widget {
 public:
  bool ignoreLayout = false;             // it stays where it is, and takes no room
  std::optional<Vector2> preferredSize;  // none: the size that it has
};
DESCRIBE(LayoutElement, ignoreLayout, preferredSize)

// Lines its shown children up from its upper left corner, row by row, late in each frame.
class LayoutGroup : public Widget {
 public:
  void LineUp();
  void LateUpdate() override { LineUp(); }

  int columns = 1;  // 0: all in one row
  Vector2 spacing;
  bool fitsContent = false;  // it takes the size of what it holds, as the content of a ScrollRect must
};
DESCRIBE_CLASS(LayoutGroup)

}  // namespace engine
