#include "mordane/engine/objects/SceneLoading.h"

#include <fmt/format.h>

#include "mordane/engine/Log.h"
#include "mordane/engine/files/BundleStore.h"
#include "mordane/engine/objects/World.h"

namespace Mordane::Engine {

struct SceneTraffic {
  std::vector<Ref<SceneLoading>> loads;
  std::vector<Ref<Scene>> unloads;
  std::vector<std::pair<Ref<Scene>, bool>> notices;
  std::vector<std::pair<Ref<Counted>, SceneLoading::Listener>> listeners;
};

SceneTraffic& SceneLoading::GetTraffic() {
  static SceneTraffic& traffic = []() -> SceneTraffic& {
    World::AddStep(World::Stage::Input, Step);
    World::AddStep(World::Stage::Clear, [] { GetTraffic() = {}; });
    return *new SceneTraffic;  // never freed: scenes may outlive other statics
  }();
  return traffic;
}

Ref<SceneLoading> SceneLoading::Start(std::string sceneName, bool additive) {
  const Ref<SceneLoading> loading = GetTraffic().loads.emplace_back(New<SceneLoading>());
  loading->name = std::move(sceneName);
  loading->isAdditive = additive;
  return loading;
}

void SceneLoading::UnloadLater(Scene& scene) { GetTraffic().unloads.push_back(&scene); }
void SceneLoading::Listen(Counted& owner, Listener listener) {
  GetTraffic().listeners.emplace_back(&owner, std::move(listener));
}
void SceneLoading::Announce(Scene& scene, bool isLoaded) { GetTraffic().notices.emplace_back(&scene, isLoaded); }

void SceneLoading::Step() {
  SceneTraffic& traffic = GetTraffic();
  for (const Ref<Scene>& scene : std::exchange(traffic.unloads, {}))
    if (scene) scene->End();
  for (const Ref<SceneLoading>& loading : std::vector(traffic.loads)) loading->Advance();
  std::erase_if(traffic.loads, [](const auto& loading) { return loading->isDone; });
  for (const auto& [scene, isLoaded] : std::exchange(traffic.notices, {}))
    for (const auto& [owner, listener] : std::vector(traffic.listeners))
      if (owner) Guard("scene " + scene.Raw()->name, [&] { listener(*scene.Raw(), isLoaded); });
}

void SceneLoading::Advance() {
  if (isDone) return;
  if (progress < ReadyProgress) {
    progress += ReadyProgress / 2;
    return;
  }
  if (!allowsActivation) return;
  isDone = hasFailed = true;
  Guard("scene " + name, [&] {
    const auto [bundle, path] = Bundle::FindScene(name);
    const auto findAsset = [&](std::string_view file, const TypeInfo& type) {
      const Ref<Counted> asset = bundle->Load(path.substr(0, path.rfind('/') + 1) + std::string(file), type);
      if (!asset)
        throw ValueError(fmt::format("there is no file '{}' in the folder of the scene{}", file,
                                     file.ends_with(".json") ? ", where each .json file is a scene of its own" : ""));
      return asset.Get();
    };
    const JsonPart::Finder finder = findAsset;
    Scene::Load(bundle->Load<TextAsset>(path)->bytes, path, isAdditive, &finder).name = name;
    progress = 1;
    hasFailed = false;
  });
}

}  // namespace Mordane::Engine
