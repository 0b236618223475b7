#include "mordane/buffs/passives/RetiredKinds.h"

#include "mordane/fight/records/BuffResult.h"

namespace Mordane {

// A result that does nothing. A plain buff that lists it has no results at all. Dynamic buffs may have a similar kind.
struct RetiredBuffResultConf : BuffResultConf {
  const char* FindMistake() const override {
    return "is of a kind that no longer exists, so its buff does nothing; dynamic buffs may have a similar one";
  }
};
DESCRIBE(RetiredBuffResultConf)
// A trigger that never fires. A result of a plain buff that lists it has no triggers at all.
struct RetiredBuffTriggerConf : BuffTriggerConf {
  const char* FindMistake() const override { return "is of a kind that no longer exists, so its result never begins"; }
};
DESCRIBE(RetiredBuffTriggerConf)
template <int Kind>
struct RetiredResultOf : RetiredBuffResultConf {
  RetiredResultOf() { resultType = Kind; }
};
template <int Kind>
struct RetiredTriggerOf : RetiredBuffTriggerConf {
  RetiredTriggerOf() { triggerType = Kind; }
};

// Leopard

struct BuffResultConfHeroLeopardSpecialWeapon : RetiredResultOf<10000> {
  int weaponCount = 0;
  TimelineID targetBoomExpID, weaponResetExpID;
  int weaponResetDelayTime = 0, weaponResetTotalTime = 0;
};
DESCRIBE(BuffResultConfHeroLeopardSpecialWeapon, weaponCount, targetBoomExpID, weaponResetExpID, weaponResetDelayTime,
         weaponResetTotalTime)

struct BuffResultConfHeroLeopardSpecialWeaponCorrect : RetiredResultOf<10001> {
  int extraWeaponCount = 0;
};
DESCRIBE(BuffResultConfHeroLeopardSpecialWeaponCorrect, extraWeaponCount)

struct BuffResultConfHeroLeopardBulletSpecialAttackCorrect : RetiredResultOf<10010> {
  bool isOpenReflect = false, isOpenSearchTarget = false, isOpenBulletMarkKeep = false;
  float extraTimeRatio = 0;
};
DESCRIBE(BuffResultConfHeroLeopardBulletSpecialAttackCorrect, isOpenReflect, isOpenSearchTarget, isOpenBulletMarkKeep,
         extraTimeRatio)

struct BuffResultConfHeroLeopardBulletSpecialAttackCollideCount : RetiredResultOf<10011> {
  int collideCount = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfHeroLeopardBulletSpecialAttackCollideCount, collideCount, effectConfs)

struct BuffResultConfHeroLeopardBulletCommonAttackKebabCorrect : RetiredResultOf<10012> {
  bool isOpenReflect = false;
};
DESCRIBE(BuffResultConfHeroLeopardBulletCommonAttackKebabCorrect, isOpenReflect)

struct BuffResultConfHeroLeopardSkillSpecialAttackCorrect : RetiredResultOf<10013> {
  int extraBulletCount = 0, extraComboCount = 0;
};
DESCRIBE(BuffResultConfHeroLeopardSkillSpecialAttackCorrect, extraBulletCount, extraComboCount)

struct BuffResultConfHeroLeopardSkillCommonAttackChargeCorrect : RetiredResultOf<10014> {
  int chargeRatio = 0, chargePerfectRatio = 0;
};
DESCRIBE(BuffResultConfHeroLeopardSkillCommonAttackChargeCorrect, chargeRatio, chargePerfectRatio)

struct BuffResultConfHeroLeopardBulletMark : RetiredResultOf<10015> {};
DESCRIBE(BuffResultConfHeroLeopardBulletMark)

struct BuffResultConfHeroLeopardSpecialWeaponDepend : RetiredResultOf<10032> {
  TimelineID expID;
};
DESCRIBE(BuffResultConfHeroLeopardSpecialWeaponDepend, expID)

struct BuffResultConfHeroLeopardSkillDamage : RetiredResultOf<10034> {
  int skillType = 0, skillBlessType = 0, skillSpecialType = 0, probability = 0, targetWeaponDependCountGTE = 0;
  bool isWeaponRecycle = false, isWeaponBoom = false;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfHeroLeopardSkillDamage, skillType, skillBlessType, skillSpecialType, probability,
         targetWeaponDependCountGTE, isWeaponRecycle, isWeaponBoom, effectConfs)

struct BuffResultConfHeroLeopardDependCountChange : RetiredResultOf<10035> {
  bool isTriggerPerCount = false;
  int dependCount = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfHeroLeopardDependCountChange, isTriggerPerCount, dependCount, effectConfs)

struct BuffResultConfHeroLeopardDependOriginDamageCorrect : RetiredResultOf<10036> {
  int weaponMaxcount = 0, damageRatioByWeaponCount = 0;
};
DESCRIBE(BuffResultConfHeroLeopardDependOriginDamageCorrect, weaponMaxcount, damageRatioByWeaponCount)

struct BuffResultConfHeroLeopardCommonAttackChargeCorrect : RetiredResultOf<10040> {
  int chargeRatio = 0, chargePerfectRatio = 0;
};
DESCRIBE(BuffResultConfHeroLeopardCommonAttackChargeCorrect, chargeRatio, chargePerfectRatio)

struct BuffResultConfHeroLeopardBulletKebabFlyEnd : RetiredResultOf<10041> {
  int targetCount = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfHeroLeopardBulletKebabFlyEnd, targetCount, effectConfs)

struct BuffResultConfHeroLeopardBulletRecycleCalculate : RetiredResultOf<10042> {
  int totalTime = 0, damageTargetCount = 0, deadTargetCount = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfHeroLeopardBulletRecycleCalculate, totalTime, damageTargetCount, deadTargetCount, effectConfs)

struct BuffResultConfHeroLeopardBulletCorrect : RetiredResultOf<10043> {
  bool isOpenSearchTarget = false, isOpenCross = false, isOpenStayDepend = false, isOpenReturnDamage = false;
};
DESCRIBE(BuffResultConfHeroLeopardBulletCorrect, isOpenSearchTarget, isOpenCross, isOpenStayDepend, isOpenReturnDamage)

struct BuffResultConfHeroLeopardBulletDependEffect : RetiredResultOf<10044> {
  bool isStayDepend = false;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfHeroLeopardBulletDependEffect, isStayDepend, effectConfs)

struct BuffResultConfHeroLeopardBulletDependCalculate : RetiredResultOf<10045> {
  int totalTime = 0, dependCount = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfHeroLeopardBulletDependCalculate, totalTime, dependCount, effectConfs)

struct BuffResultConfHeroLeopardBulletTargetDependBeRecycled : RetiredResultOf<10046> {
  Ref<DamageConf> damageConf;
  Ref<DamageExpressionConf> damageExpressionConf;
  int recycleDamageRatio = 0;
};
DESCRIBE(BuffResultConfHeroLeopardBulletTargetDependBeRecycled, damageConf, damageExpressionConf, recycleDamageRatio)

struct BuffResultConfHeroLeopardBulletKebabCrossDamageCorrect : RetiredResultOf<10047> {
  int extraCrossDamageRatio = 0, crossDamageMaxStackCount = 0;
};
DESCRIBE(BuffResultConfHeroLeopardBulletKebabCrossDamageCorrect, extraCrossDamageRatio, crossDamageMaxStackCount)

struct BuffResultConfHeroLeopardBulletSpecialAttackCrossDamageCorrect : RetiredResultOf<10048> {
  int extraCrossDamageRatio = 0, crossDamageMaxStackCount = 0;
};
DESCRIBE(BuffResultConfHeroLeopardBulletSpecialAttackCrossDamageCorrect, extraCrossDamageRatio,
         crossDamageMaxStackCount)

struct BuffResultConfHeroLeopardChargeArrowChargeStateCorrect : RetiredResultOf<10049> {
  int extraInitArrowCount = 0, extraChargeSpeedRatio = 0;
  bool isInitFullArrow = false;
  int useMaxCount = 0;
};
DESCRIBE(BuffResultConfHeroLeopardChargeArrowChargeStateCorrect, extraInitArrowCount, extraChargeSpeedRatio,
         isInitFullArrow, useMaxCount)

struct BuffResultConfHeroLeopardBulletKebabCollide : RetiredResultOf<10050> {
  int collideIndex = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfHeroLeopardBulletKebabCollide, collideIndex, effectConfs)

// Lightning

struct BuffResultConfBlessLightningBase : RetiredResultOf<50000> {
  SkillID lightningBallSkillID, lightningTowerSkillID;
  int lightningBallCount = 0, lightningTowerCombinePerBallCount = 0;
};
DESCRIBE(BuffResultConfBlessLightningBase, lightningBallSkillID, lightningBallCount, lightningTowerSkillID,
         lightningTowerCombinePerBallCount)

struct BuffResultConfBlessLightningConductor : RetiredResultOf<50001> {
  AttrPairs extraAttrs;
};
DESCRIBE(BuffResultConfBlessLightningConductor, extraAttrs)

struct BuffResultConfBlessLightningConductorEnterTarget : RetiredResultOf<50003> {
  int probability = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfBlessLightningConductorEnterTarget, probability, effectConfs)

struct BuffResultConfBlessLightningConductorLeaveTarget : RetiredResultOf<50004> {
  int probability = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfBlessLightningConductorLeaveTarget, probability, effectConfs)

struct BuffResultConfBlessLightningArcLightningCorrect : RetiredResultOf<50005> {
  int extraBounceCount = 0, extraBounceDamageRatioByHitSingle = 0, conductorDeliverCount = 0;
};
DESCRIBE(BuffResultConfBlessLightningArcLightningCorrect, extraBounceCount, extraBounceDamageRatioByHitSingle,
         conductorDeliverCount)

struct BuffResultConfBlessLightningThunderCorrect : RetiredResultOf<50006> {
  int probability = 0, extraComboCount = 0;
};
DESCRIBE(BuffResultConfBlessLightningThunderCorrect, probability, extraComboCount)

struct BuffResultConfBlessLightningBaseCorrect : RetiredResultOf<50007> {};
DESCRIBE(BuffResultConfBlessLightningBaseCorrect)

struct BuffResultConfBlessLightningSkillDamage : RetiredResultOf<50008> {
  int skillType = 0, skillBlessType = 0, skillSpecialType = 0;
  bool isExcludeIndirectSkill = false;
  int probability = 0;
  List<Ref<FightEffectConf>> realDamageTargetEffectConfs;
  bool isRealDamageTargetFrozenBoom = false;
};
DESCRIBE(BuffResultConfBlessLightningSkillDamage, skillType, skillBlessType, skillSpecialType, isExcludeIndirectSkill,
         probability, realDamageTargetEffectConfs, isRealDamageTargetFrozenBoom)

// Frozen

struct BuffResultConfBlessFrozenBase : RetiredResultOf<50500> {
  float frozenBallSurroundRadius = 0;
  TimelineID frozenBallExpID;
  float frozenBallRadius = 0, frozenBallTurnAngle = 0;
  int frozenBallTotalTime = 0, frozenBallCollideInterval = 0;
  int64_t frozenBallCollideUnitTypes = 0;
  SkillID frozenBallSkillID;
  int frozenBallCount = 0;
};
DESCRIBE(BuffResultConfBlessFrozenBase, frozenBallSurroundRadius, frozenBallExpID, frozenBallRadius,
         frozenBallTurnAngle, frozenBallTotalTime, frozenBallCollideInterval, frozenBallCollideUnitTypes,
         frozenBallSkillID, frozenBallCount)

struct BuffResultConfBlessFrozenCold : RetiredResultOf<50501> {
  int stackMaxCount = 0;
  BuffID freezeBuffID;
};
DESCRIBE(BuffResultConfBlessFrozenCold, stackMaxCount, freezeBuffID)

struct BuffResultConfBlessFrozenFreeze : RetiredResultOf<50502> {
  int beDamagedMaxCount = 0;
  TimelineID freezeExpID;
  AttrPairs freezeAttrs;
  TimelineID endureExpID;
  AttrPairs endureAttrs;
};
DESCRIBE(BuffResultConfBlessFrozenFreeze, beDamagedMaxCount, freezeExpID, freezeAttrs, endureExpID, endureAttrs)

struct BuffResultConfBlessFrozenAllEnemiesColdToFreeze : RetiredResultOf<50503> {};
DESCRIBE(BuffResultConfBlessFrozenAllEnemiesColdToFreeze)

struct BuffResultConfBlessFrozenDamageResultCorrect : RetiredResultOf<50504> {
  List<int> skillTypes;
  int skillBlessType = 0;
  bool isBackstabDamage = false;
  int64_t targetSpecialState = 0;
  int extraDamageRatio = 0, extraDamageRatioCrit = 0, extraDamageMultiRatioCrit = 0, extraDamageRatioNotCrit = 0,
      extraDamageMultiRatioNotCrit = 0;
};
DESCRIBE(BuffResultConfBlessFrozenDamageResultCorrect, skillTypes, skillBlessType, isBackstabDamage, targetSpecialState,
         extraDamageRatio, extraDamageRatioCrit, extraDamageMultiRatioCrit, extraDamageRatioNotCrit,
         extraDamageMultiRatioNotCrit)

struct BuffResultConfBlessFrozenDamageResultCorrectBySpecialStateEnemyCount : RetiredResultOf<50505> {
  List<int> skillTypes;
  int skillBlessType = 0;
  int64_t enemySpecialState = 0;
  int enemyMaxCount = 0, extraDamageRatio = 0;
};
DESCRIBE(BuffResultConfBlessFrozenDamageResultCorrectBySpecialStateEnemyCount, skillTypes, skillBlessType,
         enemySpecialState, enemyMaxCount, extraDamageRatio)

struct BuffResultConfBlessFrozenDamageResultCorrectBullet : RetiredResultOf<50506> {
  List<int> skillTypes;
  int skillBlessType = 0, probability = 0, extraDamageRatio = 0, extraRealDamageRatio = 0;
};
DESCRIBE(BuffResultConfBlessFrozenDamageResultCorrectBullet, skillTypes, skillBlessType, probability, extraDamageRatio,
         extraRealDamageRatio)

struct BuffResultConfBlessFrozenSkillIceBladeCorrect : RetiredResultOf<50507> {
  int probability = 0, extraComboCount = 0;
};
DESCRIBE(BuffResultConfBlessFrozenSkillIceBladeCorrect, probability, extraComboCount)

struct BuffResultConfBlessFrozenSkillIceThornCorrect : RetiredResultOf<50508> {
  int probability = 0, extraComboCount = 0;
};
DESCRIBE(BuffResultConfBlessFrozenSkillIceThornCorrect, probability, extraComboCount)

struct BuffResultConfBlessFrozenBaseCorrect : RetiredResultOf<50509> {
  int extraFrozenBallMaxCount = 0;
};
DESCRIBE(BuffResultConfBlessFrozenBaseCorrect, extraFrozenBallMaxCount)

struct BuffResultConfBlessFrozenOtherFinished : RetiredResultOf<50518> {
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfBlessFrozenOtherFinished, effectConfs)

struct BuffResultConfBlessFrozenOtherHPChange : RetiredResultOf<50519> {
  int hpRatioLTE = 0;
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfBlessFrozenOtherHPChange, hpRatioLTE, effectConfs)

struct BuffResultConfBlessFrozenSkillDamage : RetiredResultOf<50522> {
  int skillType = 0, skillBlessType = 0, skillSpecialType = 0;
  bool isExcludeIndirectSkill = false;
  int probability = 0;
  int64_t targetSpecialState = 0;
  List<Ref<FightEffectConf>> realDamageTargetEffectConfs, realCritTargetEffectConfs;
};
DESCRIBE(BuffResultConfBlessFrozenSkillDamage, skillType, skillBlessType, skillSpecialType, isExcludeIndirectSkill,
         probability, targetSpecialState, realDamageTargetEffectConfs, realCritTargetEffectConfs)

// Burn

struct BuffResultConfBlessBurnDamageExtraAttr : RetiredResultOf<51001> {
  List<int> skillTypes;
  int skillBlessType = 0;
  AttrPairs attrs;
  int hpRatioLET = 0, hpRadioGET = 0;
};
DESCRIBE(BuffResultConfBlessBurnDamageExtraAttr, skillTypes, skillBlessType, attrs, hpRatioLET, hpRadioGET)

struct BuffResultConfBlessBurnDamageExtraAttrAddCount : RetiredResultOf<51002> {
  List<int> skillTypes;
  int skillBlessType = 0;
  AttrPairs attrs;
  int hpRatioLET = 0, maxAddCount = 0;
};
DESCRIBE(BuffResultConfBlessBurnDamageExtraAttrAddCount, skillTypes, skillBlessType, attrs, hpRatioLET, maxAddCount)

struct BuffResultConfBlessBurnDamageExtraAttrSpecialStateEnemy : RetiredResultOf<51003> {
  List<int> skillTypes;
  int skillBlessType = 0;
  AttrPairs attrs;
  int64_t enemySpecialState = 0;
};
DESCRIBE(BuffResultConfBlessBurnDamageExtraAttrSpecialStateEnemy, skillTypes, skillBlessType, attrs, enemySpecialState)

struct BuffResultConfBlessBurnOnAddToOther : RetiredResultOf<51004> {
  List<Ref<FightEffectConf>> targetEffectConfs;
};
DESCRIBE(BuffResultConfBlessBurnOnAddToOther, targetEffectConfs)

struct BuffResultConfBlessBurnBoom : RetiredResultOf<51005> {
  int boomCount = 0, delayTime = 0;
  List<Ref<FightEffectConf>> boomEffectConfs;
};
DESCRIBE(BuffResultConfBlessBurnBoom, boomCount, delayTime, boomEffectConfs)

struct BuffResultConfBlessBurnBoomContinue : RetiredResultOf<51006> {
  int boomCount = 0, triggerInterval = 0, damageMaxHpRatio = 0, maxDamageValue = 0;
  TimelineID boomExpID;
};
DESCRIBE(BuffResultConfBlessBurnBoomContinue, boomCount, triggerInterval, damageMaxHpRatio, maxDamageValue, boomExpID)

struct BuffResultConfBlessBurnSkillRocketCorrect : RetiredResultOf<51007> {
  int comboCount = 0, comboProbability = 0;
};
DESCRIBE(BuffResultConfBlessBurnSkillRocketCorrect, comboCount, comboProbability)

struct BuffResultConfBlessBurnSkillPulseCorrect : RetiredResultOf<51008> {
  int comboCount = 0, comboProbability = 0;
};
DESCRIBE(BuffResultConfBlessBurnSkillPulseCorrect, comboCount, comboProbability)

struct BuffResultConfBlessBurnSkillImpactCorrect : RetiredResultOf<51009> {
  int comboCount = 0, comboProbability = 0;
};
DESCRIBE(BuffResultConfBlessBurnSkillImpactCorrect, comboCount, comboProbability)

struct BuffResultConfBlessBurnDamageResultCorrect : RetiredResultOf<51010> {
  int extraDamageRatio = 0;
};
DESCRIBE(BuffResultConfBlessBurnDamageResultCorrect, extraDamageRatio)

struct BuffResultConfBlessBurn : RetiredResultOf<51020> {
  int stackMaxCount = 0, triggerInterval = 0, hpCost = 0;
  TimelineID burnExpID;
  bool isOpenDeadInfect = false;
  Ref<FightTargetRangeConf> deadInfectRangeConf;
  bool isOpenTimeInterval = false;
  int timeInterval = 0;
  List<Ref<FightEffectConf>> timeIntervalEffectConfs;
  int hudColorType = 0;
};
DESCRIBE(BuffResultConfBlessBurn, stackMaxCount, triggerInterval, hpCost, burnExpID, isOpenDeadInfect,
         deadInfectRangeConf, isOpenTimeInterval, timeInterval, timeIntervalEffectConfs, hudColorType)

struct BuffResultConfBlessBurnCorrect : RetiredResultOf<51021> {
  int extraDamageRatio = 0;
  bool isOpenTimeInterval = false;
  int extraCountUnchangeProbability = 0, extraCountDoubleProbability = 0, extraTriggerTimeRatio = 0;
  bool isOpenDeadInfect = false;
  int extraCount = 0, extraCountProbability = 0;
  bool isOpenNoAutoReduce = false;
};
DESCRIBE(BuffResultConfBlessBurnCorrect, extraDamageRatio, isOpenTimeInterval, extraCountUnchangeProbability,
         extraCountDoubleProbability, extraTriggerTimeRatio, isOpenDeadInfect, extraCount, extraCountProbability,
         isOpenNoAutoReduce)

struct BuffResultConfBlessBurnCasterOriginDamageCorrect : RetiredResultOf<51023> {
  int skillType = 0, skillBlessType = 0, skillSpecialType = 0;
  bool isExcludeIndirectSkill = false;
  int probability = 0;
  int64_t targetSpecialState = 0;
  int burnCountDamageRatio = 0;
};
DESCRIBE(BuffResultConfBlessBurnCasterOriginDamageCorrect, skillType, skillBlessType, skillSpecialType,
         isExcludeIndirectSkill, probability, targetSpecialState, burnCountDamageRatio)

struct BuffResultConfBlessBurnOtherDead : RetiredResultOf<51024> {
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfBlessBurnOtherDead, effectConfs)

struct BuffResultConfBlessBurnSkillDamage : RetiredResultOf<51027> {
  int skillType = 0, skillBlessType = 0, skillSpecialType = 0;
  bool isExcludeIndirectSkill = false;
  int probability = 0;
  int64_t targetSpecialState = 0;
  List<Ref<FightEffectConf>> realDamageTargetEffectConfs;
  int realDamageTargetBurnCountRatio = 0, realCritTargetBurnCountRatio = 0;
};
DESCRIBE(BuffResultConfBlessBurnSkillDamage, skillType, skillBlessType, skillSpecialType, isExcludeIndirectSkill,
         probability, targetSpecialState, realDamageTargetEffectConfs, realDamageTargetBurnCountRatio,
         realCritTargetBurnCountRatio)

struct BuffResultConfBlessBurnBoomCD : RetiredResultOf<51028> {
  int boomCount = 0, boomCd = 0;
  List<Ref<FightEffectConf>> boomEffectConfs;
};
DESCRIBE(BuffResultConfBlessBurnBoomCD, boomCount, boomCd, boomEffectConfs)

struct BuffResultConfBlessBurnTotalTimeContinue : RetiredResultOf<51029> {
  int triggerInterval = 0, passedTime = 0;
  TimelineID expID;
};
DESCRIBE(BuffResultConfBlessBurnTotalTimeContinue, triggerInterval, passedTime, expID)

// Angry

struct BuffResultConfBlessAngryBase : RetiredResultOf<52000> {
  float angryBallSurroundRadius = 0;
  TimelineID angryBallExpID;
  float angryBallRadius = 0, angryBallTurnAngle = 0;
  int angryBallTotalTime = 0, angryBallCollideInterval = 0;
  int64_t angryBallCollideUnitTypes = 0;
  SkillID angryBallSkillID;
  int angryBallCount = 0;
  SkillID angryBallEndSkillID;
  int angryBallExtraCrit = 0;
};
DESCRIBE(BuffResultConfBlessAngryBase, angryBallSurroundRadius, angryBallExpID, angryBallRadius, angryBallTurnAngle,
         angryBallTotalTime, angryBallCollideInterval, angryBallCollideUnitTypes, angryBallSkillID, angryBallCount,
         angryBallEndSkillID, angryBallExtraCrit)

struct BuffResultConfBlessAngryCritStack : RetiredResultOf<52002> {
  List<int> skillTypes;
  int extraCrit = 0;
};
DESCRIBE(BuffResultConfBlessAngryCritStack, skillTypes, extraCrit)

struct BuffResultConfBlessAngryDamageExtraAttr : RetiredResultOf<52003> {
  List<int> skillTypes;
  AttrPairs attrs;
  bool isTargetHPRatioGET = false, isTargetHPRatioLET = false;
};
DESCRIBE(BuffResultConfBlessAngryDamageExtraAttr, skillTypes, attrs, isTargetHPRatioGET, isTargetHPRatioLET)

struct BuffResultConfBlessAngryDamageResultCorrect : RetiredResultOf<52004> {
  List<int> skillTypes;
  bool isCrit = false, isTargetHPRatioGET = false, isTargetHPRatioLET = false;
  int extraDamageRatio = 0;
};
DESCRIBE(BuffResultConfBlessAngryDamageResultCorrect, skillTypes, isCrit, isTargetHPRatioGET, isTargetHPRatioLET,
         extraDamageRatio)

struct BuffResultConfBlessAngryOverCritEffects : RetiredResultOf<52005> {
  int baseCrit = 0;
  List<int> overCrit;
  List<Ref<FightEffectConf>> overEffectConfs;
  int triggerInterval = 0;
};
DESCRIBE(BuffResultConfBlessAngryOverCritEffects, baseCrit, overCrit, overEffectConfs, triggerInterval)

struct BuffResultConfBlessAngryCritBallCorrect : RetiredResultOf<52006> {
  int extraCrit = 0, extraCritDamageRatio = 0, extraMaxBallCount = 0;
  bool isDoubleMaxBallCount = false;
};
DESCRIBE(BuffResultConfBlessAngryCritBallCorrect, extraCrit, extraCritDamageRatio, extraMaxBallCount,
         isDoubleMaxBallCount)

// Wind

struct BuffResultConfBlessWindBase : RetiredResultOf<52500> {
  float windBallSurroundRadius = 0;
  TimelineID windBallExpID;
  float windBallRadius = 0, windBallTurnAngle = 0;
  int windBallTotalTime = 0, windBallCollideInterval = 0;
  int64_t windBallCollideUnitTypes = 0;
  SkillID windBallSkillID;
  int windBallCount = 0;
  SkillID tornadoSkillID;
  int tornadoCount = 0;
};
DESCRIBE(BuffResultConfBlessWindBase, windBallSurroundRadius, windBallExpID, windBallRadius, windBallTurnAngle,
         windBallTotalTime, windBallCollideInterval, windBallCollideUnitTypes, windBallSkillID, windBallCount,
         tornadoSkillID, tornadoCount)

struct BuffResultConfBlessWindBaseCorrect : RetiredResultOf<52501> {
  float windBallExtraSpeedRatio = 0;
  int windBallExtraTimeRatio = 0, windBallExtraCount = 0;
};
DESCRIBE(BuffResultConfBlessWindBaseCorrect, windBallExtraSpeedRatio, windBallExtraTimeRatio, windBallExtraCount)

struct BuffResultConfBlessWindSkillTornadoCorrect : RetiredResultOf<52502> {
  int probability = 0;
  bool isOpenExtraEffects = false, isOpenTrack = false;
  int extraTriggerIntervalRatio = 0, extraTimeRatio = 0;
  float extraRangeRatio = 0;
};
DESCRIBE(BuffResultConfBlessWindSkillTornadoCorrect, probability, isOpenExtraEffects, isOpenTrack,
         extraTriggerIntervalRatio, extraTimeRatio, extraRangeRatio)

struct BuffResultConfBlessWindHeadwind : RetiredResultOf<52503> {};
DESCRIBE(BuffResultConfBlessWindHeadwind)

struct BuffResultConfBlessWindAttrChangeByWindBallCount : RetiredResultOf<52504> {
  AttrPairs extraAttrs;
  int attrStackCount = 0;
};
DESCRIBE(BuffResultConfBlessWindAttrChangeByWindBallCount, extraAttrs, attrStackCount)

// Knockback

struct BuffResultConfBlessKnockbackEffect : RetiredResultOf<53001> {
  bool isChangeEntityForward = false;
  TimelineID expID;
  float initDistance = 0, speed = 0, acceleration = 0;
  int totalTime = 0;
  float nextInitDistance = 0, nextSpeed = 0, nextAcceleration = 0;
  int nextTotalTime = 0, totalCount = 0, delayTime = 0, finishDelayTime = 0;
  AttrPairs extraAttrs;
  int64_t collideUnitTypes = 0;
  TimelineID collideExpID;
  List<Ref<FightEffectConf>> collideEffectConfs;
  float obstacleBounceDistance = 0;
  TimelineID obstacleExpID;
  List<Ref<FightEffectConf>> obstacleEffectConfs;
};
DESCRIBE(BuffResultConfBlessKnockbackEffect, isChangeEntityForward, expID, initDistance, speed, acceleration, totalTime,
         nextInitDistance, nextSpeed, nextAcceleration, nextTotalTime, totalCount, delayTime, finishDelayTime,
         extraAttrs, collideUnitTypes, collideExpID, collideEffectConfs, obstacleBounceDistance, obstacleExpID,
         obstacleEffectConfs)

struct BuffResultConfBlessKnockbackEffectCorrect : RetiredResultOf<53002> {
  int extraKnockbackCount = 0;
  AttrPairs extraAttrs;
};
DESCRIBE(BuffResultConfBlessKnockbackEffectCorrect, extraKnockbackCount, extraAttrs)

struct BuffResultConfBlessKnockbackOtherCollideObstacle : RetiredResultOf<53003> {
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfBlessKnockbackOtherCollideObstacle, effectConfs)

struct BuffResultConfBlessKnockbackOtherStart : RetiredResultOf<53004> {
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfBlessKnockbackOtherStart, effectConfs)

struct BuffResultConfBlessKnockbackOtherFinished : RetiredResultOf<53005> {
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfBlessKnockbackOtherFinished, effectConfs)

struct BuffResultConfBlessKnockbackBase : RetiredResultOf<53006> {
  SkillID epicenterSkillID;
  int epicenterCount = 0;
};
DESCRIBE(BuffResultConfBlessKnockbackBase, epicenterSkillID, epicenterCount)

struct BuffResultConfBlessKnockbackBaseCorrect : RetiredResultOf<53007> {
  int epicenterExtraCount = 0;
};
DESCRIBE(BuffResultConfBlessKnockbackBaseCorrect, epicenterExtraCount)

// Samurai

struct BuffResultConfBlessSamuraiBase : RetiredResultOf<53501> {
  int samuraiID = 0, samuraiMaxCount = 0;
};
DESCRIBE(BuffResultConfBlessSamuraiBase, samuraiID, samuraiMaxCount)

struct BuffResultConfBlessSamuraiBaseCorrect : RetiredResultOf<53502> {
  int extraSamuraiCount = 0;
};
DESCRIBE(BuffResultConfBlessSamuraiBaseCorrect, extraSamuraiCount)

struct BuffResultConfBlessSamuraiFollowerBase : RetiredResultOf<53503> {
  int lifeTime = 0;
};
DESCRIBE(BuffResultConfBlessSamuraiFollowerBase, lifeTime)

struct BuffResultConfBlessSamuraiFollowerBaseCorrect : RetiredResultOf<53504> {
  int extraLifeTime = 0;
  AttrPairs extraAttrs;
  BuffIDs extraBuffIDs;
};
DESCRIBE(BuffResultConfBlessSamuraiFollowerBaseCorrect, extraLifeTime, extraAttrs, extraBuffIDs)

TypeList RetiredBuffConfs() {
  return Types<
      BuffResultConfHeroLeopardSpecialWeapon, BuffResultConfHeroLeopardSpecialWeaponCorrect,
      BuffResultConfHeroLeopardBulletSpecialAttackCorrect, BuffResultConfHeroLeopardBulletSpecialAttackCollideCount,
      BuffResultConfHeroLeopardBulletCommonAttackKebabCorrect, BuffResultConfHeroLeopardSkillSpecialAttackCorrect,
      BuffResultConfHeroLeopardSkillCommonAttackChargeCorrect, BuffResultConfHeroLeopardBulletMark,
      BuffResultConfHeroLeopardSpecialWeaponDepend, BuffResultConfHeroLeopardSkillDamage,
      BuffResultConfHeroLeopardDependCountChange, BuffResultConfHeroLeopardDependOriginDamageCorrect,
      BuffResultConfHeroLeopardCommonAttackChargeCorrect, BuffResultConfHeroLeopardBulletKebabFlyEnd,
      BuffResultConfHeroLeopardBulletRecycleCalculate, BuffResultConfHeroLeopardBulletCorrect,
      BuffResultConfHeroLeopardBulletDependEffect, BuffResultConfHeroLeopardBulletDependCalculate,
      BuffResultConfHeroLeopardBulletTargetDependBeRecycled, BuffResultConfHeroLeopardBulletKebabCrossDamageCorrect,
      BuffResultConfHeroLeopardBulletSpecialAttackCrossDamageCorrect,
      BuffResultConfHeroLeopardChargeArrowChargeStateCorrect, BuffResultConfHeroLeopardBulletKebabCollide,
      BuffResultConfBlessLightningBase, BuffResultConfBlessLightningConductor,
      BuffResultConfBlessLightningConductorEnterTarget, BuffResultConfBlessLightningConductorLeaveTarget,
      BuffResultConfBlessLightningArcLightningCorrect, BuffResultConfBlessLightningThunderCorrect,
      BuffResultConfBlessLightningBaseCorrect, BuffResultConfBlessLightningSkillDamage, BuffResultConfBlessFrozenBase,
      BuffResultConfBlessFrozenCold, BuffResultConfBlessFrozenFreeze, BuffResultConfBlessFrozenAllEnemiesColdToFreeze,
      BuffResultConfBlessFrozenDamageResultCorrect,
      BuffResultConfBlessFrozenDamageResultCorrectBySpecialStateEnemyCount,
      BuffResultConfBlessFrozenDamageResultCorrectBullet, BuffResultConfBlessFrozenSkillIceBladeCorrect,
      BuffResultConfBlessFrozenSkillIceThornCorrect, BuffResultConfBlessFrozenBaseCorrect,
      BuffResultConfBlessFrozenOtherFinished, BuffResultConfBlessFrozenOtherHPChange,
      BuffResultConfBlessFrozenSkillDamage, BuffResultConfBlessBurnDamageExtraAttr,
      BuffResultConfBlessBurnDamageExtraAttrAddCount, BuffResultConfBlessBurnDamageExtraAttrSpecialStateEnemy,
      BuffResultConfBlessBurnOnAddToOther, BuffResultConfBlessBurnBoom, BuffResultConfBlessBurnBoomContinue,
      BuffResultConfBlessBurnSkillRocketCorrect, BuffResultConfBlessBurnSkillPulseCorrect,
      BuffResultConfBlessBurnSkillImpactCorrect, BuffResultConfBlessBurnDamageResultCorrect, BuffResultConfBlessBurn,
      BuffResultConfBlessBurnCorrect, BuffResultConfBlessBurnCasterOriginDamageCorrect,
      BuffResultConfBlessBurnOtherDead, BuffResultConfBlessBurnSkillDamage, BuffResultConfBlessBurnBoomCD,
      BuffResultConfBlessBurnTotalTimeContinue, BuffResultConfBlessAngryBase, BuffResultConfBlessAngryCritStack,
      BuffResultConfBlessAngryDamageExtraAttr, BuffResultConfBlessAngryDamageResultCorrect,
      BuffResultConfBlessAngryOverCritEffects, BuffResultConfBlessAngryCritBallCorrect, BuffResultConfBlessWindBase,
      BuffResultConfBlessWindBaseCorrect, BuffResultConfBlessWindSkillTornadoCorrect, BuffResultConfBlessWindHeadwind,
      BuffResultConfBlessWindAttrChangeByWindBallCount, BuffResultConfBlessKnockbackEffect,
      BuffResultConfBlessKnockbackEffectCorrect, BuffResultConfBlessKnockbackOtherCollideObstacle,
      BuffResultConfBlessKnockbackOtherStart, BuffResultConfBlessKnockbackOtherFinished,
      BuffResultConfBlessKnockbackBase, BuffResultConfBlessKnockbackBaseCorrect, BuffResultConfBlessSamuraiBase,
      BuffResultConfBlessSamuraiBaseCorrect, BuffResultConfBlessSamuraiFollowerBase,
      BuffResultConfBlessSamuraiFollowerBaseCorrect, Named<RetiredResultOf<106>, "BuffResultConfHeroSkillGhostSoldier">,
      Named<RetiredTriggerOf<1000>, "BuffTriggerConfHeroLeopardBulletRecycleFinish">,
      Named<RetiredTriggerOf<1001>, "BuffTriggerConfHeroLeopardBulletKebabKillEntity">>();
}

}  // namespace Mordane
