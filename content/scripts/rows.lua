-- Collects the rows of tables/ and gives them to the library, which asks for a row when it first needs it.
local files = require "table_files"  -- made by the packer

-- A misspelled name would otherwise be nil: `skills = { Behaed }` would be an empty list.
setmetatable(_G, { __index = function(_, name) error(("there is no '%s'"):format(tostring(name)), 2) end })

local Rows = {
  tables = {},  -- by name
  files = {},   -- by table and id: the file that wrote or last changed the row
}

local function Load(source)
  local content = require(source.module)
  if type(content) ~= "table" then
    local returned = content == true and "nothing" or "a " .. type(content)
    error(("%s must return a table, but returns %s"):format(source.file, returned), 0)
  end
  return content
end

-- Copies all parts of a row. Many rows are written with the same filter, for example; a change of one row's filter must
-- not change the others.
local function Copy(part, copies)
  if type(part) ~= "table" then return part end
  if not copies[part] then
    copies[part] = {}
    for key, value in pairs(part) do copies[part][key] = Copy(value, copies) end
  end
  return copies[part]
end

-- Each file table_... is one table.
local tableFiles = {}
for _, source in ipairs(files) do
  if not source.isKit and source.module:find("^table_") then
    local rows, places = Load(source), {}
    for id, row in pairs(rows) do rows[id], places[id] = Copy(row, {}), source.file end
    Rows.tables[source.module], Rows.files[source.module] = rows, places
    tableFiles[source.module] = source.file
  end
end

-- Each file of tables/kits/ adds rows to several tables.
for _, source in ipairs(files) do
  for name, added in pairs(source.isKit and Load(source) or {}) do
    local rows, places = Rows.tables[name], Rows.files[name]
    if not rows then error(("%s: there is no table '%s'"):format(source.file, name), 0) end
    if type(added) ~= "table" then error(("%s: %s must be a table of rows"):format(source.file, name), 0) end
    for id, row in pairs(added) do
      if rows[id] then error(("%s: %s %s stands in %s already"):format(source.file, name, id, places[id]), 0) end
      rows[id], places[id] = Copy(row, {}), source.file
    end
  end
end

-- Returns everything in a row as one text, to see whether the row was changed.
local function Print(value, seen)
  if type(value) == "string" then return ("%q"):format(value) end  -- "4000" is not 4000
  if type(value) ~= "table" or seen[value] then return tostring(value) end
  seen[value] = true
  local parts = {}
  for key, part in pairs(value) do parts[#parts + 1] = tostring(key) .. "=" .. Print(part, seen) end
  return "{" .. table.concat(parts, ",") .. "}"
end

-- Runs changes.lua, and notes which rows it has touched.
function Rows.ApplyChanges()
  local before = {}
  for name, rows in pairs(Rows.tables) do
    before[name] = {}
    for id, row in pairs(rows) do before[name][id] = Print(row, {}) end
  end
  Rows.isChanging = true
  require "changes"
  for name, rows in pairs(Rows.tables) do
    for id, row in pairs(rows) do
      if before[name][id] ~= Print(row, {}) then Rows.files[name][id] = files.changes end
    end
  end
  Rows.isChanging = false
end

-- Columns that only the scripts use.
local isOfScripts = { name = true, when = true, next = true, hold = true, isHandsOff = true }

local function Fill(row, columns)
  if columns == nil then error("it has no such level. Its levels count from 1: { { resultConfs = ... } }", 0) end
  if type(columns) ~= "table" then error("a row is a table of columns, not a " .. type(columns), 0) end
  for column, value in pairs(columns) do
    if not isOfScripts[column] then row[column] = value end
  end
end

function ConfigMgrGetDataByCS(name, id, row)
  if not Rows.tables[name] then return end  -- this game has no such table
  local columns, key, level = Rows.tables[name][id], "id", ""
  if not columns and id == 0 then return end  -- a column that refers to nothing
  if not columns then error(("neither %s nor a kit has such a row"):format(tableFiles[name]), 0) end
  if name == "table_buff_dynamic" then  -- it has a row for each level; the last one also counts for higher levels
    columns, key, level = columns[math.min(row.buffLevel, #columns)], "buffID", ", level " .. row.buffLevel
  end
  if id ~= 0 then row[key] = id end  -- the only row of table_fightglobal is 0, and has no number itself
  local isDone, message = pcall(Fill, row, columns)
  if isDone then return end
  message = message:gsub("^rows%.lua:%d+: ", "")  -- the mistake is in the file of the row
  error(("%s: %s %s%s: %s"):format(Rows.files[name][id] or "the scripts", name, id, level, message), 0)
end

-- Returns the name of a skill or a buff for the fight log.
function FightLogName(name, id)
  local columns = Rows.tables[name][id]
  return columns and columns.name or ""
end

return Rows
