#include "fight/effects/EffectFamily.h"

#include "fight/FightScripts.h"

namespace Mordane {

void AddEffects() {
  [[maybe_unused]] static const bool once = [] {
    for (const FightEffects::Rows* rows : {&DamageEffects, &BuffEffects, &CastEffects, &SummonEffects})
      FightEffects::Add(*rows);
    return true;
  }();
}

}  // namespace Mordane
