#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "engine/SceneObject.h"

namespace engine {

// Where characters can walk: the ground at height 0. By default all of it, for every mask; rectangles restrict it and
// give it areas.
class Navigation {
 public:
  static constexpr int AllAreas = -1;
  struct Rectangle {
    Vector3 minimum, maximum;  // x and z count
    int area = 0;              // 0 to 31
  };
  static void SetMesh(std::vector<Rectangle> rectangles);  // none: all of the ground
  // The nearest point of the areas in the mask, at most `distance` away.
  static std::optional<Vector3> Sample(const Vector3& position, float distance, int areaMask = AllAreas);
};

// Walks its object over the ground, once a frame, before the updates: straight on at full speed, along the rim where
// its areas end, and through other agents. It turns into the direction in which it walks.
class PathAgent final : public Component {
 public:
  float speed = 3.5f;
  float angularSpeed = 120;  // degrees per second
  int areaMask = Navigation::AllAreas;
  // Kept for those who ask; the walk does not need them.
  float acceleration = 8;
  float radius = 0.5f;
  int avoidancePriority = 50;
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
  static std::vector<PathAgent*>& Enabled();
  void Walk();

  std::optional<Vector3> destination;
  bool halted = false;
};
DESCRIBE_CLASS(PathAgent)

// Marks its object as something in the way. It keeps its values; agents walk through it.
class PathObstacle final : public Component {
 public:
  bool isBox = true;
  Vector3 size;
  float radius = 0;
  bool carves = false;
};
DESCRIBE_CLASS(PathObstacle)

}  // namespace engine
