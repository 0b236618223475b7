-- Buffs. Each has results, and triggers that start them. The fight log shows the buffs that have an icon. Times are in
-- milliseconds, ratios in ten-thousandths.
local Kit = require "kit"
local Attr = Mordane.AttrType
local Row, Add, Every, Change = Kit.Buff, Kit.Add, Kit.Every, Kit.Change

return {
  -- The Dog has them from the start, see table_battleattribute.
  [1] = Row {
    name = "Rage",
    resultConfs = { { type = "BuffResultConfHeroDogRage", triggerConfs = Add(), maxRageValue = 100 } },
  },
  [2] = Row {
    name = "Axes",
    resultConfs = { { type = "BuffResultConfHeroDogSpecialWeapon", triggerConfs = Add(), weaponCount = 2 } },
  },

  [11] = Row {
    name = "Bleeding", iconID = "bleeding", isDebuff = true, isDeadRemove = true, totalTime = 3100,
    resultConfs = { { type = "BuffResultConfCauseDamage", triggerConfs = Every(1500), damageValue = 60 } },
  },
  [12] = Row {
    name = "Slime", iconID = "slime", isDebuff = true, isDeadRemove = true, totalTime = 2000,
    resultConfs = { Change { Attr.MoveSpeedRatio, -5000 } },
  },
  [13] = Row {
    name = "Weakness", iconID = "weakness", isDebuff = true, isDeadRemove = true, totalTime = 4000,
    resultConfs = { Change { Attr.AtkRatio, -3000 } },
  },
  [14] = Row {
    name = "Mending", iconID = "mending", isDeadRemove = true, totalTime = 3100,
    resultConfs = { { type = "BuffResultConfHPAdd", triggerConfs = Every(1000), hpRatio = 1000 } },
  },

  -- The ogre has the first one from the start. This adds the second one when half of its HP is gone.
  [21] = Row {
    name = "Temper",
    resultConfs = {
      {
        type = "BuffResultConfCommon",
        triggerConfs = { { type = "BuffTriggerConfHPRatioLessEqualThen", hpRatio = 5000 } },
        effectConfs = { { type = "FightEffectConfBuffCommonSelf", probability = 10000, buffIDs = { 22 } } },
      },
    },
  },
  [22] = Row {
    name = "Fury", iconID = "fury", isDeadRemove = true,
    resultConfs = { Change { Attr.AtkRatio, 3000, Attr.MoveSpeedRatio, 5000 } },
  },

  -- For the survivors of a wave. table_buff_dynamic says what it does at each level.
  [31] = Row {
    name = "Courage", iconID = "courage", isDynamicBuff = true,
  },
}
