-- Hands the rows of tables/ to the library, which asks for a row when it first needs it. A new table has its name here.
local tables = {}
for _, name in ipairs {
  "table_battleattribute", "table_buff", "table_buff_dynamic", "table_bullet", "table_fashion", "table_fashionpart",
  "table_skill",
} do
  tables[name] = require(name)
end

-- Columns that only the scripts use.
local isOfScripts = { name = true, when = true, next = true }

function ConfigMgrGetDataByCS(name, id, row)
  if not tables[name] then return end  -- this game does without it
  local columns, key = tables[name][id], "id"
  if not columns then error("there is no such row", 0) end
  if name == "table_buff_dynamic" then  -- it has a row for each level; the last one stands for all higher ones
    columns, key = columns[math.min(row.buffLevel, #columns)], "buffID"
  end
  row[key] = id
  for column, value in pairs(columns) do
    if not isOfScripts[column] then row[column] = value end
  end
end

-- What the fight log calls a skill or a buff.
function FightLogName(name, id)
  local columns = tables[name][id]
  return columns and columns.name or ""
end
