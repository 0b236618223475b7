#pragma once
#include "Mordane.h"

namespace Mordane {

// Pits and obstacles that scripts place on the ground of a level and query. Heights are ignored. Each shape gets an id
// that is never used again. Removing an unknown id does nothing.
class SceneTerrain {
 public:
  static void Clear();

  // A rectangle is given by its middle, its rotation, and the x and z of its size.
  static int AddRecessedRectangle(const Vector3& point, const Quaternion& rotation, const Vector3& size);
  static void RemoveRecessedPolygon(int guid);
  static bool IsOnRecessedArea(const Vector3& point);  // includes the edges towards +x and +z
  static bool IntersectRecessedAreaLine(const Vector3& point1, const Vector3& point2);  // true if it crosses an outline

  static int AddObstacleCircle(const Vector3& center, float radius);
  static int AddObstacleRectangle(const Vector3& point, const Quaternion& rotation, const Vector3& size);
  static void RemoveObstacle(int guid);
  // True if the line crosses the outline of a rectangle, or enters a circle from outside.
  static bool IntersectObstacleLine(const Vector3& point1, const Vector3& point2);

  // True also if they only touch.
  static bool LineSegmentsIntersect(const Vector3& point11, const Vector3& point12, const Vector3& point21,
                                    const Vector3& point22);
  static float DistancePointLine(const Vector3& point, const Vector3& start,
                                 const Vector3& end);  // to the endless line, including heights
};
DESCRIBE_CLASS(SceneTerrain)

}  // namespace Mordane
