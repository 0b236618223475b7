-- The Rabbit and all its skills. They fill its sweet gauge. Once this is half full, the skills have a special form,
-- which coats enemies in sugar. A full gauge makes the Rabbit pause, and is then empty again.
local Hit, Kit = require "hit", require "kit"
local Type, Attr = Mordane.SkillType, Mordane.AttrType
local SweetTooth, Sugared, Crash, Confectioner = 1301, 1302, 1303, 1304
local Candy, Toffee, Star, Bomb, BigBomb = 1301, 1302, 1303, 1304, 1305
local Once, Twice = 1301, 1302  -- timelines, named by their number of hit frames
local Half, Encore = 5000, 1309

local function Skill(name, skillType, resultConf, row)
  row = row or {}
  row.name, row.skillType, row.resultConf = name, skillType, resultConf
  row.filterConf, row.releaseRange = Kit.enemy, row.releaseRange or 5
  return row
end

local function Sweet(name, percent, buffs)
  return {
    name = name, radius = 0.3,
    flyConf = {
      type = "BulletFlyConfHeroRabbitBounceBullet", speed = 16, totalTime = 500,
      collideEffectConfs = { Hit.One(percent, buffs) }, bounceFilterConf = Kit.enemy, bounceCount = 1,
    },
  }
end

local function SweetBomb(name, radius, percent, buffs)
  return {
    name = name,
    flyConf = {
      type = "BulletFlyConfHeroRabbitSweetBomb", curve = { curveZ = 1301, curveY = 1302, totalTime = 500 },
      rangeConf = Hit.Around(radius), damageConf = Hit.Attack(percent), realDamageBuffIDs = buffs,
    },
  }
end

local function Result(kind, columns)
  columns.type, columns.triggerConfs = "BuffResultConfHeroRabbit" .. kind, Kit.Add()
  return columns
end

