#pragma once
#include "mordane/engine/FunctionRef.h"
#include "mordane/skills/SkillFrame.h"

// What StrikeColumns do, for casts and for shots that burst.
namespace Mordane {

// Hits all targets in the row's area once and raises the Damage event. Also strikes shots there, if the row says so.
// Without damage it strikes only the shots.
std::vector<DamageResult> StrikeArea(const StrikeColumns& columns, const FightEffectParams& from);
// The same with the caller's own hit, which returns false if the target was not hit.
using StrikeHit = FunctionRef<bool(Fighter& target, const DamageParams& params, DamageResult& result)>;
std::vector<DamageResult> StrikeArea(const StrikeColumns& columns, const FightEffectParams& from, int extraDamageRatio,
                                     StrikeHit hit);

// The usual hit on one target: deals the row's damage and adds its buffs.
bool StrikeTarget(const StrikeColumns& columns, const RoleSnapshot& caster, Fighter& target, const DamageParams& params,
                  DamageResult& result);

}  // namespace Mordane
