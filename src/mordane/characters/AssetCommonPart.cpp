#include "mordane/characters/AssetCommonPart.h"

#include "mordane/characters/AnimationType.h"
#include "mordane/characters/RoleAnimationTransition.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/ConfigTables.h"
#include "mordane/foundation/GameConfig.h"
#include "mordane/resources/LoadComponent.h"

namespace Mordane {

void AssetCommonPart::LoadPart(Corvane::LoadComponent& loader, LoadedCallback loadedCallback) {
  const table_characterpartData* row = table_fashionpart::GetData(ConfigID);
  if (!row) return LogError(fmt::format("table_fashionpart has no row {}", ConfigID));
  Type = 1 << (row->type & 31);
  mountPoint = row->mountPoint;
  Load(loader, row->path, std::move(loadedCallback));
}

void AssetCommonPart::Load(Corvane::LoadComponent& loader, const std::string& path, LoadedCallback loadedCallback) {
  LoadedAssetId = loader.Load<SceneObject>(path, [self = Ref(this), loadedCallback](SceneObject* model) {
    self->OnLoaded(*model);
    if (loadedCallback) loadedCallback(*self);
  });
}

static void CollectMountPoints(SceneObject& model, std::vector<Ref<SceneObject>>& points) {
  if (model.GetName().starts_with("CP_") || model.GetName().starts_with("EP_")) points.emplace_back(&model);
  for (const Ref<SceneObject>& child : model.GetChildren()) CollectMountPoints(*child, points);
}

void AssetCommonPart::OnLoaded(SceneObject& model) {
  rootObject = &model;
  CollectMountPoints(model, mountPoints);
  animator = model.GetComponent<Animator>();
  if (animator && animator->controller)
    for (const AnimatorState& state : animator->controller->states)
      if (state.length > 0) availableAnimationHashValues.push_back(NameHash(state.name));
  // Includes inactive renderers, since the character may be hidden now.
  for (Renderer* renderer : model.GetComponentsInChildren<Renderer>(true))
    originalMaterials.emplace_back(renderer, renderer->GetMaterials());
}

SceneObject* AssetCommonPart::FindMountPoint(const std::string& name) const {
  SceneObject* last = nullptr;
  for (const Ref<SceneObject>& point : mountPoints)
    if (point && point->GetName() == name) last = point.Get();
  return last;
}

void AssetCommonPart::SetVisible(bool isVisible) {
  if (std::exchange(visible, isVisible) != isVisible && rootObject) rootObject->SetActive(isVisible);
}

// Animation

bool AssetCommonPart::CanPlay(int nameHash) const {
  return animator && std::ranges::count(availableAnimationHashValues, nameHash) > 0;
}
void AssetCommonPart::PlayAnimation(int nameHash, int layer, float offset) {
  if (CanPlay(nameHash)) animator->Play(nameHash, layer, offset);
}
void AssetCommonPart::SetAnimationSpeed(float speed) {
  if (animator) animator->speed = speed;
}
void AssetCommonPart::SetAlwaysAnimate(bool alwaysAnimate) {
  if (animator) animator->alwaysAnimates = alwaysAnimate;
}
float AssetCommonPart::GetAnimationDuration(int animationHash) const {
  const AnimatorState* state = animator && animator->controller ? animator->controller->Find(animationHash) : nullptr;
  return state ? state->length : 0;
}
void AssetCommonPart::DisableAnimator() {
  if (animator) animator->SetEnabled(false);
}

// Materials. The names of the properties are those of the character shaders.

void AssetCommonPart::ForEachMaterial(FunctionRef<void(Material&)> change) {
  for (const auto& [renderer, materials] : originalMaterials)
    for (const Ref<Material>& material : materials) change(*material);
}

void AssetCommonPart::ChangeMaterial(int materialType) {
  const Ref<Material>& special = ElementAt(GameConfig::GetInstance().CharacterSpecialMaterials, materialType);
  if (!special) return LogError(fmt::format("there is no special material {}", materialType));
  for (const auto& [renderer, materials] : originalMaterials)
    if (renderer) renderer->SetMaterials({materials.size(), New<Material>(*special)});
}
void AssetCommonPart::RevertMaterial() {
  for (const auto& [renderer, materials] : originalMaterials)
    if (renderer) renderer->SetMaterials(materials);
}

void AssetCommonPart::Highlight(const Color& color, float intensity) {
  ForEachMaterial([&](Material& material) {
    material.colors["_HightlightColor"] = color;
    material.floats["_HighlightIntensity"] = intensity;
  });
}
void AssetCommonPart::Highlight(float intensity) {
  ForEachMaterial([&](Material& material) { material.floats["_HighlightIntensity"] = std::max(intensity, 0.0f); });
}

void AssetCommonPart::OpenFresnelEffect(const Color& fresnelColor, int rangeType) {
  ForEachMaterial([&](Material& material) {
    material.colors[rangeType == 0 ? "_FullFresnelColor1" : "_FullFresnelColor2"] = fresnelColor;
    material.floats[rangeType == 0 ? "_FullFresnelEnabled1" : "_FullFresnelEnabled2"] = 1;
  });
}
void AssetCommonPart::CloseFresnelEffect(int rangeType) {
  ForEachMaterial([&](Material& material) {
    material.floats[rangeType == 0 ? "_FullFresnelEnabled1" : "_FullFresnelEnabled2"] = 0;
  });
}

void AssetCommonPart::OpenDissolve() {
  ForEachMaterial([](Material& material) { material.SetKeyword("_DISSOLVE", true); });
}
void AssetCommonPart::CloseDissolve() {
  ForEachMaterial([](Material& material) { material.SetKeyword("_DISSOLVE", false); });
}
void AssetCommonPart::SetDissolve(float amount) {
  ForEachMaterial([&](Material& material) { material.floats["_DissolveAmount"] = amount; });
}

// The body

AssetBodyPart::AssetBodyPart(int fashionId) : AssetCommonPart(fashionId) {
  Type = static_cast<int>(CharacterPartType::MainBody);
  FollowBodyAnimation = true;
}

void AssetBodyPart::LoadPart(Corvane::LoadComponent& loader, LoadedCallback loadedCallback) {
  const table_fashionData* row = table_fashion::GetData(ConfigID);
  if (!row) return LogError(fmt::format("table_fashion has no row {}", ConfigID));
  scale = row->scale;
  Load(loader, row->path, std::move(loadedCallback));
}

void AssetBodyPart::OnLoaded(SceneObject& model) {
  AssetCommonPart::OnLoaded(model);
  std::ranges::reverse(mountPoints);  // of a body, the first one found is used
  model.localScale = {scale, scale, scale};
  // The fight also plays these states, which have no clip.
  if (!availableAnimationHashValues.empty())
    for (const int state : {AnimationType::Tremble, AnimationType::Idle2, AnimationType::Run2, AnimationType::Empty})
      availableAnimationHashValues.push_back(state);
}

int AssetBodyPart::GetCurrentAnimationValue(int) const { return animator ? animator->GetInteger(Animator::Action) : 0; }

void AssetBodyPart::PlayAnimation(int nameHash, int layer, float offset) {
  if (!CanPlay(nameHash)) return;
  const int from = GetCurrentAnimationValue(layer), to = RoleAnimationTransition::GetTransitionValue(nameHash);
  animator->SetInteger(Animator::Action, to);
  const bool hasBegun = RoleAnimationTransition::HasTransition(from, to) && animator->GetState(layer) == nameHash;
  if (!hasBegun || offset > 0) animator->Play(nameHash, layer, offset);
}

SCRIPT_CLASS(AssetCommonPart, COMPUTED("ConfigID", [](AssetCommonPart& self) { return self.ConfigID; }),
             COMPUTED("Type", [](AssetCommonPart& self) { return self.Type; }),
             COMPUTED("LoadedAssetId", [](AssetCommonPart& self) { return self.LoadedAssetId; }), READ_ONLY(RootObject),
             READ_ONLY_AS(RootTransform, GetRootObject), READ_ONLY_AS(IsLoaded, IsLoaded), PROPERTY(Visible),
             FIELD(FollowBodyAnimation), FUNCTION("New", [](int configId) { return New<AssetCommonPart>(configId); }),
             OPERATION(LoadPart), OPERATION(PlayAnimation), OPERATION(SetAnimationSpeed), OPERATION(SetAlwaysAnimate),
             OPERATION(GetAnimationDuration), OPERATION(DisableAnimator), OPERATION(GetCurrentAnimationValue),
             OPERATION(ChangeMaterial), OPERATION(RevertMaterial), OVERLOAD(Highlight, void(const Color&, float)),
             OVERLOAD(Highlight, void(float)), OPERATION(OpenFresnelEffect), OPERATION(CloseFresnelEffect),
             OPERATION(OpenDissolve), OPERATION(CloseDissolve), OPERATION(SetDissolve))

}  // namespace Mordane
