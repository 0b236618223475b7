-- The rows of BlessedFightBench. Heroes cast skill 1, monsters the skills 2 to 6, and blessings those from 11 on.
-- Buffs 11 to 16 are the blessings, and those from 21 on are what the blessings put on enemies.
local Attr, Replace, Type = Mordane.AttrType, Mordane.BuffReplaceType, Mordane.SkillType
local function of(family) return function(kind) return function(c) c.type = family .. kind; return c end end end
local skill, fly, effect = of 'SkillResultConf', of 'BulletFlyConf', of 'FightEffectConf'
local plain, dynamic = of 'BuffResultConf', of 'MDynamicBuffResultConf'

local damage = {damageType = 1, ratio = 10000}
local nearest = {targetType = 4, range = 10, param = {type = 'FightTargetFilterParamDistanceShortest'}}
local function circle(radius, isAtTarget)
  return {targetType = 4, param = {type = 'FightTargetRangeParamCircle', radius = radius, isAnchorTarget = isAtTarget}}
end
local function all(...) return {effect 'MonsterDamageCommon' {rangeConf = circle(...), damageConf = damage}} end
local one = {effect 'MonsterDamageSingle' {damageConf = damage}}
local function cast(id) return effect 'SkillCommon' {probability = 10000, skillID = id} end
local function give(id)
  return effect 'BuffCommonTarget' {probability = 10000, buffIDs = {id},
    rangeConf = {targetType = 4, param = {type = 'FightTargetRangeParamSingle', isAnchorTarget = true}}}
end

rows.table_skill = {}
for id, result in pairs {
  skill 'HeroCommon' {skillExpID = 1, effectGroupConfs = {all(3)}},
  skill 'MonsterCommon' {skillExpID = 1, effectGroupConfs = {all(3)}},
  skill 'MonsterRushCommon' {rushExpID = 3, speed = 8, totalTime = 500, collideRoleEffectConfs = one},
  skill 'MonsterTrackTargetLine' {trackTime = 500, trackTurnAngle = 90, skillExpID = 1, effectGroupConfs = {all(3)}},
  skill 'MonsterRotateBarrage' {skillExpID = 1, triggerInterval = 100, turnAngle = 360,
    effectConfs = {effect 'Bullet' {bulletConf = {probability = 10000, bulletIDs = {6}}}}},
  skill 'MonsterBubblePrison' {skillExpID = 1, bubbleSkillExpID = 2, bubbleEffectConfs = all(2, true)},
  [11] = skill 'BlessLightningArcLightning' {skillExpID = 2, bounceCount = 2, filterTargetType = 4, filterRadius = 6,
    damageConf = damage},
  [12] = skill 'BlessLightningLightningTower' {skillExpID = 1, rangeConf = circle(6), targetMaxCount = 1,
    thunderSkillID = 13},
  [13] = skill 'BlessLightningThunder' {skillExpID = 2, rangeConf = circle(1, true), damageConf = damage,
    realDamageBuffIDs = {21}},
  [14] = skill 'BlessFrozenIceThorn' {skillExpID = 2, effectGroupConfs = {all(1, true)}},
  [15] = skill 'BlessWindTornado' {totalTime = 4000, triggerInterval = 800, effectConfs = all(1.5),
    trackFilterConf = nearest, trackSpeed = 2},
  [16] = skill 'BlessAngryCritArrow' {skillExpID = 2, bulletID = 1, bulletTotalCount = 1, halfAngle = 25},
  [17] = skill 'BlessKnockbackEpicenter' {skillExpID = 1, effectGroupConfs = {all(2, true)}},
} do
  rows.table_skill[id] = {id = id, skillType = id < 10 and Type.CommonAttack or Type.Common, resultConf = result}
end

local function forward(kind)
  return function(c) c.speed, c.totalTime, c.collideEffectConfs = 10, 2000, one; return fly(kind)(c) end
end
rows.table_bullet = {}
for id, flight in ipairs {
  forward 'HeroForwardCommon' {isOpenCross = true},
  forward 'HeroForwardReturn' {isOpenCross = true},
  forward 'HeroForwardTimeInterval' {isOpenCross = true, timeInterval = 1000, timeIntervalEffectConfs = all(1)},
  forward 'HeroForwardTrackTarget' {isOpenSearchTarget = true, turnAngle = 90, filterConf = nearest},
  fly 'HeroTargetFixedTime' {curve = {totalTime = 2000, curveZ = 1}, finishEffectConfs = all(1)},
  forward 'MonsterForwardCommon' {isOpenCross = true, isOpenBeDestroy = true},
  forward 'MonsterForwardReflect' {isOpenCross = true, isOpenReflect = true},
  forward 'SoldierForwardCommon' {isOpenCross = true},
  forward 'BlessFrozenIcePick' {isOpenCross = true},
  forward 'HeroLightningBall' {bounceCount = 2, bounceFilterConf = nearest},
} do
  rows.table_bullet[id] = {id = id, radius = 0.3, flyConf = flight}
