-- The Wolf and all its skills. Cuts collect energy and leave slashes on enemies, which its special attacks set off.
-- With full energy, its Pulse fires waves, and the attack after a rush slows the world down.
local Hit, Kit = require "hit", require "kit"
local Type, Attr = Mordane.SkillType, Mordane.AttrType
local Energy, Swordsman, Slash = 1101, 1102, 1103
local Wave = 1101

local function IsFull(wolf) return wolf.attr:GetAttr(Attr.HeroWolfEnergy) >= wolf.attr:GetAttr(Attr.HeroWolfMaxEnergy) end

local function Result(kind, columns)
  columns.type, columns.triggerConfs = "BuffResultConfHeroWolf" .. kind, columns.triggerConfs or Kit.Add()
  return columns
end

-- The skill that a slash casts at its carrier.
local function SlashSkill(name, area, percent)
  return {
    name = name, skillType = Type.Common,
    resultConf = {
      type = "SkillResultConfHeroCommonHandsOff", skillExpID = 1104, effectGroupConfs = { { Hit.All(area, percent) } },
    },
  }
end

return {
  table_fighter = {
    [1100] = {
      name = "Wolf", isOne = true, camp = Mordane.FightCampType.Green, type = Mordane.CharacterType.Hero,
      radius = 0.5, fashion = 1, inTurn = true, skills = { 1101, 1102, 1105, 1104, 1103 },
    },
  },
  table_battleattribute = {
    [1100] = Kit.Attributes {
      maxHp = 9000, atk = 100, hit = 9500, cri = 2000, moveSpeed = 6, buffInitial = { Energy, Swordsman },
    },
  },

  table_skill = {
    [1101] = {
      name = "Double Cut", skillType = Type.CommonAttack, filterConf = Kit.enemy, releaseRange = 2,
      resultConf = {
        type = "SkillResultConfHeroWolfCommonAttack", skillExpID = 1101, speed = 15, totalTime = 150, stopDistance = 0.8,
        effectConfs = { Hit.All(Hit.InFront(2, 70), 50, { Slash }) }, addEnergy = 25,
      },
    },
    [1102] = {
      name = "Sheathe", skillType = Type.SpecialAttack, filterConf = Kit.enemy, releaseRange = 2, cdTime = 4000,
      resultConf = {
        type = "SkillResultConfHeroWolfSpecialAttack", skillExpID = 101, speed = 15, totalTime = 150, stopDistance = 0.8,
        effectConfs = { Hit.All(Hit.Around(2.5), 60) },
      },
    },
    [1103] = {
      name = "Stabs", isHandsOff = true, skillType = Type.SpecialAttack, filterConf = Kit.enemy, releaseRange = 2,
      cdTime = 7000,
      resultConf = {
        type = "SkillResultConfHeroWolfSpecialAttackStab", skillExpID = 1103, stabSkillExpID = 1104,
        stabEffectConfs = { Hit.All(Hit.AtTarget(1), 40) },
        stabOffsetGroups = { { -1, 0, 1.5, 1, 0, 1.5 }, { 0, 0, 2.5 } },
      },
    },
    [1104] = {
      name = "Pulse", hold = 1200, skillType = Type.CommonAttack, filterConf = Kit.enemy, releaseRange = 1.5,
      cdTime = 3000,
      resultConf = {
        type = "SkillResultConfHeroWolfPulseTachiCharge", skillExpID = 1102,
        commonEffectConfs = { Hit.All(Hit.Around(2.5), 25) },
        bulletID = Wave, bulletAngles = { -10, 10 }, costEnergy = 40,
      },
    },
    [1105] = {
      name = "Flash Step", next = 1106, when = IsFull, skillType = Type.Rush, filterConf = Kit.enemy, releaseRange = 3,
      cdTime = 12000,
      resultConf = { type = "SkillResultConfHeroRush", skillExpID = 1105, speed = 14, totalTime = 300 },
    },
    [1106] = {
      name = "Late Cut", skillType = Type.RushAttack, filterConf = Kit.enemy, releaseRange = 6,
      resultConf = {
        type = "SkillResultConfHeroWolfRushAttack", skillExpID = 101,
        collideEffectConfs = { Hit.One(120, { Slash }) }, effectConfs = { Hit.All(Hit.Around(2), 40) },
      },
    },
    [1107] = SlashSkill("Fading Slash", Hit.AtTarget(0.1), 60),
    [1108] = SlashSkill("Bursting Slash", Hit.AtTarget(1), 100),
  },

  table_bullet = {
    [Wave] = {
      name = "Wave", radius = 0.8,
      flyConf = {
        type = "BulletFlyConfHeroWolfSwordQiSlash", speed = 14, totalTime = 300, energyTimeRatio = 10000,
        isOpenCross = true, collideInterval = 1000, collideEffectConfs = { Hit.One(70) },
      },
    },
  },

  table_buff = {
    [Energy] = Kit.Buff {
      name = "Energy",
      resultConfs = {
        Result("Base", {
          maxEnergy = 100, bulletMomentTotalTime = 2000, bulletMomentTimeScale = 0.5,
          bulletMomentExtraAttrs = { Attr.TimeScaleRatio, 10000 },  -- the Wolf keeps its own pace
        }),
      },
    },
    -- 20 % more attack against slashed enemies. What it does while the world is slow has an echo: a third of the damage
    -- is dealt again, and the slashes return.
    [Swordsman] = Kit.Buff {
      name = "Echo",
      resultConfs = {
        Result("DamageExtraAttr", {
          isTargetDimensionSlash = true, probability = 10000, extraAttrs = { Attr.AtkRatio, 2000 },
        }),
        Result("BulletMomentDamageFeedback", { feedbackRatio = 3333 }),
        Result("BulletMomentDimensionSlashRevert", { dimensionSlashBuffID = Slash }),
        Result("SkillSpecialAttackStabCorrect", { extraComboCount = 1 }),
      },
    },
    [Slash] = Kit.Buff {
      name = "Dimension Slash", iconID = "slash", isDebuff = true, isDeadRemove = true,
      replaceType = Mordane.BuffReplaceType.Stack,  -- a second one changes nothing
      resultConfs = { Result("DimensionSlash", { delayTime = 2500, finishSkillID = 1107, boomSkillID = 1108 }) },
    },
  },
}
