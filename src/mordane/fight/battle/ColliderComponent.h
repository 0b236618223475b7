#pragma once
#include "mordane/characters/CharacterComponent.h"

namespace Mordane::Engine {
class PathObstacle;
}

namespace Mordane {

// The sizes with which a fighter collides.
class ColliderComponent final : public CharacterComponent {
 public:
  static constexpr int ComponentType = static_cast<int>(CharacterComponentType::Collider);
  explicit ColliderComponent(Fighter& owner) : CharacterComponent(ComponentType, owner) {}

  float MoveCollisionRadius = 0;                                          // for walking and formations
  float GetLogicCollisionRadius() const { return logicCollisionRadius; }  // for targeting and hits
  void SetLogicCollisionRadius(float radius);
  // For a fighter that collides as a box, such as a wall: x across, y up, z along its forward. Zero means a circle.
  const Vector3& GetBoxCollisionSize() const { return boxCollisionSize; }
  void SetBoxCollisionSize(const Vector3& size);

  // Makes the fighter an obstacle for those who walk, see PathObstacle. If its object is one already, it keeps its
  // shape.
  void MarkObstacle(bool isBox, bool carving, bool enabled);
  void UnmarkObstacle();
  void OpenCarvingOfObstacle();  // cuts the obstacle out of the navigation mesh
  void CloseCarvingOfObstacle();
  void SetEnabledOfObstacle(bool enabled);

 private:
  float logicCollisionRadius = 0;
  Vector3 boxCollisionSize;
  Ref<PathObstacle> obstacle;
};
DESCRIBE_CLASS(ColliderComponent)

}  // namespace Mordane