return {
  table_fighter = {
    [1300] = {
      name = "Rabbit", isOne = true, camp = Mordane.FightCampType.Green, type = Mordane.CharacterType.Hero,
      radius = 0.5, fashion = 1, inTurn = true, skills = { 1301, 1302, 1303, 1304, 1305, 1306, 1307, 1308 },
    },
  },
  table_battleattribute = {
    [1300] = Kit.Attributes {
      maxHp = 9000, atk = 120, hit = 9500, cri = 1500, moveSpeed = 6, buffInitial = { SweetTooth, Confectioner },
    },
  },

  table_skill = {
    [1301] = Skill("Candy Shot", Type.CommonAttack, {
      type = "SkillResultConfHeroRabbitCommonAttack", specialNeedSweetValue = Half,
      skillExpID = Once, bulletID = Candy, bulletOffsets = { 0, 0, 0.5 }, addSweetValue = 10,
      specialSkillExpID = Once, specialBulletID = Toffee, specialAddSweetValue = 5,
      specialBulletOffsets = { 0, 0, 0.5, 0, 0, 0.5, 0, 0, 0.5 }, specialBulletAngles = { -15, 0, 15 },
    }),
    [1302] = Skill("Shooting Stars", Type.CommonAttack, {
      type = "SkillResultConfHeroRabbitStarKiller", specialNeedSweetValue = Half,
      isOpenSearchTarget = true, rangeConf = Hit.Around(8), bulletCount = 2,
      skillExpID = Once, bulletID = Star, addSweetValue = 10,
      specialSkillExpID = Twice, specialBulletID = Star, specialAddSweetValue = 5,
    }),
    [1303] = Skill("Sweet Bomb", Type.SpecialAttack, {
      type = "SkillResultConfHeroRabbitSweetBomb", specialNeedSweetValue = Half, speed = 3, totalTime = 150,
      skillExpID = Once, bulletID = Bomb, addSweetValue = 15,
      specialSkillExpID = Once, specialBulletID = BigBomb, specialAddSweetValue = 5,
    }),
    [1304] = Skill("Hop", Type.Rush, {
      type = "SkillResultConfHeroRabbitRush", speed = 10, totalTime = 300, collideInterval = 500,
      collideRoleEffectConfs = { Hit.One(30) }, addSweetValue = 5,
    }, { releaseRange = 3 }),
    [1305] = Skill("Double Kick", Type.RushAttack, {
      type = "SkillResultConfHeroRabbitRushAttack", specialNeedSweetValue = Half, speed = 4, totalTime = 150,
      skillExpID = Twice, effectGroupConfs = { { Hit.All(Hit.InFront(2.5, 60), 60) } }, addSweetValue = 10,
      specialSkillExpID = Twice, specialAddSweetValue = 5,
      specialEffectGroupConfs = { { Hit.All(Hit.InFront(2.5, 60), 60) }, { Hit.All(Hit.Around(3), 90, { Sugared }) } },
    }, { releaseRange = 1.5 }),
    [1306] = Skill("Sugar Spray", Type.SpecialAttack, {
      type = "SkillResultConfHeroRabbitSugarSpray", specialNeedSweetValue = Half, skillExpID = Once,
      damageInterval = 250, skillAttrs = { Attr.DamRes, 2000 },
      rangeConf = Hit.InFront(4, 30), damageConf = Hit.Attack(30), addSweetValue = 4,
      specialRangeConf = Hit.InFront(5, 45), specialDamageConf = Hit.Attack(45), specialAddSweetValue = 3,
      specialRealDamageBuffIDs = { Sugared },
    }, { releaseRange = 3, hold = 1000 }),
    [1307] = Skill("Candyfloss", Type.SpecialAttack, {
      type = "SkillResultConfHeroRabbitSpecialAttack", specialNeedSweetValue = Half, skillExpID = Once,
      effectConfs = { Hit.All(Hit.Around(2.5), 40) }, addSweetValue = 6,
      specialEffectConfs = { Hit.All(Hit.Around(3.5), 60) }, specialAddSweetValue = 6,
      specialExtraEffectConfs = {
        { type = "FightEffectConfHeroRabbitSkillSaccharificationTarget", rangeConf = Hit.Around(8), skillID = Encore },
      },
    }, { releaseRange = 2, hold = 700 }),
    [1308] = Skill("Surprise Egg", Type.Common, {
      type = "SkillResultConfHeroRabbitSweetBombHandsOff", specialNeedSweetValue = Half, comboCount = 1,
      skillExpID = Once, bulletID = Bomb, specialSkillExpID = Once, specialBulletID = BigBomb,
    }, { isHandsOff = true, cdTime = 6000 }),
    [Encore] = {
      name = "Encore", skillType = Type.Common,
      resultConf = { type = "SkillResultConfHeroRabbitSweetBombHandsOff", specialSkillExpID = Once, skillExpID = Once,
                     bulletID = Bomb, specialBulletID = Bomb },
    },
  },

  table_bullet = {
    [Candy] = Sweet("Candy", 70),
    [Toffee] = Sweet("Toffee", 50, { Sugared }),
    [Star] = {
      name = "Star", radius = 0.3,
      flyConf = {
        type = "BulletFlyConfHeroRabbitStarKiller", speed = 12, totalTime = 900, turnAngle = 720,
        collideEffectConfs = { Hit.One(80) }, bounceFilterConf = Kit.enemy, bounceEffectConfs = { Hit.One(40) },
      },
    },
    [Bomb] = SweetBomb("Bomb", 1.5, 70),
    [BigBomb] = SweetBomb("Big Bomb", 2.5, 110, { Sugared }),
  },

  table_buff = {
    [SweetTooth] = Kit.Buff {
      name = "Sweet Tooth",
      resultConfs = {
        Result("Sweet", {
          sweetMaxValue = 100, sweetDecrTime = 2000, sweetDecrInterval = 500, sweetDecrValue = 5,
          sweetResetDelayTime = 500, sweetResetTotalTime = 1500,
        }),
        Result("SweetValueAttrChange", { sweetValue = 25, maxStackCount = 3, attrs = { Attr.AtkRatio, 500 } }),
        {
          type = "BuffResultConfCommon", triggerConfs = { { type = "BuffTriggerConfHeroRabbitSweetResetStart" } },
          effectConfs = { { type = "FightEffectConfBuffCommonSelf", probability = 10000, buffIDs = { Crash } } },
        },
      },
    },
    [Crash] = Kit.Buff {
      name = "Sugar Crash", iconID = "crash", totalTime = 1500, resultConfs = { Kit.Change { Attr.DamRes, 3000 } },
    },
    [Sugared] = Kit.Buff {
      name = "Sugared", iconID = "sugar", isDebuff = true, isDeadRemove = true, totalTime = 4000,
      resultConfs = { Result("Saccharification", {}) },
    },
    -- Stars bounce, Candyfloss causes an encore, and sugared enemies take 30 % more damage.
    [Confectioner] = Kit.Buff {
      name = "Confectioner",
      resultConfs = {
        Result("BulletStarKillerCorrect", { isOpenBounce = true, extraBounceCount = 1 }),
        Result("SkillSpecialAttackCorrect", { isOpenExtraEffects = true }),
        Result("DamageResultCorrect", { isTargetSaccharification = true, probability = 10000, damageRatio = 3000 }),
      },
    },
  },
}
