#pragma once
#include "engine/Navigation.h"
#include "fight/Character.h"

namespace Mordane {

// Walks a character over the navigation mesh. Without a mesh under it, or with its agent off, it does nothing.
class MoveComponent final : public CharacterComponent {
 public:
  static constexpr int ComponentType = static_cast<int>(CharacterComponentType::Move);
  static constexpr int DefaultAngularSpeed = 3600;
  explicit MoveComponent(Character& owner);

  PathAgent& GetAgent() const { return *agent; }
  float GetAcceleration() const { return agent->acceleration; }
  void SetAcceleration(float value) { agent->acceleration = value; }
  float GetAngularSpeed() const { return agent->angularSpeed; }
  void SetAngularSpeed(float value) { agent->angularSpeed = value; }
  float GetRadius() const { return agent->radius; }
  void SetRadius(float value) { agent->radius = value; }
  float GetMoveSpeed() const { return agent->speed; }
  void SetMoveSpeed(float speed);       // the run animation goes along
  void SetAvoidancePriority(int role);  // 1 idle, 2 between states, 3 moving
  bool GetIsUnmovable() const { return isUnmovable; }
  void SetIsUnmovable(bool unmovable);
  bool GetIsMoving() const { return isMoving; }

  void StartMove();
  void StopMove();
  void MoveToDestination(const Vector3& destination);
  void WarpPosition(const Vector3& position);
  void ResetPath();
  void SetNavmeshArea(int areaMask) { agent->areaMask = areaMask; }
  int GetNavmeshArea() const { return agent->areaMask; }

  void OnEnable() override;
  void OnDisable() override;
  void Destroy() override;

 private:
  Ref<PathAgent> agent;
  bool isUnmovable = false, isMoving = false;
};
DESCRIBE_CLASS(MoveComponent)

// The sizes with which a fighter collides.
class ColliderComponent final : public CharacterComponent {
 public:
  static constexpr int ComponentType = static_cast<int>(CharacterComponentType::Collider);
  explicit ColliderComponent(Character& owner) : CharacterComponent(ComponentType, owner) {}

  Vector3 BoxCollisionSize;       // x across, y up, z along its forward; zero: it is a circle
  float MoveCollisionRadius = 0;  // for walking and formations
  float GetLogicCollisionRadius() const { return logicCollisionRadius; }
  void SetLogicCollisionRadius(float radius);  // for targeting, hits and sweeps

  void MarkObstacle(bool isBox, bool carving, bool enabled);
  void UnmarkObstacle();
  void OpenCarvingOfObstacle();
  void CloseCarvingOfObstacle();
  void SetEnabledOfObstacle(bool enabled);

 private:
  float logicCollisionRadius = 0;
  Ref<PathObstacle> obstacle;
};
DESCRIBE_CLASS(ColliderComponent)

// A component written in a script: each callback runs the table's function of that name.
class LuaComponent final : public CharacterComponent {
 public:
  LuaComponent(int type, Character& owner, ScriptValue table)
      : CharacterComponent(type, owner), LuaObject(std::move(table)) {}
  const ScriptValue LuaObject;

  void Awake() override;
  void Start() override;
  void OnEnable() override;
  void OnDisable() override;
  void Update() override;
  void Pause() override;
  void Resume() override;
  void Destroy() override;
};
DESCRIBE_CLASS(LuaComponent)

}  // namespace Mordane
