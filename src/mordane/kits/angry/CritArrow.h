#pragma once

namespace Mordane {

class Fighter;

// Casts a spray of crit arrows from a fighter as it is now, with more arrows than the skill's row has, or fewer.
void CastCritArrows(const Fighter& caster, int skillID, int extraBulletCount);

}  // namespace Mordane
