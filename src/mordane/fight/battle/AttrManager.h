#pragma once
#include <optional>

#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

// Changes HP, shield and the other attributes of fighters, with all that follows: death, events, numbers on the screen.
// An amount is the sum of a value and a ratio, which counts ten-thousandths of the maximum. `casterGID` is the
// CharacterID of who did it, or 0. A result of false means that nothing changed.
class AttrManager : public Corvane::Singleton<AttrManager> {
 public:
  static int GetAttr(const AttrTable& attrs, AttrType type);
  static void SetAttr(Fighter& fighter, AttrType type, int value);
  // Adds to an attribute: an effect adds 1 when it begins and -1 when it ends. Ignores HP and Shield, see AddHP and
  // AddShield.
  static void ModifyAttr(Fighter& fighter, AttrType type, int64_t delta);
  static void ModifyAttrs(Fighter& fighter, const List<int>& pairs, int count);  // type, value, type, value, ...
  static void ModifyAttrs(AttrTable& attrs, const List<int>& pairs, int count);  // of a plain table, without events

  static void SetHP(Fighter& fighter, int hpValue, int casterGID);  // nobody dies of it: see CheckDead
  // Heals. With `isUseHPExtraRatio`, the attribute HPExtraRatio raises the amount; with `isShowTips`, a number shows
  // it.
  static bool AddHP(Fighter& fighter, int hpValue, int hpRatio, bool isUseHPExtraRatio, bool isShowTips);
  // Takes HP away, and kills a fighter who has none left.
  static bool CostHP(Fighter& fighter, int hpValue, int hpRatio, int casterGID, bool isShowTips);
  static void SetShield(Fighter& fighter, int value);
  // Restores shield, up to the maximum. With `isUseShieldExtraRatio`, the attribute ShieldExtraRatio raises the amount.
  static bool AddShield(Fighter& fighter, int addValue, int addRatio, bool isUseShieldExtraRatio);
  // Takes shield away. `isBeDamaged` tells whether a hit did it.
  static bool CostShield(Fighter& fighter, int costValue, int costRatio, bool isBeDamaged);

  // Kills the fighter if it has no HP left, unless one of its buffs saves it. CheckAfterDead follows at the end of the
  // tick.
  static void CheckDead(Fighter& fighter, int casterGID);
  static void CheckAfterDead(Fighter& fighter);  // finishes a death at once: clears the buffs and tells the script
  static void KillEntity(Fighter& fighter, bool isForce, int casterGID);  // with `isForce`, its buffs can't save it
  // Brings back a dead fighter, with this much HP. It stays in the state Death until the scripts switch it.
  static void ResurrectEntity(Fighter& fighter, int hpValue, int hpRatio);
  static void RevertEntity(Fighter& fighter, int hpValue, int shieldValue);  // restores saved values
  static bool IsDead(const Fighter& fighter);
  // Releases the followers who are inside this fighter, and those in its summons.
  static void Clear(Fighter& fighter) { CheckRevertSoldiers(fighter), RevertAllSoldiers(fighter); }
  static void CheckRevertSoldiers(Fighter& fighter);  // for a summon that ends: releases its followers
  static void RevertAllSoldiers(Fighter& leader);     // releases the followers in all its summons

  static bool TestSpecialState(int64_t specialStates, int64_t state) { return (specialStates & state) != 0; }
  // Begins or ends EntitySpecialState bits, and tells the buffs that wait for it.
  static void EnableSpecialState(Fighter& fighter, int64_t state, bool isEnable, int casterGID);

  // Returns the attributes that a row of table_battleattribute gives at a level, or null if there is no such row.
  static std::optional<AttrTable> GetCharacterAttrs(int attributeId, int level);
  // Returns what a fighter of such a row gains between two levels, or null if there is no such row.
  static std::optional<AttrTable> GetCharacterDiffAttr(int attributeId, int oldLevel, int newLevel);
  // Returns an attribute at level `x`. `a` is its value at level 1, and `rates` the factors of t^3, t^2 and t in a
  // hundred times its growth, where t is x - 1. The result is 0 if there are not three of them.
  static int CalcAttrValue(int a, const List<float>& rates, int x);
  static int GetInitMoveSpeed(int attrID);  // the column moveSpeed of a row of table_battleattribute; 0 without a row
  static bool IsMovingState(const Fighter& fighter);
};
DESCRIBE_CLASS(AttrManager)

}  // namespace Mordane
