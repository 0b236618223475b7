#pragma once
#include "fight/battle/FightEvents.h"

// Events of the blessing of frost. FreezeEffectCorrect and all FreezeOther... on the leader of the buff's caster.
namespace Mordane {

// clang-format off
FIGHT_EVENT(BlessFrozenBaseCorrect, float extraFrozenBallRadiusRatio = 0, extraFrozenBallSpeedRatio = 0;
            int extraFrozenBallMaxCount = 0;)
FIGHT_EVENT(BlessFrozenBaseCorrectRefresh)
// Handlers keep the shortest positive endureFreezeCDTime.
FIGHT_EVENT(BlessFrozenFreezeEffectCorrect,
            int extraBeDamagedMaxCount = 0, endureFreezeCDTime = 0, endureFreezeExtraTime = 0;)
FIGHT_EVENT(BlessFrozenFreezeOtherStart)
FIGHT_EVENT(BlessFrozenFreezeOtherFinished, Character& entity;)
FIGHT_EVENT(BlessFrozenFreezeOtherHPChange, Character& entity;)
FIGHT_EVENT(BlessFrozenFreezeFinish)  // on the hit target
FIGHT_EVENT(BlessFrozenFreezeOtherDead, Character& entity;)
FIGHT_EVENT(BlessFrozenFrozenBallCast, int ballCount = 0;)
FIGHT_EVENT(BlessFrozenColdToFreeze)  // on each fighter that is cold
FIGHT_EVENT(BlessFrozenSkillIceBladeCorrect, int extraComboCount = 0;)
FIGHT_EVENT(BlessFrozenSkillIceThornCorrect, int extraComboCount = 0;)
FIGHT_EVENT(BlessFrozenSkillIceBladeMultiCorrect, int bulletExtraCount = 0; bool isOpenMultiTargets = false;)
FIGHT_EVENT(BlessFrozenBulletIcePickCorrect, bool isOpenCross = false, isOpenReflect = false;)
FIGHT_EVENT(BlessFrozenSkillIcePickMultiCorrect, int bulletExtraCount = 0;)
FIGHT_EVENT(BlessFrozenSkillIceBallForwardCorrect, int bulletExtraCount = 0;)
FIGHT_EVENT(BlessFrozenBulletIceBallForwardCorrect, float radiusExtraRatio = 0; int bounceExtraCount = 0;)
FIGHT_EVENT(BlessFrozenSkillFreezeBoomCorrect, int extraComboCount = 0, finishEffectProbability = 0;)
// clang-format on

}  // namespace Mordane
