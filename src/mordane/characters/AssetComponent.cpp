#include "mordane/characters/AssetComponent.h"

#include "mordane/characters/Fighter.h"
#include "mordane/characters/GhostShadow.h"
#include "mordane/characters/RagdollBuilder.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/math/Random.h"
#include "mordane/engine/physics/Navigation.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/ConfigTables.h"
#include "mordane/foundation/GameConfig.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/resources/LoadComponent.h"
#include "mordane/resources/ResourceManager.h"

namespace Mordane {

AssetComponent::AssetComponent(Fighter& owner)
    : CharacterComponent(ComponentType, owner),
      loader(&owner.GetSceneObject().AddComponent<Corvane::LoadComponent>()) {}

Corvane::LoadComponent& AssetComponent::GetLoader() {
  if (loader) return *loader;
  auto& another =
      character.GetSceneObject().AddComponent<Corvane::LoadComponent>();  // a script destroyed the first one
  loader = &another;
  return another;
}

void AssetComponent::ForEachPart(FunctionRef<void(AssetCommonPart&)> use, int partTypes) const {
  for (const auto& part : std::vector(parts))  // a script may destroy a part when it is shown
    if (part->Type & partTypes) use(*part);
}

static void Place(SceneObject& object, SceneObject& parent) {
  object.SetParent(&parent, false);
  object.ResetLocalPlace();
}

// Models

void AssetComponent::LoadBody(int fashionId, LoadedCallback loadedCallback) {
  fashionID = fashionId;
  body = New<AssetBodyPart>(fashionId);
  AddPart(*body, [self = Ref(this), loadedCallback](AssetCommonPart& part) {
    self->OnLoadedBody(part);
    if (loadedCallback) loadedCallback(part);
  });
}

void AssetComponent::LoadPart(int partId, LoadedCallback loadedCallback) {
  AddPart(*New<AssetCommonPart>(partId), [self = Ref(this), loadedCallback](AssetCommonPart& part) {
    self->OnLoadedPart(part);
    if (loadedCallback) loadedCallback(part);
  });
}

void AssetComponent::AddPart(AssetCommonPart& part, LoadedCallback loadedCallback) {
  parts.emplace_back(&part);
  part.LoadPart(GetLoader(), std::move(loadedCallback));
}

void AssetComponent::OnLoadedBody(AssetCommonPart& part) {
  HangUpParts();
  ForEachPart([&](AssetCommonPart& other) {
    if (&other != &part && other.IsLoaded() && other.GetVisible()) other.GetRootObject()->SetActive(true);
  });
  part.PlayAnimation(std::exchange(tempAnimationHash, 0), 0, 0);
  part.SetAnimationSpeed(GetPresentSpeed());
  if (part.IsLoaded()) part.GetRootObject()->SetActive(visible);
}

void AssetComponent::OnLoadedPart(AssetCommonPart& part) {
  if (!part.GetVisible()) part.GetRootObject()->SetActive(false);
  HangUpParts();
  part.PlayAnimation(tempAnimationHash, 0, 0);
  part.SetAnimationSpeed(GetPresentSpeed());
}

static bool IsBody(const AssetCommonPart& part) { return dynamic_cast<const AssetBodyPart*>(&part); }

// A destroyed model destroys everything below it, and nothing can hang below itself.
static bool CanCarry(const SceneObject* point, const SceneObject* newChild) {
  for (; point; point = point->GetParent())
    if (point->IsDestroyed() || point == newChild) return false;
  return true;
}

SceneObject& AssetComponent::FindPoint(const std::string& pointName, const AssetCommonPart* newChild) const {
  // The last part that has the point comes before the body. An older body, or a part that was replaced, serves only if
  // nothing else does.
  SceneObject* best = nullptr;
  int bestRank = 0;
  for (const Ref<AssetCommonPart>& part : parts) {
    const int rank = part == body ? 1 : IsBody(*part) || IsReplaced(*part) ? 0 : 2;
    SceneObject* const point = part->FindMountPoint(pointName);
    if (!point || !CanCarry(point, newChild ? newChild->GetRootObject() : nullptr)) continue;
    if (newChild && newChild->place == point && rank > 0) return *point;  // a newer part does not take it away
    if (rank < bestRank) continue;
    best = point;
    bestRank = rank;
  }
  return best ? *best : character.GetSceneObject();
}
SceneObject& AssetComponent::GetMountPoint(const std::string& pointName) const { return FindPoint(pointName, nullptr); }

void AssetComponent::HangUpParts() {
  ForEachPart([&](AssetCommonPart& part) {
    SceneObject* const root = part.GetRootObject();
    if (!root || IsBody(part)) return;
    SceneObject& point = FindPoint(part.mountPoint, &part);
    if (part.place == &point) return;
    part.place = &point;
    Place(*root, point);
    if (!body || !body->IsLoaded()) root->SetActive(false);  // the next body shows it
  });
}

void AssetComponent::ReplacePart(int partId, bool isDestroy) {
  LoadPart(partId);
  const Ref<AssetCommonPart> part = parts.back();
  AssetCommonPart* old = GetPart(part->Type);
  if (old == part) return;
  for (const auto& [replacement, hidden] : replacedParts)
    if (hidden == old) old = replacement.Get();  // what is seen is the last replacement
  if (!isDestroy) {
    old->SetVisible(false);
    replacedParts.emplace_back(part, old);
    return HangUpParts();
  }
  for (auto& [replacement, hidden] : replacedParts)
    if (replacement == old) replacement = part;
  DestroyPart(*old);
}
void AssetComponent::ReplaceParts(const std::vector<int>& partIds) {
  for (const int id : partIds) ReplacePart(id, false);
}
void AssetComponent::RevertReplacedParts() {
  const auto replaced = std::exchange(replacedParts, {});
  for (const auto& [replacement, hidden] : std::views::reverse(replaced)) {
    hidden->SetVisible(true);
    DestroyPart(*replacement);
  }
}

bool AssetComponent::IsReplaced(const AssetCommonPart& part) const {
  return std::ranges::any_of(replacedParts, [&](const auto& pair) { return pair.second == &part; });
}

void AssetComponent::DestroyPart(AssetCommonPart& part) {
  std::erase_if(parts, [&](const auto& one) { return one == &part; });
  if (body == &part) body = nullptr;
  HangUpParts();  // before the model takes along what hangs on it
  GetLoader().Unload(part.LoadedAssetId);
}

AssetCommonPart* AssetComponent::GetPart(int partType) const {
  const auto found = std::ranges::find(parts, partType, [](const auto& part) { return part->Type; });
  return found == parts.end() ? nullptr : found->Get();
}

void AssetComponent::ShowPart(int partId, bool isShow) {
  const auto found = std::ranges::find(parts, partId, [](const auto& part) { return part->ConfigID; });
  if (found != parts.end()) (*found)->SetVisible(isShow);
}
void AssetComponent::ShowPart(int partTypes) {
  ForEachPart(
      [&](AssetCommonPart& part) {
        if (!IsReplaced(part)) part.SetVisible(true);
      },
      partTypes);
}
void AssetComponent::HidePart(int partTypes) {
  ForEachPart([](AssetCommonPart& part) { part.SetVisible(false); }, partTypes);
}

void AssetComponent::SetActiveWeapon(bool isActive) {
  SceneObject* model = body ? body->GetRootObject() : nullptr;
  if (SceneObject* weapon = model ? model->FindChild("CP_3") : nullptr) weapon->SetActive(isActive);
}

void AssetComponent::SetBodyScale(float scale) {
  ForEachPart([&](AssetCommonPart& part) {
    if (part.IsLoaded()) part.GetRootObject()->localScale = {scale, scale, scale};
  });
}

void AssetComponent::SetVisible(bool isVisible) {
  if (std::exchange(visible, isVisible) == isVisible) return;
  if (body && body->IsLoaded()) body->GetRootObject()->SetActive(isVisible);
  if (nonRotatingPoint) nonRotatingPoint->SetActive(isVisible);
}

// Animations

void AssetComponent::PlayOnFollowers(int nameHash, float offset) {
  ForEachPart([&](AssetCommonPart& part) {
    if (part.FollowBodyAnimation) part.PlayAnimation(nameHash, 0, offset);
  });
}

void AssetComponent::PlayAnimation(int nameHash, int layer) {
  if (layer <= 0)
    animationHash = tempAnimationHash = nameHash;
  else if (body)
    body->PlayAnimation(nameHash, layer, 0);
}
void AssetComponent::PlayAnimationImmediately(int nameHash) {
  animationHash = nameHash;
  tempAnimationHash = 0;
  PlayOnFollowers(nameHash, 0);
}
void AssetComponent::PlayAnimationWithOffset(int nameHash, float offset) {
  if (nameHash == animationHash) return;
  animationHash = nameHash;
  tempAnimationHash = 0;
  PlayOnFollowers(nameHash, offset);
}
void AssetComponent::PlayPartAnimation(int partTypes, int nameHash) {
  ForEachPart([&](AssetCommonPart& part) { part.PlayAnimation(nameHash, 0, 0); }, partTypes);
}

float AssetComponent::GetAnimationDuration(int nameHash) const {
  return body ? body->GetAnimationDuration(nameHash) : 0;
}
int AssetComponent::GetCurrentAnimationValue(int layer) const {
  return body ? body->GetCurrentAnimationValue(layer) : 0;
}

float AssetComponent::GetPresentSpeed() const {
  return isPaused || animationPauseCountByTimeline > 0 ? 0 : animationSpeed;
}
void AssetComponent::ApplySpeed() {
  ForEachPart([&](AssetCommonPart& part) { part.SetAnimationSpeed(GetPresentSpeed()); });
}
void AssetComponent::SetAnimationSpeed(float speed) {
  animationSpeed = speed;
  ApplySpeed();
}
void AssetComponent::SetAlwaysAnimate(bool alwaysAnimate) {
  ForEachPart([&](AssetCommonPart& part) { part.SetAlwaysAnimate(alwaysAnimate); });
}
void AssetComponent::PauseAnimationByTimeline() {
  ++animationPauseCountByTimeline;
  ApplySpeed();
}
void AssetComponent::ResumeAnimationByTimeline() {
  if (animationPauseCountByTimeline > 0) --animationPauseCountByTimeline;
  ApplySpeed();
}

// Effects

bool AssetComponent::Take(Resource& effect) {
  if (effects.size() >= sweepThreshold) {
    std::erase_if(effects, [](const auto& entry) { return !entry.second; });
    sweepThreshold = 2 * effects.size();
  }
  return effects.try_emplace(effect.GetTicket(), effect).second;
}

void AssetComponent::AttachEffect(Resource& effect, const std::string& pointName) {
  if (Take(effect)) Place(effect.GetRootObject(), GetMountPoint(pointName));
}

void AssetComponent::AttachNonrotatingEffect(Resource& effect) {
  if (!Take(effect)) return;
  if (!nonRotatingPoint) {
    nonRotatingPoint = &SceneObject::Create(fmt::format("Character{}Root", character.CharacterID));
    nonRotatingPoint->SetPosition(character.GetPosition());
    nonRotatingPoint->SetActive(visible);
  }
  Place(effect.GetRootObject(), *nonRotatingPoint);
}

static void Return(Resource& effect) {
  if (effect.timelineID != 0)  // the timeline returns it later
    effect.GetRootObject().SetParent(&ResourceManager::GetResourcePoolParent());
  else
    ResourceManager::RecycleResource(&effect);
}

void AssetComponent::DetachEffect(Resource& effect) {
  if (const auto entry = effects.extract(effect.GetTicket()); entry && entry.mapped()) Return(effect);
}
void AssetComponent::DetachAllEffects() {
  for (const auto& [ticket, use] : std::exchange(effects, {}))
    if (use) Return(*use.Get());
}

// Materials

// A new type takes the place that was freed last.
void AssetComponent::ChangeMaterial(int materialType) {
  if (!ElementAt(GameConfig::GetInstance().CharacterSpecialMaterials, materialType))
    return LogError(fmt::format("there is no special material {}", materialType));
  const auto active = std::ranges::find(replacedMaterials, materialType, &ReplacedMaterial::type);
  if (active != replacedMaterials.end()) {
    ++active->count;
    return;
  }
  if (freePlaces.empty()) {
    replacedMaterials.push_back({materialType, 1});
  } else {
    replacedMaterials[freePlaces.back()] = {materialType, 1};
    freePlaces.pop_back();
  }
  ShowMaterial(materialType);
}

void AssetComponent::RevertMaterial(int materialType) {
  const auto active = std::ranges::find(replacedMaterials, materialType, &ReplacedMaterial::type);
  if (materialType < 0 || active == replacedMaterials.end() || --active->count > 0) return;
  active->type = NoMaterial;
  freePlaces.push_back(static_cast<size_t>(active - replacedMaterials.begin()));
  if (materialType != currentReplacedMaterialType) return;
  const auto next = std::ranges::find_if(replacedMaterials, [](const auto& one) { return one.type != NoMaterial; });
  ShowMaterial(next == replacedMaterials.end() ? NoMaterial : next->type);
}

void AssetComponent::ShowMaterial(int materialType) {
  currentReplacedMaterialType = materialType;
  ForEachPart([&](AssetCommonPart& part) {
    materialType == NoMaterial ? part.RevertMaterial() : part.ChangeMaterial(materialType);
  });
}

static Routine Flash(Ref<AssetCommonPart> body, Color color, float upDuration, float stayDuration, float downDuration) {
  body->Highlight(color, 0);
  struct Light {
    AssetCommonPart& body;
    ~Light() { body.Highlight(0); }  // also when the routine is stopped
  } const light{*body};
  for (float elapsed = 0; elapsed < upDuration; co_await NextFrame())
    body->Highlight((elapsed += Time::delta) / upDuration);
  body->Highlight(1);
  for (float elapsed = 0; elapsed <= stayDuration; co_await NextFrame()) elapsed += Time::delta;
  for (float elapsed = 0; elapsed < downDuration; co_await NextFrame())
    body->Highlight(1 - (elapsed += Time::delta) / downDuration);
}

void AssetComponent::Highlight(const Color& color, float upDuration, float stayDuration, float downDuration) {
  if (body && !highlightRoutine.IsRunning())
    highlightRoutine = StartRoutine(Flash(body, color, upDuration, stayDuration, downDuration));
}

void AssetComponent::OpenFresnelEffect(const Color& fresnelColor, int rangeType) {
  ForEachPart([&](AssetCommonPart& part) { part.OpenFresnelEffect(fresnelColor, rangeType); });
}
void AssetComponent::CloseFresnelEffect(int rangeType) {
  ForEachPart([&](AssetCommonPart& part) { part.CloseFresnelEffect(rangeType); });
}
void AssetComponent::OpenDissolve() {
  ForEachPart([](AssetCommonPart& part) { part.OpenDissolve(); });
}
void AssetComponent::CloseDissolve() {
  ForEachPart([](AssetCommonPart& part) { part.CloseDissolve(); });
}
void AssetComponent::SetDissolve(float amount) {
  ForEachPart([&](AssetCommonPart& part) { part.SetDissolve(amount); });
}

void AssetComponent::OpenGhostShadow(float totalDuration, float perDuration, float timeInterval,
                                     float distanceIntervalSqr, const Color& color, float colorIntensity, float scale) {
  const auto open = [=, self = Ref(this)](const Shader& shader) {
    SceneObject& object = self->character.GetSceneObject();
    if (object.GetComponent<GhostShadow>()) return;
    auto& shadow = object.AddComponent<GhostShadow>();
    shadow.TotalDuration = totalDuration;
    shadow.PerDuration = perDuration;
    shadow.TimeInterval = timeInterval;
    shadow.DistanceIntervalSqr = distanceIntervalSqr;
    shadow.GhostShadowColor = color;
    shadow.GhostShadowIntensity = colorIntensity;
    shadow.GhostShadowShader = shader.name;
    shadow.GhostShadowScale = scale;
  };
  if (ghostShadowShader) return open(*ghostShadowShader);
  GetLoader().LoadImmediate<Shader>("assets/res/shaders/character/character_ghost_shadow.shader",
                                    [open, self = Ref(this)](Shader* shader) {
                                      if (!shader) return;
                                      self->ghostShadowShader = shader;
                                      open(*shader);
                                    });
}

void AssetComponent::FaceSkillTarget(const Vector3& direction) { character.SetForward(direction); }
Vector3 AssetComponent::GetFaceForward() const { return character.GetForward(); }

void AssetComponent::Ragdoll() {
  if (thrownBody || character.IsDestroyed()) return;
  if (auto* agent = character.GetSceneObject().GetComponent<PathAgent>()) agent->SetEnabled(false);
  if (body) body->DisableAnimator();
  const table_fashionData* row = table_fashion::GetData(fashionID);
  if (body && body->IsLoaded() && row && row->ragdoll > 0)
    thrownBody = RagdollBuilder::CreateRagdoll(*body->GetRootObject(), row->ragdoll - 1);
  if (!thrownBody) {  // it falls as a ball
    if (row) character.GetSceneObject().AddComponent<SphereCollider>().radius = row->logicCollisionRadius;
    thrownBody = &character.GetSceneObject().AddComponent<RigidBody>();
    thrownBody->mass = RagdollBuilder::Mass;
  }
  const auto back = static_cast<float>(Random::Looks().Range(15000, 18000));
  const auto up = static_cast<float>(Random::Looks().Range(20000, 30000));
  thrownBody->AddForce(Up * up - character.GetForward() * back);
  if (GameMain* main = GameMain::GetInstance()) main->OpenPhysics();
}

// The frame

void AssetComponent::Update() {
  if (isPaused) return;
  if (tempAnimationHash != 0) {
    PlayOnFollowers(tempAnimationHash, 0);
    if (body && body->IsLoaded()) tempAnimationHash = 0;
  }
  if (nonRotatingPoint) nonRotatingPoint->SetPosition(character.GetPosition());
}

void AssetComponent::Pause() {
  ApplySpeed();
  for (const auto& [ticket, effect] : effects)
    if (effect && effect->timelineID == 0) effect->Pause();
}
void AssetComponent::Resume() {
  ApplySpeed();
  for (const auto& [ticket, effect] : effects)
    if (effect && effect->timelineID == 0) effect->Resume();
}
void AssetComponent::Destroy() {
  highlightRoutine.Stop();
  DetachAllEffects();
  if (nonRotatingPoint) nonRotatingPoint->Destroy();
}

SCRIPT_CLASS(AssetComponent, READ_ONLY(AnimationHash), PROPERTY(Visible), FIELD(MoveAnimSpeedRate), OPERATION(LoadBody),
             OPERATION(LoadPart), OPERATION(ReplacePart), OPERATION(ReplaceParts), OPERATION(RevertReplacedParts),
             OPERATION(DestroyPart), OPERATION(GetPart), OVERLOAD(ShowPart, void(int, bool)),
             OVERLOAD(ShowPart, void(int)), OPERATION(HidePart), OPERATION(SetActiveWeapon), OPERATION(SetBodyScale),
             OPERATION(GetMountPoint), OPERATION(PlayAnimation), OPERATION(PlayAnimationImmediately),
             OPERATION(PlayAnimationWithOffset), OPERATION(PlayPartAnimation), OPERATION(GetAnimationDuration),
             OPERATION(GetCurrentAnimationValue), OPERATION(SetAnimationSpeed), OPERATION(SetAlwaysAnimate),
             OPERATION(PauseAnimationByTimeline), OPERATION(ResumeAnimationByTimeline), OPERATION(AttachEffect),
             OPERATION(AttachNonrotatingEffect), OPERATION(DetachEffect), OPERATION(DetachAllEffects),
             OPERATION(ChangeMaterial), OPERATION(RevertMaterial), OPERATION(Highlight), OPERATION(OpenFresnelEffect),
             OPERATION(CloseFresnelEffect), OPERATION(OpenDissolve), OPERATION(CloseDissolve), OPERATION(SetDissolve),
             OPERATION(OpenGhostShadow), OPERATION(Ragdoll), OPERATION(FaceSkillTarget), OPERATION(GetFaceForward))

}  // namespace Mordane
