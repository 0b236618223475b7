#pragma once
#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/FightOutputManager.h"
#include "mordane/fight/battle/FightEvents.h"

// Shared by the passives that any hero can have. Ratios are in ten-thousandths, and times in milliseconds. Attributes
// stand in lists: type, value, type, value, ...
namespace Mordane {

struct ExtraAttrColumns {
  AttrPairs extraAttrs;  // attributes that it gives: type, value, type, value, ...
};
DESCRIBE(ExtraAttrColumns, extraAttrs)

struct DamageRatioColumns {
  CORRECTS(FightEventArgsDamageResultCorrect,
           extraDamageRatio,       // raises the damage; such ratios of several buffs are added up first
           extraRealDamageRatio,   // further damage that ignores shields, as a share of the damage
           extraDamageMultiRatio)  // raises what extraDamageRatio has made of the damage
};
DESCRIBE(DamageRatioColumns, extraDamageRatio, extraRealDamageRatio, extraDamageMultiRatio)

struct DamageGainColumns {
  int damageRatio = 0;      // extra damage, as a share of it
  int realDamageRatio = 0;  // extra damage that ignores shields, as a share of it
  void AddTo(FightEventArgsDamageResultCorrect& hit) const {
    AddColumn(hit.extraDamageRatio, damageRatio);
    AddColumn(hit.extraRealDamageRatio, realDamageRatio);
  }
};
DESCRIBE(DamageGainColumns, damageRatio, realDamageRatio)

struct FightStackColumns {
  bool isResetWhenFightLeave = false;  // all stacks end whenever a fight begins or ends
  int stackMaxCount = 0;               // below 1 means no limit
  AttrPairs extraAttrsPerStack;        // type, value, type, value, ...; for each stack
};
DESCRIBE(FightStackColumns, isResetWhenFightLeave, stackMaxCount, extraAttrsPerStack)

// Attributes for each level that these skeletons of the hero's equipment have together.
struct SkeletonColumns {
  List<int> skeletonIDs;  // your function NewBattleBagManager_BoneItem_GetTotalLevel tells their levels
  int maxLevel = 0;       // below 1: no limit
  AttrPairs extraAttrsPerLevel;
  const char* FindMistake() const { return skeletonIDs.empty() ? "has no skeletonIDs, so no level counts" : nullptr; }
  int GetLevel() const { return Limited(FightOutputManager::GetEquipmentSkeletonTotalLevel(skeletonIDs), maxLevel); }
};
DESCRIBE(SkeletonColumns, skeletonIDs, maxLevel, extraAttrsPerLevel)

// Returns how many affixes of a type the hero's equipment has, as the scripts tell.
inline int GetAffixCount(EquipmentAffixType type) {
  return FightOutputManager::GetEquipmentAffixCount(static_cast<int>(type));
}

// Columns that choose hits, besides those of Filters.h that choose their target.
struct HitKind {
  bool isCrit, isBackstab;
};
struct CritColumn {
  bool isCrit = false;  // only critical hits
  bool Fits(const HitKind& hit) const { return !isCrit || hit.isCrit; }
};
DESCRIBE(CritColumn, isCrit)
struct CritNumberColumn {
  int isCrit = 0;  // above 0: only critical hits
  bool Fits(const HitKind& hit) const { return isCrit <= 0 || hit.isCrit; }
};
DESCRIBE(CritNumberColumn, isCrit)
struct BackstabColumn {
  bool isBackstabDamage = false;  // only hits from behind
  bool Fits(const HitKind& hit) const { return !isBackstabDamage || hit.isBackstab; }
};
DESCRIBE(BackstabColumn, isBackstabDamage)
using HitFilter = FilterBy<CritColumn, CritNumberColumn, BackstabColumn>;

// Returns whether the row accepts a hit on one target; always true for a row without such columns.
template <class Conf>
bool AcceptsHit(const Conf& conf, const Fighter& target, bool isCrit, bool isBackstab) {
  return HitFilter::Accepts(conf, HitKind{isCrit, isBackstab}) && TargetFilter::Accepts(conf, *target.attrComponent);
}
// The same for a hit that has landed, which must also have taken HP or shield.
template <class Conf>
bool AcceptsHit(const Conf& conf, const DamageResult& hit) {
  return DamageManager::IsCauseActualDamage(hit) &&
         AcceptsHit(conf, *hit.target, hit.type == DamageResultType::Crit, hit.isBackstab);
}

// Calls `use` with the target of each hit that the row accepts and that passes a roll of its own.
template <class C, class F>
void ForEachAcceptedHit(const C& conf, const BuffData& buff, DamageManager::Results hits, F use) {
  for (const DamageResult& hit : hits)
    if (buff.carrier.IsInBattle() && AcceptsHit(conf, hit) && PassesRoll(conf)) use(*hit.target);
}

// Fires effects from the carrier towards a target, with its present attributes. Does nothing once the carrier has left
// the battle.
inline void FireAt(const BuffData& buff, const FightEffectList& effects, Fighter& target) {
  if (!effects.empty() && buff.carrier.IsInBattle())
    buff.Fire(effects, RoleSnapshot(buff.carrier), buff.carrier, target);
}

// Returns all living fighters of other camps than the carrier's, in order of entry. A mask of 0 accepts all kinds.
std::vector<Fighter*> GetLiveEnemies(const BuffData& buff, int64_t unitTypes = 0);

// Answers only after a firing, and then useMaxCount times. Further firings start the count anew.
template <class C, class A>
struct Charged : Answer<C, A> {
  using Answer<C, A>::Answer;
  virtual bool Applies(const A&) const { return true; }
  virtual void Use(A& args, BuffData& buff) const = 0;
  void OnTrigger(BuffData& buff) final { buff.State<int>(this) = this->conf.useMaxCount; }
  void OnEvent(A& args, BuffData& buff) const final {
    int& left = buff.State<int>(this);
    if (left <= 0 || !Applies(args)) return;
    --left;
    Use(args, buff);
  }
};

}  // namespace Mordane
