#include "mordane/engine/objects/Scene.h"

#include "mordane/engine/objects/SceneLoading.h"
#include "mordane/engine/objects/Template.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

namespace {

struct SceneFile {
  std::string name;
  std::vector<Ref<Template>> roots;
};
DESCRIBE(SceneFile, name, roots)

struct State {
  std::vector<Ref<Scene>> loaded;
  Ref<Scene> active;
};
State& Get() {
  static auto& state = *new State;
  return state;
}

void EndGone(const std::vector<Ref<SceneObject>>& roots) {
  for (const Ref<SceneObject>& root : roots)
    if (!root) root.Raw()->DestroyImmediate();
}

}  // namespace

Scene& Scene::Load(std::string_view json, const std::string& file, bool additive, const JsonPart::Finder* findAsset) {
  auto content = FromJson<SceneFile>(json, file);
  // All roots are built as children of one object, so that they can refer to each other.
  const Ref<Template> all = New<Template>();
  all->children = std::move(content.roots);
  const Ref<SceneObject> holder = all->Build(findAsset);
  if (!additive) {
    const std::vector<Ref<SceneObject>> before = SceneObject::Roots();
    UnloadAll();
    EndGone(before);  // before the new objects wake, which may switch on what the old ones switch off
  }
  const Ref<Scene> scene = New<Scene>();
  scene->name = std::move(content.name);
  Get().loaded.push_back(scene);
  std::vector<Ref<Component>> changed;
  for (const Ref<SceneObject>& root : holder->GetChildren()) {
    root->Leave();
    root->Join(nullptr);
    root->scene = scene;
    root->SpreadActivity(changed);
  }
  holder->DestroyImmediate();
  SceneLoading::Announce(*scene, true);
  SceneObject::RunActivityCallbacks(changed);
  return *scene.Raw();
}

void Scene::UnloadAll() {
  for (const Ref<Scene>& scene : std::exchange(Get().loaded, {}))
    if (scene) scene->Unload();
  for (const Ref<SceneObject>& root : SceneObject::Roots())
    if (root && !root->keptAcrossScenes) root->Destroy();
}

void Scene::Unload() {
  for (const Ref<SceneObject>& root : GetRoots())
    if (root) root->Destroy();
  MarkDestroyed();
  SceneLoading::Announce(*this, false);
  std::erase(Get().loaded, nullptr);
}

void Scene::SetRootsActive(bool isActive) {
  isHidden = !isActive;
  std::vector<Ref<Component>> changed;
  const std::vector<Ref<SceneObject>> roots = GetRoots();
  for (const Ref<SceneObject>& root : roots) {
    root->active = isActive;
    root->SpreadActivity(changed);
  }
  SceneObject::RunActivityCallbacks(changed);
  for (const Ref<SceneObject>& root : roots)  // a callback may have shown a root again
    if (isHidden && root) root->SetActive(false);
}

void Scene::End() {
  const std::vector<Ref<SceneObject>> roots = GetRoots();
  Unload();
  EndGone(roots);
}

Scene* Scene::GetActive() {
  const auto& [loaded, active] = Get();
  if (active) return active.Get();
  const auto first = std::ranges::find_if(loaded, [](const Ref<Scene>& scene) { return scene != nullptr; });
  return first == loaded.end() ? nullptr : first->Get();
}
void Scene::Activate() { Get().active = this; }
Scene* Scene::Of(const SceneObject& object) { return object.parent ? Of(*object.parent) : object.scene.Get(); }

std::vector<Ref<SceneObject>> Scene::GetRoots() const {
  std::vector<Ref<SceneObject>> roots = SceneObject::Roots();
  std::erase_if(roots, [&](const auto& root) { return root->scene.Raw() != this || root->keptAcrossScenes; });
  return roots;
}

SCRIPT_CLASS(Scene, FIELD(name), OPERATION(Unload), OPERATION(Activate), READ_ONLY_AS(active, GetActive),
             READ_ONLY_AS(roots, GetRoots))

}  // namespace Mordane::Engine
