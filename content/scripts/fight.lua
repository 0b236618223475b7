-- The fight from its first wave to its end, as a state of the game.
local State = require "state"
local Fighter = require "fighter"
local waves = require "table_wave"
local Camp = Mordane.FightCampType
local battle = Mordane.Battle.Instance
local attributes, buffs = Mordane.AttrManager.Instance, Mordane.BuffManager.Instance
local sounds = Mordane.SoundManager.Instance

local Rest = 2000  -- milliseconds before each wave

local Fight = State { wave = 0 }

function Fight:Enter()
  sounds:LoadBank("fight")  -- kept, or each blow would load it anew
  local dog = Fighter.New(1, { x = 0, y = 0, z = 0 })
  for i, id in ipairs { 2, 2, 3 } do
    Fighter.New(id, { x = i - 2, y = 0, z = -2 }, dog)
  end
  self.nextWaveAt = battle:GetTime() + Rest
end

function Fight:Update()
  battle:Update()
  if battle:GetCharacterCountByCampType(Camp.Green) == 0 then
    self:End("The monsters win.")
  elseif self.nextWaveAt then
    if battle:GetTime() >= self.nextWaveAt then self:StartWave() end
  elseif battle:GetCharacterCountByCampType(Camp.Red) == 0 then
    self:EndWave()
  end
end

function Fight:StartWave()
  self.wave, self.nextWaveAt = self.wave + 1, nil
  local wave = waves[self.wave]
  sounds:PlayBgm("mus_battle")
  print(("\nWave %d: %s"):format(self.wave, wave.name))
  for i, id in ipairs(wave) do
    Fighter.New(id, { x = 3 * i - 1.5 * #wave, y = 0, z = 12 })
  end
end

-- Who is still there gets back 30 % of its HP, and more courage each time.
function Fight:EndWave()
  sounds:PlayBgm("stop_mus_battle")
  if self.wave == #waves then return self:End("The Dog and its band win.") end
  for _, character in ipairs(battle:GetCampCharacters(Camp.Green)) do
    attributes:AddHP(character, 0, 3000, false, false)
    buffs:AddBuff(character, 31, self.wave)
  end
  self.nextWaveAt = battle:GetTime() + Rest
end

function Fight:End(outcome)
  print("\n" .. outcome)
  Mordane.GameMain.QuitGame()
end

return Fight
