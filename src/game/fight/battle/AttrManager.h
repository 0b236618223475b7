#pragma once
#include "fight/battle/AttrComponent.h"
#include "foundation/Singleton.h"

namespace Mordane {

class Battle;

// Reads attributes: computes the Final ones from their parts and applies limits.
class AttrGetManager {
 public:
  static int GetAttr(const AttrTable& attrs, AttrType type);
  static bool IsLimited(AttrType type);  // whether reads are limited; the stored value is not
};

// Writes attributes and what depends on them: limits, dependent values, script callbacks, fight events.
class AttrSetManager {
 public:
  static void SetAttr(Character& entity, AttrType type, int value);
};

// Everything the fight does with HP, shield, death and the other attributes. Ratios are ten-thousandths of the maximum.
// A result of false means that nothing changed.
class AttrManager : public Corvane::Singleton<AttrManager> {
 public:
  static int GetAttr(const AttrTable& attrs, AttrType type) { return AttrGetManager::GetAttr(attrs, type); }
  static void SetAttr(Character& entity, AttrType type, int value) { AttrSetManager::SetAttr(entity, type, value); }
  // Adds to the stored value: an effect adds 1 when it begins and -1 when it ends. Ignores HP and shield, which have
  // functions of their own below.
  static void ModifyAttr(Character& entity, AttrType type, int64_t delta);
  static void ModifyAttrs(Character& entity, const List<int>& pairs, int count);  // type, value, type, value, ...
  static void ModifyAttrs(AttrTable& attrs, const List<int>& pairs, int count);   // of a plain table, without events

  static void SetHP(Character& entity, int hpValue, int casterGID);  // no death check
  static bool AddHP(Character& entity, int hpValue, int hpRatio, bool isUseHPExtraRatio, bool isShowTips);
  static bool CostHP(Character& entity, int hpValue, int hpRatio, int casterGID, bool isShowTips);
  static void SetShield(Character& entity, int value);
  static bool AddShield(Character& entity, int addValue, int addRatio, bool isUseShieldExtraRatio);
  static bool CostShield(Character& entity, int costValue, int costRatio, bool isBeDamaged);

  // Death has two stages: CheckDead as soon as HP is lost, which buffs may prevent, and CheckAfterDead at the end of
  // the tick.
  static void CheckDead(Character& entity, int casterGID);
  static void CheckAfterDead(Character& entity);
  static void KillEntity(Character& entity, bool isForce, int casterGID);  // if forced, its buffs can't save it
  static void ResurrectEntity(Character& entity, int hpValue, int hpRatio);
  static void RevertEntity(Character& entity, int hpValue, int shieldValue);  // restores saved values
  static bool IsDead(const Character& entity);
  static void Clear(Character& entity) { CheckRevertSoldiers(entity), RevertAllSoldiers(entity); }
  static void CheckRevertSoldiers(Character& entity);  // for a summon that ends: releases its followers
  static void RevertAllSoldiers(Character& leader);    // releases the followers in all its summons

  static bool TestSpecialState(int64_t specialStates, int64_t state) { return (specialStates & state) != 0; }
  static void EnableSpecialState(Character& entity, int64_t state, bool isEnable, int casterGID);

  // The attributes of a row of table_battleattribute at a level, and their difference between two levels. Empty if
  // there is no such row.
  static std::optional<AttrTable> GetCharacterAttrs(int attributeId, int level);
  static std::optional<AttrTable> GetCharacterDiffAttr(int attributeId, int oldLevel, int newLevel);
  static int CalcAttrValue(int a, const List<float>& rates, int x);
  static int GetInitMoveSpeed(int attrID);
  static bool IsMovingState(const Character& entity);
};
DESCRIBE_CLASS(AttrManager)

}  // namespace Mordane
