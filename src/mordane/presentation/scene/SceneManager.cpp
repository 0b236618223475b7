/*
 * Keeps one record for each scene name and takes it from loading through loaded to unloading.
 * LoadScene adds the record and fetches the bundle, then the routine Load opens the scene, and the
 * listener set in Awake reports the opening to OnSceneLoaded. UnloadScene only marks the record
 * and asks for the unloading; the record stays until Forget drops it. Whoever finds the mark
 * later, Load or OnSceneLoaded, has to finish the job.
 */
#include "mordane/presentation/scene/SceneManager.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/objects/SceneLoading.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/resources/BuildRules.h"

namespace Mordane {

// The scene that is open at this point gets its record by hand, since the listener is added only
// afterwards. It has no bundle, so its LoadingID stays -1.
void SceneManager::Awake() {
  SingletonComponent::Awake();
  loader = &GetSceneObject().AddComponent<Corvane::LoadComponent>();
  if (Scene* const active = Scene::GetActive()) {
    sceneDatas[active->name] = New<SceneData>();
    OnSceneLoaded(*active);
  }
  SceneLoading::Listen(*this,
                       [this](Scene& scene, bool isLoaded) { isLoaded ? OnSceneLoaded(scene) : Forget(scene.name); });
}

// The pointer is good only while the map holds the record. Code that waits across frames must keep
// a Ref instead.
SceneManager::SceneData* SceneManager::Find(const std::string& sceneName) const {
  const auto found = sceneDatas.find(sceneName);
  return found == sceneDatas.end() ? nullptr : found->second.Get();
}

void SceneManager::LoadScene(const std::string& scenePath, const std::string& sceneName, bool additive,
                             Callback callback) {
  if (Find(sceneName))
    throw RepeatedLoadingException("重复加载场景" + sceneName + " (there is a scene of this name already)");
  // This check comes before the record is made, so a refused name stays free for another try.
  if (!BuildRuleManager::MatchRule(scenePath))  // the loader would never answer
    return LogError("no build rule covers the scene " + scenePath);
  // The record is in the map before the loader starts, so the scene can be hidden or unloaded by
  // name while its bundle is still on the way.
  const Ref<SceneData> data = sceneDatas[sceneName] = New<SceneData>();
  data->Additive = additive;
  data->LoadedCallback = std::move(callback);
  data->LoadingID =
      loader->Load<Bundle>(scenePath, [this, sceneName, data](Bundle*) { StartRoutine(Load(sceneName, data)); });
}

// Name and record are taken by value because the routine outlives the call that starts it. At the
// end it compares its record with the one in the map, so that it cannot drop a newer record of the
// same name.
Routine SceneManager::Load(std::string sceneName, Ref<SceneData> data) {
  const Ref<SceneLoading> loading = SceneLoading::Start(sceneName, data->Additive);
  // Holds the scene back when it is ready, so that a hidden one can wait below until it is shown
  // or unloaded.
  loading->allowsActivation = false;
  while (data->LoadingProgress < SceneLoading::ReadyProgress) {
    data->LoadingProgress = loading->progress;
    co_await NextFrame();
  }
  data->LoadingProgress = 1;
  while (data->LoadingState == ESceneLoadingState::ELoading && !data->Visible) co_await NextFrame();

  // Remembered now, because OnSceneLoaded changes the state to ELoaded while the scene opens, and
  // a later look would take that for an unwanted scene.
  const bool isWanted = data->LoadingState == ESceneLoadingState::ELoading;
  if (isWanted)
    loading->allowsActivation = true;
  else
    loading->Cancel();
  while (!loading->isDone) co_await NextFrame();
  // SceneLoading only reports scenes that were opened.
  if ((!isWanted || loading->hasFailed) && data == Find(sceneName)) Forget(sceneName);
}

void SceneManager::OnSceneLoaded(Scene& scene) {
  SceneData* const data = Find(scene.name);
  if (!data) return;
  // UnloadScene came after activation was allowed but before the scene was there, so it could not
  // unload the scene itself.
  if (data->LoadingState == ESceneLoadingState::EUnloading) return SceneLoading::UnloadLater(scene);
  data->LoadingProgress = 1;
  data->LoadingState = ESceneLoadingState::ELoaded;
  data->Scene = &scene;
  if (!data->Visible) scene.SetRootsActive(false);  // hidden in the very last frame of its load
  // The callback is moved out of the record first, so it runs at most once and may itself unload
  // the scene.
  if (const Callback callback = std::exchange(data->LoadedCallback, {})) callback();
}

void SceneManager::UnloadScene(const std::string& sceneName, Callback callback) {
  SceneData* const data = Find(sceneName);
  if (!data || data->LoadingState == ESceneLoadingState::EUnloading) return;
  data->LoadingState = ESceneLoadingState::EUnloading;
  data->UnloadedCallback = std::move(callback);
  // A scene that is still loading has no Scene yet. Then the new state alone makes Load cancel it,
  // or OnSceneLoaded close it.
  if (data->Scene) SceneLoading::UnloadLater(*data->Scene);
}

void SceneManager::Forget(const std::string& sceneName) {
  SceneData* const data = Find(sceneName);
  if (!data) return;
  loader->Unload(data->LoadingID);
  sceneDatas.erase(sceneName);
  if (const Callback callback = std::exchange(data->UnloadedCallback, {})) callback();
}

// While the scene loads, only the flag changes: Load waits for it, and OnSceneLoaded reads it once
// more. The roots are touched only when the value really changes.
void SceneManager::SetVisible(const std::string& sceneName, bool isVisible) {
  SceneData* const data = Find(sceneName);
  if (!data || data->LoadingState == ESceneLoadingState::EUnloading) return;
  if (std::exchange(data->Visible, isVisible) != isVisible && data->Scene) data->Scene->SetRootsActive(isVisible);
}

void SceneManager::SetActiveScene(const std::string& sceneName) {
  const SceneData* const data = Find(sceneName);
  if (data && data->LoadingState == ESceneLoadingState::ELoaded && data->Scene) data->Scene->Activate();
}

float SceneManager::GetSceneLoadingProgress(const std::string& sceneName) const {
  const SceneData* const data = Find(sceneName);
  return data ? data->LoadingProgress : 0;
}

SceneObject* SceneManager::GetRootObjectOfScene(const std::string& objName, const std::string& sceneName) const {
  if (const SceneData* data = Find(sceneName); data && data->Scene)
    for (const Ref<SceneObject>& root : data->Scene->GetRoots())
      if (root->GetName() == objName) return root.Get();
  return nullptr;
}

// Also true for a load that was called off, until its record is gone.
bool SceneManager::HasUnloadingScene() const {
  return std::ranges::any_of(
      sceneDatas, [](const auto& entry) { return entry.second->LoadingState == ESceneLoadingState::EUnloading; });
}

// The range is checked before the cast, since a float that does not fit an int must not be cast.
// Infinity and NaN, as from a zero Step, become -1 too, which gives white. With Original.x 10 and
// Step.x 2, an x of 15 gives 2.5 and so cell 2.
Color SceneLightmapData::GetLightmapColor(const Vector3& position) const {
  const auto cell = [&](float place) {
    return place > -1 && place < static_cast<float>(Resolution) ? static_cast<int>(place) : -1;
  };
  return GetLightmapColor(cell((position.x - Original.x) / Step.x), cell((position.z - Original.y) / Step.y));
}

// Cells lie row by row along x, three bytes each. With Resolution 4, cell (1, 2) begins at 3 * (1
// + 2 * 4) = 27 and needs at least 30 bytes; a shorter array gives white. With HDRParam 2, a byte
// of 51 becomes 0.4.
Color SceneLightmapData::GetLightmapColor(int x, int y) const {
  const int64_t first = 3 * (x + int64_t{y} * Resolution);
  if (std::min(x, y) < 0 || std::max(x, y) >= Resolution || first + 3 > std::ssize(RGBColors)) return {1, 1, 1, 1};
  const auto part = [&](int channel) { return HDRParam * RGBColors[static_cast<size_t>(first + channel)] / 255; };
  return {part(0), part(1), part(2), 1};
}

SCRIPT_CLASS(SceneManager, READ_ONLY(Instance), OPERATION(LoadScene),
             // Does the same as LoadScene.
             Operation("LoadSceneImmediate", &Self::LoadScene), OPERATION(UnloadScene), OPERATION(ShowScene),
             OPERATION(HideScene), OPERATION(SetActiveScene), OPERATION(GetSceneLoadingProgress),
             OPERATION(GetRootObjectOfScene), OPERATION(HasUnloadingScene))

}  // namespace Mordane
