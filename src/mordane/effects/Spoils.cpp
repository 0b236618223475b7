#include "mordane/effects/EffectFrame.h"
#include "mordane/fight/FightUtility.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/math/Ratio.h"

// Effects by which any hero takes something from its target: the shield, or a reward.
namespace Mordane {

// Takes shield from the target.
struct FightEffectConfHeroBreakTargetShield : FightEffectConfOf<702> {
  int breakMaxShield = 0;  // below 1: all of it
};
DESCRIBE(FightEffectConfHeroBreakTargetShield, breakMaxShield)
struct FightEffectHeroBreakTargetShield final : EffectOf<FightEffectConfHeroBreakTargetShield> {
  using EffectOf::EffectOf;
  void Fire(const EffectTrigger& on) const override {
    if (!on.HasTarget()) return;
    const bool isAll = conf.breakMaxShield <= 0;
    AttrManager::CostShield(*on.target, isAll ? 0 : conf.breakMaxShield, isAll ? 10000 : 0, true);
  }
};

// Takes shield from the target, and gives a part of it to the caster.
struct FightEffectConfHeroAbsorbTargetShield : FightEffectConfOf<704> {
  int probability = 0;            // not read
  int targetShieldCostRatio = 0;  // of the target's maximum
  int targetShieldCostMaxValue = 0;
  int shieldAbsorbRatio = 0;  // share of what was taken that the caster gets
  const char* FindOwnMistake() const override {
    if (targetShieldCostRatio <= 0) return "has no targetShieldCostRatio, so it takes nothing";
    return targetShieldCostMaxValue > 0 ? nullptr : "has no targetShieldCostMaxValue, so it takes nothing";
  }
};
DESCRIBE(FightEffectConfHeroAbsorbTargetShield, probability, targetShieldCostRatio, targetShieldCostMaxValue,
         shieldAbsorbRatio)
struct FightEffectHeroAbsorbTargetShield final : EffectOf<FightEffectConfHeroAbsorbTargetShield> {
  using EffectOf::EffectOf;
  void Fire(const EffectTrigger& on) const override {
    if (!on.HasTarget()) return;
    const AttrComponent& attr = *on.target->attrComponent;
    const int taken = std::min({attr.GetAttr(AttrType::Shield), conf.targetShieldCostMaxValue,
                                PartOf(attr.GetAttr(AttrType::FinalMaxShield), conf.targetShieldCostRatio)});
    if (!AttrManager::CostShield(*on.target, taken, 0, true)) return;
    if (Fighter* caster = on.GetCaster(); caster && !AttrManager::IsDead(*caster))
      AttrManager::AddShield(*caster, PartOf(taken, conf.shieldAbsorbRatio), 0, false);
  }
};

// The scripts make the drop: their function HitMonsterDrop gets the target's CharacterID, rewardID and rewardCount.
struct FightEffectConfHeroDropRewardItem : FightEffectConfOf<703, ChanceColumns> {
  int rewardID = 0;
  int rewardCount = 0;
};
DESCRIBE(FightEffectConfHeroDropRewardItem, rewardID, rewardCount)
struct FightEffectHeroDropRewardItem final : EffectOf<FightEffectConfHeroDropRewardItem> {
  using EffectOf::EffectOf;
  void Fire(const EffectTrigger& on) const override {
    if (on.Succeeds(conf.probability))
      FightUtility::OnEntityDropRewardItem(on.GetTargetGID(), conf.rewardID, conf.rewardCount);
  }
};

extern const Rows SpoilEffects = {
    FightEffects::RowOf<FightEffectHeroBreakTargetShield>(),
    FightEffects::RowOf<FightEffectHeroAbsorbTargetShield>(),
    FightEffects::RowOf<FightEffectHeroDropRewardItem>(),
};

}  // namespace Mordane
