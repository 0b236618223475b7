#pragma once
#include "resources/EffectComponents.h"
#include "resources/LoadComponent.h"
#include "resources/Resource.h"

namespace Mordane {

// Pools of effects and other visuals, one for each template. A returned object is used again without loading. The more
// objects are shown, the simpler or fewer they get.
class ResourceManager {
 public:
  static void Initialize();
  static void Update();  // after each frame: recycles delayed objects, and drops unused pools

  // Returns a free object of the template, or a new one. Place its root at once. `loadedCallback` runs when the
  // template has arrived, which may be inside the call. A missing template is logged, and the root stays empty.
  static Resource& GetResource(const std::string& assetPath, Resource::LoadedCallback loadedCallback = {});
  // The same for later use: nothing of the object shows, sounds or moves before SetVisible(true).
  static Resource& GetHiddenResource(const std::string& assetPath);
  // Returns an object to its pool. Does nothing for null, or for an object that is free already.
  static void RecycleResource(Resource* resource);
  // The same after some seconds of scaled time, in which the effect fades.
  static void DelayRecycle(Resource* resource, float delayTime);
  // For an object whose root was destroyed with its parent or scene.
  static void DestroyResource(Resource* resource);

  // Loads assets for code without a load component of its own.
  static Corvane::LoadComponent& GetLoader();
  static void ClearUnusedCache();  // closes the bundles that nobody uses

  static int GetLodVisibleResourceCount();      // of all pools
  static SceneObject& GetResourcePoolParent();  // parent of the free objects
};
DESCRIBE_CLASS(ResourceManager)

}  // namespace Mordane
