#pragma once
#include "fight/DamageManager.h"

namespace Mordane {

class Character;

// Tells scripts about the fight, and asks them for values. If the script or its function is missing, nothing happens
// and the answer is 0.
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

}  // namespace Mordane
