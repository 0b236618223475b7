#pragma once
#include "Mordane.h"

namespace Mordane {

// Helpers on the ground plane. The scripts see distances, cross product and box test here too; C++ finds those in
// FightMathUtils and FightPhysics2D.
class Vector3Extension {
 public:
  // The middle of x and z, at the height of the first point; throws without points.
  static Vector3 GetHorizontalCenterPoint(const std::vector<Vector3>& points);
  // Turns about the world's up axis; a positive angle leads from +z towards +x, unlike the turns of FightMathUtils.
  static Vector3 RotateDirection(float angle, const Vector3& direction);

  // The nearest walkable point to the ground at endPosition, no farther from it than startPosition is; else
  // startPosition.
  static Vector3 GetNearestNavMeshPos(const Vector3& startPosition, const Vector3& endPosition, int navMeshLayer);
  // The nearest walkable point within 10 metres, or the position itself.
  static Vector3 GetNearestNavMeshPos(const Vector3& worldPosition, int navMeshLayer);
};
DESCRIBE_CLASS(Vector3Extension)

class ColorExtension {
 public:
  // "#rgb", "#rgba", "#rrggbb", "#rrggbbaa" or the name of a colour; any other text gives transparent black.
  static Color TryParseHtmlString(std::string_view htmlString);
};
DESCRIBE_CLASS(ColorExtension)

}  // namespace Mordane
