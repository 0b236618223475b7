-- Parts of hits, for the rows of skills, shots and buffs. Lengths are in meters, angles in degrees.
local Target = Mordane.FightTargetType
local Hit = {}

-- Areas
function Hit.Around(radius)
  return { targetType = Target.Enemy, param = { type = "FightTargetRangeParamCircle", radius = radius } }
end
function Hit.AtTarget(radius)
  local area = Hit.Around(radius)
  area.param.isAnchorTarget = true
  return area
end
function Hit.InFront(radius, halfAngle)
  return {
    targetType = Target.Enemy,
    param = { type = "FightTargetRangeParamSector", radius = radius, halfAngle = halfAngle },
  }
end

-- Damage in percent of the attack.
function Hit.Attack(percent)
  return { damageType = Mordane.DamageType.Physical, ratio = 100 * percent }
end

-- Effects that damage everyone in an area, or only the one who was hit. Whoever is hurt gets the buffs. They
-- never hit from behind; FightEffectConfHeroDamageCommon and FightEffectConfHeroDamageSingle can.
function Hit.All(area, percent, buffs)
  return {
    type = "FightEffectConfMonsterDamageCommon",
    rangeConf = area, damageConf = Hit.Attack(percent), realDamageBuffIDs = buffs,
  }
end
function Hit.One(percent, buffs)
  return { type = "FightEffectConfMonsterDamageSingle", damageConf = Hit.Attack(percent), realDamageBuffIDs = buffs }
end

-- The effect that gives buffs to the target. It must be a friend, unless `whom` is another FightTargetType. With
-- FightTargetType.Self the caster gets them, whoever the target is.
function Hit.Give(buffs, whom)
  return {
    type = "FightEffectConfBuffCommonTarget", probability = 10000, buffIDs = buffs,
    rangeConf = {
      targetType = whom or Target.Friend,
      param = { type = "FightTargetRangeParamSingle", isAnchorTarget = whom ~= Target.Self },
    },
  }
end

-- The effect that casts a skill of table_skill, whose type must be a hands-off one: "SkillResultConfHeroCommonHandsOff".
function Hit.Cast(skill) return { type = "FightEffectConfSkillCommon", probability = 10000, skillID = skill } end

-- The effect that calls fighters of table_fighter into the band of the caster: one, unless there is a count.
function Hit.Summon(fighter, count)
  return {
    type = "FightEffectConfSummonSoldier", probability = 10000, soldierID = fighter, soldierCount = count,
    circleRadius = 1,
  }
end

-- The effect that fires a shot of table_bullet.
function Hit.Shoot(bullet)
  return { type = "FightEffectConfBulletCommon", probability = 10000, bulletCount = 1, bulletIDs = { bullet } }
end

return Hit
