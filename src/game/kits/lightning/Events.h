#pragma once
#include "fight/battle/FightEvents.h"

// Events of the blessing of lightning.
namespace Mordane {

// clang-format off
FIGHT_EVENT(BlessLightningBaseCorrect, int lightningTowerExtraMaxCount = 0;)
FIGHT_EVENT(BlessLightningBaseCorrectRefresh)
FIGHT_EVENT(BlessLightningLightningBallCast, Vector3 castPosition, castForward, targetPosition; int targetGID = 0;)
FIGHT_EVENT(BlessLightningConductorCasterCorrect)  // never raised
FIGHT_EVENT(BlessLightningArcLightningCorrect,
            int extraBounceCount = 0, extraBounceDamageRatioByHitSingle = 0, conductorDeliverCount = 0;
            float extraFilterRadiusRatio = 0;)
FIGHT_EVENT(BlessLightningBallLightningCorrect,
            int extraBounceCount = 0, extraBounceDamageRatioByHitSingle = 0, conductorDeliverCount = 0;
            float extraFilterRadiusRatio = 0;)
FIGHT_EVENT(BlessLightningBallLightningDamageCorrect, int bounceIndex = 0, extraDamageRatio = 0;)
FIGHT_EVENT(BlessLightningBallLightningCurveCorrect, int extraBounceCount = 0; float extraFilterRadiusRatio = 0;
            bool isSupportBounceSelf = false, isSupportCollideSplit = false;)
FIGHT_EVENT(BlessLightningBallLightningCurveDamageCorrect, int bounceIndex = 0, extraDamageRatio = 0;)
FIGHT_EVENT(BlessLightningThunderCorrect, int extraComboCount = 0; float extraRangeRatio = 0;)
FIGHT_EVENT(BlessLightningThunderDamageCorrect, int damageTargetCount = 0, extraDamageRatio = 0;)
FIGHT_EVENT(BlessLightningThunderMixCorrect, int extraComboCount = 0; float extraRangeRatio = 0;
            bool isOpenRangeEffect = false, isOpenSpeicalEffect = false;)
FIGHT_EVENT(BlessLightningThunderMixDamageCorrect, int damageTargetCount = 0, extraDamageRatio = 0;)
FIGHT_EVENT(BlessLightningLightningTowerSkillCast, Vector3 castPosition, castForward;)
FIGHT_EVENT(BlessLightningLightningTowerSkillEnd, int skillGID = 0;)
FIGHT_EVENT(BlessLightningLightningTowerSkillCorrect, int extraComboCount = 0, targetExtraMaxCount = 0;)
FIGHT_EVENT(BlessLightningPlasmaFieldSkillCorrect, float annulusWidthExtraRatio = 0, radiusExtraRatio = 0;
            int speedExtraRatio = 0;)
// clang-format on

}  // namespace Mordane
