#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "engine/objects/SceneObject.h"

namespace engine {

class NavMeshData;

// Where characters can walk: on the meshes that were built and added. Without any it is the open ground: by default all
// of it, for every mask; rectangles restrict it and give it areas.
class Navigation {
 public:
  static constexpr int AllAreas = -1;
  struct Rectangle {
    Vector3 minimum, maximum;  // x and z count
    int area = 0;              // 0 to 31
  };
  static void SetMesh(std::vector<Rectangle> rectangles);  // none: all of the ground
  // What puts a position on the open ground. Where it leaves one as it is, the ground has height 0.
  static void SetGround(Vector3 (*onGround)(const Vector3& position));
  static void AddData(NavMeshData& data);
  static void RemoveData(NavMeshData& data);

  // The nearest point of the areas in the mask, at most `distance` away.
  static std::optional<Vector3> Sample(const Vector3& position, float distance, int areaMask = AllAreas);
  // The corners of the shortest way, without its start; as near as it gets where the end can't be reached. Empty when
  // the start lies off the mesh. Over the open ground every way is straight.
  static std::vector<Vector3> FindPath(const Vector3& from, const Vector3& to, int areaMask = AllAreas);
};
DESCRIBE_CLASS(Navigation)

DESCRIBE_ENUM(ObstacleAvoidanceType, int32_t, None = 0, Low = 1, Medium = 2, Good = 3, High = 4)

// Walks its object to a destination, once a frame, before the updates: at full speed and through other agents. On a
// built mesh it takes the shortest way; on the open ground it goes straight on, and along the rim where its areas end.
// It turns into the direction in which it walks.
class PathAgent final : public Component {
 public:
  float speed = 3.5f;
  float angularSpeed = 120;  // degrees per second
  int areaMask = Navigation::AllAreas;
  // Kept for those who ask; the walk does not need them.
  float acceleration = 8;
  float radius = 0.5f;
  int avoidancePriority = 50;
  ObstacleAvoidanceType obstacleAvoidanceType = ObstacleAvoidanceType::High;
  bool brakes = true;

  bool IsOnMesh() const;
  void SetDestination(const Vector3& position) { destination = position; }  // forgotten once it is reached
  void ResetPath() { destination.reset(); }
  void Halt() { halted = true; }
  void Go() { halted = false; }
  void Warp(const Vector3& position);  // forgets the destination

  void OnEnable() override;
  void OnDisable() override;  // forgets the destination

 private:
  friend struct NavigationWorld;
  void Walk();
  // Both answer with the direction of the walk.
  Vector3 WalkOverGround(float step);
  Vector3 WalkOverMesh(float step);

  std::optional<Vector3> destination;
  bool halted = false;
};
DESCRIBE_CLASS(PathAgent)

// Marks its object as something in the way. One that carves is cut out of the built meshes from the next frame on.
// After it has moved, that waits until it has stood for half a second: each change builds the meshes anew.
class PathObstacle final : public Component {
 public:
  bool isBox = true;  // else an upright capsule, 2 m tall
  Vector3 size;
  float radius = 0;
  bool carves = false;

  void OnEnable() override;
  void OnDisable() override;

 private:
  friend struct NavigationWorld;
  bool Rests();  // asked once a frame

  std::optional<Vector3> restPosition;
  Quaternion restRotation;
  float wait = 0;
};
DESCRIBE_CLASS(PathObstacle)

}  // namespace engine
