#pragma once
#include "mordane/fight/battle/FightEventArgs.h"

// Events of the blessing of knockback. KnockbackEffectCorrect and KnockbackOther... on the leader of the buff's caster.
namespace Mordane {

// clang-format off
FIGHT_EVENT(226, BlessKnockbackEffectCorrect,
            int extraKnockbackCountProbability = 0, extraKnockbackCount = 0, openEndureKnockbackProbability = 0;
            AttrDeltas extraAttrs;)
FIGHT_EVENT(227, BlessKnockbackOtherStart, Fighter& entity; Vector3 castForward;)
FIGHT_EVENT(228, BlessKnockbackOtherStepFinished, Fighter& entity; Vector3 castForward;)
FIGHT_EVENT(229, BlessKnockbackOtherEnd, Fighter& target; Vector3 startPosition;)
FIGHT_EVENT(230, BlessKnockbackOtherCollideObstacle, Fighter& entity; Vector3 hitPoint, hitNormal;)
FIGHT_EVENT(231, BlessKnockbackOtherCollideRole, Fighter& entity; Vector3 hitPoint, hitNormal; Fighter& role;)
FIGHT_EVENT(232, BlessKnockbackBaseCorrect, int epicenterExtraCount = 0;)
FIGHT_EVENT(233, BlessKnockbackBaseCorrectRefresh)
FIGHT_EVENT(234, BlessKnockbackEpicenterCast, Vector3 castPosition, castForward, targetPosition; int targetGID = 0;)
FIGHT_EVENT(235, BlessKnockbackEpicenterEnd, int skillGID = 0;)
FIGHT_EVENT(236, BlessKnockbackRagingWindCorrect, int extraComboCount = 0;)
// clang-format on

}  // namespace Mordane
