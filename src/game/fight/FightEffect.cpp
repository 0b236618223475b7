#include "fight/FightEffect.h"

#include "engine/Log.h"

namespace Mordane {

void FightEffectManager::TriggerEffects(Battle& battle, const FightEffectList& effects,
                                        const FightEffectParams& effectParams) {
  for (const auto& effect : effects) Guard("A fight effect", [&] { effect->OnTrigger(battle, effectParams); });
}

}  // namespace Mordane
