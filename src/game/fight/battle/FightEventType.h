#pragma once
#include "fight/battle/FightEvents.h"

// The numbers of all events. Configurations and recorded fights know events by them, so a new one goes to the end. Only
// FightEventType.cpp needs this list.
namespace Mordane {

// clang-format off
#define KIT_EVENT_TYPES \
  HeroLeopardBaseCorrect, HeroLeopardBaseCorrectRefresh, HeroLeopardArrowCreateRequest, \
  HeroLeopardArrowDestroyNotify, HeroLeopardArrowDropRequest, HeroLeopardArrowDependOrDropRequest, \
  HeroLeopardArrowDependStopNotifyTarget, HeroLeopardArrowKebabCollide, HeroLeopardArrowRecycleFinish, \
  HeroLeopardArrowDependTarget, HeroLeopardArrowDependCountChangeTarget, HeroLeopardArrowKebabCorrect, \
  HeroLeopardArrowKebabCrossDamageCorrect, HeroLeopardArrowMarkRemove, HeroLeopardArrowSpecialCorrect, \
  HeroLeopardArrowKebabFlyEnd, HeroLeopardArrowDependBeRecycledTarget, \
  HeroLeopardSkillCommonAttackChargeCastStateCorrect, HeroLeopardArrowRecycleCollide, HeroDogRageAddRequest, \
  HeroDogRageCostRequest, HeroDogRageCost, HeroDogSkillAtkRatioByUseRageCorrect, HeroDogSkillCommonAttackCorrect, \
  HeroDogSkillCommonAttackLastCorrect, HeroDogSkillCommonAttackCutCorrect, HeroDogSkillSpecialAttackCorrect, \
  HeroDogSkillRushAttackCorrect, HeroDogSkillWhirlwindRushCorrect, HeroDogSkillWhirlwindCutCorrect, \
  HeroDogSkillBeheadAxeCorrect, HeroDogBulletSpecialAttackCorrect, HeroDogBulletSpecialAttackReturn, \
  HeroDogCatchAxe, HeroDogAxeCountChange, HeroDogAxeMaxCountChange, HeroDogAxeFlyToEnd, HeroDogAxeBeheadSuccess, \
  HeroRabbitSkillCommonAttackCorrect, HeroRabbitSkillSpecialAttackCorrect, HeroRabbitSkillRushAttackCorrect, \
  HeroRabbitSkillRushCorrect, HeroRabbitSweetResetStart, HeroRabbitSweetValueLockCheck, HeroRabbitSweetValueLock, \
  HeroRabbitSweetValueChange, HeroRabbitSweetMaxValueChange, HeroRabbitBounceBulletCorrect, \
  HeroRabbitSweetBombCorrect, HeroRabbitBulletSweetBombCorrect, HeroRabbitSkillStarKillerCorrect, \
  HeroRabbitBulletStarKillerCorrect, HeroRabbitSugarSprayCorrect, HeroWolfBaseCorrect, HeroWolfBaseCorrectRefresh, \
  HeroWolfEnergyModify, HeroWolfEnergyChange, HeroWolfMaxEnergyChange, HeroWolfDimensionSlashCorrect, \
  HeroWolfDimensionSlashBoom, HeroWolfBulletMoment, HeroWolfBulletMomentEnterSelf, HeroWolfBulletMomentLeaveSelf, \
  HeroWolfSkillSpecialAttackStabCorrect, HeroWolfDimensionSlashStateEnterTarget, \
  HeroWolfDimensionSlashStateLeaveSelf, HeroWolfRushCollideTargetsRequest, HeroCowShieldCost, \
  HeroCowToughShellValueChange, HeroCowToughShellCostNotify, HeroCowToughShellDamageFeedback, \
  HeroCowSpecialAttackChargeStateCorrect, HeroCowSkillWarStompCorrect, HeroCowSkillFlyShieldCorrect, \
  HeroCowSkillRushAttackChargeStateEnter, HeroCowSkillRushAttackChargeStateLeave, \
  HeroCowSkillSpecialAttackChargeStateEnter, HeroCowSkillSpecialAttackChargeStateLeave, \
  HeroCowSkillSpecialAttackRushStateEnter, HeroCowSkillSpecialAttackRushStateLeave, HeroCowBulletFlyShieldCorrect, \
  HeroCowBulletFlyShieldReturn, HeroCowBulletFlyShieldFlyStart, HeroCowBulletFlyShieldFlyStop, \
  HeroTigerBeInjuredValueCorrect, HeroTigerBeInjuredAdd, HeroTigerBeInjuredStateCorrect, \
  HeroTigerParalysisStateEnterTarget, HeroTigerParalysisStateLeaveTarget, HeroTigerBoxingCorrect, \
  HeroTigerWhirlwindBoxingCorrect, HeroTigerKickDownCorrect, HeroTigerPhantomHitCorrect, \
  HeroTigerParalysisStateCorrect, HeroTigerPhantomBoxingCorrect, HeroTigerPhantomWhirlwindBoxingCorrect, \
  BlessLightningBaseCorrect, BlessLightningBaseCorrectRefresh, BlessLightningLightningBallCast, \
  BlessLightningConductorCasterCorrect, BlessLightningArcLightningCorrect, BlessLightningBallLightningCorrect, \
  BlessLightningBallLightningDamageCorrect, BlessLightningBallLightningCurveCorrect, \
  BlessLightningBallLightningCurveDamageCorrect, BlessLightningThunderCorrect, BlessLightningThunderDamageCorrect, \
  BlessLightningThunderMixCorrect, BlessLightningThunderMixDamageCorrect, BlessLightningLightningTowerSkillCast, \
  BlessLightningLightningTowerSkillEnd, BlessLightningLightningTowerSkillCorrect, \
  BlessLightningPlasmaFieldSkillCorrect, BlessFrozenBaseCorrect, BlessFrozenBaseCorrectRefresh, \
  BlessFrozenFreezeEffectCorrect, BlessFrozenFreezeOtherStart, BlessFrozenFreezeOtherFinished, \
  BlessFrozenFreezeOtherHPChange, BlessFrozenFreezeFinish, BlessFrozenFreezeOtherDead, BlessFrozenFrozenBallCast, \
  BlessFrozenColdToFreeze, BlessFrozenSkillIceBladeCorrect, BlessFrozenSkillIceThornCorrect, \
  BlessFrozenSkillIceBladeMultiCorrect, BlessFrozenBulletIcePickCorrect, BlessFrozenSkillIcePickMultiCorrect, \
  BlessFrozenSkillIceBallForwardCorrect, BlessFrozenBulletIceBallForwardCorrect, \
  BlessFrozenSkillFreezeBoomCorrect, BlessBurnEffectCorrect, BlessBurnEffectTriggerTimeCorrect, BlessBurnRemove, \
  BlessBurnStackCountNotifySelf, BlessBurnStackCountNotifyTarget, BlessBurnStackCountModify, \
  BlessBurnRocketCorrect, BlessBurnPulseCorrect, BlessBurnImpactCorrect, BlessBurnDamageNotify, \
  BlessBurnDamageNotifyTarget, BlessAngryBaseCorrect, BlessAngryBaseCorrectRefresh, BlessAngryCritBallCast, \
  BlessAngryCastBallSkill, BlessAngryTrackArrowCorrect, BlessAngryTrackThrowBombCorrect, \
  BlessAngryCritBallCountChange, BlessWindWindBallCast, BlessWindBaseCorrect, BlessWindBaseCorrectRefresh, \
  BlessWindTornadoCast, BlessWindTornadoSkillEnd, BlessWindSkillTornadoCorrect, BlessWindWindBallChange, \
  BlessWindBuffStrongWindArrowCorrect, BlessWindSkillStrongWindArrowDropFinish, BlessWindBuffWrapTornadoCorrect, \
  BlessKnockbackEffectCorrect, BlessKnockbackOtherStart, BlessKnockbackOtherStepFinished, BlessKnockbackOtherEnd, \
  BlessKnockbackOtherCollideObstacle, BlessKnockbackOtherCollideRole, BlessKnockbackBaseCorrect, \
  BlessKnockbackBaseCorrectRefresh, BlessKnockbackEpicenterCast, BlessKnockbackEpicenterEnd, \
  BlessKnockbackRagingWindCorrect, BlessSamuraiSummonSamurai, BlessSamuraiBaseCorrect, \
  BlessSamuraiBaseCorrectRefresh, BlessSamuraiFollowerBaseCorrect, HeroLeopardSpecialWeaponDepend, \
  HeroLeopardSpecialWeaponDependRemove, HeroLeopardSpecialWeaponReFly, HeroLeopardSpecialWeaponReturn, \
  HeroLeopardSpecialWeaponRecycle, HeroLeopardBulletBoom, HeroLeopardSpecialWeaponDependCountChange, \
  HeroLeopardBulletKebabFlyEnd, HeroLeopardBulletCorrect, HeroLeopardBulletTargetDependBeRecycled, \
  HeroLeopardBulletSpecialAttackCorrect, HeroLeopardBulletCommonAttackKebabCorrect, \
  HeroLeopardSkillCommonAttackCorrect, HeroLeopardSkillSpecialAttackCorrect, \
  HeroLeopardSkillCommonAttackChargeCorrect, HeroLeopardArrowCountChange, HeroLeopardArrowMaxCountChange, \
  HeroLeopardBulletMarkRemove, HeroLeopardBulletKebabCrossDamageCorrect, \
  HeroLeopardBulletSpecialAttackCrossDamageCorrect, HeroLeopardChargeArrowChargeStateCorrect
// clang-format on

#define DESCRIBE_LISTED_ENUM(...) DESCRIBE_ENUM(__VA_ARGS__)  // expands the lists first
DESCRIBE_LISTED_ENUM(FightEventType, int32_t, COMMON_EVENT_TYPES, KIT_EVENT_TYPES)

}  // namespace Mordane
