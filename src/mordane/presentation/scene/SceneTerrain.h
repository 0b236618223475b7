#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Pits and obstacles that scripts place on the ground of a level and query. Heights are ignored. Each shape gets an id
// that is never used again. Removing an unknown id does nothing.
class SceneTerrain {
 public:
  static void Clear();

  // Adds a pit: a rectangle, given by its middle, its rotation, and the x and z of its size. Returns its id.
  static int AddRecessedRectangle(const Vector3& point, const Quaternion& rotation, const Vector3& size);
  static void RemoveRecessedPolygon(int guid);
  static bool IsOnRecessedArea(const Vector3& point);  // whether a point is in a pit
  // True if the line crosses the edge of a pit.
  static bool IntersectRecessedAreaLine(const Vector3& point1, const Vector3& point2);

  static int AddObstacleCircle(const Vector3& center, float radius);  // returns its id
  // Adds an obstacle, given as for AddRecessedRectangle. Returns its id.
  static int AddObstacleRectangle(const Vector3& point, const Quaternion& rotation, const Vector3& size);
  static void RemoveObstacle(int guid);
  // True if the line crosses the edge of an obstacle. A line that begins inside a circle does not count as crossing it.
  static bool IntersectObstacleLine(const Vector3& point1, const Vector3& point2);

  // Whether two lines cross, or only touch, on the ground.
  static bool LineSegmentsIntersect(const Vector3& point11, const Vector3& point12, const Vector3& point21,
                                    const Vector3& point22);
  // Returns the distance of a point from the endless line through `start` and `end`. Heights count.
  static float DistancePointLine(const Vector3& point, const Vector3& start, const Vector3& end);
};
DESCRIBE_CLASS(SceneTerrain)

}  // namespace Mordane
