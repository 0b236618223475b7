#pragma once
#include "mordane/fight/records/Skill.h"

namespace Mordane {

// Casts a spray of crit arrows from a fighter as it is now, with more arrows than the skill's row has, or fewer.
void CastCritArrows(const Fighter& caster, int skillID, int extraBulletCount);

}  // namespace Mordane
