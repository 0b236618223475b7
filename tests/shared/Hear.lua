-- What scripts hear, for tests. Hear "x" returns a function that notes each of its calls: "x 1 true". Of a table it notes
-- the first element, of a scene object the name, and of any other object the class.
local heard = {}

function Hear(name)
  return function(...)
    local words = {name}
    for i = 1, select("#", ...) do
      local value = select(i, ...)
      local class = type(value) == "userdata" and getmetatable(value)
      words[i + 1] = class == "SceneObject" and value.name or class
        or type(value) == "table" and value[1] or tostring(value)
    end
    heard[#heard + 1] = table.concat(words, " ")
  end
end

-- Returns how many calls were noted since the last Heard().
function HeardCount() return #heard end

-- Returns the calls that were noted since the last Heard(): "x 1 true|y".
function Heard()
  local all = table.concat(heard, "|")
  heard = {}
  return all
end
