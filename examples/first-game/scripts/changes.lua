-- A first game, to read from top to bottom, to play and to copy:
--   ./play examples/first-game
local Hit, Kit = require "hit", require "kit"
local fighters, attributes, skills = require "table_fighter", require "table_battleattribute", require "table_skill"

-- 1. A hero, and the cubs that it calls. The numbers of rows are free, as long as nobody else has them.
local Badger, Cub, Claw, Call = 1700, 1701, 1701, 1702

fighters[Badger] = {
  name = "Badger", isOne = true, camp = Mordane.FightCampType.Green, type = Mordane.CharacterType.Hero,
  radius = 0.5, fashion = 1, skills = { Call, Claw },  -- the first one that is possible is cast
}
fighters[Cub] = {
  name = "Cub", camp = Mordane.FightCampType.Green, type = Mordane.CharacterType.SoldierThrow,
  radius = 0.3, fashion = 1, skills = { 121 },  -- a skill of the sample
}
attributes[Badger] = Kit.Attributes { maxHp = 9000, atk = 160, hit = 9500, cri = 1000, moveSpeed = 5 }
attributes[Cub] = Kit.Attributes { maxHp = 600, atk = 60, hit = 9000, moveSpeed = 6 }

-- A skill plays a timeline, here one of the sample. Each of its `Hud` points fires the next group of effects.
skills[Claw] = {
  name = "Claw", skillType = Mordane.SkillType.CommonAttack, filterConf = Kit.enemy, releaseRange = 1, cdTime = 800,
  resultConf = {
    type = "SkillResultConfHeroCommon", skillExpID = 101,
    effectGroupConfs = { { Hit.All(Hit.InFront(2, 60), 120) } },
  },
}
skills[Call] = {
  name = "Call", filterConf = Kit.enemy, releaseRange = 10, cdTime = 12000,
  resultConf = { type = "SkillResultConfHeroCommon", skillExpID = 104, effectGroupConfs = { { Hit.Summon(Cub, 2) } } },
}

-- 2. The hero fights alone, with a blessing, against three waves.
require("table_band")[1] = { hero = Badger, blessings = { "courage" } }
local waves = require "table_wave"
for i = #waves, 4, -1 do waves[i] = nil end

-- 3. A window, made from templates/windows/status.json: a health bar, a text in two languages, and a stick.
require("texts")[1700] = { en = "The badger's health", zh = "獾的生命" }
local Languages, English, Chinese = Mordane.MultilanguageManager, 1, 0
local bar, label

local function OpenWindow()
  Mordane.ResourceManager.LoadImmediate("assets/res/windows/status.prefab", "SceneObject", function(window)
    window:SetParent(Engine.SceneObject.Find("Canvas"):FindChild("Main"), false)
    bar, label = window:GetComponentInChildren("BloodBar"), window:GetComponent("UIWindow"):GetText("label")
  end)
end

local function Switch(language)
  Languages.Language = language
  Languages.Clear()       -- forgets the old words
  Languages.SwitchFont()
  label:Refresh()
  print(("%s: %s"):format(label.text, bar.RealBloodText.text))
end

-- 4. While the player holds the stick, the hero goes where it points. Otherwise it fights by itself.
local MoveEvent, StopEvent = 2001, 2002
local direction
Mordane.EventSystem.AddListener(MoveEvent, function(event) direction = { x = event.Position.x, y = event.Position.y } end)
Mordane.EventSystem.AddListener(StopEvent, function() direction = nil end)

local function Steer(hero)
  if not direction then return false end
  local place = hero.character.Position
  hero:WalkTo { x = place.x + direction.x, y = place.y, z = place.z + direction.y }
  return true
end

-- There is no touch screen here, so the script plays the player's finger: it pushes the stick up for a second.
local Touch, time = Engine.TouchPhase, 0
local function PlayFinger()
  local before = time
  time = time + Engine.Time.delta
  if before == 0 then Engine.InputDevices.FeedTouch(0, Touch.Began, { x = 200, y = 200 }) end
  if before < 0.1 and time >= 0.1 then Engine.InputDevices.FeedTouch(0, Touch.Moved, { x = 200, y = 280 }) end
  if before < 1.1 and time >= 1.1 then Engine.InputDevices.FeedTouch(0, Touch.Ended, { x = 200, y = 280 }) end
end

fighters[Badger].OnEnter = function(hero)
  if not bar then OpenWindow() end  -- a second fight uses the same window
  bar:SetInitialBloodValue(hero.attr:GetAttr(Mordane.AttrType.MaxHP))
end
fighters[Badger].OnUpdate = function(hero)  -- in each frame; true if the hero has something else to do than to fight
  bar.RealBloodValue = hero.attr:GetAttr(Mordane.AttrType.HP)
  PlayFinger()
  return Steer(hero)
end

-- 5. The end of the fight. The count of games is kept if the settings name a folder for it: see "Your first game" in README.md.
local Fight, Files = require "fight", Mordane.FileSystemUtility
local End = Fight.End

function Fight:End(outcome)
  local games = (Files.Exist "games" and tonumber(Files.Read "games") or 0) + 1
  local isKept = Files.Write("games", tostring(games))
  print("\nThis was game " .. games .. (isKept and "" or ", but the count can't be saved"))
  Switch(Chinese)
  Switch(English)
  End(self, outcome)
end
