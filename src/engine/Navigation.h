#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "engine/SceneObject.h"

namespace engine {

// Where characters can walk. By default a flat mesh, walkable everywhere; rectangles restrict it and give it areas.
class Navigation {
 public:
  static constexpr int AllAreas = -1;
  struct Rectangle {
    Vector3 minimum, maximum;  // x and z count
    int area = 0;              // 0 to 31
  };
  static void SetMesh(std::vector<Rectangle> rectangles);  // none: walkable everywhere
  // The nearest point of the areas in the mask, at most `distance` away.
  static std::optional<Vector3> Sample(const Vector3& position, float distance, int areaMask = AllAreas);
};

// Walks its object over the mesh in a straight line, once a frame, before the updates.
class PathAgent final : public Component {
 public:
  float speed = 3.5f;
  float acceleration = 8;
  float angularSpeed = 120;  // degrees per second
  float radius = 0.5f;
  int avoidancePriority = 50;
  bool brakes = true;
  int areaMask = Navigation::AllAreas;

  bool IsOnMesh() const;
  void SetDestination(const Vector3& destination);
  void Halt() { halted = true; }
  void Go() { halted = false; }
  void Warp(const Vector3& position);
  void ResetPath() { destination.reset(); }
  static void MoveAll();  // called by the frame

 private:
  std::optional<Vector3> destination;
  bool halted = false;
};
DESCRIBE_CLASS(PathAgent)

// Something that agents can't walk through; it keeps its values.
class PathObstacle final : public Component {
 public:
  bool isBox = true;
  Vector3 size;
  float radius = 0;
  bool carves = false;
};
DESCRIBE_CLASS(PathObstacle)

}  // namespace engine
