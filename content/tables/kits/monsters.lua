-- The monsters of the wood and their king: one for each way in which a monster can attack. Each casts its own skill
-- when it can, and bites (201) or spits (211) in between.
local Hit, Kit = require "hit", require "kit"
local Attr, Type = Mordane.AttrType, Mordane.CharacterType
local Bite, Spit, Club = 201, 211, 301

local function Monster(name, type, radius, skills)
  return {
    name = name, isOne = true, camp = Mordane.FightCampType.Red, type = type,
    radius = radius, fashion = 11, skills = skills,
  }
end
local function Strength(maxHp, atk, moveSpeed, buffs)
  return Kit.Attributes {
    maxHp = maxHp, atk = atk, hit = 9500, flee = 0, cri = 500, moveSpeed = moveSpeed, buffInitial = buffs,
  }
end
local function Skill(name, releaseRange, cdTime, resultConf)
  return { name = name, filterConf = Kit.enemy, releaseRange = releaseRange, cdTime = cdTime, resultConf = resultConf }
end

-- The area straight ahead.
local function Line(width, length)
  return {
    targetType = Mordane.FightTargetType.Enemy,
    param = { type = "FightTargetRangeParamRectangle", width = width, height = length },
  }
end

local function Swords(count, skillAttrs)
  return {
    type = "SkillResultConfMonsterManySwordsToAncestor", skillExpID = 3030, skillAttrs = skillAttrs,
    swordTotalCount = count, swordFormationRadius = 2, swordExpID = 3010, swordReadyExpID = 3031,
    startTime = 400, intervalTime = 400, swordsPerMinCount = 1, swordsPerMaxCount = 3, swordFilterConf = Kit.enemy,
    effectConfs = { Hit.Shoot(3002) },
  }
end

return {
  table_fighter = {
    [3001] = Monster("Boar", Type.Monster, 0.6, { 3001, Bite }),
    [3002] = Monster("Heron", Type.Monster, 0.4, { 3002, Spit }),
    [3003] = Monster("Mole", Type.Monster, 0.4, { 3003, Bite }),
    [3004] = Monster("Hedgehog", Type.Monster, 0.4, { 3004, Bite }),
    [3005] = Monster("Crab", Type.Monster, 0.5, { 3005, Spit }),
    [3006] = Monster("Mantis", Type.Elite, 0.5, { 3006, Bite }),
    [3100] = Monster("Fox King", Type.Boss, 0.8, { 3101, 3102, 3103, 3104, Club }),
  },

  table_battleattribute = {
    [3001] = Strength(1800, 50, 4),
    [3002] = Strength(1100, 50, 3),
    [3003] = Strength(1300, 45, 3),
    [3004] = Strength(1600, 45, 4),
    [3005] = Strength(1400, 40, 3),
    [3006] = Strength(2000, 50, 4),
    [3100] = Strength(7000, 70, 4, { 3100 }),
  },

  table_skill = {
    -- Runs straight through everyone in its way.
    [3001] = Skill("Charge", 8, 5000, {
      type = "SkillResultConfMonsterRushCommon", rushExpID = 3000, speed = 14, totalTime = 800, collideInterval = 1000,
      collideRoleEffectConfs = { Hit.One(150) },
    }),
    -- A beam follows the target for a second. Then everyone in the beam is hit.
    [3002] = Skill("Piercing Stare", 10, 4000, {
      type = "SkillResultConfMonsterTrackTargetLine", trackLineExpID = 3011, trackTime = 1000, trackTurnAngle = 90,
      skillExpID = 101, effectGroupConfs = { { Hit.All(Line(1, 12), 150) } },
    }),
    -- A mound follows the target, and then the mole comes up there.
    [3003] = Skill("Burrow", 12, 6000, {
      type = "SkillResultConfMonsterTrackTargetPoint", trackPointExpID = 3010, trackTime = 900, trackSpeed = 7,
      castDelayTime = 200, skillExpID = 101, effectGroupConfs = { { Hit.All(Hit.Around(2), 150) } },
    }),
    -- Fires all around, twice, between the two hit frames of its timeline.
    [3004] = Skill("Quill Barrage", 5, 6000, {
      type = "SkillResultConfMonsterRotateBarrage", skillExpID = 3040, triggerInterval = 100, turnAngle = 360,
      effectConfs = { Hit.Shoot(3001) },
    }),
    -- Makes three bubbles. Whoever is in one when it closes is held there for a while.
    [3005] = Skill("Bubble Prison", 9, 6000, {
      type = "SkillResultConfMonsterBubblePrison", skillExpID = 3020, bubbleSkillExpID = 3021, bubbleRandomRadius = 2.5,
      bubbleEffectConfs = { Hit.All(Hit.AtTarget(1.8), 60, { 3001 }) },
    }),
    [3006] = Skill("Call of Swords", 9, 8000, Swords(6)),

    -- The king
    [3101] = Skill("Thousand Swords", 10, 12000, Swords(12, { Attr.NoDebuff, 1 })),
    -- The king's shadow holds the fighter that it hits. Then the king appears behind that fighter.
    [3102] = Skill("Shadow Behead", 9, 9000, {
      type = "SkillResultConfMonsterShadowBehead", lockSkillExpID = 104, skillExpID = 103,
      bulletExpID = "assets/res/effects/dust.prefab", bulletRadius = 0.5, bulletSpeed = 18, bulletTotalTime = 700,
      targetLockedExpID = 3010, teleportOffset = { x = 0, y = 0, z = 1.5 }, effectConfs = { Hit.One(250) },
    }),
    -- A rush that follows its target.
    [3103] = Skill("Hunt", 9, 8000, {
      type = "SkillResultConfMonsterRushTrack", rushExpID = 3000, speed = 9, totalTime = 1400, turnAngle = 240,
      collideInterval = 700, collideRoleEffectConfs = { Hit.One(100) },
    }),
    [3104] = Skill("Foxfire", 6, 10000, {
      type = "SkillResultConfMonsterRotateBarrage", skillExpID = 3040, triggerInterval = 400, turnAngle = 200,
      effectConfs = { Hit.Shoot(3003) },
    }),
  },

  table_bullet = {
    [3001] = {
      name = "Quill", radius = 0.3,
      flyConf = {
        type = "BulletFlyConfMonsterForwardCommon", speed = 12, totalTime = 700, collideEffectConfs = { Hit.One(60) },
      },
    },
    [3002] = {
      name = "Sword", radius = 0.4,
      flyConf = {
        type = "BulletFlyConfMonsterForwardCommon", speed = 20, totalTime = 700, collideEffectConfs = { Hit.One(60) },
      },
    },
    [3003] = {
      name = "Foxfire", radius = 0.3,
      flyConf = {
        type = "BulletFlyConfMonsterForwardTrackTarget", speed = 7, totalTime = 2000, turnAngle = 270,
        filterConf = Kit.enemy, collideEffectConfs = { Hit.One(60) },
      },
    },
  },

  table_buff = {
    [3001] = Kit.Buff {
      name = "Bubble", iconID = "bubble", isDebuff = true, isDeadRemove = true, totalTime = 1500,
      resultConfs = { Kit.Change { Attr.NoMove, 1 } },
    },
    -- A shield of a fifth of its health. The king hits harder while the shield lasts.
    [3100] = Kit.Buff {
      name = "King's Ward", iconID = "ward",
      resultConfs = {
        {
          type = "BuffResultConfMonsterShieldInborn", triggerConfs = Kit.Add(),
          shieldRatioByFinalMaxHP = 2000, shieldAttrs = { Attr.AtkRatio, 2000 },
        },
      },
    },
  },
}
