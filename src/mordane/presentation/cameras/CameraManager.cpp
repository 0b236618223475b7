/*
 * Holds the camera states of the game, at most one of them current, and converts points between
 * what the main camera and the UI camera see. Awake collects the scene's cameras and creates the
 * two root objects under which camera states put their own, so it has to run before a state is
 * built. SwitchCameraState exits the old state and enters the new one, Update drives the current
 * one, and shakes and zooms are passed on to it. The CameraBrain holds the blends, which name
 * virtual cameras by their objects and not by state types. CameraUtility does similar conversions
 * without a manager.
 */
#include "mordane/presentation/cameras/CameraManager.h"

#include "mordane/engine/physics/Physics.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/ui/InputDevices.h"

namespace Mordane {

namespace {

template <class T>
T* ComponentOf(const SceneObject* object) {
  return object ? object->GetComponent<T>() : nullptr;
}

// Awake tolerates a missing camera; it is reported here, at the first use that cannot do without
// it.
Camera& Needed(const Ref<Camera>& camera) {
  if (!camera) throw std::runtime_error("the scene lacks a camera on \"Camera\" or on \"UICamera\"");
  return *camera;
}
Camera& FindCamera(std::string_view name) { return Needed(ComponentOf<Camera>(SceneObject::Find(name))); }

// Returns the point that `to` sees at the place in the picture where `from` sees `point`.
Vector3 Carry(const Vector3& point, const Camera& from, const Camera& to) {
  return to.ViewportToWorldPoint(from.WorldToViewportPoint(point));
}

// After a miss the point is (0, 0, 0), so only the flag tells it from a hit at the origin.
std::tuple<bool, Vector3> CastFromMouse(const Camera& camera, float length, int mask) {
  const Vector2 mouse = InputDevices::GetMousePosition();
  const Ray ray = camera.ScreenPointToRay({mouse.x, mouse.y, 0});
  const auto hit = Physics::CastRay(ray.origin, ray.direction, length, mask);
  return {hit.has_value(), hit ? hit->point : Vector3{}};
}

// A virtual camera has one body and one aim. A new one replaces the old one.
template <class Part>
auto& PlaceOf(VirtualCamera& camera) {
  // Parts derived from CameraBody, such as Transposer, belong in the body slot and all others in
  // the aim slot. The choice is made at compile time.
  if constexpr (std::is_base_of_v<CameraBody, Part>)
    return camera.body;
  else
    return camera.aim;
}
template <class Part>
Part* GetPart(VirtualCamera& camera) {
  return dynamic_cast<Part*>(PlaceOf<Part>(camera).Get());
}
template <class Part>
Part* AddPart(VirtualCamera& camera) {
  PlaceOf<Part>(camera) = New<Part>();
  return GetPart<Part>(camera);
}
template <class Part>
void DestroyPart(VirtualCamera& camera) {
  if (GetPart<Part>(camera)) PlaceOf<Part>(camera) = nullptr;
}

}  // namespace

void CameraManager::Awake() {
  instance = this;
  SceneObject *main = SceneObject::Find("Camera"), *ui = SceneObject::Find("UICamera");
  MainCamera = ComponentOf<Camera>(main);
  MainCameraBrain = ComponentOf<CameraBrain>(main);
  UICamera = ComponentOf<Camera>(ui);
  AuxiliaryCamera = ComponentOf<Camera>(main ? main->FindChild("BrightCamera") : nullptr);
  VirtualCameraRoot = &SceneObject::Create("VirtualCameraRoot");
  VirtualCameraTargetRoot = &SceneObject::Create("VirtualCameraTargetRoot");
  // The roots are kept along with the cameras, so that existing states do not lose the parents of
  // their objects when a scene is loaded.
  for (SceneObject* kept : {main, ui, VirtualCameraRoot.Get(), VirtualCameraTargetRoot.Get()})
    if (kept) kept->KeepAcrossScenes();
}

void CameraManager::Update() {
  if (current) current->Update();
}

void CameraManager::OnDestroy() {
  if (instance.Raw() == this) instance = nullptr;
}

SceneObject* CameraManager::FindFollowTarget() {
  return instance && instance->current ? instance->current->GetRealFollowTarget() : nullptr;
}

void CameraManager::OpenSceneCamera() {
  Needed(MainCamera).SetEnabled(true);
  Needed(UICamera).renderType = CameraRenderType::Overlay;
}

// With the main camera off, the UI camera has to be a base camera to draw by itself.
// OpenSceneCamera makes it an overlay again.
void CameraManager::CloseSceneCamera() {
  Needed(MainCamera).SetEnabled(false);
  Needed(UICamera).renderType = CameraRenderType::Base;
}

void CameraManager::AddCameraState(CameraState& cameraState) {
  // Types start at 1 because GetCurrentCameraStateType reports 0 when no state is current. A
  // second state of the same type could not be found, as GetCameraState returns the first match.
  if (cameraState.StateType <= 0 || ContainCameraState(cameraState.StateType))
    throw std::invalid_argument("重复添加相同类型的相机状态 (a camera state needs a type of its own, above 0)");
  cameraStates.push_back(&cameraState);
}

void CameraManager::RemoveCameraState(int stateType) {
  CameraState* const state = GetCameraState(stateType);
  if (!state || current == state) return;
  std::erase(cameraStates, state);
  state->Destroy();
}

CameraState* CameraManager::GetCameraState(int stateType) const {
  for (const Ref<CameraState>& state : cameraStates)
    if (state->StateType == stateType) return state.Get();
  return nullptr;
}

// The state is only found here, not reserved: the caller has to set IsInUse, or the next call
// returns the same one. The state's Exit clears the flag.
CameraState_TimelineOnly* CameraManager::GetCameraStateOfTimeline() const {
  for (const Ref<CameraState>& state : cameraStates)
    if (auto* own = dynamic_cast<CameraState_TimelineOnly*>(state.Get()); own && !own->IsInUse) return own;
  return nullptr;
}

CameraState* CameraManager::SwitchCameraState(int stateType, bool immediately) {
  // The override of an earlier immediate switch ends here, even if the state stays the same. The
  // id goes back to -1, so the same override is not released twice.
  if (MainCameraBrain) MainCameraBrain->ReleaseCameraOverride(std::exchange(brainOverrideId, -1));
  if (current && current->StateType == stateType) return current.Get();
  // `current` is empty while Exit runs, so a script called from there sees no current state and
  // may itself switch to one. `left` keeps the old state alive until its Exit has returned.
  if (const Ref<CameraState> left = std::exchange(current, nullptr)) left->Exit();
  if (current) return current.Get();  // the script of the old state has chosen another one
  // `next` keeps the state alive through Enter, whose script may switch away again. For an unknown
  // type `current` stays null, though the old state has already been left.
  const Ref<CameraState> next = current = GetCameraState(stateType);
  if (!next) return nullptr;
  next->Enter();
  // The override is set only if Enter did not switch to another state, or the brain would be held
  // on a camera that is no longer current.
  if (immediately && current == next && next->GetVirtualCamera() && MainCameraBrain)
    brainOverrideId = MainCameraBrain->SetCameraOverride(*next->GetVirtualCamera());
  return current.Get();
}

CameraBrain& CameraManager::GetBrain() const {
  if (!MainCameraBrain) throw std::runtime_error("the scene lacks a CameraBrain on \"Camera\"");
  return *MainCameraBrain;
}

// Blends copy this name when they are set, so a state has to be added before its blends. An
// unknown type gives an empty name.
std::string CameraManager::NameOf(int stateType) const {
  const CameraState* const state = GetCameraState(stateType);
  return state ? state->GetVirtualCameraName() : "";
}

void CameraManager::SetDefaultBlend(int style, float time) { GetBrain().defaultBlend = {"", "", style, time, {}}; }

// Earlier blends are all discarded, not just cut or extended. A negative count becomes 0 before
// the cast, which would otherwise turn it into a huge size, and 5000 becomes 1000.
void CameraManager::SetCountOfCustomBlends(int count) {
  GetBrain().customBlends.assign(static_cast<size_t>(std::clamp(count, 0, 1000)), {});
}

void CameraManager::SetCustomBlend(int index, int fromStateType, int toStateType, int style, float time,
                                   std::optional<Curve> curve) {
  SetCustomBlend(index, NameOf(fromStateType), NameOf(toStateType), style, time, std::move(curve));
}

// An index past the end does not extend the list, so SetCountOfCustomBlends or AddCustomBlend has
// to make the entry first.
void CameraManager::SetCustomBlend(int index, std::string fromStateName, std::string toStateName, int style, float time,
                                   std::optional<Curve> curve) {
  std::vector<CameraBlend>& blends = GetBrain().customBlends;
  if (index >= 0 && index < std::ssize(blends))
    blends[static_cast<size_t>(index)] = {std::move(fromStateName), std::move(toStateName), style, time,
                                          curve.value_or(Curve())};
}

void CameraManager::AddCustomBlend(int fromStateType, int toStateType, int style, float time) {
  AddCustomBlend(NameOf(fromStateType), NameOf(toStateType), style, time);
}

void CameraManager::AddCustomBlend(std::string fromCameraName, std::string toCameraName, int style, float time) {
  GetBrain().customBlends.push_back({std::move(fromCameraName), std::move(toCameraName), style, time, {}});
}

void CameraManager::RemoveCustomBlend(int startIndex, std::optional<int> count) {
  std::vector<CameraBlend>& blends = GetBrain().customBlends;
  if (startIndex < 0 || startIndex >= std::ssize(blends)) return;
  const auto first = blends.begin() + startIndex;
  // The count is limited to what follows startIndex: with 5 blends, a start of 3 and a count of
  // 10, the clamp gives 2, and entries 3 and 4 go. A negative count removes nothing.
  blends.erase(first, first + std::clamp<ptrdiff_t>(count.value_or(1), 0, blends.end() - first));
}

void CameraManager::CameraShake(float maxDuration, float rangeX, float rangeY, int count) {
  // `current` is tested first, so a missing brain throws only when there is a state to shake.
  if (current && !GetBrain().IsBlending()) current->Shake(maxDuration, rangeX, rangeY, count);
}

void CameraManager::CameraZoom(const Vector3& newFollowOffset, float zoomDuration) {
  if (current) current->Zoom(newFollowOffset, zoomDuration);
}

void CameraManager::CameraZoom(const Vector3& newFollowOffset, float zoomInDuration, float stayDuration,
                               float zoomOutDuration) {
  if (current) current->Zoom(newFollowOffset, zoomInDuration, stayDuration, zoomOutDuration);
}

Vector3 CameraManager::WorldToUIPosition(const Vector3& worldPos) const {
  return Carry(worldPos, Needed(MainCamera), Needed(UICamera));
}
Vector3 CameraManager::UIToWorldPosition(const Vector3& uiWorldPos) const {
  return Carry(uiWorldPos, Needed(UICamera), Needed(MainCamera));
}
Vector3 CameraManager::WorldToViewPortPoint(const Vector3& worldPos) const {
  return Needed(MainCamera).WorldToViewportPoint(worldPos);
}

bool CameraManager::IsInScreen(const Vector3& worldPos) const {
  const Vector3 point = WorldToViewPortPoint(worldPos);
  // The edges count as inside: the viewport point (1, 0.5) is in the screen, (1.01, 0.5) is not.
  // The depth in z is ignored.
  return point.x >= 0 && point.x <= 1 && point.y >= 0 && point.y <= 1;
}

std::tuple<bool, Vector3> CameraManager::RaycastFromMouseByMainCamera(int mask) const {
  return CastFromMouse(Needed(MainCamera), 1000, mask);
}

void CameraManager::AddCameraStack(Camera& overlayCamera) { Needed(MainCamera).AddOverlay(overlayCamera); }
void CameraManager::RemoveCameraStack(Camera*, Camera& overlayCamera) {
  Needed(MainCamera).RemoveOverlay(overlayCamera);
}

// Both cameras are looked up by name on each call, which is why this needs no manager but costs
// two searches.
Vector3 CameraUtility::WorldToUiPosition(const Vector3& worldPos) {
  return Carry(worldPos, FindCamera("Camera"), FindCamera("UICamera"));
}

Vector3 CameraUtility::MousePosition() {
  constexpr float beyondAnyScene = 100000;
  return std::get<Vector3>(CastFromMouse(FindCamera("Camera"), beyondAnyScene, Physics::AllLayers));
}

// Overloaded methods are listed once per signature, since their name alone would be ambiguous.
SCRIPT_CLASS(CameraManager, READ_ONLY(Instance), FIELD(MainCamera), FIELD(MainCameraBrain), FIELD(UICamera),
             FIELD(AuxiliaryCamera), READ_ONLY(CurrentCameraState), READ_ONLY(CurrentCameraStateType),
             FIELD(DefaultCameraStateType), FIELD(VirtualCameraRoot), FIELD(VirtualCameraTargetRoot),
             OPERATION(OpenSceneCamera), OPERATION(CloseSceneCamera), OPERATION(AddCameraState),
             OPERATION(ContainCameraState), OPERATION(GetCameraState), OPERATION(GetCameraStateOfTimeline),
             OPERATION(RemoveCameraState), OPERATION(SwitchCameraState), OPERATION(SetDefaultBlend),
             OPERATION(SetCountOfCustomBlends),
             OVERLOAD(SetCustomBlend, void(int, int, int, int, float, std::optional<Curve>)),
             OVERLOAD(SetCustomBlend, void(int, std::string, std::string, int, float, std::optional<Curve>)),
             OVERLOAD(AddCustomBlend, void(int, int, int, float)),
             OVERLOAD(AddCustomBlend, void(std::string, std::string, int, float)), OPERATION(RemoveCustomBlend),
             OPERATION(CameraShake), OVERLOAD(CameraZoom, void(const Vector3&, float)),
             OVERLOAD(CameraZoom, void(const Vector3&, float, float, float)), OPERATION(WorldToUIPosition),
             OPERATION(UIToWorldPosition), OPERATION(WorldToViewPortPoint), OPERATION(IsInScreen),
             OPERATION(RaycastFromMouseByMainCamera), OPERATION(AddCameraStack), OPERATION(RemoveCameraStack))

// HardLockToTarget and HardLookAt have no values: their "Get" also adds them.
SCRIPT_CLASS(CameraUtility, OPERATION(WorldToUiPosition), OPERATION(MousePosition),
             Operation("AddTransposerToVirtualCamera", &AddPart<Transposer>),  // replaces the camera's body
             Operation("GetTransposerFromVirtualCamera", &GetPart<Transposer>),
             Operation("DestroyTransposerFromVirtualCamera", &DestroyPart<Transposer>),
             Operation("AddComposerToVirtualCamera", &AddPart<Composer>),  // replaces the camera's aim
             Operation("GetComposerFromVirtualCamera", &GetPart<Composer>),
             Operation("DestroyComposerFromVirtualCamera", &DestroyPart<Composer>),
             Operation("AddHardLockToTargetToVirtualCamera", &AddPart<HardLockToTarget>),
             Operation("GetHardLockToTargetToVirtualCamera", &AddPart<HardLockToTarget>),
             Operation("DestroyHardLockToTargetFromVirtualCamera", &DestroyPart<HardLockToTarget>),
             Operation("AddHardLookAtToVirtualCamera", &AddPart<HardLookAt>),
             Operation("GetHardLookAtToVirtualCamera", &AddPart<HardLookAt>),
             Operation("DestroyHardLookAtFromVirtualCamera", &DestroyPart<HardLookAt>),
             FUNCTION("AddCameraStack", [](Camera& main, Camera& overlay) { main.AddOverlay(overlay); }),
             FUNCTION("RemoveCameraStack", [](Camera& main, Camera& overlay) { main.RemoveOverlay(overlay); }))

}  // namespace Mordane
