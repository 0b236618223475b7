-- A hero whose skills are orders to its band. Most of them give the hero a buff, which does the work.
local Hit, Kit = require "hit", require "kit"
local Type, Part, Target = Mordane.CharacterType, Mordane.CharacterComponentType, Mordane.FightTargetType
local green = Mordane.FightCampType.Green
local Pup, Warden, Mastiff = 1601, 1602, 1603

-- Buffs of this group keep the band busy: the next order waits for their end.
local Busy = 1600
local function IsBandFree(hero) return not hero.character:GetComponent(Part.Buff):IsExistBuffGroup(Busy) end

local function Order(name, buff, range)
  return {
    name = name, filterConf = Kit.enemy, releaseRange = range, cdTime = 12000, when = IsBandFree,
    resultConf = {
      type = "SkillResultConfHeroCommon", skillExpID = 104,
      effectGroupConfs = { { { type = "FightEffectConfBuffCommonSelf", probability = 10000, buffIDs = { buff } } } },
    },
  }
end

-- A buff with a single result.
local function Buff(row, result)
  result.triggerConfs = result.triggerConfs or Kit.Add()
  row.resultConfs = { result }
  return Kit.Buff(row)
end

-- A wedge consists of the summons of its leader.
local function JoinWedge(follower) follower.leader.notes:AddSummonMember(follower.character) end

-- At its end, a shield wall gives each of its followers an order. This carries it out.
local function Obey(follower)
  local notes, character = follower.notes, follower.character
  if not notes.CurrentSkill then return end
  Mordane.SkillManager.Instance:CastNormalHandsOnSkill(character, notes.CurrentSkill:GetID(), notes.SkillTargetPoint, 0)
  notes.CurrentSkill = nil
end

