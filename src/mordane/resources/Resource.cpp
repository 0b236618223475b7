/*
 * Takes one pooled effect through its life. The constructor makes the root and requests the
 * template; OnLoadedResource receives the instance, applies the settings kept in the fields until
 * then, and calls the user back. Most setters store their value first and pass it on only if the
 * instance is there, so they work before and after arrival. Between users, Recycle parks the
 * object and StartAnew resets it, while ApplyLod alone decides whether the instance is active.
 */
#include "mordane/resources/Resource.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/objects/Animator.h"
#include "mordane/engine/objects/Template.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/ui/UIElement.h"
#include "mordane/resources/LoadComponent.h"
#include "mordane/resources/ResourceCache.h"

namespace Mordane {

// ChangeColor takes its valid range from the length of this table, and callers choose by position,
// so rows must keep their order even where colors repeat.
static constexpr Color EffectColors[] = {
    {1, 0.705f, 0.286f}, {0.286f, 0.486f, 1}, {1, 0.439f, 0.286f}, {0.286f, 0.839f, 1}, {0.286f, 0.839f, 1},
    {0.415f, 1, 0.286f}, {0.286f, 0.839f, 1}, {0.576f, 0.286f, 1}, {1, 0.705f, 0.286f},
};

Resource::Resource(std::string path, ResourceCache& itsCache, LoadedCallback callback, bool isVisible)
    : assetPath(std::move(path)), cache(&itsCache), loadedCallback(std::move(callback)), visible(isVisible) {
  // Without a "/" rfind gives npos, and adding 1 wraps it to 0, so the whole path becomes the
  // name.
  rootObject = &SceneObject::Create(assetPath.substr(assetPath.rfind('/') + 1));
  auto& loader = rootObject->AddComponent<Corvane::LoadComponent>();
  loader.deliversHidden = true;
  // Comes last because the answer may arrive inside the call, when all fields that
  // OnLoadedResource reads must be set. `lod` is still -1 then, so the instance stays inactive
  // until the pool calls SetLod.
  loader.Load<SceneObject>(assetPath, [self = Ref(this)](SceneObject* instance) { self->OnLoadedResource(*instance); });
}

// UI elements are placed by their anchors.
static void Place(SceneObject& object, const Vector3& position, const Vector3& rotation) {
  if (!object.GetComponent<UIElement>()) object.SetLocalPosition(position);
  object.localRotation = Quaternion::Euler(rotation);
}

// Gives an instance the state in which its template made it. Skips what others have hung on it.
static void Restore(SceneObject& object) {
  // The object passed in must come from a template, as the pointer isn't checked. Its own place,
  // scale and active state are left to the callers; only its children get theirs back here.
  object.SetLayer(object.GetTemplate()->layer);
  for (const Ref<Component>& component : object.GetComponents())
    if (auto* const reusable = dynamic_cast<Reusable*>(component.Get())) reusable->StartAnew();
  for (const Ref<SceneObject>& child : object.GetChildren()) {
    const Template* const made = child->GetTemplate();
    if (!made) continue;
    Place(*child, made->position, made->rotation);
    child->localScale = made->scale;
    child->SetActive(made->active);
    Restore(*child);
  }
}

void Resource::OnLoadedResource(SceneObject& instance) {
  resourceObject = &instance;
  Restore(instance);  // lets its components note how the template has made them
  lodCmp = instance.GetComponentInChildren<ResourceLodAndPriority>(true);
  cache->SetPriority(lodCmp ? lodCmp->Priority : ResourcePriority::Medium);
  UIElement* const element = instance.GetComponent<UIElement>();
  if (element && GetRootObject().GetComponent<UIElement>())
    element->Stretch();
  else
    instance.localScale = scale;
  // Includes hidden parts, since they may be shown later.
  animator = instance.GetComponentInChildren<Animator>(true);
  for (ParticleSystem* one : instance.GetComponentsInChildren<ParticleSystem>(true)) particles.emplace_back(one);
  for (auto* one : instance.GetComponentsInChildren<EffectColorModifier>(true)) colorModifiers.emplace_back(one);
  SetPlaySpeed(speed);
  if (colorIndex >= 0) ApplyColor(colorIndex);
  ApplyLod();  // only now, so that nothing wakes, sounds or moves before it is set up
  // The member is emptied before the call, so the callback runs once and isn't kept alive by this
  // object.
  CallBackWhenLoaded(std::exchange(loadedCallback, {}));
}

void Resource::CallBackWhenLoaded(LoadedCallback callback) {
  if (!resourceObject)
    loadedCallback = std::move(callback);
  else if (callback)
    callback(*this);
}

void Resource::ApplyLod() {
  if (!resourceObject) return;
  const bool isShown = lod == 0 || lod == 1;
  if (isShown && lodCmp) lodCmp->SetLod(lod);
  // The two conditions are independent: SetVisible(true) doesn't bring back an effect that its
  // level of detail hides, and SetLod(0) doesn't show one that its user keeps hidden.
  resourceObject->SetActive(isShown && visible);
}

void Resource::SetLod(int value) {
  if (value == lod) return;
  // The pool counts only objects in use, and it ignores a change from 0 to 1 because the object is
  // already among the shown ones.
  if (isInUse) cache->SetShown(*this, value <= 1);
  lod = value;
  ApplyLod();
}

void Resource::SetVisible(bool value) {
  visible = value;
  ApplyLod();
}

void Resource::SetScale(const Vector3& value) {
  scale = value;
  if (resourceObject) resourceObject->localScale = scale;
}

void Resource::SetPlaySpeed(float value) {
  speed = value;
  if (animator) animator->speed = speed;
  for (const Ref<ParticleSystem>& one : particles)
    if (one) one->simulationSpeed = speed;
}

void Resource::PlayAnimation(int animationHash) {
  if (animator) animator->Play(animationHash);
}

void Resource::ChangeColor(int index, bool correctIndex) {
  // With `correctIndex`, 3 becomes 2, while 1 and 0 both become 0.
  if (correctIndex) index = std::max(0, index - 1);
  if (index == colorIndex) return;
  if (index < 0 || index >= std::ssize(EffectColors)) return LogError(fmt::format("effects have no color {}", index));
  // Stored even if the instance hasn't arrived. ApplyColor then finds no modifiers, and
  // OnLoadedResource applies the color later.
  colorIndex = index;
  ApplyColor(index);
}

void Resource::ApplyColor(int index) {
  for (const Ref<EffectColorModifier>& one : colorModifiers)
    if (one) one->ModifyColor(EffectColors[index]);
}

void Resource::SetUvOffset(float value) {
  if (!resourceObject) return;
  for (UvOffsetModifier* one : resourceObject->GetComponentsInChildren<UvOffsetModifier>(true)) one->SetUvOffset(value);
}

void Resource::AttachToUILayer(int layerIndex, bool effectPositionStays, const std::string& childPointPath) {
  static constexpr const char* layers[] = {"Hud", "Blood", "Main", "View", "Tip", "Loading", "Dialog", "Effect"};
  if (layerIndex < 0 || layerIndex >= std::ssize(layers)) return;
  static Ref<SceneObject> canvas;  // until its scene ends
  if (!canvas) canvas = SceneObject::Find("Canvas");
  SceneObject* parent = canvas ? canvas->FindChild(layers[layerIndex]) : nullptr;
  if (!parent) return;
  if (SceneObject* point = parent->FindChild(childPointPath)) parent = point;
  UIElement& element = UIElement::Of(GetRootObject());
  GetRootObject().SetParent(parent, false);
  GetRootObject().localScale = {1, 1, 1};
  if (!effectPositionStays) element.Stretch();
}

// Undoes what the last user has changed, and shows the object unless it is taken for later.
void Resource::StartAnew(bool isVisible) {
  if (UIElement* const layout = GetRootObject().GetComponent<UIElement>()) layout->Destroy();
  GetRootObject().ResetLocalPlace();
  // Before arrival nothing has been painted, so the choice can simply be forgotten. If the last
  // user chose color 5, the next one starts with the template's colors in this case, but with
  // color 0 if the instance was there.
  if (!resourceObject) colorIndex = -1;
  if (resourceObject) {
    Place(*resourceObject, {}, {});
    Restore(*resourceObject);
    if (colorIndex >= 0) ApplyColor(colorIndex = 0);  // once colored, it never returns to the template's own colors
  }
  // These follow Restore, so that SetVisible, which may activate the instance, finds it already
  // reset. The root, which Recycle switched off, comes on last.
  SetScale({1, 1, 1});
  SetPlaySpeed(1);
  SetVisible(isVisible);
  GetRootObject().SetActive(true);
}

void Resource::Recycle(SceneObject& poolParent) {
  DelayDestroyTime = -1;
  // If the template arrives while the object lies in the pool, the former user must not be called
  // any more.
  loadedCallback = {};
  timelineID = 0;
  GetRootObject().SetParent(&poolParent);
  GetRootObject().SetActive(false);
}

void Resource::Destroy() {
  GetRootObject().Destroy();
  MarkDestroyed();
}

void Resource::DelayRecycle() {
  auto* const effect = resourceObject ? resourceObject->GetComponentInChildren<DelayRecycleEffect>() : nullptr;
  if (effect) effect->OnDelayRecycle();
}

SCRIPT_CLASS(Resource, READ_ONLY(AssetPath), READ_ONLY(RootObject), READ_ONLY_AS(RootTransform, GetRootObject),
             READ_ONLY(ResourceObject), READ_ONLY_AS(ResourceTransform, GetResourceObject), FIELD(DelayDestroyTime),
             PROPERTY(Visible), PROPERTY(Lod), PROPERTY(Scale), OPERATION(PlayAnimation), OPERATION(SetPlaySpeed),
             OPERATION(ChangeColor), OPERATION(SetUvOffset),
             FUNCTION("AttachToUILayer",
                      [](Resource& self, int layerIndex, bool effectPositionStays,
                         std::optional<std::string> childPointPath) {
                        self.AttachToUILayer(layerIndex, effectPositionStays, childPointPath.value_or(""));
                      }),
             OPERATION(Pause), OPERATION(Resume))

}  // namespace Mordane
