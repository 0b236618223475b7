-- Logs in, saves, chats and lists the friends. It needs servers and an account, and waits for them in real time:
--   ./play examples/online --settings my/settings.json --real-time
Mordane.GameMain.BindCsToLua()
local State = require "state"
local Files, Const = Mordane.FileSystemUtility, Mordane.SDKConst
local sdk = Mordane.SDKManager.Instance
local LoginEvent, SaveEvent = 50, 54

local function GiveUp(why) error(why, 0) end

local function WaitUntil(isDone, what)
  local limit = Engine.Time.unscaledTime + 30
  while not isDone() do
    if Engine.Time.unscaledTime > limit then GiveUp("No answer about " .. what .. ".") end
    coroutine.yield()
  end
end

-- The services call back with the table that they were given. This table keeps their answer.
local Answer = {}
function Answer:Take(value) self.isThere, self.value = true, value end
function Answer:Wait(what)
  WaitUntil(function() return self.isThere end, what)
  self.isThere = false
  return self.value
end

local function HasSave() return Files.Exist(Const.SaveFileName) and tonumber(Files.Read(Const.SaveFileName)) ~= nil end

local function LogIn()
  sdk:SetCheckGameFileFunc({}, HasSave)  -- before the login, which fetches the cloud's save
  if sdk.SdkState == Const.SDK_Uninitialized then sdk:Init() end
  WaitUntil(function() return sdk.SdkState == Const.SDK_Initialized end, "the start")

  local outcome, hasSave
  Mordane.EventSystem.AddListener(LoginEvent, function(event) outcome = event.value1 end)
  Mordane.EventSystem.AddListener(SaveEvent, function() hasSave = true end)
  Mordane.GameMain.Instance:SDKLogin_Default()
  WaitUntil(function() return outcome end, "the login")
  if outcome ~= 1 then GiveUp("The login failed: do the settings name a server and an account?") end
  WaitUntil(function() return hasSave end, "the save")  -- the cloud's save replaces the local one unless it is older
  sdk.IsEnterGame = true
  print("Logged in as " .. sdk:GetUserID())
end

local function Save()
  local file = Const.SaveFileName
  local visit = (HasSave() and tonumber(Files.Read(file)) or 0) + 1
  if not Files.Write(file, tostring(visit)) then GiveUp("The visit can't be saved: is the disk full?") end
  sdk:WriteSaveInfo()
  sdk:GameSave(file)  -- uploads while the game goes on
  print("Visit " .. visit)
end

local function Chat()
  local chat = sdk:GetChatModule()
  chat:SetCallBack(Answer, Answer.Take, function() print "The message was refused." end, nil)
  chat:EnableReceiveQuilbitMsg(true)
  chat:Init(Answer, Answer.Take)
  Answer:Wait "the chat"
  chat:JoinChatRoom("world", Answer, Answer.Take)
  if not Answer:Wait "the room" then GiveUp("The room is closed.") end
  chat:SendWorldMsg("Hello, world", 0)
  Answer:Wait "the message"
  for _, message in ipairs(chat:GetWorldMsgList()) do print(message.UserName .. ": " .. message.Text) end
end

local function ListFriends()
  local friends = sdk:GetFriendModule()
  friends:SetFriendCallBack(Answer, Answer.Take, nil)
  friends:Init()
  Answer:Wait "the friends"
  for _, friend in ipairs(friends:GetAllFriendList()) do
    print(friend.name .. (friend.state == 1 and " is online" or " is away"))
  end
end

local function Visit()
  LogIn()
  Save()
  Chat()
  ListFriends()
  sdk:LogOut()
  WaitUntil(function() return sdk.LoginState == Const.SDK_NotLogin end, "the logout")
  print(("Logged out, with %d friends and %d messages left"):format(sdk:GetFriendModule():GetFriendCount(),
                                                                   #sdk:GetChatModule():GetWorldMsgList()))
  Mordane.GameMain.QuitGame()
end

local Flow = State { visit = coroutine.create(Visit) }
function Flow:Update()
  local isWell, problem = coroutine.resume(self.visit)
  if isWell then return end
  print(problem)
  Mordane.GameMain.QuitGame(1)
end

function main()
  local states = Mordane.GameStateManager.Instance
  states:AddLuaState(1, Flow)
  states:SwitchState(1)
end
