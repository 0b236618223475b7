-- Makes a state of the game out of a table: callbacks that the table lacks do nothing.
local function nothing() end

return function(state)
  for _, callback in ipairs { "Enter", "Update", "LateUpdate", "Exit", "Pause", "Resume", "Destroy" } do
    state[callback] = state[callback] or nothing
  end
  return state
end
