#include "mordane/buffs/passives/Passive.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/battle/Followers.h"
#include "mordane/math/FightMathUtils.h"

// Passives that change single hits: with attributes before the formula, or with ratios after it. Nothing that they add
// outlasts the hit.
namespace Mordane {

struct UseCountColumn {
  int useCount = 0;  // strikes after which the buff finishes; below 1 means no limit
};
DESCRIBE(UseCountColumn, useCount)

namespace {

using AttrArgs = FightEventArgsDamageExtraAttr;
using RatioArgs = FightEventArgsDamageResultCorrect;

template <class C>
bool AcceptsHit(const C& conf, const AttrArgs& args) {
  return Mordane::AcceptsHit(conf, args.target, false, args.isBackstab);
}
template <class C>
bool AcceptsHit(const C& conf, const RatioArgs& args) {
  return Mordane::AcceptsHit(conf, args.damageTarget, args.damageResultType == DamageResultType::Crit, args.isBackstab);
}

// Adds to each strike that the row accepts, if it passes the test of its kind and then the row's roll. A row with a
// useCount finishes its buff after that many strikes. Each firing of a trigger starts the count anew.
template <class C, class A>
struct DamageAddOn : Answer<C, A> {
  using Answer<C, A>::Answer;
  virtual bool Passes(const A&, const BuffData&) const { return true; }
  virtual void AddTo(A& args, const BuffData& buff) const = 0;
  virtual bool CountsRushAsCommon() const { return false; }  // if true, a rush attack may pass as a common one

  void Apply(BuffData& buff) final {
    ResetUses(buff, this);
    Answer<C, A>::Apply(buff);
  }
  void OnEvent(A& args, BuffData& buff) const final {
    const C& row = this->conf;
    if (!GetAcceptedSkill(row, args, CountsRushAsCommon() ? &buff.carrier : nullptr) || !AcceptsHit(row, args) ||
        !Passes(args, buff) || !PassesRoll(row))
      return;
    AddTo(args, buff);
    if (const auto* uses = ColumnsOf<UseCountColumn>(row)) CountUseOrFinish(buff, this, uses->useCount);
  }
};

template <class C>
struct AddsAttrs : DamageAddOn<C, AttrArgs> {
  using DamageAddOn<C, AttrArgs>::DamageAddOn;
  void AddTo(AttrArgs& args, const BuffData&) const override {
    AttrManager::ModifyAttrs(args.casterAttrs, this->conf.extraAttrs, 1);
  }
};
template <class C>
struct AddsRatios : DamageAddOn<C, RatioArgs> {
  using DamageAddOn<C, RatioArgs>::DamageAddOn;
  void AddTo(RatioArgs& args, const BuffData&) const override { this->conf.AddTo(args); }
};

template <class Body>
struct OnlyBullets final : Body {
  using Body::Body;
  bool Passes(const typename Body::Args& args, const BuffData&) const override {
    return args.damageSourceType == DamageSourceType::Bullet;
  }
};

float GetSqrDistance(const BuffData& buff, const Fighter& target) {
  return FightMathUtils::SqrDistance2D(buff.carrier.GetPosition(), target.GetPosition());
}

}  // namespace

// Attributes

// Gives each strike attributes, if wanted only from behind or for a target of some HP, shield or special states.
struct BuffResultConfHeroDamageExtraAttr
    : BuffResultConfOf<7010, SkillTypeColumn, SkillBlessColumn, TargetStateColumn, TargetShieldColumn,
                       TargetMinHPColumn, TargetMaxHPColumn, BackstabColumn, UseCountColumn> {
  int targetSpecialStateCountGTE = 0;     // least number of special states that the target is in
  int64_t soldierNotFollowUnitTypes = 0;  // only while no follower of these kinds is ready
  AttrPairs attrs;
};
DESCRIBE(BuffResultConfHeroDamageExtraAttr, targetSpecialStateCountGTE, soldierNotFollowUnitTypes, attrs)
struct BuffResultHeroDamageExtraAttr final : DamageAddOn<BuffResultConfHeroDamageExtraAttr, AttrArgs> {
  using DamageAddOn::DamageAddOn;
  bool Passes(const Args& args, const BuffData& buff) const override {
    return conf.targetHPRatioLTE >= 0 &&  // here a negative limit accepts no target
           args.target.attrComponent->GetSpecialStateCount() >= conf.targetSpecialStateCountGTE &&
           (conf.soldierNotFollowUnitTypes == 0 ||
            !IsExistsFollowSoldiersSkillValidByUnitTypes(buff.carrier, conf.soldierNotFollowUnitTypes));
  }
  void AddTo(Args& args, const BuffData&) const override { AttrManager::ModifyAttrs(args.casterAttrs, conf.attrs, 1); }
};

// Changes attributes of the carrier for a strike that it takes.
struct BuffResultConfHeroBeDamagedExtraAttr : BuffResultConfOf<7011, TypesAndBlessColumns, ExtraAttrColumns> {
  bool isBulletDamage = false, isMovingState = false;
};
DESCRIBE(BuffResultConfHeroBeDamagedExtraAttr, isBulletDamage, isMovingState)
struct BuffResultHeroBeDamagedExtraAttr final
    : Answer<BuffResultConfHeroBeDamagedExtraAttr, FightEventArgsBeDamagedExtraAttr> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    if (GetAcceptedSkill(conf, args) && (!conf.isBulletDamage || args.damageSourceType == DamageSourceType::Bullet) &&
        (!conf.isMovingState || AttrManager::IsMovingState(buff.carrier)))
      AttrManager::ModifyAttrs(args.targetAttrs, conf.extraAttrs, 1);
  }
};

