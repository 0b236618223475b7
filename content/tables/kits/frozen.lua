-- The blessing of frost: blows chill, and the third chill freezes. Some blows also create balls of frost, which circle
-- the hero and chill those they touch. Enemies who thaw, or die frozen, burst into ice picks.
local Hit, Kit = require "hit", require "kit"
local Attr, Type = Mordane.AttrType, Mordane.SkillType
local chill = { 2201 }

return {
  table_blessing = { frozen = { { buff = 2200, level = 1 } } },
  table_buff = {
    [2200] = Kit.Buff { name = "Frost", iconID = "frost", isDynamicBuff = true },
    [2201] = Kit.Buff {
      name = "Chill", iconID = "chill", isDynamicBuff = true, isDebuff = true, isDeadRemove = true, totalTime = 4000,
      replaceType = Mordane.BuffReplaceType.Stack,
    },
    [2202] = Kit.Buff {
      name = "Freeze", iconID = "freeze", isDynamicBuff = true, isDebuff = true, isDeadRemove = true,
      replaceType = Mordane.BuffReplaceType.BanAdd,
    },
  },
  table_buff_dynamic = {
    [2200] = { {
      resultConfs = {
        Kit.OnBlow(Hit.Give(chill, Mordane.FightTargetType.Enemy), {}),
        Kit.OnBlow({ type = "FightEffectConfBlessFrozenFrozenBallCast", probability = 10000, ballCount = 2 },
                   { triggerInterval = 4000 }),
        {
          type = "MDynamicBuffResultConfBlessFrozenBase", frozenBallCount = 3, frozenBallTotalTime = 6000,
          frozenBallSurroundRadius = 1.8, frozenBallRadius = 0.4, frozenBallTurnAngle = 180,
          frozenBallExpID = 2200, frozenBallSkillID = 2201,
        },
        {
          type = "MDynamicBuffResultConfBlessFrozenOtherFinishedOrDead", triggerInterval = 1000,
          effectConfs = { Hit.Cast(2202) },
        },
        { type = "MDynamicBuffResultConfBlessFrozenBulletIcePickCorrect", isOpenCross = true },
        -- Without this, enemies with the attribute Endure never freeze.
        { type = "MDynamicBuffResultConfBlessFrozenFreezeEffectCorrect", endureFreezeCDTime = 8000 },
      },
    } },
    [2201] = { {
      resultConfs = { {
        type = "MDynamicBuffResultConfBlessFrozenColdEffect", stackMaxCount = 3, freezeBuffID = 2202,
        extraAttrs = { Attr.MoveSpeedRatio, -3000 },
      } },
    } },
    [2202] = { {
      resultConfs = { {
        type = "MDynamicBuffResultConfBlessFrozenFreezeEffect", beDamagedMaxCount = 4,
        freezeTotalTime = 1500, endureFreezeTotalTime = 600,
        freezeAttrs = { Attr.NoMove, 1, Attr.NoTurn, 1, Attr.NoSkill, 1, Attr.NoAI, 1 },
      } },
    } },
  },
  table_skill = {
    [2201] = {
      name = "Frost Ball", skillType = Type.Common,
      resultConf = {
        type = "SkillResultConfBlessFrozenIceThorn", skillExpID = 2201,
        effectGroupConfs = { { Hit.All(Hit.AtTarget(1), 40, chill) } },
      },
    },
    [2202] = {
      name = "Ice Picks", skillType = Type.Common,
      resultConf = {
        type = "SkillResultConfBlessFrozenIcePickMulti", skillExpID = 2201,
        bulletID = 2202, bulletTotalCount = 5, bulletSectorAngle = 288, bulletSectorRadius = 1.3, bulletHeight = 1,
      },
    },
  },
  table_bullet = {
    [2202] = {
      name = "Ice Pick", radius = 0.4,
      flyConf = {
        type = "BulletFlyConfBlessFrozenIcePick", speed = 14, totalTime = 400, collideInterval = 400,
        collideEffectConfs = { Hit.One(50) },
      },
    },
  },
}
