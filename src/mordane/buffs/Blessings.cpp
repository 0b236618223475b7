#include "mordane/buffs/Blessings.h"

#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"

namespace Mordane {

void CastAt(const Fighter& hero, const RoleSnapshot& snapshot, int skillID, const Fighter& enemy) {
  SkillManager::CastHandsOffSkill(snapshot, skillID,
                                  {hero.GetPosition(), hero.GetForward(), enemy.GetPosition(), enemy.CharacterID});
}

// The start of a cast may ask for the next one, or end the cast before its id is known.
void KeptCasts::Cast(const BuffData& buff, const SkillParams& params) {
  if (buff.isStop || GetRoom() <= 0) return;
  ++starting;
  const int gid = SkillManager::CastHandsOffSkill(buff.carrier, skillID, params.castPosition, params.castForward,
                                                  params.targetPosition, params.targetGID);
  --starting;
  if (Battle::GetInstance().fightBattleComponent.GetSkillDataByGID(gid)) gids.push_back(gid);
}

bool KeptCasts::FinishOldest() {
  if (gids.empty()) return false;
  const int oldest = gids.front();
  Forget(oldest);
  SkillManager::FinishHandsOffSkillByGID(oldest);
  return true;
}

}  // namespace Mordane