// Gives each strike attributes by chance, once for every targetHPRatioPerLost of its HP that the target lacks.
struct BuffResultConfHeroDamageExtraAttrByTargetHPRatioLost
    : BuffResultConfOf<7016, SkillColumns, RollColumns, UseCountColumn, ExtraAttrColumns> {
  int targetHPRatioPerLost = 0;  // lost share of HP for each stack; below 1 means a single stack
  int stackMaxCount = 0;         // below 1: no limit
};
DESCRIBE(BuffResultConfHeroDamageExtraAttrByTargetHPRatioLost, targetHPRatioPerLost, stackMaxCount)
struct BuffResultHeroDamageExtraAttrByTargetHPRatioLost final
    : DamageAddOn<BuffResultConfHeroDamageExtraAttrByTargetHPRatioLost, AttrArgs> {
  using DamageAddOn::DamageAddOn;
  void AddTo(Args& args, const BuffData&) const override {
    const int lost = args.target.attrComponent->GetHPLostRatio(), step = conf.targetHPRatioPerLost;
    AttrManager::ModifyAttrs(args.casterAttrs, conf.extraAttrs,
                             step < 1 ? 1 : GetStackCount(lost, step, conf.stackMaxCount));
  }
};

// Always adds `attrs`. Then it may add extraAttrs by chance, and after those one of two bonuses to critical damage.
struct BuffResultConfHeroDamageExtraAttrProb : BuffResultConfOf<7053, TypesAndBlessColumns, ExtraAttrColumns> {
  AttrPairs attrs;                                                         // if left out, the row does nothing at all
  int probability = 0;                                                     // of extraAttrs
  int probability1 = 0, probability2 = 0, extraCrit1 = 0, extraCrit2 = 0;  // there is no bonus if any of the four is 0
};
DESCRIBE(BuffResultConfHeroDamageExtraAttrProb, attrs, probability, probability1, probability2, extraCrit1, extraCrit2)
struct BuffResultHeroDamageExtraAttrProb final : DamageAddOn<BuffResultConfHeroDamageExtraAttrProb, AttrArgs> {
  using DamageAddOn::DamageAddOn;
  bool Passes(const Args&, const BuffData&) const override { return !conf.attrs.IsAbsent(); }
  void AddTo(Args& args, const BuffData&) const override {
    AttrManager::ModifyAttrs(args.casterAttrs, conf.attrs, 1);
    if (!conf.extraAttrs.empty() && !Roll(conf.probability)) return;
    AttrManager::ModifyAttrs(args.casterAttrs, conf.extraAttrs, 1);
    if (conf.probability1 == 0 || conf.probability2 == 0 || conf.extraCrit1 == 0 || conf.extraCrit2 == 0) return;
    if (Roll(conf.probability1))
      args.casterAttrs.Add(AttrType::CriDam, conf.extraCrit1);
    else if (Roll(conf.probability2))
      args.casterAttrs.Add(AttrType::CriDam, conf.extraCrit2);
  }
};

