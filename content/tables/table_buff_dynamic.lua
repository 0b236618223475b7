-- What buffs with `isDynamicBuff` do, level by level.
local Attr = Mordane.AttrType

local function Change(attrs)
  return { resultConfs = { { type = "MDynamicBuffResultConfAttrChange", extraAttrs = attrs } } }
end

return {
  -- Courage: more attack, later also harder critical hits
  [31] = {
    Change { Attr.AtkRatio, 1000 },
    Change { Attr.AtkRatio, 2000, Attr.CriDam, 3000 },
  },
}
