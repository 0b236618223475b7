#pragma once
#include <vector>

#include "mordane/foundation/Modules.h"

// Places where fighters can stand, and formations.
namespace Mordane {

class Fighter;

Vector3 GetGroundPos(const Vector3& position);  // the same place, at the height of the ground
// Returns the nearest place within 2 m where characters can walk, or else the place on the ground.
Vector3 GetNavMeshPos(const Vector3& position);
// These find only places where this fighter may go (see Fighter::GetFightAreaMask).

// False if there is none within `maxDistance`.
bool GetNavMeshPosCurArea(const Fighter& fighter, const Vector3& position, float maxDistance, Vector3& newPos);
// Returns the nearest place within 2 m, or else `defaultPos` on the ground.
Vector3 GetNavMeshPosCurArea(const Fighter& fighter, const Vector3& position, const Vector3& defaultPos);
// Returns a random place around the position, or `defaultPos` if three tries find none.
Vector3 GetNavMeshRandomPosCurArea(const Fighter& fighter, const Vector3& position, float maxDistance,
                                   const Vector3& defaultPos);

// Makes points from a flat list x, y, z, x, y, z, ...
std::vector<Vector3> CreateFormation(const List<float>& floats);
std::vector<std::vector<Vector3>> CreateFormationGroup(const List<List<float>>& arrays);

}  // namespace Mordane
