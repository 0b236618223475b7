#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "mordane/engine/Describe.h"
#include "mordane/engine/files/Zip.h"

namespace Mordane::Engine {

// The bytes of a file, for scripts and lists.
struct TextAsset : Counted {
  std::string bytes;
};
DESCRIBE(TextAsset, bytes)

// The other bundles that each bundle needs, directly or not. The packer writes one such file for all bundles.
struct BundleManifest : Counted {
  static constexpr const char* BundleName = "AssetBundles";
  static constexpr const char* AssetPath = "assets/assetbundlemanifest.asset";
  std::map<std::string, std::vector<std::string>> dependencies;
};
DESCRIBE(BundleManifest, dependencies)

// A bundle that can be opened from the next frame on.
struct BundleRequest;

// A file of assets: a zip archive whose entries are named by their asset paths, "assets/res/timelines/9001.asset".
class Bundle : public Counted {
 public:
  // Reads the whole file into memory, so that an update may replace it. Throws an error that names the file.
  static Ref<Bundle> Open(const std::string& file);
  static BundleRequest OpenLater(const std::string& file);
  // Writes a bundle. `assets` holds the bytes by asset path.
  static void Write(const std::string& file, const std::map<std::string, std::string>& assets);

  // Returns the asset as the wanted type, the same object each time while the bundle is open. Null if the bundle lacks
  // it. TextAsset takes any file, Texture and Sprite a .png, Template a .prefab; every other described record is JSON.
  // A broken asset throws an error that names the bundle, the asset and the place inside it.
  template <class T>
  Ref<T> Load(const std::string& assetPath) {
    return Ref<T>(static_cast<T*>(Load(assetPath, TypeOf<T>()).Get()));
  }
  Ref<Counted> Load(const std::string& assetPath, const TypeInfo& type);
  std::vector<std::string> GetAssetPaths() const;

  // `withAssets` also destroys its assets: every Ref to them reads as empty from then on.
  void Close(bool withAssets);

  // Returns the open bundle that has a scene of this name, and the scene's asset path. Throws if there is none.
  static std::pair<Bundle*, std::string> FindScene(const std::string& sceneName);

  explicit Bundle(std::string file);
  ~Bundle() override;

 private:
  Ref<Counted> Make(size_t entry, const std::string& assetPath, const TypeInfo& type) const;

  std::string file, bytes;
  std::unique_ptr<ZipReader> archive;
  std::map<std::string, size_t> entries;  // by asset path
  std::map<std::pair<std::string, const TypeInfo*>, Ref<Counted>> loaded;
};

DESCRIBE(Bundle)

struct BundleRequest {
  std::string file;
  int64_t frame;
  bool IsDone() const;
  Ref<Bundle> Take() const { return Bundle::Open(file); }
};

}  // namespace Mordane::Engine
