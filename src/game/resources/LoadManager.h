#pragma once
#include <deque>

#include "engine/files/BundleStore.h"
#include "foundation/Singleton.h"

namespace Corvane {

class LoadComponent;

DESCRIBE_ENUM(AssetBundleLoadState, uint32_t, Loading = 0, Loaded = 1,
              Instantiating = 2)  // loaded, and its asset is being handed out over several frames

// A bundle that somebody has asked for.
struct AssetBundleCache {
  std::string file;
  Ref<Bundle> assetBundle;  // none once `error` tells why it can't be opened
  std::string error;
  AssetBundleLoadState loadState = AssetBundleLoadState::Loading;
  bool hasAssociatedDependencies = false;
  std::vector<AssetBundleCache*> dependencies;
  int refCount = 0;     // assets of it that somebody has
  int depRefCount = 0;  // other cached bundles that need it

  bool LoadAssetBundle(bool immediate);  // to be called in each frame until it is true
  // The asset from which requests of this type are served, or none. Throws when it is broken.
  Ref<Counted> GetAsset(const std::string& assetPath, const TypeInfo& wanted) const;

 private:
  std::optional<BundleRequest> loadRequest;
};

// Serves the load components: opens the bundles that they need, hands out the assets, and knows what is in use. Work is
// spread over frames, but for what is wanted at once. A missing or broken asset is logged, and everything else goes on.
class LoadManager : public SingletonComponent<LoadManager> {
 public:
  // For load components. Requests for the same path are served together, as the type of the first one.
  void Load(int id, const std::string& assetPath, const TypeInfo& assetType, LoadComponent& loader, bool immediate);
  void Unload(int id, const std::string& assetPath, bool reduceRef);

  void ClearUnusedCache();  // closes the bundles of which nobody has anything
  void ReloadManifest();    // after an update; open bundles stay as they are

  // The bundle of an asset, or none as long as nobody has asked for it.
  AssetBundleCache* FindBundle(const std::string& assetPath);

  int loadingMaxCount = 10;        // bundles that load at the same time; what is wanted at once does not wait
  int instantiatingMaxCount = 10;  // instances made in a frame

  void Awake() override;
  void LateUpdate() override { instantiatingCount = 0; }
  void OnDestroy() override;

 private:
  struct LoadingAsset {
    int ID;
    Ref<LoadComponent> Loader;
  };
  // The requests for one path that wait.
  struct LoadingData {
    std::string AssetPath;
    const TypeInfo* AssetType;
    bool Immediate;
    std::deque<LoadingAsset> LoadingAssets;
    bool isHandedOut = false;  // over several frames: then it is removed at their end
  };

  const std::string& GetAssetBundleName(const std::string& assetPath);
  AssetBundleCache& Register(const std::string& bundleName);
  // The routines keep the manager: it serves until nobody asks any more.
  Routine DoWork(Ref<LoadManager>, std::string assetPath, std::string bundleName, bool immediate);
  void OnLoaded(const std::string& assetPath, AssetBundleCache& bundle);
  Routine HandOutOverFrames(Ref<LoadManager>, std::shared_ptr<LoadingData> data, AssetBundleCache& bundle);
  void HandOut(LoadingData& data, AssetBundleCache& bundle, size_t count);

  std::map<std::string, std::vector<std::string>> manifest;
  std::unordered_map<std::string, std::string> assetBundleNames;  // by asset path
  std::unordered_map<std::string, AssetBundleCache> assetBundleCaches;
  std::unordered_map<std::string, std::shared_ptr<LoadingData>> loadingDatas;
  int loadingCount = 0;
  int instantiatingCount = 0;  // in this frame
};
DESCRIBE(LoadManager)

}  // namespace Corvane
