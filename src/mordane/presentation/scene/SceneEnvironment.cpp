/*
 * Looks up the ground, rooms, light and fog of a level and changes them while it runs. Awake finds
 * the root of the rooms, and Start gathers volumes, light, effect and map width; before that,
 * lookups answer as if these were missing. Update blends currentVolumeFogData towards the fog of
 * the place where the camera is, and a camera handler passes the result to the renderer. Update
 * also moves the shadow region and casts the ray that decides which object SetBlocker fades or
 * hides. OnDisable gives back the blocker and the shared fog and sun.
 */
#include "mordane/presentation/scene/SceneEnvironment.h"

#include "mordane/engine/Time.h"
#include "mordane/engine/objects/Scene.h"
#include "mordane/engine/physics/Navigation.h"
#include "mordane/engine/physics/Physics.h"
#include "mordane/engine/render/Layers.h"
#include "mordane/engine/render/RenderPipeline.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/presentation/cameras/CameraManager.h"

namespace Mordane {

// A scene may also be opened on its own, outside the game.
static Camera* GetMainCamera() { return GameMain::GetInstance() ? CameraManager::FindMainCamera() : Camera::GetMain(); }

// Returns the roots of the object's own scene, and then all: another level may be open as well.
static std::vector<Ref<SceneObject>> RootsAround(const SceneObject& object) {
  const Scene* const scene = Scene::Of(object);
  // The roots of its own scene can occur twice in the list. Both callers keep the first match, so
  // the repeats change nothing.
  std::vector<Ref<SceneObject>> roots = scene ? scene->GetRoots() : std::vector<Ref<SceneObject>>();
  std::ranges::copy(SceneObject::Roots(), std::back_inserter(roots));
  return roots;
}

// The first active root named "scene" that has a child "dynamic" wins. A "scene" without that
// child leaves dynamicRoot null, and the search goes on.
void SceneEnvironment::Awake() {
  SceneSingleton::Awake();
  for (const Ref<SceneObject>& root : RootsAround(GetSceneObject()))
    if (!dynamicRoot && root->IsActive() && root->GetName() == "scene") dynamicRoot = root->FindChild("dynamic");
  // The function is static and asks for the live instance at each call, so it holds no pointer to
  // this object.
  Navigation::SetGround(GetGroundPosition);
}

void SceneEnvironment::OnEnable() {
  ApplyForInspector();
  // The handler captures this object, so OnDisable has to remove it by the id kept here.
  cameraHandlerId = RenderPipeline::Get().AddCameraHandler([this](RenderContext&) {
    if (IsActiveAndEnabled()) currentVolumeFogData.Apply();
  });
}

void SceneEnvironment::OnDisable() {
  // Shows the last blocker again, since no further Update would do it while this is disabled.
  SetBlocker(nullptr);
  RenderPipeline::Get().RemoveCameraHandler(cameraHandlerId);
  SceneEnvironmentVolumeFogData().Apply();  // no fog, unless another scene applies its own before the next picture
  // The sun is in global shader values that all environments share, so one that is still enabled
  // writes its own again.
  if (const SceneEnvironment* other = GetInstance(); other && other->IsActiveAndEnabled()) other->ApplySun();
}

void SceneEnvironment::Start() {
  for (auto* volume : GetSceneObject().GetComponentsInChildren<SceneEnvironmentVolumeFog>(true))
    volumeFogs.push_back(volume);

  for (const Ref<SceneObject>& root : RootsAround(GetSceneObject()))
    if (!mainLight) mainLight = root->GetComponentInChildren<Light>();
  // These values are what ResetMainLightParams returns to, so they are taken before a script can
  // change the light through SetMainLightParams, which does nothing without mainLight.
  if (mainLight) {
    mainLightPosition = mainLight->GetSceneObject().GetPosition();
    mainLightRotation = mainLight->GetSceneObject().GetRotation();
    mainLightColor = mainLight->color;
    mainLightColorIntensity = mainLight->intensity;
  }
  if (PostProcessVolume)
    for (const Ref<PostProcessEffect>& effect : PostProcessVolume->profile)
      if (!depthOfFieldComponent && effect && effect->GetType() == &TypeOf<DepthOfField>())
        depthOfFieldComponent = effect;

  // With a TileSize of 0.5 and 256 pixels, the map is 128 meters wide. GetGroundPosition divides
  // by this width.
  heightMapWidth = TileSize * static_cast<float>(HeightMapSize);

  // The parent carries the turn of 45 degrees and follows the target in Update. The box below it
  // keeps its offset and scale, and so moves and turns with it.
  shadowRegionTransform = &SceneObject::Create("ShadowRegion", &GetSceneObject());
  shadowRegionTransform->localRotation = Quaternion::AngleAxis(45, Up);
  SceneObject& box = SceneObject::Create("RealShadowRegion", shadowRegionTransform.Get());
  box.SetLocalPosition({-2.35f, 0, 0});
  box.localScale = {32, 1, 45};
  box.AddComponent<ShadowRegion>();
}

void SceneEnvironment::Update() {
  if (volumeFogEnabled) UpdateVolumeFog();
  if (const SceneObject* target = CameraManager::FindFollowTarget(); target && shadowRegionTransform)
    shadowRegionTransform->SetPosition(target->GetPosition());
  // Switching the option off while the level runs brings a hidden object back at the next update.
  if (EnableAvoidBlock)
    UpdateAvoidBlock();
  else
    SetBlocker(nullptr);
}

Vector3 SceneEnvironment::GetGroundPosition(const Vector3& position) {
  const SceneEnvironment* scene = GetInstance();
  if (!scene || !scene->HeightMap || scene->heightMapWidth <= 0) return position;
  // Turns the place into a share of the map width. With an origin of 0 and a width of 128, x = 32
  // and z = 64 give 0.25 and 0.5.
  const float u = (position.x - scene->SceneOrigin.x) / scene->heightMapWidth;
  const float v = (position.z - scene->SceneOrigin.z) / scene->heightMapWidth;
  // Written as a negation so that a coordinate that is not a number is turned away too: every
  // comparison with it is false.
  if (!(u >= 0 && u <= 1 && v >= 0 && v <= 1)) return position;
  // The incoming height is ignored. A red value of 0.4 with a MaxHeight of 50 gives a height of
  // 20.
  return {position.x, SampleTexture(*scene->HeightMap, u, v).r * scene->MaxHeight, position.z};
}

SceneObject* SceneEnvironment::GetRoomPoint(const std::string& path) {
  const SceneEnvironment* scene = GetInstance();
  return scene && scene->dynamicRoot ? scene->dynamicRoot->FindChild(path) : nullptr;
}

static SceneEnvironment::Points ChildrenOf(const SceneObject* node) {
  // A missing node gives no value, which callers can tell apart from a node that has an empty list
  // of children.
  return node ? SceneEnvironment::Points(node->GetChildren()) : std::nullopt;
}
SceneObject* SceneEnvironment::GetRoomBirthPoint(int roomIndex) {
  return GetRoomPoint(fmt::format("{}/birthPoint", roomIndex));
}
SceneObject* SceneEnvironment::GetRoomCenterPoint(int roomIndex) {
  return GetRoomPoint(fmt::format("{}/centerPoint", roomIndex));
}
SceneEnvironment::Points SceneEnvironment::GetRoomEventPoints(int roomIndex) {
  return ChildrenOf(GetRoomPoint(fmt::format("{}/eventPoints", roomIndex)));
}
SceneEnvironment::Points SceneEnvironment::GetRoomMonsterPoints(int roomIndex) {
  return ChildrenOf(GetRoomPoint(fmt::format("{}/monsterPoints", roomIndex)));
}

void SceneEnvironment::SetMainLightParams(const Vector3& position, const Quaternion& rotation, const Color& color,
                                          float intensity) {
  if (!mainLight) return;
  mainLight->GetSceneObject().SetPosition(position);
  mainLight->GetSceneObject().SetRotation(rotation);
  mainLight->color = color;
  mainLight->intensity = intensity;
}

void SceneEnvironment::ResetMainLightParams() {
  // Before Start there is no mainLight, so the saved values, still unset then, are never applied.
  SetMainLightParams(mainLightPosition, mainLightRotation, mainLightColor, mainLightColorIntensity);
}

void SceneEnvironment::SetSceneDof(bool isOn) {
  if (depthOfFieldComponent) depthOfFieldComponent->active = isOn;
}

void SceneEnvironment::ApplySun() const {
  Material& globals = RenderPipeline::Get().globals;
  globals.colors["mordane_sunColor"] = sunColor;
  globals.vectors["mordane_sunDirection"] = Extended(sunForward, 0);
}

void SceneEnvironment::CreateSun() {
  if (GetSceneObject().GetComponentInChildren<SceneEnvironmentSun>(true)) return;
  SceneObject& sun = SceneObject::Create("Sun", &GetSceneObject());
  // The new child starts with the stored direction, so ApplySunForInspector reads back the same
  // one until somebody turns the child.
  sun.SetForward(sunForward);
  sun.AddComponent<SceneEnvironmentSun>();
}

void SceneEnvironment::ApplySunForInspector() {
  if (const auto* sun = GetSceneObject().GetComponentInChildren<SceneEnvironmentSun>(true))
    sunForward = sun->GetSceneObject().GetForward();
  ApplySun();
}

void SceneEnvironment::ApplyForInspector() {
  // Wraps the base fog with the default blend settings. Any blend that was running is dropped
  // below, or it would pull the fog away again.
  currentVolumeFogData = {fogData};
  isLastFogEnable = false;
  currentVolumeFog = nullptr;  // a camera inside a volume enters it again
  toVolumeFogData.reset();
  currentVolumeFogData.Apply();
  ApplySun();
}

void SceneEnvironment::ApplyVolumeFogForInspector(SceneEnvironmentVolumeFog& volumeFog) {
  const Camera* const camera = GetMainCamera();
  if (!camera || !volumeFog.InnerContainsPoint(camera->GetSceneObject().GetPosition())) return;
  currentVolumeFog = &volumeFog;
  SceneEnvironmentVolumeFogData::Lerp(currentVolumeFogData, {fogData}, volumeFog.fogData, 1);
  currentVolumeFogData.Apply();
}

// A second call changes nothing.
void SceneEnvironment::DisableFogLua() { isLastFogEnable |= std::exchange(currentVolumeFogData.relFogEnabled, false); }
// The stored flag is used up here, so a second call adds nothing. Fog that is already on stays on,
// even if DisableFogLua was not called before.
void SceneEnvironment::ResetFogLua() { currentVolumeFogData.relFogEnabled |= std::exchange(isLastFogEnable, false); }

void SceneEnvironment::UpdateVolumeFog() {
  const Camera* const camera = GetMainCamera();
  if (!camera) return;
  const auto holdsCamera = [&](const Ref<SceneEnvironmentVolumeFog>& volume) {
    return volume && volume->InnerContainsPoint(camera->GetSceneObject().GetPosition());
  };
  // Raw is null only when no volume was entered. A volume that was destroyed meanwhile still has a
  // pointer, so it reaches the branch below and the fog blends back to the base.
  if (!currentVolumeFog.Raw()) {
    // Where volumes overlap, the first in the list wins, and it stays current until the camera
    // leaves it.
    if (const auto entered = std::ranges::find_if(volumeFogs, holdsCamera); entered != volumeFogs.end()) {
      currentVolumeFog = *entered;
      StartVolumeFogTransition(currentVolumeFog->fogData);
    }
  } else if (!holdsCamera(currentVolumeFog)) {  // or it was destroyed
    // If the camera goes straight into another volume, the blend to the base starts now, and the
    // next update replaces it with a blend to that volume.
    currentVolumeFog = nullptr;
    StartVolumeFogTransition({fogData});
  }
  if (toVolumeFogData) UpdateVolumeFogTransition();
}

// The blend starts from the fog shown at this moment, so a blend that is cut short goes on from
// where it stands. The target is a copy: later edits of the volume do not reach a running blend.
void SceneEnvironment::StartVolumeFogTransition(const SceneEnvironmentVolumeFogData& to) {
  toVolumeFogData = to;
  volumeFogBlendDuration = 0;
}

// Each step starts from the result of the one before.
void SceneEnvironment::UpdateVolumeFogTransition() {
  SceneEnvironmentVolumeFogData &shown = currentVolumeFogData, &to = *toVolumeFogData;
  volumeFogBlendDuration += Time::delta;
  // The factor applies to the rest of the way, so the blend runs faster than linear. With a
  // duration of 0.5, steps of 0.1 and a weight of 1, the factors 0.2, 0.4, 0.6 and 0.8 cover about
  // 20, 52, 81 and 96 percent.
  if (volumeFogBlendDuration < to.blendDuration)
    return shown.Lerp(shown, shown, to, volumeFogBlendDuration / to.blendDuration * to.weight);
  if (to.blendDuration > 0) {
    // A weight of 1 lands exactly on the target values; 0.5 goes only half of what is left. The
    // switches follow last, so a layer that fades out stays on until its blend is over.
    shown.Lerp(shown, shown, to, to.weight);
    shown.TakeSwitches(to);
    isLastFogEnable = false;  // ResetFogLua must not bring the fog of another place here
  }
  toVolumeFogData.reset();
}

void SceneEnvironment::UpdateAvoidBlock() {
  // Unscaled time keeps the check going at any game speed. The ray is cast about five times a
  // second, and between casts the last blocker stays as it is.
  if ((avoidBlockInterval -= Time::unscaledDelta) > 0) return;
  avoidBlockInterval = 0.2f;
  const Camera* const camera = CameraManager::FindMainCamera();
  if (!camera) return;
  // An object that was hidden still counts as in the way. Otherwise it would blink.
  const auto hit = Physics::CastRay(
      camera->GetSceneObject().GetPosition(), camera->GetSceneObject().GetForward(), 100,
      Layers::GetMask(SceneObjectAvoidBlock::LayerName),
      preHitObject && !preHitObject->GetComponent<SceneObjectAvoidBlock>() ? preHitObject.Get() : nullptr);
  // A ray that hits nothing passes null, which brings the last blocker back.
  SetBlocker(hit ? hit->object : nullptr);
}

void SceneEnvironment::SetBlocker(SceneObject* blocker) {
  // The same object is hit again at each check while it is in the way, so it must not be switched
  // again.
  if (preHitObject == blocker) return;
  const auto setInTheWay = [&](const Ref<SceneObject>& object, bool isInTheWay) {
    if (!object) return;
    if (auto* fading = object->GetComponent<SceneObjectAvoidBlock>())
      fading->SetAlphaEnabled(isInTheWay, SceneObjectAlphaShader.Get());
    else
      object->SetActive(!isInTheWay);
  };
  // The old blocker is restored before the new one is changed. Either may be null, which the
  // lambda skips.
  setInTheWay(std::exchange(preHitObject, blocker), false);
  setInTheWay(preHitObject, true);
}

// Only the first material of a renderer takes part in the fading.
static Material* MaterialOf(const Ref<Renderer>& renderer) {
  return renderer ? ElementAt(renderer->GetMaterials(), 0).Get() : nullptr;
}

void SceneObjectAvoidBlock::Start() {
  collider = GetSceneObject().GetComponent<Collider>();
  // The ray of UpdateAvoidBlock looks only at this layer, so the object cannot be found before
  // this runs.
  GetSceneObject().SetLayer(Layers::NameToLayer(LayerName));
  const auto note = [&](const Ref<Renderer>& renderer) {
    // Remembers the shader by name for each renderer with a material. SetAlphaEnabled goes through
    // this list, so renderers assigned after Start do not fade.
    if (const Material* material = MaterialOf(renderer)) originalShaders.emplace_back(renderer, material->shader);
  };
  note(MainRenderer);
  std::ranges::for_each(ChildRenderers, note);
}

void SceneObjectAvoidBlock::Update() {
  // Without this, the ray would still hit an object whose renderer is switched off.
  if (collider && MainRenderer) collider->SetEnabled(MainRenderer->IsEnabled());
}

void SceneObjectAvoidBlock::SetAlphaEnabled(bool enabled, const Shader* alphaShader) {
  // Acts only on a change. The state starts as false, so a first call with false touches no
  // material.
  if (std::exchange(isEnabled, enabled) == enabled) return;
  for (const auto& [renderer, shader] : originalShaders)
    if (Material* material = MaterialOf(renderer)) {
      // Without an alpha shader the material keeps its original one, but still moves to the
      // transparent queue.
      material->shader = enabled && alphaShader ? alphaShader->name : shader;
      material->renderQueue = enabled ? Material::TransparentQueue : Material::OpaqueQueue;
    }
}

// Scripts call GetSceneHeight on the class or on the instance.
SCRIPT_CLASS(SceneEnvironment, READ_ONLY(Instance), FIELD(sunColor), FIELD(sunForward), FIELD(fogData),
             FIELD(volumeFogEnabled), FIELD(Outline), FIELD(PostProcessVolume), FIELD(SceneOrigin), FIELD(TileSize),
             FIELD(HeightMapSize), FIELD(MaxHeight), FIELD(HeightMap), FIELD(EnableAvoidBlock),
             FIELD(SceneObjectAlphaShader),
             FUNCTION("GetSceneHeight", [](Vector3 position) { return Self::GetGroundPosition(position); }),
             FUNCTION("GetSceneHeight", [](Self&, Vector3 position) { return Self::GetGroundPosition(position); }),
             OPERATION(GetRoomPoint), OPERATION(GetRoomBirthPoint), OPERATION(GetRoomCenterPoint),
             OPERATION(GetRoomEventPoints), OPERATION(GetRoomMonsterPoints), OPERATION(SetMainLightParams),
             OPERATION(ResetMainLightParams), OPERATION(OpenSceneDof), OPERATION(CloseSceneDof),
             OPERATION(DisableFogLua), OPERATION(ResetFogLua))

}  // namespace Mordane
