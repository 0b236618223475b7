#include "mordane/fight/FightOutputManager.h"

#include "mordane/characters/CallCharacterScript.h"
#include "mordane/engine/Log.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/math/Ratio.h"

namespace Mordane {

void FightOutputManager::EnterBubblePrisonState(Fighter& fighter, int, int) {
  CallCharacterScript(&fighter, "enterBubblePrisonState");
}
void FightOutputManager::LeaveBubblePrisonState(Fighter& fighter) {
  CallCharacterScript(&fighter, "exitBubblePrisonState");
}
void FightOutputManager::LeopardChargeArrowCountNotify(Fighter& fighter, int count) {
  CallCharacterScript(&fighter, "onLeopardArrowCountChanged", count);
}
void FightOutputManager::LeopardChargeArrowCountCloseNotify(Fighter& fighter) {
  CallCharacterScript(&fighter, "onLeopardArrowCountClose");
}
void FightOutputManager::OnBlessFrozenFreezeStart(Fighter& fighter, int totalTime) {
  CallCharacterScript(&fighter, "startFreeze", totalTime);
}
void FightOutputManager::OnBlessFrozenFreezeStop(Fighter& fighter) { CallCharacterScript(&fighter, "stopFreeze"); }
void FightOutputManager::OnDogAxeStayStart(Fighter* fighter, int bulletGID, int totalTime) {
  CallCharacterScript(fighter, "onDogAxeStayStartInternal", bulletGID, totalTime);
}
void FightOutputManager::OnDogAxeStayEnd(Fighter* fighter, int bulletGID) {
  CallCharacterScript(fighter, "onDogAxeStayEndInternal", bulletGID);
}

void FightOutputManager::OnDamage(const RoleSnapshot& casterSnapshot, const DamageResult& damageResult) {
  const int damage = DamageManager::GetActualDamageValue(damageResult);
  Fighter& target = *damageResult.target;
  Guard("HeroBeDamaged",
        [&] { CallScript("HeroBeDamaged", damage, casterSnapshot.unitType, target.attrComponent->unitType); });
  if (target.attrComponent->GetCampType() == FightCampType::Green &&
      target.CharacterType == static_cast<int64_t>(FightUnitType::Hero))
    CallCharacterScript(&target, "beDamagedInternal", casterSnapshot.unitType, casterSnapshot.campType, damage);
}

int FightOutputManager::GetEquipmentAffixCount(int affixType) {
  int count = 0;
  Guard("The scripts' equipment",
        [&] { count = CallScript<int>("NewBattleBagManager_BoneItem_GetEntryCount", affixType); });
  return count;
}

int FightOutputManager::GetEquipmentSkeletonTotalLevel(const List<int>& skeletonIDs) {
  int64_t level = 0;
  Guard("The scripts' equipment", [&] {
    for (const int id : skeletonIDs) level += CallScript<int>("NewBattleBagManager_BoneItem_GetTotalLevel", id);
  });
  return Saturated(level);
}

}  // namespace Mordane
