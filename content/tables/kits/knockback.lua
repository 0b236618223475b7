-- The blessing of knockback: blows throw enemies back. The farther an enemy flies, the more it is dazed. It hurts those
-- whom it hits, and may start a quake where it lands.
local Hit, Kit = require "hit", require "kit"
local Attr, Type = Mordane.AttrType, Mordane.SkillType
local blows = { Type.CommonAttack, Type.SpecialAttack, Type.RushAttack }  -- not the blessing's own skills

local throw = {
  type = "FightEffectConfBuffCommonTarget", probability = 10000, buffIDs = { 2501 },
  rangeConf = {
    targetType = Mordane.FightTargetType.Enemy, param = { type = "FightTargetRangeParamSingle", isAnchorTarget = true },
  },
}

return {
  table_blessing = { knockback = { { buff = 2500, level = 1 } } },
  table_buff = {
    [2500] = Kit.Buff { name = "Might", iconID = "might", isDynamicBuff = true },
    [2501] = Kit.Buff {
      name = "Knockback", iconID = "knockback", isDynamicBuff = true, isDebuff = true, isDeadRemove = true,
      groupID = 8,  -- fighters with NoRepelled refuse this group
      replaceType = Mordane.BuffReplaceType.BanAdd,
    },
    [2502] = Kit.Buff {
      name = "Daze", iconID = "daze", isDynamicBuff = true, isDebuff = true, isDeadRemove = true, totalTime = 4000,
      replaceType = Mordane.BuffReplaceType.Stack,
    },
  },
  table_buff_dynamic = {
    [2500] = { {
      resultConfs = {
        {
          type = "MDynamicBuffResultConfHeroDamageSkill", skillTypes = blows, triggerInterval = 1500,
          damageTargetEffectConf = throw,
        },
        { type = "MDynamicBuffResultConfBlessKnockbackBase", epicenterSkillID = 2501, epicenterCount = 2 },
        {
          type = "MDynamicBuffResultConfBlessKnockbackEffectCorrect",
          extraKnockbackCountProbability = 2500, extraKnockbackCount = 1,
        },
        {
          type = "MDynamicBuffResultConfBlessKnockbackOtherFinishedEffect",
          effectConfs = { { type = "FightEffectConfBlessKnockbackEpicenterCast", probability = 6000 } },
        },
        {
          type = "MDynamicBuffResultConfBlessKnockbackOtherCollideRole",
          roleEffectConfs = { { type = "FightEffectConfSkillCommon", probability = 10000, skillID = 2502 } },
        },
        { type = "MDynamicBuffResultConfBlessKnockbackEndOtherAttrChange", distanceRatio = 2, attrChangeBuffID = 2502 },
      },
    } },
    [2501] = { {
      resultConfs = { {
        type = "MDynamicBuffResultConfBlessKnockbackEffect", isChangeEntityForward = true,
        initDistance = 0.3, speed = 10, acceleration = -25, totalTime = 400,
        nextSpeed = 6, nextAcceleration = -20, nextTotalTime = 300, delayTime = 100, finishDelayTime = 200,
      } },
    } },
    [2502] = { {
      resultConfs = {
        { type = "MDynamicBuffResultConfAttrChangeStack", attrsPerStack = { Attr.AtkRatio, -300 }, stackMaxCount = 10 },
      },
    } },
  },
  table_skill = {
    [2501] = {
      name = "Quake", skillType = Type.Common,
      resultConf = {
        type = "SkillResultConfBlessKnockbackEpicenter", skillExpID = 2501, extraComboCount = 1,
        effectGroupConfs = { { Hit.All(Hit.AtTarget(2), 30) } },
      },
    },
    [2502] = {
      name = "Raging Wind", skillType = Type.Common,
      resultConf = {
        type = "SkillResultConfBlessKnockbackRagingWind", skillExpID = 2501,
        rangeConf = Hit.AtTarget(1.5), damageConf = Hit.Attack(70),
      },
    },
  },
}