// Gives the hits of shots attributes by chance.
struct BuffResultConfHeroDamageExtraAttrBullet
    : BuffResultConfOf<7057, TypesAndBlessColumns, RollColumns, ExtraAttrColumns> {};
DESCRIBE(BuffResultConfHeroDamageExtraAttrBullet)

struct CommonAttrAddOnColumns : Joined<ExtraAttrColumns, TargetStateColumn, BackstabColumn, UseCountColumn> {};
DESCRIBE(CommonAttrAddOnColumns)
// Gives each strike attributes by chance, if wanted only from behind or for a target in a special state.
struct BuffResultConfHeroDamageExtraAttrCommon
    : BuffResultConfOf<7060, SkillColumns, RollColumns, CommonAttrAddOnColumns> {};
DESCRIBE(BuffResultConfHeroDamageExtraAttrCommon)
// Gives each strike attributes by chance, if wanted only from behind or for a target with a shield or in a special
// state.
struct MDynamicBuffResultConfHeroDamageExtraAttrCommon
    : MDynamicBuffResultConfOf<7060, DynamicSkillColumns, TargetShieldColumn, RollColumns, CommonAttrAddOnColumns> {};
DESCRIBE(MDynamicBuffResultConfHeroDamageExtraAttrCommon)

struct DistanceBandColumns : Joined<ExtraAttrColumns, SkillRangeColumn> {
  float distanceLTE = 0, distanceGTE = 0;  // 0: no limit on that side
};
DESCRIBE(DistanceBandColumns, distanceLTE, distanceGTE)
// Gives each strike attributes by chance if the target is between distanceGTE and distanceLTE away from the carrier.
struct BuffResultConfHeroDamageExtraAttrByDistance
    : BuffResultConfOf<7061, SkillColumns, RollColumns, DistanceBandColumns> {};
DESCRIBE(BuffResultConfHeroDamageExtraAttrByDistance)
// Gives each strike attributes by chance if the target is between distanceGTE and distanceLTE away from the carrier.
struct MDynamicBuffResultConfHeroDamageExtraAttrByDistance
    : MDynamicBuffResultConfOf<7061, DynamicSkillColumns, RollColumns, DistanceBandColumns> {};
DESCRIBE(MDynamicBuffResultConfHeroDamageExtraAttrByDistance)
template <class C>
struct HeroDamageExtraAttrByDistance final : AddsAttrs<C> {
  using AddsAttrs<C>::AddsAttrs;
  bool Passes(const AttrArgs& args, const BuffData& buff) const override {
    const DistanceBandColumns& band = this->conf;
    const float squared = GetSqrDistance(buff, args.target);
    return squared >= FightMathUtils::Sqr(band.distanceGTE) &&
           (FightMathUtils::IsZeroApproximate(band.distanceLTE) || squared <= FightMathUtils::Sqr(band.distanceLTE));
  }
};

// Gives each strike attributes, once for each level that these skeletons of the hero's equipment have together. A
// function of your scripts tells it: NewBattleBagManager_BoneItem_GetTotalLevel.
struct MDynamicBuffResultConfHeroDamageExtraAttrByEquipmentSkeletonTotalLevel
    : MDynamicBuffResultConfOf<8024, DynamicSkillColumns, SkeletonColumns> {};
