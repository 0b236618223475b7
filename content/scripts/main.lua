-- The game starts here: the program runs this file, then calls `main`.
local State = require "state"

local Countdown = State { left = 3 }

function Countdown:Enter()
  print "The sample game begins."
end

function Countdown:Update()
  if self.left == 0 then
    print "The sample game ends."
    return Mordane.GameMain.QuitGame()
  end
  print(self.left)
  self.left = self.left - 1
end

function main()
  local states = Mordane.GameStateManager.Instance
  states:AddLuaState(1, Countdown)
  states:SwitchState(1)
end
