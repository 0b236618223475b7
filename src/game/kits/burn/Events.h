#pragma once
#include "fight/battle/FightEvents.h"

// Events of the blessing of fire. BurnEffect... and ...NotifyTarget on the leader of the buff's caster.
namespace Mordane {

// clang-format off
FIGHT_EVENT(BlessBurnEffectCorrect,
            int extraCountProbability = 0, extraCount = 0, extraDamageValue = 0, extraDamageRatio = 0;
            int shieldExtraRealDamageRatio = 0, extraTriggerTimeRatio = 0, openNoAutoReduceProbability = 0;
            bool isOpenCritDamage = false;)
FIGHT_EVENT(BlessBurnEffectTriggerTimeCorrect, Character& target; int extraTriggerTimeRatio = 0;)
FIGHT_EVENT(BlessBurnRemove)  // on the target
FIGHT_EVENT(BlessBurnStackCountNotifySelf, int burnStackCount = 0, lastBurnStackCount = 0;)  // on the burning fighter
FIGHT_EVENT(BlessBurnStackCountNotifyTarget, Character& entity; int burnStackCount = 0, lastBurnStackCount = 0;)
FIGHT_EVENT(BlessBurnStackCountModify, int addCount = 0, addRatio = 0;)  // on the burning fighter
FIGHT_EVENT(BlessBurnRocketCorrect, int extraComboCount = 0;)
FIGHT_EVENT(BlessBurnPulseCorrect, int extraComboCount = 0;)
FIGHT_EVENT(BlessBurnImpactCorrect, int extraComboCount = 0;)
FIGHT_EVENT(BlessBurnDamageNotify, const DamageResult& damageResult;)  // on the burning fighter
FIGHT_EVENT(BlessBurnDamageNotifyTarget, Character& target;)
// clang-format on

}  // namespace Mordane
