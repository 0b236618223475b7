#pragma once
#include "Mordane.h"

namespace Mordane {

// Pits and obstacles that the scripts lay on the ground of a level, and ask about. Heights play no part. Each shape
// gets an id that no other one ever had; removing an unknown one does nothing.
class SceneTerrain {
 public:
  static void Clear();

  // A rectangle is told by its middle, its rotation, and the x and z of its size.
  static int AddRecessedRectangle(const Vector3& point, const Quaternion& rotation, const Vector3& size);
  static void RemoveRecessedPolygon(int guid);
  static bool IsOnRecessedArea(const Vector3& point);  // of the edges, those towards +x and +z count
  static bool IntersectRecessedAreaLine(const Vector3& point1, const Vector3& point2);  // it crosses an outline

  static int AddObstacleCircle(const Vector3& center, float radius);
  static int AddObstacleRectangle(const Vector3& point, const Quaternion& rotation, const Vector3& size);
  static void RemoveObstacle(int guid);
  // It crosses the outline of a rectangle, or enters a circle from outside.
  static bool IntersectObstacleLine(const Vector3& point1, const Vector3& point2);

  // Touching counts.
  static bool LineSegmentsIntersect(const Vector3& point11, const Vector3& point12, const Vector3& point21,
                                    const Vector3& point22);
  static float DistancePointLine(const Vector3& point, const Vector3& start,
                                 const Vector3& end);  // endless, with heights
};
DESCRIBE_CLASS(SceneTerrain)

}  // namespace Mordane
