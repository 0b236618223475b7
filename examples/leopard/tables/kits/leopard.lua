-- The Leopard and all its skills. Its arrows stay where they land; when the quiver is empty they all fly back.
local Hit, Kit = require "hit", require "kit"
local Type, Attr = Mordane.SkillType, Mordane.AttrType
local HasArrows = Kit.Has(Attr.HeroLeopardArrowCount)
local Quiver, Stuck, Skewered, Marked, Marksman = 1401, 1402, 1403, 1404, 1405
local Arrow, Skewer, Burst, Return, Seeker, Sword = 1401, 1402, 1403, 1404, 1405, 1406

-- A skill that needs arrows.
local function Shooting(name, skillType, resultConf, row)
  row = row or {}
  row.name, row.skillType, row.resultConf = name, skillType, resultConf
  row.filterConf, row.releaseRange, row.when = Kit.enemy, row.releaseRange or 6, HasArrows
  return row
end

return {
  table_fighter = {
    [1400] = {
      name = "Leopard", isOne = true, camp = Mordane.FightCampType.Green, type = Mordane.CharacterType.Hero,
      radius = 0.5, fashion = 1, inTurn = true, skills = { 1401, 1402, 1403, 1404, 1405, 1406, 1408 },
    },
  },
  table_battleattribute = {
    [1400] = Kit.Attributes {
      maxHp = 9000, atk = 130, hit = 9500, cri = 2000, moveSpeed = 6, buffInitial = { Quiver, Marksman },
    },
  },

  table_skill = {
    [1401] = Shooting("Quick Shot", Type.CommonAttack, {
      type = "SkillResultConfHeroLeopardCommonAttack", skillExpID = 1401, bulletID = Arrow,
      speed = 5, totalTime = 150, isRushReverse = true,  -- a step back
    }),
    -- If the button is released between 600 and 900 ms, the arrow skewers its targets.
    [1402] = Shooting("Drawn Bow", Type.CommonAttack, {
      type = "SkillResultConfHeroLeopardCommonAttackCharge", chargeTotalTime = 900, chargePerfectTime = 300,
      chargeMinProgress = 0.2, chargeDistance = 9, skillExpID = 1401, bulletID = Arrow,
      chargePerfectSkillExpID = 1401, perfectBulletID = Skewer,
    }, { hold = 700 }),
    [1403] = Shooting("Fan", Type.SpecialAttack, {
      type = "SkillResultConfHeroLeopardSpecialAttack", skillExpID = 1402, bulletID = Seeker, bulletCount = 3,
      bulletAngles = { -20, 0, 20 },
    }),
    [1404] = Shooting("Rapid Fire", Type.CommonAttack, {
      type = "SkillResultConfHeroLeopardCommonAttackGatling", skillExpID = 1402, bulletIDs = { Arrow, Arrow },
      bulletOffsets = { -0.2, 0, 0, 0.2, 0, 0 },
    }, { hold = 600 }),
    [1405] = Shooting("Wild Shots", Type.RushAttack, {
      type = "SkillResultConfHeroLeopardRushAttack", skillExpID = 1402, bulletIDs = { Seeker, Seeker, Seeker },
      bulletRandomAngle = 10, comboStartEffectConfs = { Hit.All(Hit.Around(3), 40, { Marked }) },
    }, { releaseRange = 2 }),
    [1406] = Shooting("Sheaf", Type.SpecialAttack, {
      type = "SkillResultConfHeroLeopardChargeArrow", chargeTotalTime = 800, initArrowCount = 1, chargeArrowCount = 3,
      skillExpID = 1401, arrowSkillID = 1407,
    }, { hold = 850 }),
    [1407] = {
      name = "Volley", skillType = Type.SpecialAttack,
      resultConf = { type = "SkillResultConfHeroLeopardChargeArrowHandsOff", skillExpID = 1401, bulletID = Arrow },
    },
    [1408] = {
      name = "Ring of Swords", isHandsOff = true, skillType = Type.Common, filterConf = Kit.enemy, releaseRange = 2,
      cdTime = 8000,
      resultConf = {
        type = "SkillResultConfHeroLeopardManySwordsToAncestor", skillExpID = 1403,
        swordTotalCount = 8, swordFormationRadius = 3, swordPerMinCount = 2, swordPerMaxCount = 4,
        swordTargetRandomRadius = 1, swordReadyExpID = 1404, swordBulletID = Sword,
      },
    },
  },

  table_bullet = {
    [Arrow] = {
      name = "Arrow", radius = 0.3,
      flyConf = {
        type = "BulletFlyConfHeroLeopardArrowCommon", speed = 20, totalTime = 450, collideEffectConfs = { Hit.One(70) },
      },
    },
    [Skewer] = {
      name = "Skewer", radius = 0.5,
      flyConf = {
        type = "BulletFlyConfHeroLeopardArrowKebab", speed = 16, kebabBuffID = Skewered,
        collideDamageConf = Hit.Attack(160),
      },
    },
    [Burst] = {
      name = "Bursting Arrow", radius = 0.3,
      flyConf = {
        type = "BulletFlyConfHeroLeopardArrowBoom", speed = 14, totalTime = 300, collideDamageConf = Hit.Attack(50),
      },
    },
    [Return] = {
      name = "Returning Arrow", radius = 0.4,
      flyConf = {
        type = "BulletFlyConfHeroLeopardArrowRecycle", speed = 18, delayRandomTime = 200, catchDistance = 0.3,
        collideInterval = 1000, collideDamageConf = Hit.Attack(40),
      },
    },
    [Seeker] = {
      name = "Seeker", radius = 0.3,
      flyConf = {
        type = "BulletFlyConfHeroLeopardArrowSpecial", speed = 14, totalTime = 700, collideDamageConf = Hit.Attack(80),
        isOpenSearchTarget = true, filterConf = Kit.enemy, turnAngle = 720,
      },
    },
    [Sword] = {
      name = "Sword", radius = 0.5,
      flyConf = {
        type = "BulletFlyConfHeroForwardCommon", speed = 14, totalTime = 500, collideEffectConfs = { Hit.One(60) },
      },
    },
  },

  table_buff = {
    [Quiver] = Kit.Buff { name = "Quiver", isDynamicBuff = true },
    [Marksman] = Kit.Buff { name = "Marksman", isDynamicBuff = true },
    [Stuck] = Kit.Buff {
      name = "Stuck Arrows", iconID = "arrows", isDynamicBuff = true, replaceType = Mordane.BuffReplaceType.Stack,
    },
    [Marked] = Kit.Buff { name = "Hunter's Mark", iconID = "mark", isDynamicBuff = true, totalTime = 5000 },
    [Skewered] = Kit.Buff {
      name = "Skewered", isDebuff = true, isDeadRemove = true, totalTime = 100,
      resultConfs = { { type = "BuffResultConfBeatBackFlash", triggerConfs = Kit.Add() } },
    },
  },
  table_buff_dynamic = {
    [Quiver] = { { resultConfs = { {
      type = "MDynamicBuffResultConfHeroLeopardBase", arrowMaxCount = 12, arrowDependBuffID = Stuck,
      arrowResetDelayTime = 300, arrowResetTotalTime = 700, arrowRecycleBulletID = Return,
      isOpenArrowDropDepend = true, arrowDropDependDistance = 1.5,
      isOpenArrowDependBoom = true, arrowDependBoomStack = 6, arrowDependBoomBulletID = Burst,
    } } } },
    -- A second quick shot; 5 % more damage for each arrow in the target; and arrows hurt when they are pulled out.
    [Marksman] = { { resultConfs = {
      { type = "MDynamicBuffResultConfHeroLeopardSkillCommonAttackCorrect", extraComboCount = 1 },
      { type = "MDynamicBuffResultConfHeroLeopardDamageResultCorrect", damageRatioPerDependCount = 500 },
      {
        type = "MDynamicBuffResultConfHeroLeopardArrowTargetDependBeRecycled",
        damageConf = Hit.Attack(30), recycleDamageRatio = 5000,
      },
    } } },
    [Stuck] = { { resultConfs = { { type = "MDynamicBuffResultConfHeroLeopardArrowDepend" } } } },
    [Marked] = { { resultConfs = { { type = "MDynamicBuffResultConfHeroLeopardArrowMark" } } } },
  },
}
