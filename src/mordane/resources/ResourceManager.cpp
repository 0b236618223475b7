/*
 * Hands out effects from one pool for each template path and limits how many are shown.
 * GetResource goes through Take, which finds or makes the pool, lets PopResource reuse or create
 * an object, and then hides old ones if the total is too high. RecycleResource finds the pool
 * again by the path of the object and puts it back. Update, called after each frame, ends delayed
 * returns and from time to time shrinks idle pools. The pools and the total count live in Pools,
 * which ResourceCache changes directly.
 */
#include "mordane/resources/ResourceManager.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/resources/LoadManager.h"
#include "mordane/resources/ResourceCache.h"

namespace Mordane {

using Corvane::LoadComponent;
using Corvane::LoadManager;

namespace {

// If more objects than this are shown, new ones get simpler or replace older ones.
constexpr int ResourceLodCount1 = 15, ResourceLodCount2 = 7;  // of one pool
constexpr int ResourceLodCount3 = 50;                         // of all pools

struct DelayRecycleResourceData {
  float Time;  // seconds left
  // Holds one use and not just the object: if the effect is returned early and taken by someone
  // else, this reads as null and the new user keeps it.
  ResourceUse Res;
};

struct Pools {
  static Pools& GetInstance() { return Corvane::KeptState<Pools>(); }
  ~Pools() {
    for (const auto& [path, pool] : byPath) pool->ForgetAll();
  }

