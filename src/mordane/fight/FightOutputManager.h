#pragma once
#include "mordane/fight/DamageManager.h"

namespace Mordane {

class Fighter;

// Tells scripts about the fight, and asks them for values. If the script or its function is missing, nothing happens
// and the answer is 0.
class FightOutputManager {
 public:
  static void EnterBubblePrisonState(Fighter& entity, int totalTime, int clickCount);
  static void LeaveBubblePrisonState(Fighter& entity);
  static void LeopardChargeArrowCountNotify(Fighter& entity, int count);
  static void LeopardChargeArrowCountCloseNotify(Fighter& entity);
  static void OnBlessFrozenFreezeStart(Fighter& entity, int totalTime);
  static void OnBlessFrozenFreezeStop(Fighter& entity);
  static void OnDogAxeStayStart(Fighter* entity, int bulletGID, int totalTime);
  static void OnDogAxeStayEnd(Fighter* entity, int bulletGID);
  static void OnDamage(const RoleSnapshot& casterSnapshot, const DamageResult& damageResult);
  static int GetEquipmentAffixCount(int affixType);
  static int GetEquipmentSkeletonTotalLevel(const List<int>& skeletonIDs);
};

}  // namespace Mordane
