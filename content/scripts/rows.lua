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

local function Find(name, id)
  return tables[name] and tables[name][id]
end

function ConfigMgrGetDataByCS(name, id, row)
  local columns, key = Find(name, id), "id"
  if columns and name == "table_buff_dynamic" then  -- it has a row for each level
    columns, key = columns[row.buffLevel], "buffID"
  end
  if not columns then return end
  row[key] = id
  for column, value in pairs(columns) do
    if not isOfScripts[column] then row[column] = value end
  end
end

-- What the fight log calls a skill or a buff.
function FightLogName(name, id)
  local columns = Find(name, id)
  return columns and columns.name or ""
end
