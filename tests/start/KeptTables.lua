-- A game for LuaClientTest: objects and tables that keep each other. Once the objects are gone, no table may be left.
tables = setmetatable({}, { __mode = "v" })
local Keep = {
  function(object)
    local component = object:AddComponent("LuaBehaviour")
    local script = setmetatable({}, { __index = function() return function() end end })
    function script:setInternalBehaviour(behaviour) self.behaviour = behaviour end
    component.LuaObject = script
    return script
  end,
  function(object)
    local page = { button = object:AddComponent("Button") }
    page.button:AddClickListener(page, function(self) end)
    return page
  end,
  function(object)
    local page = { toggle = object:AddComponent("Toggle") }
    page.toggle:SetClickCallback(function() return page end)
    return page
  end,
  function(object)
    local page = { object = object }
    Mordane.PointerTriggerSystem.SetTriggerListener(object, 1, page, function(self) end)
    return page
  end,
  function(_, character)
    local hero = { character = character }
    hero.component = character:AddLuaComponent(50, hero)
    return hero
  end,
  function(_, character)
    local hero = { skills = character:AddCharacterComponent(8) }
    hero.skills:SetSkillStartedFunction(hero, function(self) end, 1)
    return hero
  end,
  function(_, character)
    local hero = { blackboard = character:AddHeroBlackboard() }
    hero.blackboard:SetAddQuilbitCallback(function() return hero end)
    return hero
  end,
}
function main()
  Mordane.GameMain.BindCsToLua()
  local character = Mordane.CharacterManager.CreateCharacter(1, 1, 1)
  local shown, hidden = Engine.SceneObject.Create("Shown"), Engine.SceneObject.Create("Hidden")
  hidden:SetActive(false)
  for i, keep in ipairs(Keep) do
    tables[i] = keep(shown, character)
    if i <= 4 then tables[-i] = keep(hidden) end
  end
  local count = 0
  for _ in pairs(tables) do count = count + 1 end
  print(count)
  shown:Destroy()
  hidden:Destroy()
  Mordane.CharacterManager.DestroyCharacter(character)
end
function Left()
  local left = {}
  for i in pairs(tables) do left[#left + 1] = i end
  return table.concat(left, " ")
end
