-- The blessing of fire: blows set enemies on fire, more with each blow. Flames spread between enemies who burn side by
-- side. At every fourth stack, the recent burn damage is dealt again as an explosion.
local Hit, Kit = require "hit", require "kit"

return {
  table_blessing = { burn = { { buff = 2300, level = 1 } } },
  table_buff = {
    [2300] = Kit.Buff { name = "Fire", iconID = "fire", isDynamicBuff = true },
    [2301] = Kit.Buff {
      name = "Burn", iconID = "burn", isDynamicBuff = true, isDebuff = true, isDeadRemove = true, totalTime = 4000,
      replaceType = Mordane.BuffReplaceType.Stack,
    },
    -- Lasts just long enough to explode once.
    [2302] = Kit.Buff { name = "Explosion", isDynamicBuff = true, isDeadRemove = true, totalTime = 150 },
  },
  table_buff_dynamic = {
    [2300] = { {
      resultConfs = {
        Kit.OnBlow(Hit.Give({ 2301 }, Mordane.FightTargetType.Enemy), {}),
        -- One tick in four uses up a stack.
        { type = "MDynamicBuffResultConfBlessBurnEffectCorrect", openNoAutoReduceProbability = 2500 },
        {
          type = "MDynamicBuffResultConfBlessBurnEffectTriggerTimeCorrectByTargetSpecialState",
          targetSpecialState = Mordane.EntitySpecialState.Freeze, extraTriggerTimeRatio = 10000,
        },
        {
          type = "MDynamicBuffResultConfBlessBurnEffectStackSyncTarget",
          checkInterval = 500, distance = 2.5, beSyncCDTime = 2000,
        },
      },
    } },
    [2301] = { {
      resultConfs = {
        -- Only the first result is told when the buff is added again.
        {
          type = "MDynamicBuffResultConfBlessBurnEffect",
          triggerInterval = 600, stackMaxCount = 8, damageValuePerStack = 10,
        },
        {
          type = "MDynamicBuffResultConfBlessBurnBoomPerCount", triggerPerCount = 4, triggerInterval = 2000,
          boomBuffID = 2302, damageRecordTime = 3000, damageExtraRatio = 5000,
        },
      },
    } },
    [2302] = { { resultConfs = { { type = "MDynamicBuffResultConfBlessBurnBoomEffect", boomInterval = 100 } } } },
  },
}