DESCRIBE(MDynamicBuffResultConfHeroDamageExtraAttrByEquipmentSkeletonTotalLevel)
struct MDynamicBuffResultHeroDamageExtraAttrByEquipmentSkeletonTotalLevel final
    : DamageAddOn<MDynamicBuffResultConfHeroDamageExtraAttrByEquipmentSkeletonTotalLevel, AttrArgs> {
  using DamageAddOn::DamageAddOn;
  void AddTo(Args& args, const BuffData&) const override {
    AttrManager::ModifyAttrs(args.casterAttrs, conf.extraAttrsPerLevel, conf.GetLevel());
  }
};

// Ratios

// Raises the damage of each strike by chance, also for the HP that the target or the carrier has lost.
struct BuffResultConfHeroDamageResultCorrect
    : BuffResultConfOf<7012, SkillTypeColumn, SkillBlessColumn, SkillGroupColumn, TargetStateColumn, TargetShieldColumn,
                       TargetStiffColumn, TargetMaxHPColumn, CritColumn, RollColumns, DamageGainColumns> {
  int hpLoseDamageRatio = 0;        // divides a bonus that grows as the carrier's own HP falls; 0: no such bonus
  int targetHPLostDamageRatio = 0;  // grows with the HP that the target has lost, up to this
};
DESCRIBE(BuffResultConfHeroDamageResultCorrect, hpLoseDamageRatio, targetHPLostDamageRatio)
struct BuffResultHeroDamageResultCorrect final : DamageAddOn<BuffResultConfHeroDamageResultCorrect, RatioArgs> {
  using DamageAddOn::DamageAddOn;
  void AddTo(Args& args, const BuffData& buff) const override {
    const int64_t own = buff.GetAttr(AttrType::HPRatio), targets = args.damageTarget.attrComponent->GetHPRatio();
    int64_t ratio = int64_t{conf.damageRatio} + PartOf(conf.targetHPLostDamageRatio, 10000 - targets);
    if (conf.hpLoseDamageRatio != 0) ratio += (10000 * 10000 - own * own) / conf.hpLoseDamageRatio;
    AddColumn(args.extraDamageRatio, Saturated(ratio));
    AddColumn(args.extraRealDamageRatio, conf.realDamageRatio);
  }
};

// Raises the damage of each strike by chance if the target is at least distanceGTE away from the carrier.
struct BuffResultConfHeroDamageResultCorrectByDistance : BuffResultConfOf<7013, SkillTypesColumn, RollColumns> {
  int damageRatio = 0;
  float distanceGTE = 0;
};
DESCRIBE(BuffResultConfHeroDamageResultCorrectByDistance, damageRatio, distanceGTE)
struct BuffResultHeroDamageResultCorrectByDistance final
    : DamageAddOn<BuffResultConfHeroDamageResultCorrectByDistance, RatioArgs> {
  using DamageAddOn::DamageAddOn;
  bool CountsRushAsCommon() const override { return true; }
  bool Passes(const Args& args, const BuffData& buff) const override {
    return conf.distanceGTE <= 0 || GetSqrDistance(buff, args.damageTarget) >= FightMathUtils::Sqr(conf.distanceGTE);
  }
  void AddTo(Args& args, const BuffData&) const override { AddColumn(args.extraDamageRatio, conf.damageRatio); }
};

// While the carrier's HP is low: a chance of double damage, and half that chance of triple damage.
struct BuffResultConfHeroDamageResultCorrectByLeftHPRatio : BuffResultConfOf<7014, SkillTypesColumn> {
  int hpRatioLTE = 0, initProbability = 0;
  int hpRatioPerLost = 0;     // a step: share of HP that is missing below hpRatioLTE
  int probabilityPerAdd = 0;  // what each such step takes off the chance
};
DESCRIBE(BuffResultConfHeroDamageResultCorrectByLeftHPRatio, hpRatioLTE, initProbability, hpRatioPerLost,
         probabilityPerAdd)
