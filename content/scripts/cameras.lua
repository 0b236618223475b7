-- The cameras of the fight: one that follows the hero, and one that timelines may borrow.
local cameras = Mordane.CameraManager.Instance
local Follow, ForTimelines = 1, 2

local follow = Mordane.CameraState_Follow(Follow, "Follow")
cameras:AddCameraState(follow)
cameras:AddCameraState(Mordane.CameraState_TimelineOnly(ForTimelines, "Timeline"))
cameras.DefaultCameraStateType = Follow
cameras:SetCountOfCustomBlends(1)  -- timelines write their blend there

local Cameras = {}

function Cameras.Follow(object)
  follow:SetFollowTarget(object)
  follow:Zoom({ x = 0, y = 14, z = -10 }, 0)  -- at once; a timeline of the last fight may have zoomed in
  cameras:SwitchCameraState(Follow, true)
end

return Cameras
