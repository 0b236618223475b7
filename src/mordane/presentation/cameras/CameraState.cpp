/*
 * Builds camera states, each a virtual camera with an internal target that it follows and looks
 * at, and moves that target while the state is current. Enter raises the camera's priority to 100
 * and Exit lowers it to 0, so that the brain prefers the entered one. Shakes and zooms run as
 * routines on the CameraManager, which a state needs from its constructor on. CameraState_Follow
 * trails a moving object and eases onto it once it rests, CameraState_TimelineOnly sticks to an
 * object or a fixed point, and CameraState_Custom passes its life cycle on to a script object.
 */
#include "mordane/presentation/cameras/CameraState.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/presentation/cameras/CameraManager.h"
#include "mordane/resources/CurveManager.h"

namespace Mordane {

static CameraManager& GetManager() {
  if (CameraManager* manager = CameraManager::GetInstance()) return *manager;
  throw std::logic_error("a camera state needs the camera manager");
}

// The virtual camera has to exist first, since the aim, body and lens are set on it. It follows
// and looks at the same internal target, so moving that one object moves the whole shot.
CameraState::CameraState(int type, const std::string& cameraName) : StateType(type) {
  CreateVirtualCamera(cameraName);
  internalFollowTarget = &CreateCameraTarget(cameraName + "target");
  virtualCamera->aim = New<HardLookAt>();
  virtualCamera->body = New<Transposer>();
  virtualCamera->follow = virtualCamera->lookAt = internalFollowTarget;
  SetLensSetting(60, 5, 0.1f, 100);
}

void CameraState::CreateVirtualCamera(const std::string& cameraName) {
  virtualCamera = &SceneObject::Create(cameraName, GetManager().VirtualCameraRoot.Get()).AddComponent<VirtualCamera>();
  virtualCamera->SetPriority(0);
  virtualCamera->lens.farClipPlane = 100;
}

SceneObject& CameraState::CreateCameraTarget(const std::string& targetName) {
  return SceneObject::Create(targetName, GetManager().VirtualCameraTargetRoot.Get());
}

void CameraState::Enter() {
  // Exit lets a zoom go on, so one from the last use may still be running. If it was meant to
  // return, the offset from before it is put back.
  zoom.Stop();
  if (const auto rest = std::exchange(restOffset, {})) SetFollowOffset(*rest);
  SetPriority(100);
}

void CameraState::Exit() {
  StopShake();
  SetPriority(0);
}

void CameraState::Destroy() {
  StopShake();
  zoom.Stop();
  if (internalFollowTarget) internalFollowTarget->Destroy();
  if (virtualCamera) virtualCamera->GetSceneObject().Destroy();  // else the brain could still show it
}

void CameraState::MoveTargetTo(const Vector3& position) {
  if (internalFollowTarget) internalFollowTarget->SetPosition(position);
}

void CameraState::SetLensSetting(float fov, float orthographicSize, float nearClip, float farClip,
                                 std::optional<float> dutch) {
  if (virtualCamera) virtualCamera->lens = {fov, orthographicSize, nearClip, farClip, dutch.value_or(0)};
}

void CameraState::SetScreenOffset(float x, float y) {
  // This has no effect with the HardLookAt that the constructor sets. SetFocusType has to install
  // a Composer first, with type 0.
  if (auto* composer = dynamic_cast<Composer*>(GetAim())) composer->screenPosition = {x, y};
}

Vector3 CameraState::GetFollowOffset() const { return GetTransposer() ? GetTransposer()->followOffset : Vector3{}; }

void CameraState::SetFollowOffset(const Vector3& followOffset) {
  if (GetTransposer()) GetTransposer()->followOffset = followOffset;
  if (restOffset) restOffset = followOffset;  // an interrupted zoom must not restore an older offset
}

void CameraState::SetTransposerBindingMode(int bindingMode) {
  if (GetTransposer()) GetTransposer()->bindingMode = bindingMode;
}

void CameraState::SetFocusType(int focusType, const Vector3& offset) {
  if (!virtualCamera) return;
  Ref<CameraAim>& aim = virtualCamera->aim;
  if (focusType == 0) {
    if (!dynamic_cast<Composer*>(aim.Get())) aim = New<Composer>();
    static_cast<Composer&>(*aim).trackedObjectOffset = offset;
  } else if (focusType == 1) {
    if (!dynamic_cast<HardLookAt*>(aim.Get())) aim = New<HardLookAt>();
  } else {
    aim = nullptr;
  }
}

std::string CameraState::GetVirtualCameraName() const {
  return virtualCamera ? virtualCamera->GetSceneObject().GetName() : "";
}

void CameraState::SetPriority(int priority) {
  if (virtualCamera) virtualCamera->SetPriority(priority);
}

void CameraState::Shake(float maxDuration, float rangeX, float rangeY, int count) {
  if (!internalFollowTarget || !virtualCamera) return;
  StopShake();
  shake = GetManager().StartRoutine(RunShake(this, maxDuration, rangeX, rangeY, count));
}

void CameraState::StopShake() {
  if (!shake.IsRunning()) return;
  shake.Stop();
  // A stopped routine does not reach its own last line, so lookAt is put back here.
  if (virtualCamera) virtualCamera->lookAt = internalFollowTarget;
}

Routine CameraState::RunShake(Ref<CameraState>, float maxDuration, float rangeX, float rangeY, int count) {
  // The shake point is the target's first child, created if there is none and reused by later
  // shakes. As a child it goes along with a moving target.
  const Ref<SceneObject> first = ElementAt(internalFollowTarget->GetChildren(), 0);
  const Ref<SceneObject> point = first ? first.Get() : &SceneObject::Create("Shake", internalFollowTarget.Get());
  virtualCamera->lookAt = point;
  // `count` is the number of half swings: 1 second with a count of 4 gives 0.25, so the sine peaks
  // at 0.125, is back at 0 at 0.25 and swings the other way until 0.5.
  const float interval = maxDuration / static_cast<float>(count);
  for (float elapsed = 0; elapsed < maxDuration && point && virtualCamera;) {
    const SceneObject& camera = virtualCamera->GetSceneObject();
    const Vector3 swing = (camera.GetRight() * rangeX + camera.GetUp() * rangeY) * std::sin(elapsed / interval * Pi);
    // Going back to the center first keeps the swings of successive frames from adding up.
    point->SetLocalPosition({});
    point->SetPosition(point->GetPosition() + swing);
    elapsed += Time::delta;
    co_await NextFrame();
  }
  if (virtualCamera) virtualCamera->lookAt = internalFollowTarget;
}

void CameraState::Zoom(const Vector3& newFollowOffset, float zoomDuration) {
  // Without a rest offset the new offset stays after the zoom, even if this interrupts a zoom that
  // was to return.
  restOffset.reset();
  StartZoom({{newFollowOffset, zoomDuration}});
}

void CameraState::Zoom(const Vector3& newFollowOffset, float zoomInDuration, float stayDuration,
                       float zoomOutDuration) {
  // A returning zoom that interrupts another keeps the first rest offset. If that was (0, 5, -10)
  // and the offset is (0, 4, -7) by now, the camera still returns to (0, 5, -10).
  restOffset = restOffset.value_or(GetFollowOffset());
  StartZoom({{newFollowOffset, zoomInDuration}, {newFollowOffset, stayDuration}, {*restOffset, zoomOutDuration}});
}

void CameraState::StartZoom(std::vector<ZoomPhase> phases) {
  zoom.Stop();
  zoom = GetManager().StartRoutine(RunZoom(this, std::move(phases)));
}

Routine CameraState::RunZoom(Ref<CameraState>, std::vector<ZoomPhase> phases) {
  for (const ZoomPhase& phase : phases) {
    const Vector3 start = GetFollowOffset();
    // With 0.1 seconds and frames of 0.04, the shares are 0.4 and 0.8, and the third frame takes
    // phase.to itself. A phase of 0 seconds takes phase.to in its first frame, without a division
    // by 0.
    for (float elapsed = 0; elapsed <= phase.seconds;) {
      elapsed += Time::delta;
      // The offset is written directly because SetFollowOffset would also overwrite restOffset
      // with this intermediate value.
      if (GetTransposer())
        GetTransposer()->followOffset =
            elapsed >= phase.seconds ? phase.to : Lerp(start, phase.to, elapsed / phase.seconds);
      co_await NextFrame();
    }
  }
  // The phases hold the rest offset as it was when the zoom began. If SetFollowOffset changed it
  // meanwhile, this line applies the newer one.
  if (const auto rest = std::exchange(restOffset, {})) SetFollowOffset(*rest);
}

void CameraState_Follow::SetFollowTarget(SceneObject& target) {
  followTarget = &target;
  MoveTargetTo(target.GetPosition());
}

void CameraState_Follow::ForceRefreshPosition() {
  followState = FollowState::Idle;
  if (followTarget) MoveTargetTo(followTargetPosition = followTarget->GetPosition());
}

void CameraState_Follow::Update() {
  if (!followTarget || !internalFollowTarget) return;
  const Vector3 target = followTarget->GetPosition();
  // FollowAccuracy is compared with a squared distance: 0.04 would stand for 0.2 units. In Idle
  // the distance counts from where the target came to rest, otherwise from the last frame.
  const bool hasMoved = SquaredLength(target - followTargetPosition) > FollowAccuracy;
  if (followState == FollowState::Idle) {
    if (hasMoved) followState = FollowState::Follow;
    return;  // followTargetPosition stays the same, so that a slow drift adds up
  }
  if (hasMoved) {
    followState = FollowState::Follow;
    Trail(target);
  } else if (followState == FollowState::Follow) {
    // The first frame without movement only records where the easing starts. EaseOnto begins with
    // the next one, and new movement leads back to Follow.
    followState = FollowState::End;
    followEndDuration = 0;
    followEndPosition = internalFollowTarget->GetPosition();
  } else {
    EaseOnto(target);
  }
  followTargetPosition = target;
}

void CameraState_Follow::Trail(const Vector3& target) {
  const Vector3 position = internalFollowTarget->GetPosition();
  // The internal target stays FollowOffset behind. With a distance of 5, an offset of 1, a speed
  // of 10, a time scale of 1 and a frame of 0.02, the step is 4 but is limited to 0.2. A scale of
  // 0 sets no limit, which avoids the division. Within the offset the step is not positive and
  // nothing moves.
  float step = Distance(position, target) - FollowOffset;
  if (Time::scale > 0) step = std::min(step, FollowSpeed / Time::scale * Time::unscaledDelta);
  if (step > 0) MoveTargetTo(MoveTowards(position, target, step));
}

void CameraState_Follow::EaseOnto(const Vector3& target) {
  constexpr int easingCurve = 1;
  followEndDuration += Time::unscaledDelta;
  // This check comes before the division, so a MaxEndFollowDuration of 0 jumps straight to the
  // target.
  if (followEndDuration >= MaxEndFollowDuration) {
    followState = FollowState::Idle;
    return MoveTargetTo(target);
  }
  const float t = CurveManager::Evaluate(easingCurve, followEndDuration / MaxEndFollowDuration);
  MoveTargetTo(Lerp(followEndPosition, target, std::clamp(t, 0.0f, 1.0f)));
}

void CameraState_TimelineOnly::StartAnew() {
  if (GetVirtualCamera()) GetVirtualCamera()->GetSceneObject().localRotation = {};
  if (internalFollowTarget) internalFollowTarget->localRotation = {};
}

void CameraState_TimelineOnly::SetFocusTarget(SceneObject& target) {
  followTarget = &target;
  MoveTargetTo(target.GetPosition());
}

void CameraState_TimelineOnly::SetFocusPosition(const Vector3& position) {
  // Otherwise the next Update would move the internal target back to the followed object.
  followTarget = nullptr;
  MoveTargetTo(position);
}

void CameraState_TimelineOnly::Update() {
  if (!followTarget || !internalFollowTarget) return;
  MoveTargetTo(followTarget->GetPosition());
  if (SyncRotation) internalFollowTarget->SetRotation(followTarget->GetRotation());
}

void CameraState_TimelineOnly::Exit() {
  CameraState::Exit();
  followTarget = nullptr;
  // Clearing the flag lets GetCameraStateOfTimeline offer this state again.
  IsInUse = false;
}

CameraState_Custom::CameraState_Custom(int type, ScriptValue luaObj) : CameraState(type), luaObject(std::move(luaObj)) {
  Call("Initialize");
}

void CameraState_Custom::Enter() {
  CameraState::Enter();
  Call("Enter");
}

void CameraState_Custom::Exit() {
  CameraState::Exit();
  Call("Exit");
}

void CameraState_Custom::Destroy() {
  // The script goes first, while the camera and its target still exist, and its object is released
  // last.
  Call("Destroy");
  CameraState::Destroy();
  luaObject = {};
}

// An error is only logged, since it must not interrupt a switch between states.
void CameraState_Custom::Call(const char* method) const {
  // A method that the script object lacks is skipped, so a script defines only those it needs.
  if (luaObject.HasMethod(method))
    Guard([&] { return fmt::format("{} of camera state {}", method, StateType); },
          [&] { luaObject.CallMethod(method); });
}

SCRIPT_CLASS(CameraState, FUNCTION("New", [](int type) { return New<CameraState>(type); }),
             COMPUTED("StateType", [](CameraState& self) { return self.StateType; }), READ_ONLY(RealFollowTarget),
             READ_ONLY(VirtualCamera), READ_ONLY(VirtualCameraName), PROPERTY(Priority), READ_ONLY(Aim),
             READ_ONLY(Body), OPERATION(Enter), OPERATION(Update), OPERATION(Exit), OPERATION(Destroy),
             OPERATION(CreateVirtualCamera), STATIC_ON_INSTANCE(CreateCameraTarget), OPERATION(SetLensSetting),
             OPERATION(SetScreenOffset), OPERATION(GetFollowOffset), OPERATION(SetFollowOffset),
             FUNCTION("SetFollowOffset",
                      [](CameraState& self, float x, float y, float z) { self.SetFollowOffset({x, y, z}); }),
             OPERATION(SetTransposerBindingMode), OPERATION(SetFocusType), OPERATION(Shake),
             OVERLOAD(Zoom, void(const Vector3&, float)), OVERLOAD(Zoom, void(const Vector3&, float, float, float)))

SCRIPT_CLASS(CameraState_Follow,
             FUNCTION("New",
                      [](int type, std::string cameraName) { return New<CameraState_Follow>(type, cameraName); }),
             OPERATION(SetFollowTarget), OPERATION(RemoveFollowTarget), OPERATION(ForceRefreshPosition))

SCRIPT_CLASS(CameraState_TimelineOnly,
             FUNCTION("New",
                      [](int type, std::string cameraName) { return New<CameraState_TimelineOnly>(type, cameraName); }),
             FIELD(IsInUse), FIELD(SyncRotation), OPERATION(SetFocusTarget), OPERATION(SetFocusPosition))

SCRIPT_CLASS(CameraState_Custom,
             // The text has no effect.
             FUNCTION("New", [](int type, std::optional<std::string>, ScriptValue luaObj) {
               return New<CameraState_Custom>(type, std::move(luaObj));
             }))

}  // namespace Mordane