return {
  table_fighter = {
    [1600] = {
      name = "Shepherd", isOne = true, camp = green, type = Type.Hero, radius = 0.5, fashion = 1,
      inTurn = true, skills = { 1601, 1602, 1603, 1604, 1605, 1606 },
    },
    [Pup] = {
      name = "Pup", camp = green, type = Type.SoldierThrow, radius = 0.4, fashion = 1,
      skills = { 1611 }, teamSize = 3, OnEnter = JoinWedge,
    },
    [Warden] = {
      name = "Warden", camp = green, type = Type.SoldierShield, radius = 0.4, fashion = 1, carries = 1,
      skills = { 121 }, OnUpdate = Obey,
    },
    [Mastiff] = {
      name = "Mastiff", camp = green, type = Type.SoldierCombine, radius = 0.9, fashion = 1, skills = { 1613 },
    },
  },
  table_battleattribute = {
    [1600] = Kit.Attributes { maxHp = 12000, atk = 120, hit = 9500, cri = 1000, moveSpeed = 4, buffInitial = { 1611 } },
    [Pup] = Kit.Attributes { maxHp = 200, atk = 60, hit = 9000, cri = 1000, moveSpeed = 6, buffInitial = { 1612 } },
    [Warden] = Kit.Attributes { maxHp = 900, atk = 70, hit = 9500, moveSpeed = 5, buffInitial = { 1612 } },
    [Mastiff] = Kit.Attributes { maxHp = 5000, atk = 250, hit = 9500, moveSpeed = 5, buffInitial = { 1613 } },
  },

  table_skill = {
    [1601] = Order("Charge", 1601, 7),
    [1602] = Order("Shields Up", 1602, 4),
    [1603] = Order("Heel", 1603, 2),
    [1604] = Order("Storm Posts", 1604, 2),
    [1605] = {
      name = "Pile Up", isHandsOff = true, filterConf = Kit.enemy, releaseRange = 8, cdTime = 12000,
      when = IsBandFree,
      resultConf = {
        type = "SkillResultConfHeroLinkSummon", soldierUnitTypes = Type.SoldierThrow, soldierCombineCount = 3,
        newSoldierID = Mastiff, gatherTime = 500, soldierGatherFormation = { 0, 0, 0, 0.5, 0, 0, -0.5, 0, 0 },
        soldierGatherExpID = 1600,
      },
    },
    [1606] = {
      name = "Crook", skillType = Mordane.SkillType.CommonAttack, filterConf = Kit.enemy, releaseRange = 1.5,
      cdTime = 1000,
      resultConf = { type = "SkillResultConfHeroCommon", skillExpID = 101, effectGroupConfs = { { Hit.One(100) } } },
    },
    [1611] = {
      name = "Nip", filterConf = Kit.enemy, releaseRange = 0.8, cdTime = 1500,
      resultConf = { type = "SkillResultConfHeroCommon", skillExpID = 101, effectGroupConfs = { { Hit.One(100) } } },
    },
    [1612] = {
      name = "Shield Slam", releaseRange = 1, filterConf = Kit.enemy,
      resultConf = {
        type = "SkillResultConfHeroCommon", skillExpID = 101,
        effectGroupConfs = { { Hit.All(Hit.InFront(2.5, 70), 200) } },
      },
    },
    [1613] = {
      name = "Maul", filterConf = Kit.enemy, releaseRange = 1, cdTime = 1200,
      resultConf = {
        type = "SkillResultConfHeroCommon", skillExpID = 101,
        effectGroupConfs = { { Hit.All(Hit.InFront(2.5, 70), 100) } },
      },
    },
  },

  table_buff = {
    [1601] = Buff({ name = "Wedge", iconID = "wedge", groupID = Busy, isDeadRemove = true }, {
      type = "BuffResultConfRushFormationTriangle", gatherExpID = 1600, soldierGatherTime = 300,
      soldierFormation = { 0, 0, 2, -1, 0, 1, 1, 0, 1 }, soldierCollideRadiusScale = 0.3,
      speed = 10, totalTime = 600, collideRadius = 1, collideInterval = 1000, collideEffectConfs = { Hit.One(150) },
      soldierRushFinishBuffIDs = { 1614 }, soldierSeparateMinDistance = 1, soldierSeparateMaxDistance = 3,
    }),
    [1602] = Buff({ name = "Shield Wall", iconID = "wall", groupID = Busy, isDeadRemove = true }, {
      type = "BuffResultConfHeroSkillShieldSoldier", unitTypes = Type.SoldierShield, startExpID = 1600,
      targetType = Target.Enemy, searchRange = 10, speed = 4, totalTime = 800, beatbackBuffID = 1615,
      collideEffectInterval = 1000, collideEffectConfs = { Hit.One(80) }, skillID = 1612,
    }),
    [1603] = Buff({ name = "Circle", iconID = "circle", groupID = Busy, totalTime = 500 }, {
      type = "BuffResultConfSoldierFormationCircle", radius = 2, arriveEffectConfs = { Hit.All(Hit.Around(3), 60) },
    }),
    [1604] = Buff({ name = "Storm Posts", iconID = "posts", groupID = Busy, totalTime = 2100 }, {
      type = "BuffResultConfHeroSkillLightingSoldier", unitTypes = Type.SoldierThrow, radius = 4,
      spawnExpID = "assets/res/effects/dust.prefab", lightingInterval = 500, thunderInterval = 1000,
      lightingEffectConfs = {
        Hit.All({ targetType = Target.Enemy, param = { type = "FightTargetRangeParamRectangle", width = 1, height = 1 } }, 80),
      },
      thunderEffectConfs = { Hit.All(Hit.Around(4), 60) },
    }),

    [1611] = Buff({ name = "Helping Paw" }, { type = "BuffResultConfHeroSoldierTiredLink", soldierRecoverDistance = 3 }),
    [1612] = Buff({ name = "Tireless" }, {
      type = "BuffResultConfSoldierTired", tiredTime = 2000, recoverTime = 4000, recoverExpID = 1600,
    }),
    [1613] = Kit.Buff {
      name = "Three Pups in a Coat", iconID = "coat",
      resultConfs = {
        {
          type = "BuffResultConfSoldierSeperate", triggerConfs = Kit.Every(5000),
          soldierRushFinishBuffIDs = { 1614 }, soldierSeparateMinDistance = 2, soldierSeparateMaxDistance = 3,
        },
        { type = "BuffResultConfKillSelf", triggerConfs = Kit.Every(5100) },
      },
    },
    [1614] = Buff({ name = "Thrown", iconID = "thrown" }, {
      type = "BuffResultConfAnimationCurveTargetFixedTime",
      curve = { curveY = 1600, curveZ = 1, totalTime = 500, distance = 0.5 },
    }),
    [1615] = Buff({ name = "Shoved", isDebuff = true, totalTime = 100 }, { type = "BuffResultConfBeatBackFlash" }),
  },
}
