#pragma once
#include "fight/battle/FightEventArgs.h"

// Events of the blessing of frost. FreezeEffectCorrect and all FreezeOther... on the leader of the buff's caster.
namespace Mordane {

// clang-format off
KIT_EVENT(BlessFrozenBaseCorrect, float extraFrozenBallRadiusRatio = 0, extraFrozenBallSpeedRatio = 0;
            int extraFrozenBallMaxCount = 0;)
KIT_EVENT(BlessFrozenBaseCorrectRefresh)
// Handlers keep the shortest positive endureFreezeCDTime.
KIT_EVENT(BlessFrozenFreezeEffectCorrect,
            int extraBeDamagedMaxCount = 0, endureFreezeCDTime = 0, endureFreezeExtraTime = 0;)
KIT_EVENT(BlessFrozenFreezeOtherStart)
KIT_EVENT(BlessFrozenFreezeOtherFinished, Fighter& entity;)
KIT_EVENT(BlessFrozenFreezeOtherHPChange, Fighter& entity;)
KIT_EVENT(BlessFrozenFreezeFinish)  // on the hit target
KIT_EVENT(BlessFrozenFreezeOtherDead, Fighter& entity;)
KIT_EVENT(BlessFrozenFrozenBallCast, int ballCount = 0;)
KIT_EVENT(BlessFrozenColdToFreeze)  // on each fighter that is cold
KIT_EVENT(BlessFrozenSkillIceBladeCorrect, int extraComboCount = 0;)
KIT_EVENT(BlessFrozenSkillIceThornCorrect, int extraComboCount = 0;)
KIT_EVENT(BlessFrozenSkillIceBladeMultiCorrect, int bulletExtraCount = 0; bool isOpenMultiTargets = false;)
KIT_EVENT(BlessFrozenBulletIcePickCorrect, bool isOpenCross = false, isOpenReflect = false;)
KIT_EVENT(BlessFrozenSkillIcePickMultiCorrect, int bulletExtraCount = 0;)
KIT_EVENT(BlessFrozenSkillIceBallForwardCorrect, int bulletExtraCount = 0;)
KIT_EVENT(BlessFrozenBulletIceBallForwardCorrect, float radiusExtraRatio = 0; int bounceExtraCount = 0;)
KIT_EVENT(BlessFrozenSkillFreezeBoomCorrect, int extraComboCount = 0, finishEffectProbability = 0;)
// clang-format on

}  // namespace Mordane
