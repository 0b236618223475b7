#include "effects/EffectFrame.h"
#include "kits/tiger/Events.h"

namespace Mordane {

// Fills the meter of a target that has one. Without a probability it always does.
struct FightEffectConfHeroTigerBeInjuredAddTarget : FightEffectConfOf<1251, ChanceColumns> {
  int beInjuredValue = 0;
  bool isAddToTopLimit = false;  // a whole meter, whatever the value; only that of a dynamic buff heeds it
};
DESCRIBE(FightEffectConfHeroTigerBeInjuredAddTarget, beInjuredValue, isAddToTopLimit)
struct FightEffectHeroTigerBeInjuredAddTarget final : EffectOf<FightEffectConfHeroTigerBeInjuredAddTarget> {
  using EffectOf::EffectOf;
  void Fire(const EffectTrigger& on) const override {
    if (!on.target || !on.Succeeds(conf.probability, true)) return;
    FightEventManager::InvokeEntityEvent(*on.target,
                                         FightEventArgsHeroTigerBeInjuredAdd{.beInjuredValue = conf.beInjuredValue,
                                                                             .isAddToTopLimit = conf.isAddToTopLimit});
  }
};

extern const Rows TigerEffects = {
    FightEffects::RowOf<FightEffectHeroTigerBeInjuredAddTarget>(),
};

}  // namespace Mordane
