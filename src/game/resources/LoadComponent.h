#pragma once
#include "Mordane.h"
#include "engine/files/BundleStore.h"
#include "engine/objects/SceneObject.h"

namespace Corvane {

class LoadManager;

// Loads assets for its object and owns what it gets: when it is destroyed, everything is given back.
class LoadComponent : public Component {
 public:
  // Two values of the caller that come back with the asset.
  struct Params {
    int Param1 = 0;
    std::string Param2;
  };
  using LoadedCallback = std::function<void(Counted* asset, const Params& params)>;

  // For a service: on a new object of this name, which stays across scene loads.
  static LoadComponent& CreateKept(std::string objectName);

  // Asks for an asset and answers with the id of the request; the callback runs in a later frame. T tells what is
  // wanted: a SceneObject is a new instance of the template, placed below this object; a Bundle is the bundle that has
  // the asset; all others are the asset itself, shared with everybody. A missing asset is logged: the callback then
  // gets none. For a SceneObject, and for a path that no build rule covers, it never runs.
  template <class T, class F>
  int Load(const std::string& assetPath, F callback, int param1 = 0, std::string param2 = "") {
    return Request(assetPath, TypeOf<T>(), Typed<T>(std::move(callback)), {param1, std::move(param2)}, false);
  }
  // The callback runs inside the call, unless somebody else is just loading the same bundle.
  template <class T, class F>
  int LoadImmediate(const std::string& assetPath, F callback, int param1 = 0, std::string param2 = "") {
    return Request(assetPath, TypeOf<T>(), Typed<T>(std::move(callback)), {param1, std::move(param2)}, true);
  }
  // For those who can't wait: the id of the request and the asset, which is none when it is missing or when somebody
  // else is just loading its bundle.
  template <class T>
  std::pair<int, T*> LoadNow(const std::string& assetPath) {
    T* asset = nullptr;
    const int id = LoadImmediate<T>(assetPath, [&](T* loaded) { asset = loaded; });
    if (!asset) Unload(id);  // no answer may come later
    return {id, asset};
  }
  // For a type that is known only at run time.
  int Request(const std::string& assetPath, const TypeInfo& type, LoadedCallback callback, Params params,
              bool isImmediate);
  // For scripts, which name the type. None is the bundle.
  using ScriptCallback = std::function<void(Counted* asset, Params params)>;
  int RequestNamed(const std::string& assetPath, const std::optional<std::string>& type, LoadedCallback callback,
                   std::optional<int> param1, std::optional<std::string> param2, bool isImmediate);

  // Withdraws a request or gives back what it brought. An instance is destroyed.
  void Unload(int assetID);
  void UnloadAll();

  void OnDestroy() override { UnloadAll(); }

 private:
  friend class LoadManager;
  struct LoadedInfo {
    std::string AssetPath;
    LoadedCallback Callback;
    Params Param;
    Ref<Counted> Asset;
    bool holdsBundle = false;  // to be given back, even if the asset has died meanwhile
  };

  template <class T, class F>
  static LoadedCallback Typed(F callback) {
    return [callback = std::move(callback)](Counted* asset, const Params& params) {
      // Somebody else may have asked for the same path first, as another type.
      T* loaded = asset && asset->GetType()->IsA(TypeOf<T>()) ? static_cast<T*>(asset) : nullptr;
      if constexpr (std::is_invocable_v<const F&, T*, const Params&>)
        callback(loaded, params);
      else
        callback(loaded);
    };
  }
  bool IsWaitingFor(int id) const { return loadedInfos.contains(id); }
  void Deliver(int id, Counted* asset);
  void GiveBack(int id, const LoadedInfo& info);

  static inline int globalAssetID = 0;  // of the next request, whoever makes it
  std::unordered_map<int, LoadedInfo> loadedInfos;
  Ref<LoadManager> manager;  // which served the requests
};
DESCRIBE(LoadComponent::Params, Param1, Param2)
DESCRIBE_CLASS(LoadComponent)

}  // namespace Corvane