struct BuffResultHeroDamageResultCorrectByLeftHPRatio final
    : DamageAddOn<BuffResultConfHeroDamageResultCorrectByLeftHPRatio, RatioArgs> {
  using DamageAddOn::DamageAddOn;
  bool CountsRushAsCommon() const override { return true; }
  bool Passes(const Args&, const BuffData& buff) const override {
    return buff.GetAttr(AttrType::HPRatio) <= conf.hpRatioLTE;
  }
  void AddTo(Args& args, const BuffData& buff) const override {
    int64_t chance = conf.initProbability;
    if (conf.hpRatioPerLost > 0)
      chance +=
          (int64_t{buff.GetAttr(AttrType::HPRatio)} - conf.hpRatioLTE) / conf.hpRatioPerLost * conf.probabilityPerAdd;
    const int draw = FightBattleManager::RandPourDixMille();
    AddColumn(args.extraDamageRatio, draw < chance / 2 ? 20000 : draw < chance + chance / 2 ? 10000 : 0);
  }
};

// Raises the damage of each strike by damageRatio for every perDistance meters between the carrier and the target.
struct BuffResultConfHeroDamageResultCorrectPerDistance : BuffResultConfOf<7015, SkillTypesColumn> {
  int damageRatio = 0;  // for each full step
  float perDistance = 0;
};
DESCRIBE(BuffResultConfHeroDamageResultCorrectPerDistance, damageRatio, perDistance)
struct BuffResultHeroDamageResultCorrectPerDistance final
    : DamageAddOn<BuffResultConfHeroDamageResultCorrectPerDistance, RatioArgs> {
  using DamageAddOn::DamageAddOn;
  bool CountsRushAsCommon() const override { return true; }
  bool Passes(const Args&, const BuffData&) const override { return conf.perDistance > 0; }
  void AddTo(Args& args, const BuffData& buff) const override {
    const int64_t steps = Truncated(std::sqrt(GetSqrDistance(buff, args.damageTarget)) / conf.perDistance);
    AddColumn(args.extraDamageRatio, Saturated(steps * conf.damageRatio));
  }
};

// Raises the damage of each strike by chance, if wanted only of a critical one or for a target in a special state.
struct BuffResultConfHeroDamageResultCorrectCommon
    : BuffResultConfOf<7062, SkillColumns, TargetStateColumn, CritNumberColumn, RollColumns, UseCountColumn,
                       DamageRatioColumns> {};
DESCRIBE(BuffResultConfHeroDamageResultCorrectCommon)
// Raises the damage of each strike, if wanted only of a critical one or for a target of some type, state, HP or shield.
struct MDynamicBuffResultConfHeroDamageResultCorrectCommon
    : MDynamicBuffResultConfOf<7062, DynamicSkillColumns, TargetColumns, TargetStiffColumn, TargetShieldColumn,
                               TargetMinHPColumn, TargetMaxHPColumn, CritColumn, OptionalRollColumns,
                               DamageRatioColumns> {};
DESCRIBE(MDynamicBuffResultConfHeroDamageResultCorrectCommon)

// Raises the damage of the hits of shots by chance.
struct MDynamicBuffResultConfHeroDamageResultCorrectBullet
    : MDynamicBuffResultConfOf<8001, TypesAndBlessColumns, RollColumns> {
  CORRECTS(FightEventArgsDamageResultCorrect, extraDamageRatio,
           extraRealDamageRatio)  // further damage that ignores shields, as a share of the damage
};
DESCRIBE(MDynamicBuffResultConfHeroDamageResultCorrectBullet, extraDamageRatio, extraRealDamageRatio)

