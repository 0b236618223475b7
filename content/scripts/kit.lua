-- Short forms for the rows of skills, buffs and fighters; those for hits are in hit.lua.
local Target = Mordane.FightTargetType
local targets = { enemy = Target.Enemy, friend = Target.Friend }

-- `filterConf = Kit.enemy` lets a skill aim at the nearest enemy, Kit.friend at the nearest friend. Each use gives a
-- filter of its own.
local Kit = setmetatable({}, {
  __index = function(_, name)
    local targetType = targets[name] or error(("kit.lua has no '%s'"):format(name), 2)
    return { targetType = targetType, param = { type = "FightTargetFilterParamDistanceShortest" } }
  end,
})

-- Conditions of skills, for `when`
function Kit.TargetBelow(percent)
  return function(_, target) return target.AttrComponent:GetHPRatio() <= 100 * percent end
end
function Kit.EnemiesNear(count, radius)
  return function(fighter) return fighter:CountEnemies(radius) >= count end
end
function Kit.Has(attribute)
  return function(fighter) return fighter.attr:GetAttr(attribute) > 0 end
end

-- Buffs

-- A row of table_buff. Unless its columns say otherwise, the buff is always added and replaces an old one of its kind.
function Kit.Buff(columns)
  columns.addProbability = columns.addProbability or 10000
  columns.replaceType = columns.replaceType or Mordane.BuffReplaceType.Replace
  return columns
end

-- Triggers
function Kit.Add() return { { type = "BuffTriggerConfAdd" } } end                      -- at once
function Kit.Every(time) return { { type = "BuffTriggerConfTime", time = time } } end  -- again and again

-- The result that changes attributes while the buff lasts: attribute, amount, attribute, amount, ...
function Kit.Change(attrs)
  return { type = "BuffResultConfAttrChange", triggerConfs = Kit.Add(), attrs = attrs }
end

-- The dynamic result that fires an effect at everyone whom a blow of the hero hurts. Skills of blessings are not blows.
function Kit.OnBlow(effect, columns)
  local Type = Mordane.SkillType
  columns.type, columns.damageTargetEffectConf = "MDynamicBuffResultConfHeroDamageSkill", effect
  columns.skillTypes = { Type.CommonAttack, Type.SpecialAttack, Type.RushAttack }
  return columns
end

-- Fighters

-- A row of table_battleattribute whose values do not rise with the level.
function Kit.Attributes(columns)
  for _, value in ipairs { "maxHp", "atk", "hit", "flee", "cri" } do columns[value .. "Rate"] = { 0, 0, 0 } end
  return columns
end

return Kit
