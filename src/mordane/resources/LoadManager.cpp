/*
 * Turns requests for assets into open bundles and delivered assets, and counts what is in use.
 * Load groups requests by path, and the first one for a path starts DoWork, which opens the bundle
 * and those it needs. OnLoaded then has HandOut serve the group, at once or in portions over
 * several frames. A delivery raises the refCount of the bundle and Unload lowers it;
 * ClearUnusedCache closes only loaded bundles whose two counts are zero. Routines and dependency
 * lists point into assetBundleCaches, so an entry must stay while they use it.
 */
#include "mordane/resources/LoadManager.h"

#include <filesystem>

#include "mordane/engine/Log.h"
#include "mordane/engine/objects/Template.h"
#include "mordane/resources/BuildRules.h"
#include "mordane/resources/LoadComponent.h"
#include "mordane/resources/PathHelper.h"

namespace Mordane::Corvane {

using Mordane::PathHelper;

bool AssetBundleCache::LoadAssetBundle(bool immediate) {
  if (loadState != AssetBundleLoadState::Loading) return true;
  if (!loadRequest && !immediate) loadRequest = Bundle::OpenLater(file);
  // An opening that has already begun is waited for, even by an immediate caller. Otherwise that
  // caller opens the file on the spot.
  if (loadRequest && !loadRequest->IsDone()) return false;
  try {
    assetBundle = loadRequest ? loadRequest->Take() : Bundle::Open(file);
  } catch (const std::exception& failure) {
    error = failure.what();
  }
  loadRequest.reset();
  // A failure ends in this state too, with a null bundle, so that waiting routines go on and
  // GetAsset can report the error.
  loadState = AssetBundleLoadState::Loaded;
  return true;
}

Ref<Counted> AssetBundleCache::GetAsset(const std::string& assetPath, const TypeInfo& wanted) const {
  std::error_code unknown;
  if (!assetBundle) throw std::runtime_error(std::filesystem::exists(file, unknown) ? error : "there is no such asset");
  if (&wanted == &TypeOf<Bundle>()) return assetBundle;
  // Instances are made from a template, so a request for a SceneObject loads the Template, and
  // HandOut instantiates it.
  return assetBundle->Load(assetPath, &wanted == &TypeOf<SceneObject>() ? TypeOf<Template>() : wanted);
}

void LoadManager::Awake() {
  SingletonComponent::Awake();
  ReloadManifest();
}

static void ForEachLoader(FunctionRef<void(LoadComponent&)> use) {
  for (const Ref<SceneObject>& root : SceneObject::Roots())
    if (root)
      for (LoadComponent* loader : root->GetComponentsInChildren<LoadComponent>(true)) use(*loader);
}

void LoadManager::OnDestroy() {
  // The loaders release first, since bundles that are still counted would not be closed.
  ForEachLoader([](LoadComponent& loader) { loader.UnloadAll(); });
  ClearUnusedCache();
}

void LoadManager::ReloadManifest() {
  Guard("the list of what bundles need", [&] {
    const Ref<Bundle> bundle = Bundle::Open(PathHelper::FindFile(BundleManifest::BundleName));
    const auto asset = bundle->Load<BundleManifest>(BundleManifest::AssetPath);
    if (!asset) throw std::runtime_error("its bundle lacks it");
    // Reached only when the new list has been read, so a failure before this keeps the old one.
    manifest = std::move(asset->dependencies);
    bundle->Close(true);
  });
}

const std::string& LoadManager::GetAssetBundleName(const std::string& assetPath) {
  // An empty name means that it is not known yet. If no rule matches, the empty entry stays, and
  // the next request searches and throws again.
  std::string& name = assetBundleNames[assetPath];
  if (name.empty()) {
    const Mordane::BuildRule* rule = Mordane::BuildRuleManager::MatchRule(assetPath);
    if (!rule) throw Mordane::BuildRuleException("找不到对应的打包规则: " + assetPath + " (no build rule covers it)");
    name = rule->GetBundleName(assetPath);
  }
  return name;
}

AssetBundleCache* LoadManager::FindBundle(const std::string& assetPath) {
  const auto name = assetBundleNames.find(assetPath);
  if (name == assetBundleNames.end()) return nullptr;
  const auto bundle = assetBundleCaches.find(name->second);
  return bundle == assetBundleCaches.end() ? nullptr : &bundle->second;
}

AssetBundleCache& LoadManager::Register(const std::string& bundleName) {
  // The address stays valid when other bundles are added, because an unordered_map does not move
  // its elements. The dependency lists rely on that.
  AssetBundleCache& bundle = assetBundleCaches[bundleName];
  if (bundle.file.empty()) bundle.file = PathHelper::FindFile(bundleName);
  return bundle;
}

void LoadManager::Load(int id, const std::string& assetPath, const TypeInfo& assetType, LoadComponent& loader,
                       bool immediate) {
  // This also catches requests that arrive while the path is being handed out over frames, since
  // its entry stays until the end.
  if (const auto waiting = loadingDatas.find(assetPath); waiting != loadingDatas.end()) {
    waiting->second->Loaders.emplace(id, &loader);
    return;
  }
  std::string bundleName;
  Guard([&] { return loader.Label(); }, [&] { bundleName = GetAssetBundleName(assetPath); });
  if (bundleName.empty()) return loader.Unload(id);
  // Entered before the routine starts, as an immediate one can reach OnLoaded before StartRoutine
  // returns.
  loadingDatas[assetPath] =
      std::make_shared<LoadingData>(assetPath, &assetType, immediate, std::map{std::pair{id, Ref(&loader)}});
  Engine::StartRoutine(DoWork(this, assetPath, bundleName, immediate));
}

void LoadManager::Unload(int id, const std::string& assetPath, bool reduceRef) {
  if (const auto waiting = loadingDatas.find(assetPath); waiting != loadingDatas.end()) {
    auto& [path, data] = *waiting;
    data->Loaders.erase(id);
    // During a hand-out over frames the routine removes the entry itself. If it went now, a new
    // request could start a second group, which that routine would then erase.
    if (data->Loaders.empty() && !data->isHandedOut) loadingDatas.erase(waiting);
  }
  AssetBundleCache* bundle = reduceRef ? FindBundle(assetPath) : nullptr;
  if (bundle && bundle->refCount > 0) --bundle->refCount;
}

Routine LoadManager::DoWork(Ref<LoadManager>, std::string assetPath, std::string bundleName, bool immediate) {
  while (!immediate && loadingCount >= loadingMaxCount) co_await NextFrame();
  // Immediate requests are counted as well, so the number can exceed the limit and hold back the
  // others.
  ++loadingCount;
  // Asked before Register, which creates the entry. A bundle that is already there, even just as a
  // dependency, is opened by the routine that registered it.
  const bool isFirst = !assetBundleCaches.contains(bundleName);
  AssetBundleCache& bundle = Register(bundleName);
  ++bundle.refCount;  // so that the bundle is not closed meanwhile
  // Done once per bundle, so that it adds only one to the depRefCount of each bundle that it
  // lists.
  if (!std::exchange(bundle.hasAssociatedDependencies, true))
    for (const std::string& needed : manifest[bundleName]) {
      // A bundle that counted itself would never reach zero and never be closed.
      if (needed == bundleName) continue;
      bundle.dependencies.push_back(&Register(needed));
      ++bundle.dependencies.back()->depRefCount;
    }

  const auto isLoaded = [immediate](AssetBundleCache* needed) { return needed->LoadAssetBundle(immediate); };
  // All of them are asked each time, so that they load in parallel.
  while (std::ranges::count_if(bundle.dependencies, isLoaded) < std::ssize(bundle.dependencies)) co_await NextFrame();
  if (isFirst)
    for (const AssetBundleCache* needed : bundle.dependencies)
      if (!needed->assetBundle) LogError(bundleName + " lacks a bundle that it needs: " + needed->error);

  if (!immediate) co_await NextFrame();
  // The first request loads the bundle. Later ones wait until it is loaded and no other request is being served.
  while (isFirst && !bundle.LoadAssetBundle(immediate)) co_await NextFrame();
  while (bundle.loadState != AssetBundleLoadState::Loaded) co_await NextFrame();
  --loadingCount;
  OnLoaded(assetPath, bundle);
  // Deliveries hold counts of their own by now. A hand-out that still runs is protected by the
  // Instantiating state, which ClearUnusedCache skips.
  --bundle.refCount;
}

void LoadManager::OnLoaded(const std::string& assetPath, AssetBundleCache& bundle) {
  const auto waiting = loadingDatas.find(assetPath);
  if (waiting == loadingDatas.end()) return;  // all requests were cancelled
  const std::shared_ptr<LoadingData> data = waiting->second;
  if (!data->Immediate && data->AssetType == &TypeOf<SceneObject>()) {
    Engine::StartRoutine(HandOutOverFrames(this, data, bundle));
  } else {
    loadingDatas.erase(waiting);  // first, or requests that the callbacks make would be lost
    HandOut(*data, bundle, data->Loaders.size());
  }
}

Routine LoadManager::HandOutOverFrames(Ref<LoadManager>, std::shared_ptr<LoadingData> data, AssetBundleCache& bundle) {
  bundle.loadState = AssetBundleLoadState::Instantiating;
  data->isHandedOut = true;
  while (true) {
    // With a limit of 10 and 7 instances made in this frame, 3 are left. If the limit was lowered
    // meanwhile, the difference may be negative, which would turn into a huge size_t without the
    // max.
    const int left = std::max(0, instantiatingMaxCount - instantiatingCount);
    const size_t count = std::min(data->Loaders.size(), static_cast<size_t>(left));
    instantiatingCount += static_cast<int>(count);
    if (count > 0) HandOut(*data, bundle, count);
    // Checked after serving, because callbacks may have added requests to this group.
    if (data->Loaders.empty()) break;
    co_await NextFrame();
  }
  loadingDatas.erase(data->AssetPath);
  bundle.loadState = AssetBundleLoadState::Loaded;
}

// Serves the first `count` requests. Each one leaves the list before its callback runs, which may cancel others or add
// new ones.
void LoadManager::HandOut(LoadingData& data, AssetBundleCache& bundle, size_t count) {
  const bool makesInstances = data.AssetType == &TypeOf<SceneObject>();
  Ref<Counted> asset;
  const auto fail = [&](std::string reason) {
    // The place of the bundle does not help the author of the asset.
    if (const std::string place = bundle.file + ": " + data.AssetPath + ": "; reason.starts_with(place))
      reason.erase(0, place.size());
    LogError("Instantiate Error Path : " + data.AssetPath + (reason.empty() ? "" : " (" + reason + ")"));
    // Ends the hand-out: the loop below then ignores `count` and answers all remaining requests,
    // so a failed instantiation is logged only once.
    asset = nullptr;
  };
  const auto attempt = [&](auto&& step) {
    try {
      step();
    } catch (const std::exception& error) {
      fail(error.what());
    }
  };
  attempt([&] {
    asset = bundle.GetAsset(data.AssetPath, *data.AssetType);
    if (!asset) fail("");
  });
  // Without an asset all requests are answered now: waiting would not help.
  for (; !data.Loaders.empty() && (count > 0 || !asset); count -= count > 0) {
    // Copies, since the next line erases the entry they come from.
    const auto [id, loader] = *data.Loaders.begin();
    data.Loaders.erase(id);
    const auto isWanted = [&] { return loader && loader->IsWaitingFor(id); };
    if (!isWanted()) continue;
    Counted* delivered = asset.Get();
    if (makesInstances && asset) {
      delivered = nullptr;
      attempt([&] {
        SceneObject& instance =
            static_cast<Template&>(*asset).Instantiate(&loader->GetSceneObject(), loader->deliversHidden);
        instance.ResetLocalPlace();
        if (isWanted())
          delivered = &instance;
        else  // it has cancelled its own request when it woke
          instance.Destroy();
      });
    }
    // Counted before the callback, which may unload at once. Unload does not go below zero, so a
    // release that came first could be lost.
    if (delivered) ++bundle.refCount;
    if (delivered || !makesInstances) loader->Deliver(id, delivered);
    // The callback may have destroyed the loader, so it is tested again.
    if (!delivered && loader) loader->Unload(id);  // there is nothing to release later
  }
}

void LoadManager::ClearUnusedCache() {
  ForEachLoader([](LoadComponent& loader) { loader.GiveBackDestroyed(); });
  for (bool hasClosed = true; hasClosed;) {  // again, for bundles that only the closed ones needed
    hasClosed = false;
    for (auto next = assetBundleCaches.begin(); next != assetBundleCaches.end();) {
      const auto entry = next++;
      AssetBundleCache& bundle = entry->second;
      if (bundle.loadState != AssetBundleLoadState::Loaded || bundle.refCount > 0 || bundle.depRefCount > 0) continue;
      // If A needs B and neither is in use, B may be passed over with a count of 1. Closing A
      // makes it 0, and the next pass closes B.
      for (AssetBundleCache* needed : bundle.dependencies) --needed->depRefCount;
      if (bundle.assetBundle) bundle.assetBundle->Close(true);
      assetBundleCaches.erase(entry);
      hasClosed = true;
    }
  }
}

}  // namespace Mordane::Corvane
