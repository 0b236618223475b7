#include "mordane/fight/Places.h"

#include "mordane/characters/Fighter.h"
#include "mordane/engine/physics/Navigation.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/presentation/scene/SceneEnvironment.h"

namespace Mordane {

Vector3 GetGroundPos(const Vector3& position) { return SceneEnvironment::GetGroundPosition(position); }

static std::optional<Vector3> SampleGround(const Vector3& position, float distance, int areaMask) {
  return Navigation::Sample(GetGroundPos(position) + Up, distance, areaMask);
}
Vector3 GetNavMeshPos(const Vector3& position) {
  return SampleGround(position, 2, Navigation::AllAreas).value_or(GetGroundPos(position));
}
bool GetNavMeshPosCurArea(const Fighter& fighter, const Vector3& position, float maxDistance, Vector3& newPos) {
  const auto sampled = SampleGround(position, maxDistance, fighter.GetFightAreaMask());
  newPos = sampled.value_or(Vector3{});
  return sampled.has_value();
}
Vector3 GetNavMeshPosCurArea(const Fighter& fighter, const Vector3& position, const Vector3& defaultPos) {
  return SampleGround(position, 2, fighter.GetFightAreaMask()).value_or(GetGroundPos(defaultPos));
}
Vector3 GetNavMeshRandomPosCurArea(const Fighter& fighter, const Vector3& position, float maxDistance,
                                   const Vector3& defaultPos) {
  for (int i = 0; fighter.IsInBattle() && i < 3; ++i) {
    const float radius = FightBattleManager::RandNumber(0, maxDistance);
    const Vector3 offset = FightBattleManager::RandSquare2D(radius);
    Vector3 found;
    if (GetNavMeshPosCurArea(fighter, position + offset, radius, found)) return found;
  }
  return defaultPos;
}

std::vector<Vector3> CreateFormation(const List<float>& floats) {
  std::vector<Vector3> points;
  for (size_t i = 2; i < floats.size(); i += 3) points.push_back({floats[i - 2], floats[i - 1], floats[i]});
  return points;
}
std::vector<std::vector<Vector3>> CreateFormationGroup(const List<List<float>>& arrays) {
  std::vector<std::vector<Vector3>> group;
  for (const auto& floats : arrays) group.push_back(CreateFormation(floats));
  return group;
}

}  // namespace Mordane
