-- The game starts here: the program runs this file, then calls `main`.
Mordane.GameMain.BindCsToLua()  -- from here on, scripts can use the classes of the fight

require "check"  -- so that mistakes in rows are reported
require("rows").ApplyChanges()
require "texts"
local Fight = require "fight"

function main()
  local states = Mordane.GameStateManager.Instance
  states:AddLuaState(1, Fight)
  states:SwitchState(1)
end
