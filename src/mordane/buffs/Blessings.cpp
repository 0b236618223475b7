#include "mordane/buffs/Blessings.h"

#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"

namespace Mordane {

void CastAt(const Fighter& hero, const RoleSnapshot& snapshot, int skillID, const Fighter& enemy) {
  SkillManager::CastHandsOffSkill(snapshot, skillID,
                                  {hero.GetPosition(), hero.GetForward(), enemy.GetPosition(), enemy.CharacterID});
}

int KeptCasts::GetRoom() {
  std::erase_if(gids, [](int gid) { return !Battle::GetInstance().fightBattleComponent.GetSkillDataByGID(gid); });
  return Saturated(int64_t{maxCount} - std::ssize(gids) - starting);
}

// The start of a cast may ask for the next one.
void KeptCasts::Cast(const BuffData& buff, const SkillParams& params) {
  if (buff.isStop || GetRoom() <= 0) return;
  ++starting;
  const int gid = SkillManager::CastHandsOffSkill(buff.carrier, skillID, params.castPosition, params.castForward,
                                                  params.targetPosition, params.targetGID);
  --starting;
  gids.push_back(gid);
}

void KeptCasts::MakeRoom(const BuffData& buff) {
  while (!buff.isStop && GetRoom() <= 0 && !gids.empty()) SkillManager::FinishHandsOffSkillByGID(gids.front());
}

}  // namespace Mordane
