#pragma once
#include "mordane/resources/EffectComponents.h"
#include "mordane/resources/LoadComponent.h"
#include "mordane/resources/Resource.h"

namespace Mordane {

// Pools of effects and other visuals, one for each template. A returned object is used again without loading. The more
// objects are shown, the simpler or fewer they get.
class ResourceManager {
 public:
  static void Initialize();
  static void Update();  // after each frame: recycles delayed objects, and drops unused pools

  // Takes an effect from the pool of this template. Place its RootObject at once, and give the effect back with
  // RecycleResource. `loadedCallback` runs when the template has arrived, which may be inside the call. A missing
  // template is logged, and the root stays empty.
  static Resource& GetResource(const std::string& assetPath, Resource::LoadedCallback loadedCallback = {});
  // The same for later use: nothing of the object shows, sounds or moves before SetVisible(true).
  static Resource& GetHiddenResource(const std::string& assetPath);
  // Gives an effect back to its pool. Does nothing for null, or for an effect that was given back already.
  static void RecycleResource(Resource* resource);
  // Gives an effect back after some seconds of scaled time, in which it fades.
  static void DelayRecycle(Resource* resource, float delayTime);
  // Removes an effect for good. For effects whose root was destroyed with its parent or scene.
  static void DestroyResource(Resource* resource);

  // Loads assets for code without a load component of its own.
  static Corvane::LoadComponent& GetLoader();
  static void ClearUnusedCache();  // closes the bundles that nobody uses

  static int GetLodVisibleResourceCount();      // number of effects of all pools that are shown now
  static SceneObject& GetResourcePoolParent();  // parent of the effects that nobody uses
};
DESCRIBE_CLASS(ResourceManager)

}  // namespace Mordane
