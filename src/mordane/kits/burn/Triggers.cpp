#include "mordane/buffs/Triggers.h"

#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightEvents.h"

// Triggers of the blessing of fire.
namespace Mordane {

// Fires by chance at a strike that hurts a burning target. The chance grows with the stacks of the strongest burn.
struct MDynamicBuffTriggerConfBlessBurnSkillHitPropByBurnStack : MDynamicBuffTriggerConfOf<5101, RestColumn> {
  int InitProbability = 0;
  int incrProbPerStack = 0;
  int maxProbability = 0;  // 0: never
};
DESCRIBE(MDynamicBuffTriggerConfBlessBurnSkillHitPropByBurnStack, InitProbability, incrProbPerStack, maxProbability)
struct MDynamicBuffTriggerBlessBurnSkillHitPropByBurnStack final
    : EventTrigger<MDynamicBuffTriggerConfBlessBurnSkillHitPropByBurnStack, FightEventArgsDamage> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData&) const override {
    if (!GetUsedSkill(args)) return false;
    int stacks = 0;
    for (const DamageResult& result : args.damageResults)
      if (DamageManager::IsCauseActualDamage(result))
        stacks = std::max(stacks, result.target->attrComponent->GetAttr(AttrType::BlessBurnEffectStackCount));
    const int probability = Saturated(conf.InitProbability + int64_t{stacks} * conf.incrProbPerStack);
    return stacks > 0 && Roll(std::min(conf.maxProbability, probability));
  }
};

extern const Rows BurnTriggers = {
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerBlessBurnSkillHitPropByBurnStack>(),
};

}  // namespace Mordane
