#pragma once
#include "mordane/fight/DamageManager.h"

namespace Mordane {

class Fighter;

// Tells scripts about the fight, and asks them for values. If the script or its function is missing, nothing happens
// and the answer is 0.
class FightOutputManager {
 public:
  static void EnterBubblePrisonState(Fighter& fighter, int totalTime, int clickCount);
  static void LeaveBubblePrisonState(Fighter& fighter);
  static void LeopardChargeArrowCountNotify(Fighter& fighter, int count);
  static void LeopardChargeArrowCountCloseNotify(Fighter& fighter);
  static void OnBlessFrozenFreezeStart(Fighter& fighter, int totalTime);
  static void OnBlessFrozenFreezeStop(Fighter& fighter);
  static void OnDogAxeStayStart(Fighter* fighter, int bulletGID, int totalTime);
  static void OnDogAxeStayEnd(Fighter* fighter, int bulletGID);
  static void OnDamage(const RoleSnapshot& casterSnapshot, const DamageResult& damageResult);
  static int GetEquipmentAffixCount(int affixType);
  static int GetEquipmentSkeletonTotalLevel(const List<int>& skeletonIDs);
};

}  // namespace Mordane
