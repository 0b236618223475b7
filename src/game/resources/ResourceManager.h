#pragma once
#include "resources/EffectComponents.h"
#include "resources/LoadComponent.h"
#include "resources/Resource.h"

namespace Mordane {

// Pools of effects and other looks, one for each template. They come back without being loaded again, and the more of
// them are shown, the simpler or fewer they get.
class ResourceManager {
 public:
  static void Initialize();
  static void Update();  // after each frame: late returns, and pools that nobody uses

  // A free object of the template, or a new one. Place its root at once; `loadedCallback` runs when its template has
  // arrived, which may be inside the call. A missing template is logged, and the root stays empty.
  static Resource& GetResource(const std::string& assetPath, Resource::LoadedCallback loadedCallback = {});
  // Back into its pool. Nothing for none and for one that is free already.
  static void RecycleResource(Resource* resource);
  // The same after some seconds of scaled time, in which the effect fades.
  static void DelayRecycle(Resource* resource, float delayTime);
  // For one whose root died with its parent or scene.
  static void DestroyResource(Resource* resource);

  // Loads assets for those who have no load component of their own.
  static Corvane::LoadComponent& GetLoader();
  static void ClearUnusedCache();  // closes the bundles of which nobody has anything

  static int GetLodVisibleResourceCount();      // of all pools
  static SceneObject& GetResourcePoolParent();  // under which free objects wait
};
DESCRIBE_CLASS(ResourceManager)

}  // namespace Mordane
