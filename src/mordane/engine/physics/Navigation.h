#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

class NavMeshData;

// Where characters can walk: on the meshes that were added, once one is built. Without a mesh they walk on the open
// ground: everywhere by default, or only inside rectangles, which have areas.
class Navigation {
 public:
  static constexpr int AllAreas = -1;
  struct Rectangle {
    Vector3 minimum, maximum;  // only x and z count
    int area = 0;              // 0 to 31
  };
  static void LimitOpenGround(std::vector<Rectangle> rectangles);  // empty: all of the ground
  // Sets the function that puts a position on the open ground. If it leaves a position as it is, paths have height 0
  // there, and a walker keeps its height.
  static void SetGround(Vector3 (*onGround)(const Vector3& position));
  static void AddData(NavMeshData& data);
  static void RemoveData(NavMeshData& data);

  // Returns the nearest walkable point in the areas of the mask, at most `distance` away, or null.
  static std::optional<Vector3> Sample(const Vector3& position, float distance, int areaMask = AllAreas);
  // Returns the corners of the shortest path, without its start. If the end can't be reached, the path leads as near as
  // possible. Empty if the start is off the mesh. On the open ground every path is straight.
  static std::vector<Vector3> FindPath(const Vector3& from, const Vector3& to, int areaMask = AllAreas);
};
DESCRIBE_CLASS(Navigation)

// Only stored: agents walk through each other.
DESCRIBE_ENUM(ObstacleAvoidanceType, int32_t, None = 0, Low = 1, Medium = 2, Good = 3, High = 4)

// Walks its object to a destination, once a frame before the updates, at full speed and through other agents. On a
// built mesh it takes the shortest path. On the open ground it walks straight, and along the edge where its areas end.
// The object turns to face the way it walks.
class PathAgent final : public Component {
 public:
  float speed = 3.5f;                   // meters a second
  float angularSpeed = 120;             // degrees a second
  int areaMask = Navigation::AllAreas;  // where it may walk: one bit for each area, -1 for all
  float acceleration = 8;               // only stored
  float radius = 0.5f;                  // only stored
  int avoidancePriority = 50;           // only stored
  ObstacleAvoidanceType obstacleAvoidanceType = ObstacleAvoidanceType::High;
  bool brakes = true;  // only stored

  bool IsOnMesh() const;                                                    // stands where characters can walk
  void SetDestination(const Vector3& position) { destination = position; }  // forgotten once it is reached
  void ResetPath() { destination.reset(); }                                 // forgets the destination
  void Halt() { halted = true; }                                            // stands still until Go is called
  void Go() { halted = false; }
  void Warp(const Vector3& position);  // puts it there at once, and forgets the destination

  void OnEnable() override;
  void OnDisable() override;  // forgets the destination

 private:
  friend struct NavigationWorld;
  void Walk();
  // Both return the direction of the walk.
  Vector3 WalkOverGround(float step);
  Vector3 WalkOverMesh(float step);

  std::optional<Vector3> destination;
  bool halted = false;
};
DESCRIBE_CLASS(PathAgent)

// Marks its object as an obstacle. With `carves`, the obstacle is cut out of the built meshes, from the next frame on.
// After a move this waits until the object has stood still for half a second, since each change rebuilds the meshes.
class PathObstacle final : public Component {
 public:
  bool isBox = true;  // otherwise an upright capsule, 2 m tall
  Vector3 size;       // of a box
  float radius = 0;   // of a capsule
  bool carves = false;

  void OnEnable() override;
  void OnDisable() override;

 private:
  friend struct NavigationWorld;
  bool Rests();  // called once a frame

  std::optional<Vector3> restPosition;
  Quaternion restRotation;
  float wait = 0;
};
DESCRIBE_CLASS(PathObstacle)

}  // namespace Mordane::Engine
