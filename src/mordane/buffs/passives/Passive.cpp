#include "mordane/buffs/passives/Passive.h"

#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/records/FightTarget.h"

namespace Mordane {

std::vector<Fighter*> GetLiveEnemies(const BuffData& buff, int64_t unitTypes) {
  const Targets wanted = EnemiesOf(buff.carrier, unitTypes);
  std::vector<Fighter*> enemies;
  Battle::GetInstance().ForEachCharacter([&](Fighter& other) {
    if (wanted.Include(other)) enemies.push_back(&other);
  });
  return enemies;
}

}  // namespace Mordane
