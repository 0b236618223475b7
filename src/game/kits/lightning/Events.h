#pragma once
#include "fight/battle/FightEventArgs.h"

// Events of the blessing of lightning.
namespace Mordane {

// clang-format off
KIT_EVENT(BlessLightningBaseCorrect, int lightningTowerExtraMaxCount = 0;)
KIT_EVENT(BlessLightningBaseCorrectRefresh)
KIT_EVENT(BlessLightningLightningBallCast, Vector3 castPosition, castForward, targetPosition; int targetGID = 0;)
KIT_EVENT(BlessLightningConductorCasterCorrect)  // never raised
KIT_EVENT(BlessLightningArcLightningCorrect,
            int extraBounceCount = 0, extraBounceDamageRatioByHitSingle = 0, conductorDeliverCount = 0;
            float extraFilterRadiusRatio = 0;)
KIT_EVENT(BlessLightningBallLightningCorrect,
            int extraBounceCount = 0, extraBounceDamageRatioByHitSingle = 0, conductorDeliverCount = 0;
            float extraFilterRadiusRatio = 0;)
KIT_EVENT(BlessLightningBallLightningDamageCorrect, int bounceIndex = 0, extraDamageRatio = 0;)
KIT_EVENT(BlessLightningBallLightningCurveCorrect, int extraBounceCount = 0; float extraFilterRadiusRatio = 0;
            bool isSupportBounceSelf = false, isSupportCollideSplit = false;)
KIT_EVENT(BlessLightningBallLightningCurveDamageCorrect, int bounceIndex = 0, extraDamageRatio = 0;)
KIT_EVENT(BlessLightningThunderCorrect, int extraComboCount = 0; float extraRangeRatio = 0;)
KIT_EVENT(BlessLightningThunderDamageCorrect, int damageTargetCount = 0, extraDamageRatio = 0;)
KIT_EVENT(BlessLightningThunderMixCorrect, int extraComboCount = 0; float extraRangeRatio = 0;
            bool isOpenRangeEffect = false, isOpenSpeicalEffect = false;)
KIT_EVENT(BlessLightningThunderMixDamageCorrect, int damageTargetCount = 0, extraDamageRatio = 0;)
KIT_EVENT(BlessLightningLightningTowerSkillCast, Vector3 castPosition, castForward;)
KIT_EVENT(BlessLightningLightningTowerSkillEnd, int skillGID = 0;)
KIT_EVENT(BlessLightningLightningTowerSkillCorrect, int extraComboCount = 0, targetExtraMaxCount = 0;)
KIT_EVENT(BlessLightningPlasmaFieldSkillCorrect, float annulusWidthExtraRatio = 0, radiusExtraRatio = 0;
            int speedExtraRatio = 0;)
// clang-format on

}  // namespace Mordane
