#pragma once
#include "fight/battle/FightEventArgs.h"

// Events of the blessing of knockback. KnockbackEffectCorrect and KnockbackOther... on the leader of the buff's caster.
namespace Mordane {

// clang-format off
KIT_EVENT(BlessKnockbackEffectCorrect,
            int extraKnockbackCountProbability = 0, extraKnockbackCount = 0, openEndureKnockbackProbability = 0;
            AttrDeltas extraAttrs;)
KIT_EVENT(BlessKnockbackOtherStart, Fighter& entity; Vector3 castForward;)
KIT_EVENT(BlessKnockbackOtherStepFinished, Fighter& entity; Vector3 castForward;)
KIT_EVENT(BlessKnockbackOtherEnd, Fighter& target; Vector3 startPosition;)
KIT_EVENT(BlessKnockbackOtherCollideObstacle, Fighter& entity; Vector3 hitPoint, hitNormal;)
KIT_EVENT(BlessKnockbackOtherCollideRole, Fighter& entity; Vector3 hitPoint, hitNormal; Fighter& role;)
KIT_EVENT(BlessKnockbackBaseCorrect, int epicenterExtraCount = 0;)
KIT_EVENT(BlessKnockbackBaseCorrectRefresh)
KIT_EVENT(BlessKnockbackEpicenterCast, Vector3 castPosition, castForward, targetPosition; int targetGID = 0;)
KIT_EVENT(BlessKnockbackEpicenterEnd, int skillGID = 0;)
KIT_EVENT(BlessKnockbackRagingWindCorrect, int extraComboCount = 0;)
// clang-format on

}  // namespace Mordane
