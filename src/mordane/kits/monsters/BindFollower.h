#pragma once
#include "mordane/fight/records/BulletData.h"

namespace Mordane {

// The follower that a shot of the kind MonsterForwardBindFollower carries. Without one the shot is refused.
struct BulletExtraParamsMonsterForwardBindFollower : BulletExtraParams {
  Fighter* follower = nullptr;
};

}  // namespace Mordane
