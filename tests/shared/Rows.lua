-- How tests write the rows of a fight. These functions add a row to `rows`, where the game's tables are read from.
-- Columns that a test leaves out keep their defaults.
--
--   skill(1, 'HeroCommon', {skillExpID = 7}, {groupID = 2})
--   bullet(2, 'HeroForwardCommon', {speed = 10, totalTime = 500}, {expID = 'ball'})
--   buff(3, 'AttrChange', {attrs = {A.Atk, 100}}, {totalTime = 1000})
--   dyn(4, 'AttrChange', {extraAttrs = {A.Atk, 100}})      a dynamic buff
--   buff(5, {plain('AttrChange', {...}), plain('HPAdd', {...})})     several results; `dynamic` for a dynamic buff
--
-- The results of a plain buff fire when it is added, unless they have triggers of their own.

A = Mordane.AttrType
rows = {table_skill = {}, table_bullet = {}, table_buff = {}, table_buff_dynamic = {}}
function ConfigMgrGetDataByCS(name, id, row)
  for key, value in pairs((rows[name] or {})[id] or {}) do row[key] = value end
end

local function record(type, columns)
  columns = columns or {}
  columns.type = type
  return columns
end
function plain(kind, columns) return record('BuffResultConf' .. kind, columns) end
function dynamic(kind, columns) return record('MDynamicBuffResultConf' .. kind, columns) end

function skill(id, kind, columns, row)
  row = row or {}
  row.id, row.resultConf, row.skillType = id, kind and record('SkillResultConf' .. kind, columns), row.skillType or 2
  rows.table_skill[id] = row
end
function bullet(id, kind, columns, row)
  row = row or {}
  row.id, row.radius, row.flyConf = id, row.radius or 0.5, record('BulletFlyConf' .. kind, columns)
  rows.table_bullet[id] = row
end
local function addBuff(id, results, row)
  row = row or {}
  row.id, row.addProbability, row.resultConfs = id, row.addProbability or 10000, results
  rows.table_buff[id] = row
end
function buff(id, kind, columns, row)
  if type(kind) == 'string' then kind = {plain(kind, columns)} else row = columns end
  for _, result in ipairs(kind) do result.triggerConfs = result.triggerConfs or {{type = 'BuffTriggerConfAdd'}} end
  addBuff(id, kind, row)
end
function dyn(id, kind, columns, row)
  if type(kind) == 'string' then kind = {dynamic(kind, columns)} else row = columns end
  row = row or {}
  row.isDynamicBuff = true
  addBuff(id, nil, row)
  rows.table_buff_dynamic[id] = {buffID = id, resultConfs = kind}
end

strike = {damageType = 1, ratio = 10000}  -- the damage of one plain hit
function circle(radius, isAnchorTarget)   -- a range: the enemies around the caster, or around the target
  return {targetType = 4,
          param = {type = 'FightTargetRangeParamCircle', radius = radius, isAnchorTarget = isAnchorTarget or false}}
end
near = {targetType = 4, range = 0, param = {type = 'FightTargetFilterParamDistanceShortest'}}
