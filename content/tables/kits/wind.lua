-- The blessing of wind: blows mark enemies for arrows that fall from the sky, and sometimes raise a tornado, which
-- slows those it hurts. Every few seconds a smaller tornado surrounds the hero.
local Hit, Kit = require "hit", require "kit"
local Attr, Type = Mordane.AttrType, Mordane.SkillType

local function Gale(more)
  return {
    resultConfs = {
      { type = "MDynamicBuffResultConfBlessWindBase", tornadoSkillID = 2101, tornadoCount = 1 },
      {
        type = "MDynamicBuffResultConfBlessWindWrapTornado", wrapTornadoExpID = 2100, wrapTornadoSkillID = 2103,
        wrapTornadoRadius = 2, wrapTornadoTotalTime = 2100, wrapTornadoTriggerInterval = 700,
        wrapTornadoIntervalTime = 4000,
      },
      Kit.OnBlow({ type = "FightEffectConfBlessWindTornadoCast", probability = 10000 }, { triggerInterval = 5000 }),
      Kit.OnBlow(Hit.Give({ 2102 }, Mordane.FightTargetType.Enemy), {}),
      more,
    },
  }
end

local function Debuff(columns)
  columns.isDynamicBuff, columns.isDebuff, columns.replaceType = true, true, Mordane.BuffReplaceType.Stack
  return Kit.Buff(columns)
end

return {
  table_blessing = { wind = { { buff = 2100, level = 2 } } },
  table_buff = {
    [2100] = Kit.Buff { name = "Gale", iconID = "gale", isDynamicBuff = true },
    [2101] = Debuff { name = "Headwind", iconID = "headwind", totalTime = 2000, isDeadRemove = true },
    [2102] = Debuff { name = "Mark of the Wind", iconID = "wind_mark" },
  },
  table_buff_dynamic = {
    [2100] = {
      Gale(),
      Gale { type = "MDynamicBuffResultConfBlessWindSkillTornadoCorrect", probability = 10000, isOpenTrack = true },
    },
    [2101] = {
      {
        resultConfs = {
          { type = "MDynamicBuffResultConfBlessWindHeadwind", extraAttrs = { Attr.MoveSpeedRatio, -3000 } },
        },
      },
    },
    [2102] = {
      {
        resultConfs = {
          {
            type = "MDynamicBuffResultConfBlessWindStrongWindArrowTarget", arrowExpID = 2100,
            dropTime = 1500, strongWindArrowSkillID = 2102, isOpenStack = true, stackMaxCount = 3,
          },
        },
      },
    },
  },
  table_skill = {
    [2101] = {
      name = "Tornado", skillType = Type.Common,
      resultConf = {
        type = "SkillResultConfBlessWindTornado", tornadoExpID = 2002, totalTime = 4000, triggerInterval = 800,
        effectConfs = { Hit.All(Hit.Around(1.5), 15, { 2101 }) }, trackFilterConf = Kit.enemy, trackSpeed = 2,
      },
    },
    [2102] = {
      name = "Wind Arrow", skillType = Type.Common,
      resultConf = {
        type = "SkillResultConfBlessWindStrongWindArrow", skillExpID = 2102, arrowExpID = 2005,
        effectConfs = { Hit.All(Hit.Around(1.2), 25) },
      },
    },
    [2103] = {
      name = "Wrapping Wind", skillType = Type.Common,
      resultConf = {
        type = "SkillResultConfHeroCommonHandsOff", skillExpID = 2005, effectGroupConfs = { { Hit.One(15) } },
      },
    },
  },
}
