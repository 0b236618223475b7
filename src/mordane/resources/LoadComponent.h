#pragma once
#include "mordane/engine/files/BundleStore.h"
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/foundation/Modules.h"

namespace Mordane::Corvane {

class LoadManager;

// Loads assets for its object and owns them: when it is destroyed, all of them are released.
class LoadComponent : public Component {
 public:
  // Two values of the caller that are passed back with the asset.
  struct Params {
    int Param1 = 0;
    std::string Param2;
  };
  using LoadedCallback = std::function<void(Counted* asset, const Params& params)>;

  // Makes one for a service, on a new object of this name that stays across scene loads.
  static LoadComponent& CreateKept(std::string objectName);

  // Requests an asset and returns the id for Unload. The callback runs in a later frame. The type selects what it gets:
  // "SceneObject" is a new instance of the template, placed below this object; without a type it is the bundle that has
  // the asset; any other type is the asset itself, which all callers share. If the asset is missing, that is logged,
  // and the callback gets null. For a SceneObject, or a path that no build rule covers, it then never runs.
  template <class T, class F>
  int Load(const std::string& assetPath, F callback, int param1 = 0, std::string param2 = "") {
    return Request(assetPath, TypeOf<T>(), Typed<T>(std::move(callback)), {param1, std::move(param2)}, false);
  }
  // Loads as Load does, but the callback runs inside the call, unless another request is already loading the same
  // bundle.
  template <class T, class F>
  int LoadImmediate(const std::string& assetPath, F callback, int param1 = 0, std::string param2 = "") {
    return Request(assetPath, TypeOf<T>(), Typed<T>(std::move(callback)), {param1, std::move(param2)}, true);
  }
  // For callers that can't wait. Returns the id of the request and the asset, which is null if it is missing or if
  // another request is already loading its bundle.
  template <class T>
  std::pair<int, T*> LoadNow(const std::string& assetPath) {
    T* asset = nullptr;
    const int id = LoadImmediate<T>(assetPath, [&](T* loaded) { asset = loaded; });
    if (!asset) Unload(id);  // so that no answer comes later
    return {id, asset};
  }
  // For a type that is known only at run time.
  int Request(const std::string& assetPath, const TypeInfo& type, LoadedCallback callback, Params params,
              bool isImmediate);
  // For scripts, which give the type by name. Without a type they get the bundle.
  using ScriptCallback = std::function<void(Counted* asset, Params params)>;
  int RequestNamed(const std::string& assetPath, const std::optional<std::string>& type, LoadedCallback callback,
                   std::optional<int> param1, std::optional<std::string> param2, bool isImmediate);

  // Cancels a request, or releases its asset. An instance is destroyed.
  void Unload(int assetID);
  void UnloadAll();  // everything that this component has loaded

  void DropCallbacks() override { UnloadAll(); }

  bool deliversHidden = false;  // new instances wake only when the caller activates them

 private:
  friend class LoadManager;
  struct LoadedInfo {
    std::string AssetPath;
    LoadedCallback Callback;
    Params Param;
    Ref<Counted> Asset;  // its bundle counts it, even after the asset was destroyed
  };

  template <class T, class F>
  static LoadedCallback Typed(F callback) {
    return [callback = std::move(callback)](Counted* asset, const Params& params) {
      // Another request may have loaded the same path first, as another type.
      T* loaded = asset && asset->GetType()->IsA(TypeOf<T>()) ? static_cast<T*>(asset) : nullptr;
      if (std::is_same_v<T, SceneObject> && !loaded) return;
      if constexpr (std::is_invocable_v<const F&, T*, const Params&>)
        callback(loaded, params);
      else
        callback(loaded);
    };
  }
  bool IsWaitingFor(int id) const { return loadedInfos.contains(id); }
  void Deliver(int id, Counted* asset);
  void GiveBack(int id, const LoadedInfo& info);
  void GiveBackDestroyed();  // instances that were destroyed without Unload, as scripts close their windows

  static inline int globalAssetID = 0;  // of the next request of any component
  std::unordered_map<int, LoadedInfo> loadedInfos;
  size_t sweepSize = 64;     // once there are as many, the destroyed ones are given back
  Ref<LoadManager> manager;  // the one that serves the requests
};
DESCRIBE(LoadComponent::Params, Param1, Param2)
DESCRIBE_CLASS(LoadComponent)

}  // namespace Mordane::Corvane
