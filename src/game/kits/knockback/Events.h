#pragma once
#include "fight/battle/FightEvents.h"

// Events of the blessing of knockback. KnockbackEffectCorrect and KnockbackOther... on the leader of the buff's caster.
namespace Mordane {

// clang-format off
FIGHT_EVENT(BlessKnockbackEffectCorrect,
            int extraKnockbackCountProbability = 0, extraKnockbackCount = 0, openEndureKnockbackProbability = 0;
            AttrDeltas extraAttrs;)
FIGHT_EVENT(BlessKnockbackOtherStart, Character& entity; Vector3 castForward;)
FIGHT_EVENT(BlessKnockbackOtherStepFinished, Character& entity; Vector3 castForward;)
FIGHT_EVENT(BlessKnockbackOtherEnd, Character& target; Vector3 startPosition;)
FIGHT_EVENT(BlessKnockbackOtherCollideObstacle, Character& entity; Vector3 hitPoint, hitNormal;)
FIGHT_EVENT(BlessKnockbackOtherCollideRole, Character& entity; Vector3 hitPoint, hitNormal; Character& role;)
FIGHT_EVENT(BlessKnockbackBaseCorrect, int epicenterExtraCount = 0;)
FIGHT_EVENT(BlessKnockbackBaseCorrectRefresh)
FIGHT_EVENT(BlessKnockbackEpicenterCast, Vector3 castPosition, castForward, targetPosition; int targetGID = 0;)
FIGHT_EVENT(BlessKnockbackEpicenterEnd, int skillGID = 0;)
FIGHT_EVENT(BlessKnockbackRagingWindCorrect, int extraComboCount = 0;)
// clang-format on

}  // namespace Mordane
