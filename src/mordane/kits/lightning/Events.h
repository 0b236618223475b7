#pragma once
#include "mordane/fight/battle/FightEventArgs.h"

// Events of the blessing of lightning.
namespace Mordane {

// clang-format off
FIGHT_EVENT(163, BlessLightningBaseCorrect, int lightningTowerExtraMaxCount = 0;)
FIGHT_EVENT(164, BlessLightningBaseCorrectRefresh)
FIGHT_EVENT(165, BlessLightningLightningBallCast, Vector3 castPosition, castForward, targetPosition; int targetGID = 0;)
FIGHT_EVENT(166, BlessLightningConductorCasterCorrect)  // never raised
FIGHT_EVENT(167, BlessLightningArcLightningCorrect,
            int extraBounceCount = 0, extraBounceDamageRatioByHitSingle = 0, conductorDeliverCount = 0;
            float extraFilterRadiusRatio = 0;)
FIGHT_EVENT(168, BlessLightningBallLightningCorrect,
            int extraBounceCount = 0, extraBounceDamageRatioByHitSingle = 0, conductorDeliverCount = 0;
            float extraFilterRadiusRatio = 0;)
FIGHT_EVENT(169, BlessLightningBallLightningDamageCorrect, int bounceIndex = 0, extraDamageRatio = 0;)
FIGHT_EVENT(170, BlessLightningBallLightningCurveCorrect, int extraBounceCount = 0; float extraFilterRadiusRatio = 0;
            bool isSupportBounceSelf = false, isSupportCollideSplit = false;)
FIGHT_EVENT(171, BlessLightningBallLightningCurveDamageCorrect, int bounceIndex = 0, extraDamageRatio = 0;)
FIGHT_EVENT(172, BlessLightningThunderCorrect, int extraComboCount = 0; float extraRangeRatio = 0;)
FIGHT_EVENT(173, BlessLightningThunderDamageCorrect, int damageTargetCount = 0, extraDamageRatio = 0;)
FIGHT_EVENT(174, BlessLightningThunderMixCorrect, int extraComboCount = 0; float extraRangeRatio = 0;
            bool isOpenRangeEffect = false, isOpenSpeicalEffect = false;)
FIGHT_EVENT(175, BlessLightningThunderMixDamageCorrect, int damageTargetCount = 0, extraDamageRatio = 0;)
FIGHT_EVENT(176, BlessLightningLightningTowerSkillCast, Vector3 castPosition, castForward;)
FIGHT_EVENT(177, BlessLightningLightningTowerSkillEnd, int skillGID = 0;)
FIGHT_EVENT(178, BlessLightningLightningTowerSkillCorrect, int extraComboCount = 0, targetExtraMaxCount = 0;)
FIGHT_EVENT(179, BlessLightningPlasmaFieldSkillCorrect, float annulusWidthExtraRatio = 0, radiusExtraRatio = 0;
            int speedExtraRatio = 0;)
// clang-format on

}  // namespace Mordane
