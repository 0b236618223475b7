-- The Cow pays for its skills with its shield, and stomps to restore it. What its blows cost becomes a tough shell,
-- which takes hits and strikes back. Three cracks break an enemy's armor.
local Hit, Kit = require "hit", require "kit"
local Attr, Type = Mordane.AttrType, Mordane.SkillType
local Shield, Shell, Spikes, Crack, BrokenArmor = 1200, 1201, 1202, 1203, 1204

local function ShieldAtLeast(value)
  return function(fighter) return fighter.attr:GetAttr(Attr.Shield) >= value end
end

return {
  table_fighter = {
    [1200] = {
      name = "Cow", isOne = true, camp = Mordane.FightCampType.Green, type = Mordane.CharacterType.Hero,
      radius = 0.6, fashion = 1, carries = 1, inTurn = true,
      skills = { 1204, 1205, 1201, 1202, 1208, 1206, 1203, 1207, 1209 },
    },
  },
  table_battleattribute = {
    [1200] = Kit.Attributes {
      maxHp = 7000, atk = 110, hit = 9500, cri = 1000, moveSpeed = 5, buffInitial = { Shield, Shell, Spikes },
    },
  },

  table_skill = {
    [1201] = {
      name = "Shield Bash", skillType = Type.CommonAttack, filterConf = Kit.enemy, releaseRange = 3,
      resultConf = {
        type = "SkillResultConfHeroCowCommonAttack", skillExpID = 101, speed = 15, totalTime = 200, stopDistance = 0.9,
        rangeConf = Hit.InFront(2, 70), damageConf = Hit.Attack(100), realDamageBuffIDs = { Crack },
        shieldCostTopLimit = 60, extraDamageRatioByShield = 50,
      },
    },
    -- It only strikes if the button is held until it is fully charged.
    [1202] = {
      name = "Heavy Bash", hold = 1000, skillType = Type.CommonAttack, filterConf = Kit.enemy, releaseRange = 1.5,
      resultConf = {
        type = "SkillResultConfHeroCowCommonAttackCharge", chargeExpID = 1200, chargeTotalTime = 600,
        chargeAttrs = { Attr.DamRes, 3000 }, skillExpID = 101,
        rangeConf = Hit.InFront(2.5, 90), damageConf = Hit.Attack(160), realDamageBuffIDs = { Crack },
        shieldCostTopLimit = 150, extraDamageRatioByShield = 50, extraDamageRatioByArmorBreak = 5000,
      },
    },
    -- Its first hit frame calls the thrown shields back.
    [1203] = {
      name = "Shield Slam", skillType = Type.SpecialAttack, filterConf = Kit.enemy, releaseRange = 1.5,
      resultConf = {
        type = "SkillResultConfHeroCowSpecialAttack", skillExpID = 1203,
        firstEffectConfs = { { type = "FightEffectConfHeroCowBulletFlyShieldReturn" } },
        rangeConf = Hit.InFront(2.5, 90), damageConf = Hit.Attack(140),
        shieldCostTopLimit = 100, extraDamageRatioByShield = 50, extraDamageRatioByArmorBreak = 5000,
      },
    },
    [1204] = {
      name = "Shield Throw", skillType = Type.SpecialAttack, filterConf = Kit.enemy, releaseRange = 8,
      when = ShieldAtLeast(40),
      resultConf = {
        type = "SkillResultConfHeroCowSpecialAttackFlyShield", skillExpID = 1204, extraComboCount = 1,
        shieldCostValue = 40, bulletID = 1204, bulletOffsets = { 0, 1, 0.5 }, bulletAngles = { 0, 15 },
      },
    },
    [1205] = {
      name = "Bull Charge", hold = 800, skillType = Type.SpecialAttack, filterConf = Kit.enemy, releaseRange = 5,
      cdTime = 6000,
      resultConf = {
        type = "SkillResultConfHeroCowSpecialAttackCharge", chargeExpID = 1200, chargeTotalTime = 800,
        chargeInitDistance = 1, chargeDistance = 2, chargeShieldCostInterval = 200, chargeShieldCostValue = 10,
        skillExpID = 1205, speed = 12, collideInterval = 1000, collideEffectConfs = { Hit.One(80, { Crack }) },
        rushFinishSkillExpID = 101, rushFinishEffectConfs = { Hit.All(Hit.Around(3), 120) },
      },
    },
    [1206] = {
      name = "War Stomp", skillType = Type.RushAttack, filterConf = Kit.enemy, releaseRange = 4,
      resultConf = {
        type = "SkillResultConfHeroCowWarStomp", skillExpID = 105, speed = 15, totalTime = 250, stopDistance = 0.9,
        rangeConf = Hit.Around(3), damageConf = Hit.Attack(90), realDamageBuffIDs = { Crack }, shieldRestoreValue = 250,
      },
    },
    [1207] = {
      name = "Stampede", hold = 500, skillType = Type.RushAttack, filterConf = Kit.enemy, releaseRange = 2,
      when = ShieldAtLeast(20),
      resultConf = {
        type = "SkillResultConfHeroCowRushAttackCharge", skillExpID = 1205, speed = 7,
        shieldCheckInterval = 200, shieldCostValue = 20,
        collideRadius = 0.8, collideInterval = 1000, collideEffectConfs = { Hit.One(70) },
        finishEffectConfs = { Hit.All(Hit.Around(2), 50) },
      },
    },
    [1208] = {
      name = "Whirling Shield", isHandsOff = true, skillType = Type.SpecialAttack, filterConf = Kit.enemy,
      releaseRange = 4, cdTime = 5000,
      resultConf = {
        type = "SkillResultConfHeroCowFlyShieldHandsOff", skillExpID = 1204, bulletID = 1208,
        bulletOffsets = { 0, 1, 0.5 },
      },
    },
    [1209] = {
      name = "Aftershock", isHandsOff = true, skillType = Type.SpecialAttack, filterConf = Kit.enemy, releaseRange = 2,
      cdTime = 5000,
      resultConf = {
        type = "SkillResultConfHeroCowWarStompHandsOff", skillExpID = 105,
        rangeConf = Hit.Around(3.5), damageConf = Hit.Attack(50), shieldRestoreValue = 150,
      },
    },
  },

  table_bullet = {
    [1204] = {
      name = "Shield", radius = 0.7,
      flyConf = {
        type = "BulletFlyConfHeroCowFlyShield", speed = 14, totalTime = 700, collideInterval = 1000,
        collideEffectConfs = { Hit.One(80, { Crack }) },
      },
    },
    -- It rolls on until it is called back, and meanwhile cuts everyone around it.
    [1208] = {
      name = "Wheel", radius = 0.7,
      flyConf = {
        type = "BulletFlyConfHeroCowFlyShield", speed = 4, isOpenLongLive = true, catchDistance = 0.3,
        isOpenWheel = true, wheelExpID = 1208, wheelInterval = 300, wheelEffectConfs = { Hit.All(Hit.Around(1.5), 25) },
      },
    },
  },

  table_buff = {
    [Shield] = Kit.Buff {
      name = "Shield",
      resultConfs = {
        Kit.Change { Attr.MaxShield, 600 },
        { type = "BuffResultConfShieldChange", triggerConfs = Kit.Add(), shieldRatio = 10000 },
      },
    },
    [Shell] = Kit.Buff { name = "Tough Shell", iconID = "shell", isDynamicBuff = true },
    [Spikes] = Kit.Buff {
      name = "Spikes",
      resultConfs = {
        {
          type = "BuffResultConfHeroCowAttrChangeByToughShell", triggerConfs = Kit.Add(),
          attrChangePerToughShell = 100, stackMaxCount = 5, extraAttrs = { Attr.AtkRatio, 300 },
        },
        {
          type = "BuffResultConfHeroCowDamageResultCorrect", triggerConfs = Kit.Add(),
          isTargetArmorBreakState = true, probability = 10000, damageRatio = 2000,
        },
      },
    },
    [Crack] = Kit.Buff {
      name = "Cracked Armor", iconID = "crack", isDebuff = true, totalTime = 8000,
      replaceType = Mordane.BuffReplaceType.Stack,
      resultConfs = {
        {
          type = "BuffResultConfHeroCowArmorBreakPrepare", triggerConfs = Kit.Add(),
          extraAttrs = { Attr.DamRes, -500 }, stackMaxCount = 3, armorBreakBuffID = BrokenArmor,
        },
      },
    },
    [BrokenArmor] = Kit.Buff {
      name = "Broken Armor", iconID = "broken", isDebuff = true, totalTime = 5000,
      resultConfs = { { type = "BuffResultConfHeroCowArmorBreak", triggerConfs = Kit.Add() } },
    },
  },
  table_buff_dynamic = {
    [Shell] = {
      {
        resultConfs = {
          {
            type = "MDynamicBuffResultConfHeroCowBase", toughShellExpID = 1200, toughShellExchangeRatio = 10000,
            toughShellDamageFeedbackRangeConf = Hit.Around(3), toughShellDamageFeedbackRatio = 5000,
            flyShieldBulletMaxCount = 2,
          },
        },
      },
    },
  },
}
