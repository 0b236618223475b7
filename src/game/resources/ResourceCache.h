#pragma once
#include "resources/EffectComponents.h"
#include "resources/Resource.h"

namespace Mordane {

// The pool of one template: its free objects, and those that are handed out.
class ResourceCache : public Counted {
 public:
  ResourceCache();
  void SetPriority(ResourcePriority known);  // once: the first loaded object tells it

  Resource& PopResource(const std::string& assetPath, Resource::LoadedCallback loadedCallback);
  // Nothing for an object that is not handed out.
  void PushResource(Resource& resource);
  void DestroyResource(Resource& resource);
  int HideResources(int resourceCount);  // the longest shown first; answers how many there were
  // Thins a pool that nobody has used for a while. True when it may be dropped.
  bool Update();
  void ForgetAll() { caches = {}, shown = hidden = {}; }  // at the end of the pools: its objects hold it, too

  void SetShown(const Resource& resource, bool isShown);  // one that is handed out got another level of detail

 private:
  bool Remove(Resource& resource);  // from those handed out
  void KeepFree(size_t count);

  size_t cacheMaxCount = 5;  // of free objects; a pool that was idle keeps its lower limit
  float lastUsedTime;
  std::vector<Ref<Resource>> caches;
  std::map<int64_t, Ref<Resource>> shown, hidden;  // those that are handed out, in the order in which they were taken
  ResourcePriority priority = ResourcePriority::None;
};

}  // namespace Mordane
