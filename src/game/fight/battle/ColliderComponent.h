#pragma once
#include "characters/CharacterComponent.h"

namespace engine {
class PathObstacle;
}

namespace Mordane {

// The sizes with which a fighter collides.
class ColliderComponent final : public CharacterComponent {
 public:
  static constexpr int ComponentType = static_cast<int>(CharacterComponentType::Collider);
  explicit ColliderComponent(Character& owner) : CharacterComponent(ComponentType, owner) {}

  float MoveCollisionRadius = 0;  // for walking and formations
  float GetLogicCollisionRadius() const { return logicCollisionRadius; }
  void SetLogicCollisionRadius(float radius);  // for targeting, hits and sweeps
  const Vector3& GetBoxCollisionSize() const { return boxCollisionSize; }
  void SetBoxCollisionSize(const Vector3& size);  // x across, y up, z along its forward; zero means a circle

  void MarkObstacle(bool isBox, bool carving, bool enabled);  // an existing obstacle of its object keeps its shape
  void UnmarkObstacle();
  void OpenCarvingOfObstacle();
  void CloseCarvingOfObstacle();
  void SetEnabledOfObstacle(bool enabled);

 private:
  float logicCollisionRadius = 0;
  Vector3 boxCollisionSize;
  Ref<PathObstacle> obstacle;
};
DESCRIBE_CLASS(ColliderComponent)

}  // namespace Mordane