// For each strike, one draw picks one of several damage ratios, or none.
struct BuffResultConfHeroDamageResultCorrectProbGroup : BuffResultConfOf<7063, SkillColumns, TargetStateColumn> {
  List<int> extraDamageRatioProbGroups;  // chance in ten-thousandths, ratio, chance, ratio, ...
};
DESCRIBE(BuffResultConfHeroDamageResultCorrectProbGroup, extraDamageRatioProbGroups)
// For each strike, one draw picks one of several damage ratios, or none.
struct MDynamicBuffResultConfHeroDamageResultCorrectProbGroup
    : MDynamicBuffResultConfOf<7063, DynamicSkillColumns, TargetColumns, CritColumn> {
  List<int> extraDamageRatioProbGroups;  // chance in ten-thousandths, ratio, chance, ratio, ...
};
DESCRIBE(MDynamicBuffResultConfHeroDamageResultCorrectProbGroup, extraDamageRatioProbGroups)
template <class C>
struct HeroDamageResultCorrectProbGroup final : DamageAddOn<C, RatioArgs> {
  using DamageAddOn<C, RatioArgs>::DamageAddOn;
  bool Passes(const RatioArgs&, const BuffData&) const override {
    return !this->conf.extraDamageRatioProbGroups.IsAbsent();
  }
  void AddTo(RatioArgs& args, const BuffData&) const override {
    const List<int>& groups = this->conf.extraDamageRatioProbGroups;
    int64_t draw = FightBattleManager::RandPourDixMille();
    if (this->IsDynamic) {  // its groups end at the top of the range; those of a plain row begin at the bottom
      draw -= 10000;
      for (size_t i = 0; i < groups.size(); i += 2) draw += groups[i];
      if (draw < 0) return;
    }
    for (size_t i = 1; i < groups.size(); i += 2) {
      if (draw < groups[i - 1]) return AddColumn(args.extraDamageRatio, groups[i]);
      draw -= groups[i - 1];
    }
  }
};

extern const Rows DamagePassives = {
    BuffResults::RowOf<BuffResultHeroDamageExtraAttr>(),
    BuffResults::RowOf<BuffResultHeroBeDamagedExtraAttr>(),
    BuffResults::RowOf<BuffResultHeroDamageExtraAttrByTargetHPRatioLost>(),
    BuffResults::RowOf<BuffResultHeroDamageExtraAttrProb>(),
    BuffResults::RowOf<OnlyBullets<AddsAttrs<BuffResultConfHeroDamageExtraAttrBullet>>>(),
    BuffResults::RowOf<AddsAttrs<BuffResultConfHeroDamageExtraAttrCommon>>(),
    BuffResults::RowOf<HeroDamageExtraAttrByDistance<BuffResultConfHeroDamageExtraAttrByDistance>>(),
    BuffResults::RowOf<BuffResultHeroDamageResultCorrect>(),
    BuffResults::RowOf<BuffResultHeroDamageResultCorrectByDistance>(),
    BuffResults::RowOf<BuffResultHeroDamageResultCorrectByLeftHPRatio>(),
    BuffResults::RowOf<BuffResultHeroDamageResultCorrectPerDistance>(),
    BuffResults::RowOf<AddsRatios<BuffResultConfHeroDamageResultCorrectCommon>>(),
    BuffResults::RowOf<HeroDamageResultCorrectProbGroup<BuffResultConfHeroDamageResultCorrectProbGroup>>(),
    MDynamicBuffResults::RowOf<AddsAttrs<MDynamicBuffResultConfHeroDamageExtraAttrCommon>>(),
    MDynamicBuffResults::RowOf<HeroDamageExtraAttrByDistance<MDynamicBuffResultConfHeroDamageExtraAttrByDistance>>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroDamageExtraAttrByEquipmentSkeletonTotalLevel>(),
    MDynamicBuffResults::RowOf<AddsRatios<MDynamicBuffResultConfHeroDamageResultCorrectCommon>>(),
    MDynamicBuffResults::RowOf<OnlyBullets<AddsRatios<MDynamicBuffResultConfHeroDamageResultCorrectBullet>>>(),
    MDynamicBuffResults::RowOf<
        HeroDamageResultCorrectProbGroup<MDynamicBuffResultConfHeroDamageResultCorrectProbGroup>>(),
};

}  // namespace Mordane
