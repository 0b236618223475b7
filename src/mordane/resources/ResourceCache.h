#pragma once
#include "mordane/resources/EffectComponents.h"
#include "mordane/resources/Resource.h"

namespace Mordane {

// The pool of one template: its free objects, and those in use.
class ResourceCache : public Counted {
 public:
  ResourceCache();
  void SetPriority(ResourcePriority known);  // set once, by the first loaded object

  Resource& PopResource(const std::string& assetPath, Resource::LoadedCallback loadedCallback, bool isVisible);
  // Takes an object back. Does nothing if it is not in use.
  void PushResource(Resource& resource);
  void DestroyResource(Resource& resource);
  int HideResources(int resourceCount);  // the longest shown first; returns how many were hidden
  // Frees objects of a pool that was idle for a while. Returns true if the pool may be dropped.
  bool Update();
  void ForgetAll() { freeObjects = {}, shown = hidden = {}; }  // when all pools end, since its objects hold it, too

  void SetShown(const Resource& resource, bool isShown);  // called when an object in use gets another level of detail

 private:
  bool Remove(Resource& resource);  // from those in use
  void KeepFree(size_t count);

  size_t cacheMaxCount = 5;  // of free objects; lower once the pool was idle
  double lastUsedTime;
  std::vector<Ref<Resource>> freeObjects;
  std::map<int64_t, Ref<Resource>> shown, hidden;  // the objects in use, in the order in which they were taken
  ResourcePriority priority = ResourcePriority::None;
};

}  // namespace Mordane
