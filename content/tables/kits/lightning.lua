-- The blessing of lightning: blows send an arc or a ball on to the next enemies, and sometimes raise a tower. Enemies
-- hit by the tower's thunder become conductors, who dodge less. An arc that passes a conductor makes new ones.
local Hit, Kit = require "hit", require "kit"
local Attr, Target, Type = Mordane.AttrType, Mordane.FightTargetType, Mordane.SkillType

-- The row of an arc or a ball, which goes on to enemies within six meters.
local function Chain(name, percent, columns)
  columns.filterTargetType, columns.filterRadius, columns.damageConf = Target.Enemy, 6, Hit.Attack(percent)
  return { name = name, skillType = Type.Common, resultConf = columns }
end

local function Storm(more)
  return {
    resultConfs = {
      { type = "MDynamicBuffResultConfBlessLightningBase", lightningTowerSkillID = 2004, lightningTowerMaxCount = 1 },
      Kit.OnBlow(Hit.Cast(2001), { triggerInterval = 1500 }),
      Kit.OnBlow(Hit.Cast(2002), { triggerInterval = 4000 }),
      Kit.OnBlow(Hit.Cast(2003), { isCrit = true }),
      Kit.OnBlow({ type = "FightEffectConfBlessLightningLightningTowerCast", probability = 3000 }, {}),
      more,
    },
  }
end

return {
  table_blessing = { lightning = { { buff = 2000, level = 2 } } },
  table_buff = {
    [2000] = Kit.Buff { name = "Storm", iconID = "storm", isDynamicBuff = true },
    [2001] = Kit.Buff {
      name = "Conductor", iconID = "conductor", isDynamicBuff = true, isDebuff = true, isDeadRemove = true,
      totalTime = 4000, replaceType = Mordane.BuffReplaceType.Stack,
    },
  },
  table_buff_dynamic = {
    [2000] = {
      Storm(),
      Storm {
        type = "MDynamicBuffResultConfBlessLightningArcLightningCorrect",
        extraBounceCount = 1, extraBounceDamageRatioByHitSingle = 1500, conductorDeliverCount = 2,
      },
    },
    [2001] = {
      {
        resultConfs = {
          { type = "MDynamicBuffResultConfBlessLightningConductor", extraAttrs = { Attr.Flee, -1500 } },
        },
      },
    },
  },
  table_skill = {
    [2001] = Chain("Arc Lightning", 20, {
      type = "SkillResultConfBlessLightningArcLightning", skillExpID = 2001,
      bounceCount = 2, conductorDeliverBuffID = 2001,
    }),
    [2002] = Chain("Ball Lightning", 25, {
      type = "SkillResultConfBlessLightningBallLightning", ballExpID = 2002,
      ballSpeed = 7, ballStartPos = { x = 0, y = 1, z = 0.5 }, bounceTotalCount = 3,
    }),
    [2003] = Chain("Hopping Spark", 30, {
      type = "SkillResultConfBlessLightningBallLightningCurve", ballExpID = 2002,
      delayRandomTime = 200, ballSpeed = 6, ballInitHeight = 0.5, ballHeightCurve = 2000, rangeConf = Hit.Around(0.1),
      bounceTotalCount = 3, isSupportBounceSelf = true, bounceHitSelfMaxDistance = 1,
    }),
    [2004] = {
      name = "Lightning Tower", skillType = Type.Common,
      resultConf = {
        type = "SkillResultConfBlessLightningLightningTower", skillExpID = 2004, extraComboCount = 3,
        rangeConf = Hit.Around(6), targetMaxCount = 1, thunderSkillID = 2005,
      },
    },
    [2005] = {
      name = "Tower's Thunder", skillType = Type.Common,
      resultConf = {
        type = "SkillResultConfBlessLightningThunder", skillExpID = 2005,
        rangeConf = Hit.AtTarget(0.8), damageConf = Hit.Attack(25), realDamageBuffIDs = { 2001 },
      },
    },
  },
}
