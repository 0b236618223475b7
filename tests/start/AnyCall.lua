-- The scripts of AnyCallTest. They call members of classes and objects with arguments of all kinds. What a call returns
-- becomes an argument of later calls.
local state, objects = 1, Mordane.Battle.Instance:GetAllCharactersByList()
local function Dice(sides)
  state = state * 16807 % 2147483647
  return state % sides + 1
end
local function Keep(value)
  if type(value) == "userdata" then objects[#objects < 200 and #objects + 1 or Dice(200)] = value end
end
local plain = { -1, 0, 1, 1.5, 0/0, 2^31 - 1, 2^60, true, "", "x", {}, { x = 1, y = 2, z = 3 } }
local function Any()
  local pick = Dice(#plain + 10)
  if pick <= #plain then return plain[pick] end
  if pick == #plain + 1 then return nil end
  if pick == #plain + 2 then return function() return Any() end end
  return objects[Dice(#objects)]
end
local function ObjectOf(class)
  for _ = 1, 50 do
    local object = objects[Dice(#objects)]
    if getmetatable(object) == class then return object end
  end
  return objects[Dice(#objects)]
end
for _, character in ipairs { unpack(objects) } do
  for _, part in ipairs(character.sceneObject.components) do Keep(part) end
end

function Classes()
  local names = {}
  for _, module in ipairs { "Engine", "Corvane", "Mordane" } do
    for name, class in pairs(_G[module]) do
      local reachesOut = name == "FileSystemUtility" or name == "WebRequest"
      if type(class) == "table" and not reachesOut then names[#names + 1] = module .. "." .. name end
    end
  end
  table.sort(names)
  return table.concat(names, " ")
end
function Make(class)
  pcall(function() Keep(class.Instance) end)
  for _, first in ipairs { {}, Any(), Any() } do pcall(function() Keep(class(first, Any())) end) end
end
function Use(class, name, member, isOfClass)
  for count = 0, 9 do
    local arguments = {}
    for i = 1, count % 5 do arguments[i] = Any() end
    pcall(function()
      if isOfClass then return Keep(class[member](unpack(arguments, 1, count % 5))) end
      local object = ObjectOf(name)
      if type(object[member]) ~= "function" then object[member] = Any() end
      Keep(object[member](object, unpack(arguments, 1, count % 5)))
    end)
  end
end
