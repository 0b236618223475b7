#pragma once
#include "engine/FunctionRef.h"
#include "skills/SkillFrame.h"

// What StrikeColumns do, for casts and for shots that burst.
namespace Mordane {

// Hits all in the area once, raises the Damage event and strikes shots there if the row says so. Nothing without an
// area or a damage.
std::vector<DamageResult> StrikeArea(const StrikeColumns& columns, const FightEffectParams& from);
// The same with a hit of the caller's own, which answers false for one who was not hit.
using StrikeHit = FunctionRef<bool(Character& target, const DamageParams& params, DamageResult& result)>;
std::vector<DamageResult> StrikeArea(const StrikeColumns& columns, const FightEffectParams& from, int extraDamageRatio,
                                     StrikeHit hit);

// The usual hit on one of them: the row's damage, and its buffs.
bool StrikeTarget(const StrikeColumns& columns, const RoleSnapshot& caster, Character& target,
                  const DamageParams& params, DamageResult& result);

}  // namespace Mordane
