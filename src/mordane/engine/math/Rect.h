#pragma once
#include "mordane/engine/Describe.h"
#include "mordane/engine/math/VectorTypes.h"

namespace Mordane::Engine {

// A rectangle on the screen or on the ground. Its right and upper edges are outside.
struct Rect {
  static Rect Around(Vector2 center, Vector2 size) { return {center - size * 0.5f, size}; }

  Vector2 At(Vector2 fraction) const { return corner + Vector2{size.x * fraction.x, size.y * fraction.y}; }
  bool Contains(Vector2 point) const {
    return point.x >= corner.x && point.x < corner.x + size.x && point.y >= corner.y && point.y < corner.y + size.y;
  }
  bool Overlaps(const Rect& other) const {
    const Vector2 end = corner + size, otherEnd = other.corner + other.size;
    return corner.x < otherEnd.x && other.corner.x < end.x && corner.y < otherEnd.y && other.corner.y < end.y;
  }
  bool operator==(const Rect&) const = default;

  Vector2 corner;  // the lower left one
  Vector2 size;
};
DESCRIBE(Rect, corner, size)

}  // namespace Mordane::Engine
