#pragma once
#include "fight/battle/FightEventArgs.h"

// Events of the blessing of fire. BurnEffect... and ...NotifyTarget on the leader of the buff's caster.
namespace Mordane {

// clang-format off
KIT_EVENT(BlessBurnEffectCorrect,
            int extraCountProbability = 0, extraCount = 0, extraDamageValue = 0, extraDamageRatio = 0;
            int shieldExtraRealDamageRatio = 0, extraTriggerTimeRatio = 0, openNoAutoReduceProbability = 0;
            bool isOpenCritDamage = false;)
KIT_EVENT(BlessBurnEffectTriggerTimeCorrect, Fighter& target; int extraTriggerTimeRatio = 0;)
KIT_EVENT(BlessBurnRemove)  // on the target
KIT_EVENT(BlessBurnStackCountNotifySelf, int burnStackCount = 0, lastBurnStackCount = 0;)  // on the burning fighter
KIT_EVENT(BlessBurnStackCountNotifyTarget, Fighter& entity; int burnStackCount = 0, lastBurnStackCount = 0;)
KIT_EVENT(BlessBurnStackCountModify, int addCount = 0, addRatio = 0;)  // on the burning fighter
KIT_EVENT(BlessBurnRocketCorrect, int extraComboCount = 0;)
KIT_EVENT(BlessBurnPulseCorrect, int extraComboCount = 0;)
KIT_EVENT(BlessBurnImpactCorrect, int extraComboCount = 0;)
KIT_EVENT(BlessBurnDamageNotify, const DamageResult& damageResult;)  // on the burning fighter
KIT_EVENT(BlessBurnDamageNotifyTarget, Fighter& target;)
// clang-format on

}  // namespace Mordane
