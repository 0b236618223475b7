#pragma once
#include <map>

#include "mordane/engine/files/BundleStore.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane::Corvane {

class LoadComponent;

DESCRIBE_ENUM(AssetBundleLoadState, uint32_t, Loading = 0, Loaded = 1,
              Instantiating = 2)  // loaded, and its asset is being handed out over several frames

// A bundle that was requested.
struct AssetBundleCache {
  std::string file;
  Ref<Bundle> assetBundle;  // null if it can't be opened; `error` tells why
  std::string error;
  AssetBundleLoadState loadState = AssetBundleLoadState::Loading;
  bool hasAssociatedDependencies = false;
  std::vector<AssetBundleCache*> dependencies;
  int refCount = 0;     // how many of its assets are in use
  int depRefCount = 0;  // how many cached bundles need it

  bool LoadAssetBundle(bool immediate);  // call it in each frame until it returns true
  // Returns the asset from which requests of this type are served, or null. Throws if it is broken.
  Ref<Counted> GetAsset(const std::string& assetPath, const TypeInfo& wanted) const;

 private:
  std::optional<BundleRequest> loadRequest;
};

// Serves the load components: opens the bundles that they need, hands out the assets, and tracks what is in use. Work
// is spread over frames, except for immediate requests. A missing or broken asset is logged, and everything else goes
// on.
class LoadManager : public SingletonComponent<LoadManager> {
 public:
  // For load components. Requests for the same path are served together, with the type of the first one.
  void Load(int id, const std::string& assetPath, const TypeInfo& assetType, LoadComponent& loader, bool immediate);
  void Unload(int id, const std::string& assetPath, bool reduceRef);

  void ClearUnusedCache();  // closes the bundles that nobody uses
  void ReloadManifest();    // after an update; open bundles stay as they are

  // The bundle of an asset, or null if it is not in use.
  AssetBundleCache* FindBundle(const std::string& assetPath);

  int loadingMaxCount = 10;        // bundles that load at the same time; immediate requests do not wait
  int instantiatingMaxCount = 10;  // instances made in a frame

  void Awake() override;
  void LateUpdate() override { instantiatingCount = 0; }
  void OnDestroy() override;

 private:
  // The waiting requests for one path.
  struct LoadingData {
    std::string AssetPath;
    const TypeInfo* AssetType;
    bool Immediate;
    std::map<int, Ref<LoadComponent>> Loaders;  // by the id of the request, so the oldest is served first
    bool isHandedOut = false;                   // over several frames, after which this entry is removed
  };

  const std::string& GetAssetBundleName(const std::string& assetPath);
  AssetBundleCache& Register(const std::string& bundleName);
  // The routines hold the manager, so that it lives until all requests are served.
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

}  // namespace Mordane::Corvane