  Ref<LoadComponent> resourceLoader;
  Ref<SceneObject> parent;
  std::unordered_map<std::string, Ref<ResourceCache>> byPath;
  std::vector<Ref<ResourceCache>> byPriority[3];  // in the order in which their priority became known
  int visibleCount = 0;
  int64_t lastTicket = 0;
  std::vector<DelayRecycleResourceData> delayed;
  float checkDuration = 0;  // since the pools were last checked
};

// A pool is dropped only when it has no objects in use, so the lookup succeeds for those. The
// exception meets objects whose path has no pool.
ResourceCache& PoolOf(const Resource& resource) {
  const auto pool = Pools::GetInstance().byPath.find(resource.GetAssetPath());
  if (pool == Pools::GetInstance().byPath.end())
    throw std::runtime_error(
        "回收的资源没有通过ResourceManager.GetResource创建 (only what GetResource has returned can be recycled)");
  return *pool->second;
}

}  // namespace

// Idle time counts from here, so a new pool isn't taken for one that was idle since the start of
// the program.
ResourceCache::ResourceCache() : lastUsedTime(Time::time) {}

void ResourceCache::SetPriority(ResourcePriority known) {
  // Each new instance reports its priority. Only the first valid report counts; otherwise the pool
  // would enter `byPriority` several times.
  if (priority != ResourcePriority::None || known >= ResourcePriority::None || known < ResourcePriority::Low) return;
  priority = known;
  Pools::GetInstance().byPriority[static_cast<int>(known)].push_back(this);
}

void ResourceCache::SetShown(const Resource& resource, bool isShown) {
  // An object that is already on the right side gives an empty node, so it isn't counted twice.
  // The node keeps its ticket as the key, so an object shown again returns to its old place by
  // age, not to the end.
  auto place = (isShown ? hidden : shown).extract(resource.ticket);
  if (!place) return;
  (isShown ? shown : hidden).insert(std::move(place));
  Pools::GetInstance().visibleCount += isShown ? 1 : -1;
}

Resource& ResourceCache::PopResource(const std::string& assetPath, Resource::LoadedCallback loadedCallback,
                                     bool isVisible) {
  lastUsedTime = Time::time;
  Ref<Resource> resource;
  while (!resource && !freeObjects.empty()) {
    resource = std::move(freeObjects.back());
    freeObjects.pop_back();
    // The root may have been destroyed with its scene while the object was free. Such an object is
    // dropped and the next one tried, the latest returned first.
    if (resource->GetRootObject().IsDestroyed()) resource = nullptr;
  }
  const bool isReused = resource != nullptr;
  if (!isReused) resource = New<Resource>(assetPath, *this, std::move(loadedCallback), isVisible);

  int lod = 0;
  if (priority != ResourcePriority::High) {
    // Counts the objects shown before this one: with 7 the new one gets level 0, with 8 level 1.
    // With 16 the oldest is hidden as well, so taking one more leaves 16 shown. Pools of high
    // priority skip all this.
    lod = std::ssize(shown) > ResourceLodCount2;
    if (std::ssize(shown) > ResourceLodCount1) HideResources(1);
  }
  // Must come before `isInUse` is set. Otherwise SetLod would call SetShown with the ticket of the
  // last use; the entry and the count are made by hand below.
  resource->SetLod(lod);
  resource->ticket = ++Pools::GetInstance().lastTicket;
  // Tickets only grow, so the new one belongs at the end, and begin() is the object taken longest
  // ago.
  shown.emplace_hint(shown.end(), resource->ticket, resource);
  resource->isInUse = true;
  ++resource->useNumber;
  ++Pools::GetInstance().visibleCount;
  // A new object got the callback in its constructor and starts with fresh settings, so the rest
  // is for reused ones.
  if (!isReused) return *resource.Raw();
  resource->StartAnew(isVisible);
  // Last, since the callback may return the object. If the template has not arrived yet, it runs later.
  if (loadedCallback) Guard(assetPath, [&] { resource->CallBackWhenLoaded(std::move(loadedCallback)); });
  return *resource.Raw();
}

bool ResourceCache::Remove(Resource& resource) {
  if (!resource.isInUse) return false;
  // Moves the object to `hidden` if it was shown, which also corrects the total, so that one erase
  // is enough in both cases.
  SetShown(resource, false);
  hidden.erase(resource.ticket);
  resource.isInUse = false;
  // Ends each ResourceUse made for this use.
  ++resource.useNumber;
  return true;
}

void ResourceCache::PushResource(Resource& resource) {
  if (!Remove(resource)) return;
  if (resource.GetRootObject().IsDestroyed() || freeObjects.size() >= cacheMaxCount) return resource.Destroy();
  resource.Recycle(ResourceManager::GetResourcePoolParent());
  freeObjects.push_back(&resource);
}

void ResourceCache::DestroyResource(Resource& resource) {
  if (!Remove(resource)) std::erase(freeObjects, &resource);
  resource.Destroy();
}

int ResourceCache::HideResources(int resourceCount) {
  int count = 0;
  // SetLod(2) calls back into SetShown, which takes the object out of `shown`, so begin() is the
  // next oldest in each round.
  for (; count < resourceCount && !shown.empty(); ++count) shown.begin()->second->SetLod(2);
  return count;
}

void ResourceCache::KeepFree(size_t count) {
  for (; freeObjects.size() > count; freeObjects.pop_back()) freeObjects.back()->Destroy();
}

bool ResourceCache::Update() {
  // Measured since an object was last taken, not returned. A pool whose objects stay in use for
  // long also gets here, and loses its free ones, but isn't dropped.
  const double idle = Time::time - lastUsedTime;
  if (idle > 90) {
    KeepFree(0);
    return shown.empty() && hidden.empty();
  }
  if (idle > 45) {
    // Shrinks by one step with each check: 5, 3, 2, and then it stays at 2. It isn't raised again
    // when the pool gets busy.
    cacheMaxCount = cacheMaxCount / 2 + 1;
    KeepFree(cacheMaxCount);
  }
  return false;
}

void ResourceManager::Initialize() {
  GetLoader();
  GetResourcePoolParent();
}

LoadComponent& ResourceManager::GetLoader() {
  // A reference into Pools, so that a loader made here is kept for later calls.
  Ref<LoadComponent>& loader = Pools::GetInstance().resourceLoader;
  if (!loader) loader = &LoadComponent::CreateKept("ResourceLoader");
  return *loader.Raw();
}

SceneObject& ResourceManager::GetResourcePoolParent() {
  Ref<SceneObject>& parent = Pools::GetInstance().parent;
  if (!parent) {
    parent = &SceneObject::Create("ResourcesPool");
    parent->KeepAcrossScenes();
    parent->SetPosition({99999, 99999, 99999});
  }
  return *parent;
}

int ResourceManager::GetLodVisibleResourceCount() { return Pools::GetInstance().visibleCount; }
void ResourceManager::ClearUnusedCache() { LoadManager::GetInstance().ClearUnusedCache(); }

static Resource& Take(const std::string& assetPath, Resource::LoadedCallback loadedCallback, bool isVisible) {
  Pools& pools = Pools::GetInstance();
  Ref<ResourceCache>& pool = pools.byPath[assetPath];
  if (!pool) pool = New<ResourceCache>();
  Resource& resource = pool->PopResource(assetPath, std::move(loadedCallback), isVisible);
  if (pools.visibleCount > ResourceLodCount3) {
    // Hides 5 more than needed, so that not every further effect starts this again: with 51 shown,
    // 6 are hidden and 45 remain. Only pools of low priority give way, so the total may stay
    // higher. The effect just taken can be among those hidden.
    int excess = pools.visibleCount - ResourceLodCount3 + 5;
    for (const Ref<ResourceCache>& low : pools.byPriority[static_cast<int>(ResourcePriority::Low)])
      if (excess > 0) excess -= low->HideResources(excess);
  }
  return resource;
}

Resource& ResourceManager::GetResource(const std::string& assetPath, Resource::LoadedCallback loadedCallback) {
  return Take(assetPath, std::move(loadedCallback), true);
}
Resource& ResourceManager::GetHiddenResource(const std::string& assetPath) { return Take(assetPath, {}, false); }

void ResourceManager::RecycleResource(Resource* resource) {
  if (resource) PoolOf(*resource).PushResource(*resource);
}

void ResourceManager::DestroyResource(Resource* resource) {
  if (resource) PoolOf(*resource).DestroyResource(*resource);
}

void ResourceManager::DelayRecycle(Resource* resource, float delayTime) {
  if (!resource) return;
  // Starts the fade at once. The effect stays in use until Update returns it, at the next call if
  // the delay is 0.
  resource->DelayRecycle();
  Pools::GetInstance().delayed.push_back({delayTime, ResourceUse(*resource)});
}

void ResourceManager::Update() {
  Pools& pools = Pools::GetInstance();
  // Runs backwards, so that erasing an entry doesn't shift those still to be visited.
  for (size_t i = pools.delayed.size(); i-- > 0;) {
    DelayRecycleResourceData& waiting = pools.delayed[i];
    waiting.Time -= Time::delta;
    if (waiting.Time > 0) continue;
    // Read before the erase, which ends `waiting`. Null if the effect was returned in the
    // meantime, and RecycleResource then does nothing.
    Resource* const resource = waiting.Res.Get();
    pools.delayed.erase(pools.delayed.begin() + static_cast<ptrdiff_t>(i));
    RecycleResource(resource);
  }

  pools.checkDuration += Time::delta;
  if (pools.checkDuration < 2) return;
  pools.checkDuration = 0;
  std::erase_if(pools.byPath, [&](const auto& entry) {
    if (!entry.second->Update()) return false;
    // Without this, Take would go on asking a pool that `byPath` no longer knows, and its
    // reference would keep it alive.
    for (auto& known : pools.byPriority) std::erase(known, entry.second);
    return true;
  });
}

// The functions for loading share one loader with the C++ callers of GetLoader, so UnloadAll
// called by a script also releases what those have loaded.
SCRIPT_CLASS(ResourceManager, OPERATION(GetResource), OPERATION(RecycleResource), OPERATION(DelayRecycle),
             OPERATION(DestroyResource),
             // Loads an asset for scripts without a load component of their own, as LoadComponent::Load does.
             FUNCTION("Load",
                      [](std::string assetPath, std::optional<std::string> type, LoadComponent::ScriptCallback callback,
                         std::optional<int> param1, std::optional<std::string> param2) {
                        return ResourceManager::GetLoader().RequestNamed(assetPath, type, callback, param1, param2,
                                                                         false);
                      }),
             // Loads as LoadComponent::LoadImmediate does.
             FUNCTION("LoadImmediate",
                      [](std::string assetPath, std::optional<std::string> type, LoadComponent::ScriptCallback callback,
                         std::optional<int> param1, std::optional<std::string> param2) {
                        return ResourceManager::GetLoader().RequestNamed(assetPath, type, callback, param1, param2,
                                                                         true);
                      }),
             // Cancels a request, or releases its asset.
             FUNCTION("Unload", [](int assetID) { ResourceManager::GetLoader().Unload(assetID); }),
             // Releases everything that was loaded here.
             FUNCTION("UnloadAll", [] { ResourceManager::GetLoader().UnloadAll(); }), OPERATION(ClearUnusedCache),
             READ_ONLY(LodVisibleResourceCount), READ_ONLY_AS(ResourcePoolParent, GetResourcePoolParent))

}  // namespace Mordane
