#include "shared/BuffFixture.h"

#include "mordane/fight/records/BuffComponent.h"

namespace Mordane {

bool BuffFixture::HasBuff(const Fighter& who) {
  return std::ranges::any_of(who.buffComponent->buffDatas, [](const auto& buff) { return !buff->isStop; });
}

Fighter& BuffFixture::Follower(const Vector3& position) {
  Fighter& follower = AddFighter(FightCampType::Green, FightUnitType::SoldierIce, position);
  AddQuilbitBlackboard(follower).SetLeader(&hero);
  return follower;
}

}  // namespace Mordane
