-- Skills. Times are in milliseconds, distances in meters. Some columns are only for the scripts:
--   name        for the fight log
--   when        a condition for the cast
--   next        the skill that follows at once
--   hold        for a skill that charges or repeats: the time until its button is released
--   isHandsOff  for a hands-off skill, which goes on while its caster does something else
local Hit, Kit = require "hit", require "kit"
local Type = Mordane.SkillType
local enemy, friend, TargetBelow, EnemiesNear = Kit.enemy, Kit.friend, Kit.TargetBelow, Kit.EnemiesNear
local HasAxe = Kit.Has(Mordane.AttrType.HeroDogAxeCount)

return {
  -- The Dog. Its blows bring rage; the cleave and the whirlwind turn all of it into attack.
  [101] = {
    name = "Swing", next = 102, skillType = Type.CommonAttack, filterConf = enemy, releaseRange = 3,
    resultConf = {
      type = "SkillResultConfHeroDogCommonAttack", skillExpID = 101,
      speed = 15, totalTime = 200, stopDistance = 0.8,  -- the dash to the target
      rangeConf = Hit.InFront(2, 70), damageConf = Hit.Attack(100),
      isOpenAddRage = true, addRageValue = 8,
    },
  },
  [102] = {
    name = "Backswing", next = 103, skillType = Type.CommonAttack, filterConf = enemy, releaseRange = 3,
    resultConf = {
      type = "SkillResultConfHeroDogCommonAttack", skillExpID = 101,
      speed = 15, totalTime = 200, stopDistance = 0.8,
      rangeConf = Hit.InFront(2, 70), damageConf = Hit.Attack(110),
      isOpenAddRage = true, addRageValue = 8,
    },
  },
  [103] = {
    name = "Cleave", skillType = Type.CommonAttack, filterConf = enemy, releaseRange = 2,
    resultConf = {
      type = "SkillResultConfHeroDogCommonAttackLast", skillExpID = 103,
      speed = 4, totalTime = 150,  -- a lunge
      rangeConf = Hit.InFront(2.5, 60), damageConf = Hit.Attack(180),
      isOpenUseRage = true, atkRatioByUseRage = 100,  -- each point of rage: 1 % more attack
    },
  },
  [104] = {
    name = "Axe Throw", when = HasAxe, skillType = Type.SpecialAttack, filterConf = enemy, releaseRange = 9,
    cdTime = 4000,
    resultConf = {
      type = "SkillResultConfHeroDogSpecialAttack", skillExpID = 104,
      bulletID = 104, bulletOffset = { x = 0, y = 1, z = 0.5 },
    },
  },
  [105] = {
    name = "Whirlwind", when = EnemiesNear(3, 3), skillType = Type.SpecialAttack, filterConf = enemy, releaseRange = 3,
    cdTime = 9000,
    resultConf = {
      type = "SkillResultConfHeroDogWhirlwindCut", skillExpID = 105, extraComboCount = 2,  -- three turns
      rangeConf = Hit.Around(3), damageConf = Hit.Attack(80),
      isOpenUseRage = true, atkRatioByUseRage = 100,
    },
  },
  [106] = {
    name = "Behead", when = TargetBelow(30), skillType = Type.RushAttack, filterConf = enemy, releaseRange = 5,
    cdTime = 6000,
    resultConf = {
      type = "SkillResultConfHeroDogBeheadAxe", skillExpID = 103,
      speed = 20, totalTime = 300, stopDistance = 0.8,
      rangeConf = Hit.InFront(2, 30), damageConf = Hit.Attack(200),
      beheadHPRatio = 3000, extraDamageRatioBeheadBoss = 10000,
    },
  },

  -- Its band
  [111] = {
    name = "Stone", filterConf = enemy, releaseRange = 8, cdTime = 1400,
    resultConf = { type = "SkillResultConfHeroCommon", skillExpID = 104, effectGroupConfs = { { Hit.Shoot(111) } } },
  },
  [121] = {
    name = "Shield Bash", filterConf = enemy, releaseRange = 1, cdTime = 2000,
    resultConf = {
      type = "SkillResultConfHeroCommon", skillExpID = 101,
      effectGroupConfs = { { Hit.One(100) } },
    },
  },

  -- Monsters
  [201] = {
    name = "Bite", filterConf = enemy, releaseRange = 0.8, cdTime = 1200,
    resultConf = {
      type = "SkillResultConfMonsterCommon", skillExpID = 101,
      effectGroupConfs = { { Hit.One(100) } },
    },
  },
  [211] = {
    name = "Spit", filterConf = enemy, releaseRange = 7, cdTime = 2500,
    resultConf = { type = "SkillResultConfMonsterCommon", skillExpID = 104, effectGroupConfs = { { Hit.Shoot(211) } } },
  },
  [221] = {
    name = "Hex", filterConf = enemy, releaseRange = 8, cdTime = 3000,
    resultConf = { type = "SkillResultConfMonsterCommon", skillExpID = 104, effectGroupConfs = { { Hit.Shoot(221) } } },
  },
  [222] = {
    name = "Mend", when = TargetBelow(60), filterConf = friend, releaseRange = 8, cdTime = 5000,
    resultConf = {
      type = "SkillResultConfMonsterCommon", skillExpID = 104,
      effectGroupConfs = { { Hit.Give { 14 } } },
    },
  },

  -- The boss
  [301] = {
    name = "Club", filterConf = enemy, releaseRange = 1.5, cdTime = 1500,
    resultConf = {
      type = "SkillResultConfMonsterCommon", skillExpID = 103,
      effectGroupConfs = { { Hit.All(Hit.InFront(2.5, 40), 100) } },
    },
  },
  [302] = {
    name = "Ground Slam", when = EnemiesNear(2, 4), filterConf = enemy, releaseRange = 4, cdTime = 8000,
    resultConf = {
      type = "SkillResultConfMonsterCommon", skillExpID = 302,
      effectGroupConfs = { { Hit.All(Hit.Around(4), 150) } },
    },
  },
}