end

rows.table_buff, rows.table_buff_dynamic = {}, {}
local function every(time) return {{type = 'BuffTriggerConfTime', time = time}} end
local add = {{type = 'BuffTriggerConfAdd'}}
for id, result in ipairs {
  plain 'CauseDamage' {triggerConfs = every(200), damageValue = 10},  -- about as many hits as in the plain fight
  plain 'HPAdd' {triggerConfs = every(1000), hpRatio = 100},
  plain 'AttrChange' {triggerConfs = add, attrs = {Attr.Cri, 2000, Attr.MaxShield, 2000}},
  plain 'AttrChangeStack' {triggerConfs = every(1000), attrs = {Attr.Atk, 1}, stackMaxCount = 10},
  plain 'AttrChangeByHP' {triggerConfs = add, hpLostRatio = 10, maxCount = 10, attrs = {Attr.Atk, 1}},
  plain 'ShieldChange' {triggerConfs = every(2000), shieldRatio = 5000},
  plain 'ContinuousSameSkillDamageSameEntity' {triggerConfs = add, stackDamageRatio = 500, maxStackCount = 5,
    stackTimeout = 3000},
} do
  rows.table_buff[id] = {id = id, addProbability = 10000, resultConfs = {result}}
end
local function onBlow(fired)
  return dynamic 'HeroDamageSkill' {skillTypes = {Type.CommonAttack}, damageTargetEffectConf = fired}
end
for id, results in pairs {
  [8] = {dynamic 'DamageResultCorrectByHPCompare' {isHPRatioLT = true, succExtraDamageRatio = 1000}},
  [9] = {dynamic 'AttrChangePeriodTime' {triggerConfs = {{type = 'MDynamicBuffTriggerConfTime', timeInterval = 2000}},
    extraAttrs = {Attr.AtkRatio, 500}, totalTime = 1000}},
  [10] = {dynamic 'BloodAndShieldSuckInFight' {hpSuckValue = 5}},

  [11] = {dynamic 'BlessLightningBase' {lightningTowerSkillID = 12, lightningTowerMaxCount = 1}, onBlow(cast(11)),
    onBlow(effect 'BlessLightningLightningTowerCast' {probability = 5000})},
  [12] = {dynamic 'BlessFrozenBase' {frozenBallCount = 3, frozenBallTotalTime = 6000, frozenBallSurroundRadius = 1.8,
    frozenBallRadius = 0.4, frozenBallTurnAngle = 180, frozenBallSkillID = 14}, onBlow(give(22)),
    onBlow(effect 'BlessFrozenFrozenBallCast' {probability = 10000, ballCount = 2})},
  [13] = {dynamic 'BlessBurnEffectStackSyncTarget' {checkInterval = 500, distance = 2.5, beSyncCDTime = 2000},
    onBlow(give(24))},
  [14] = {dynamic 'BlessWindBase' {tornadoSkillID = 15, tornadoCount = 1},
    dynamic 'BlessWindSkillTornadoCorrect' {probability = 10000, isOpenTrack = true},
    onBlow(effect 'BlessWindTornadoCast' {probability = 5000})},
  [15] = {dynamic 'BlessAngryBase' {ballMaxCount = 2, ballTotalTime = 10000, critArrowSkillID = 16},
    onBlow(effect 'BlessAngryCastBallSkill' {}),
    onBlow(effect 'BlessAngryCritBallCast' {probability = 10000, ballCount = 1})},
  [16] = {dynamic 'BlessKnockbackBase' {epicenterSkillID = 17, epicenterCount = 2}, onBlow(give(25)),
    dynamic 'BlessKnockbackOtherFinishedEffect' {
      effectConfs = {effect 'BlessKnockbackEpicenterCast' {probability = 10000}}}},

  [21] = {dynamic 'BlessLightningConductor' {extraAttrs = {Attr.Flee, -1500}}},
  [22] = {dynamic 'BlessFrozenColdEffect' {stackMaxCount = 2, freezeBuffID = 23}},
  [23] = {dynamic 'BlessFrozenFreezeEffect' {freezeTotalTime = 1000, beDamagedMaxCount = 4,
    freezeAttrs = {Attr.NoMove, 1, Attr.NoSkill, 1}}},
  [24] = {dynamic 'BlessBurnEffect' {triggerInterval = 600, stackMaxCount = 8, damageValuePerStack = 10}},
  [25] = {dynamic 'BlessKnockbackEffect' {speed = 8, acceleration = -20, totalTime = 400}},
} do
  local isMark = id > 20
  rows.table_buff[id] = {id = id, addProbability = 10000, isDynamicBuff = true, isDebuff = isMark,
    totalTime = isMark and 4000 or 0, replaceType = isMark and Replace.Stack or nil}
  rows.table_buff_dynamic[id] = {buffID = id, resultConfs = results}
end
