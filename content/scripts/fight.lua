-- The fight from its first wave to its end, as a state of the game.
local State = require "state"
local Fighter = require "fighter"
local Cameras = require "cameras"
local waves, bands, blessings = require "table_wave", require "table_band", require "table_blessing"
local Camp, HP = Mordane.FightCampType, Mordane.AttrType.HP
local battle = Mordane.Battle.Instance
local attributes, buffs = Mordane.AttrManager.Instance, Mordane.BuffManager.Instance
local sounds = Mordane.SoundManager.Instance

local Rest = 2000       -- milliseconds before each wave
local Patience = 60000  -- milliseconds in which nobody is hurt, until the fight ends in a draw

local Fight = State {}

-- Runs a step that creates fighters. If one can't be created, the fight makes no sense, and the game ends with an
-- error. After each fighter, a step looks at `isOn`, since the fighter's OnEnter may lead to another state.
function Fight:BringIn(step)
  local isDone, message = xpcall(step, debug.traceback, self)
  if isDone then return end
  self.isOn = false
  Mordane.GameMain.QuitGame(1)
  error(message, 0)
end

function Fight:Enter()
  self.isOn, self.wave, self.health = true, 0, nil
  battle.CurrentHeroInNavMeshArea = Engine.Navigation.AllAreas  -- the band may go anywhere
  sounds:LoadBank("fight")  -- kept loaded, since otherwise each blow would load it again
  self:BringIn(self.StartBand)
  if not self.isOn then return end
  battle:OnPlayerEnterLevel()  -- for the buffs that wait for it, as with the start and the end of each wave
end

-- After a switch to another state of the game, nothing of the fight remains.
function Fight:Exit()
  self.isOn = false
  battle:OnPlayerExitLevel()
  battle:Clear()
  Fighter.ForgetNumbers()
  sounds:PlayBgm("stop_mus_battle")
  sounds:UnLoadBank("fight")
end

function Fight:StartBand()
  local band = bands[1] or error "table_band has no row 1"
  local followers = band.followers or {}
  self.hero = Fighter.New(band.hero, { x = 0, y = 0, z = 0 })
  if not self.isOn then return end
  Mordane.CharacterManager.MainPlayer = self.hero.character  -- from whose place the player hears
  Cameras.Follow(self.hero.character.sceneObject)
  for i, id in ipairs(followers) do
    Fighter.New(id, { x = i - (#followers + 1) / 2, y = 0, z = -2 }, self.hero)
    if not self.isOn then return end
  end
  for _, name in ipairs(band.blessings or {}) do
    for _, gift in ipairs(blessings[name] or error("table_blessing has no row " .. name)) do
      buffs:AddBuff(self.hero.character, gift.buff, gift.level)
    end
  end
  self.nextWaveAt = battle:GetTime() + Rest
end

function Fight:Update()
  if self.isOn then battle:Update() end
  if not self.isOn then return end  -- for example, the death of the hero has led to another state
  if battle:GetCharacterCountByCampType(Camp.Green) == 0 then
    self:End("The monsters win.")
  elseif self.nextWaveAt then
    if battle:GetTime() >= self.nextWaveAt then self:BringIn(self.StartWave) end
  elseif battle:GetCharacterCountByCampType(Camp.Red) == 0 then
    self:EndWave()
  elseif battle:GetTime() >= self.nextLookAt then
    self:LookForWounds()
  end
end

-- Called once a second. If nobody can act, because of a mistake in the rows, the fight would never end.
function Fight:LookForWounds()
  local now, health = battle:GetTime(), 0
  for _, character in ipairs(battle:GetAllCharactersByList()) do
    if character.AttrComponent then health = health + character.AttrComponent:GetAttr(HP) end
  end
  if health ~= self.health then self.health, self.lastWoundAt = health, now end
  self.nextLookAt = now + 1000
  if now < self.lastWoundAt + Patience then return end
  print "\nNobody has been hurt for a minute."
  for _, character in ipairs(battle:GetAllCharactersByList()) do
    local script = character:GetLuaComponent(Mordane.CharacterComponentType.LuaCharacter)
    local reason = script and script.fighter and script.fighter:ExplainSkills() or "It was not made by fighter.lua"
    print(("%s does not fight. %s"):format(character.sceneObject.name, reason))
  end
  self:End("Nobody wins.")
end

function Fight:StartWave()
  self.wave, self.nextWaveAt, self.nextLookAt = self.wave + 1, nil, 0
  local wave = waves[self.wave] or error("table_wave has no row " .. self.wave)
  sounds:PlayBgm("mus_battle")
  print(("\nWave %d: %s"):format(self.wave, wave.name))
  for i, id in ipairs(wave) do
    Fighter.New(id, { x = 3 * i - 1.5 * #wave, y = 0, z = 12 })
    if not self.isOn then return end
  end
  battle:OnStartBattle()
end

-- The survivors get back 30 % of their HP, and more courage after each wave.
function Fight:EndWave()
  battle:OnBattleEnd()
  sounds:PlayBgm("stop_mus_battle")
  if self.wave == #waves then return self:End(("The %s and its band win."):format(self.hero.row.name)) end
  for _, character in ipairs(battle:GetCampCharacters(Camp.Green)) do
    attributes:AddHP(character, 0, 3000, false, false)
    buffs:AddBuff(character, 31, self.wave)
  end
  self.nextWaveAt = battle:GetTime() + Rest
end

function Fight:End(outcome)
  self.isOn = false
  print("\n" .. outcome)
  for _, name in ipairs(self.hero:ListUnusedSkills()) do print(("The %s never cast %s."):format(self.hero.row.name, name)) end
  battle:OnPlayerExitLevel()  -- since Exit is not called when the game ends
  Mordane.GameMain.QuitGame()
end

return Fight
