#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Helpers for places and directions on the ground. "Horizontal" means that heights don't count.
//
// Scripts also find distances, cross product and box test here; C++ code finds those in FightMathUtils and
// FightPhysics2D.
class Vector3Extension {
 public:
  // Returns the middle of the points, at the height of the first one. Throws if there are no points.
  static Vector3 GetHorizontalCenterPoint(const std::vector<Vector3>& points);
  // Turns a direction about the world's up axis. A positive angle leads from +z towards +x.
  //
  // In FightMathUtils it leads the other way.
  static Vector3 RotateDirection(float angle, const Vector3& direction);

  // Returns the walkable point nearest to the ground at endPosition, or startPosition if no walkable point is nearer
  // than that.
  static Vector3 GetNearestNavMeshPos(const Vector3& startPosition, const Vector3& endPosition, int navMeshLayer);
  // Returns the nearest walkable point within 10 meters, or the position itself.
  static Vector3 GetNearestNavMeshPos(const Vector3& worldPosition, int navMeshLayer);
};
DESCRIBE_CLASS(Vector3Extension)

// Reads colors.
class ColorExtension {
 public:
  // Reads "#rgb", "#rgba", "#rrggbb", "#rrggbbaa" or the name of a color. Any other text gives transparent black.
  static Color TryParseHtmlString(std::string_view htmlString);
};
DESCRIBE_CLASS(ColorExtension)

}  // namespace Mordane
