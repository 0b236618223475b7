#pragma once
#include "fight/FightEffect.h"

// The kinds of fight effect, file by file; each file ends in its rows.
namespace Mordane {

extern const FightEffects::Rows DamageEffects, BuffEffects, CastEffects, SummonEffects;

}  // namespace Mordane
