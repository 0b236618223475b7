-- The Tiger and all its skills. Phantoms repeat its blows. Enemies who are worn out by all these hits are paralyzed.
local Hit, Kit = require "hit", require "kit"
local Type, Attr = Mordane.SkillType, Mordane.AttrType
local Boxer, Injury, Pull = 1501, 1502, 1503

-- Each hit adds `injury` to the meter of the enemy that it hurts. At 100 the enemy is paralyzed.
local function Striking(kind, area, percent, injury, columns)
  columns.type, columns.rangeConf, columns.damageConf = "SkillResultConfHeroTiger" .. kind, area, Hit.Attack(percent)
  columns.beInjuredBuffID, columns.beInjuredValue = Injury, injury
  return columns
end

local function Phantoms(name, kind, area)
  return {
    name = name, skillType = Type.Common,
    resultConf = Striking(kind, area, 30, 10, { skillExpID = 1504, phantomHitSkillID = 1505, isOpenBeInjured = true }),
  }
end

return {
  table_fighter = {
    [1500] = {
      name = "Tiger", isOne = true, camp = Mordane.FightCampType.Green, type = Mordane.CharacterType.Hero,
      radius = 0.5, fashion = 1, inTurn = true, skills = { 1501, 1502, 1503 },
    },
  },
  table_battleattribute = {
    [1500] = Kit.Attributes { maxHp = 9000, atk = 110, hit = 9500, cri = 2000, moveSpeed = 6, buffInitial = { Boxer } },
  },

  table_skill = {
    [1501] = {
      name = "One-Two", skillType = Type.CommonAttack, filterConf = Kit.enemy, releaseRange = 2,
      resultConf = Striking("Boxing", Hit.InFront(2, 60), 50, 20, {
        skillExpID = 1501, phantomSkillExpID = 1501, phantomBoxingSkillID = 1504,
        speed = 15, totalTime = 150, stopDistance = 0.8,
      }),
    },
    [1502] = {
      name = "Whirlwind", skillType = Type.SpecialAttack, filterConf = Kit.enemy, releaseRange = 1.5, cdTime = 4000,
      resultConf = Striking("WhirlwindBoxing", Hit.Around(2.5), 35, 15, {
        skillExpID = 1502, phantomSkillExpID = 1502, phantomHitSkillID = 1505, phantomHitCount = 2,
        speed = 1.5, totalTime = 600,
      }),
    },
    [1503] = {
      name = "Axe Kick", skillType = Type.SpecialAttack, filterConf = Kit.enemy, releaseRange = 3, cdTime = 6000,
      resultConf = Striking("KickDown", Hit.Around(2.5), 110, 50, {
        skillExpID = 1503, phantomSkillExpID = 1503, phantomHitSkillID = 1506, phantomHitCount = 3,
        attractionRangeConf = Hit.Around(6), attractionProbability = 10000, attractionBuffID = Pull,
        speed = 10, totalTime = 200, stopDistance = 1,
      }),
    },
    [1504] = Phantoms("Phantom Fists", "PhantomBoxing", Hit.InFront(2.5, 60)),
    [1505] = Phantoms("Phantom Whirl", "PhantomWhirlwindBoxing", Hit.Around(2.5)),
    [1506] = Phantoms("Phantom Kicks", "PhantomHit", Hit.Around(2.5)),
  },

  table_buff = {
    [Boxer] = Kit.Buff { name = "Boxer", isDynamicBuff = true },
    [Injury] = Kit.Buff {
      name = "Worn Out", iconID = "injury", isDynamicBuff = true, isDebuff = true, isDeadRemove = true,
      replaceType = Mordane.BuffReplaceType.Stack,  -- new hits add to the meter that exists
    },
    [Pull] = Kit.Buff {
      name = "Pulled In", iconID = "pull", isDebuff = true, isDeadRemove = true,
      resultConfs = {
        { type = "BuffResultConfNormalSuckToEntity", triggerConfs = Kit.Add(), speed = 15, totalTime = 300 },
      },
    },
  },
  table_buff_dynamic = {
    -- A phantom for each One-Two, and 15 % more damage for each stack of paralysis.
    [Boxer] = { { resultConfs = {
      { type = "MDynamicBuffResultConfHeroTigerBoxingCorrect", extraPhantomBoxingCount = 1 },
      {
        type = "MDynamicBuffResultConfHeroTigerDamageResultCorrect",
        isMultiByParalysisCount = true, extraDamageRatio = 1500,
      },
    } } },
    [Injury] = { { resultConfs = { {
      type = "MDynamicBuffResultConfHeroTigerParalysisState", paralysisNeedValue = 100,
      beInjuredDownDelayTime = 2000, beInjuredDownIntervalTime = 250, beInjuredDownValue = 10,
      totalTime = 3000, stunTime = 1000, stackMaxCount = 3, extraAttrsByStackCount = { Attr.AtkRatio, -1000 },
    } } } },
  },
}
