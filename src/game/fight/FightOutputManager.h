#pragma once
#include "fight/DamageManager.h"
#include "foundation/Singleton.h"

namespace Mordane {

class Character;

// What the fight tells the scripts, and asks them. Without the script or its function: nothing, or 0.
class FightOutputManager {
 public:
  static void EnterBubblePrisonState(Character& entity, int totalTime, int clickCount);
  static void LeaveBubblePrisonState(Character& entity);
  static void LeopardChargeArrowCountNotify(Character& entity, int count);
  static void LeopardChargeArrowCountCloseNotify(Character& entity);
  static void OnBlessFrozenFreezeStart(Character& entity, int totalTime);
  static void OnBlessFrozenFreezeStop(Character& entity);
  static void OnDogAxeStayStart(Character* entity, int bulletGID, int totalTime);
  static void OnDogAxeStayEnd(Character* entity, int bulletGID);
  static void OnDamage(const RoleSnapshot& casterSnapshot, const DamageResult& damageResult);
  static int GetEquipmentAffixCount(int affixType);
  static int GetEquipmentSkeletonTotalLevel(const List<int>& skeletonIDs);
};

// What the scripts feed into the fight.
class FightInputManager : public Corvane::Singleton<FightInputManager> {
 public:
  static void OnBubblePrisonClick(Character& entity);
};
DESCRIBE_CLASS(FightInputManager)

}  // namespace Mordane
