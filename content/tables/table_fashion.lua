-- How a fighter looks. `ragdoll`: the skeleton with which it falls when it dies; 0 for none.
local function Model(name, radius, ragdoll)
  local path = "assets/res/models/" .. name .. ".prefab"
  return { path = path, scale = 1, logicCollisionRadius = radius, ragdoll = ragdoll }
end

return { [1] = Model("dog", 0.5, 1), [11] = Model("monster", 0.5, 0) }
