/*
 * Keeps the record of one component's requests from the call to the release. Request stores an
 * entry under a new id and passes it to the LoadManager, which answers through Deliver. Unload,
 * UnloadAll and the sweep of destroyed instances remove entries and pass them to GiveBack, which
 * reports to the manager. A request counts as wanted only while its entry is in the map, so
 * removing the entry also cancels it.
 */
#include "mordane/resources/LoadComponent.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/resources/LoadManager.h"

namespace Mordane::Corvane {

LoadComponent& LoadComponent::CreateKept(std::string objectName) {
  SceneObject& object = SceneObject::Create(std::move(objectName));
  object.KeepAcrossScenes();
  return object.AddComponent<LoadComponent>();
}

int LoadComponent::Request(const std::string& assetPath, const TypeInfo& type, LoadedCallback callback, Params params,
                           bool isImmediate) {
  // The counter is shared by all components, since the manager keeps requests of several
  // components in one map by id.
  const int id = globalAssetID++;
  if (IsDestroyed()) return id;  // nothing would be delivered, and the callback would never be freed
  if (loadedInfos.size() >= sweepSize) GiveBackDestroyed();
  // The entry must exist before the manager is asked: an immediate request can be delivered inside
  // that call.
  loadedInfos.emplace(id, LoadedInfo{assetPath, std::move(callback), std::move(params), {}});
  if (!manager) manager = &LoadManager::GetInstance();
  // Raw, since scripts may load at the very end of the world, when the manager has already ended.
  manager.Raw()->Load(id, assetPath, type, *this, isImmediate);
  return id;
}

void LoadComponent::Deliver(int id, Counted* asset) {
  LoadedInfo& info = loadedInfos.at(id);
  // From here on the entry counts as delivered, so GiveBack will also lower the use count of the
  // bundle.
  info.Asset = asset;
  // Moved out first, since the callback may cancel this request.
  const LoadedCallback callback = std::exchange(info.Callback, {});
  if (callback) Guard([&] { return Label(); }, [&, params = std::move(info.Param)] { callback(asset, params); });
}

void LoadComponent::Unload(int assetID) {
  // Taken out of the map before it is given back, so a nested call for the same id finds nothing.
  // An unknown id is ignored.
  if (const auto request = loadedInfos.extract(assetID)) GiveBack(assetID, request.mapped());
}

void LoadComponent::UnloadAll() {
  for (const auto& [id, info] : std::exchange(loadedInfos, {})) GiveBack(id, info);
}

void LoadComponent::GiveBackDestroyed() {
  std::erase_if(loadedInfos, [this](const auto& request) {
    const auto& [id, info] = request;
    // A destroyed asset still has its raw pointer, but its reference tests as null. A pending
    // request has no raw pointer either, and stays.
    const bool isDestroyed = info.Asset.Raw() && !info.Asset;
    if (isDestroyed) GiveBack(id, info);
    return isDestroyed;
  });
  // The limit grows with what is left, so sweeps stay rare: with 100 entries left, the next one
  // comes at 264.
  sweepSize = 2 * loadedInfos.size() + 64;
}

void LoadComponent::GiveBack(int id, const LoadedInfo& info) {
  if (info.Asset && info.Asset->GetType()->IsA(TypeOf<SceneObject>())) static_cast<SceneObject&>(*info.Asset).Destroy();
  // Raw, since only this manager knows the request, even after it has ended.
  manager.Raw()->Unload(id, info.AssetPath, info.Asset.Raw() != nullptr);
}

int LoadComponent::RequestNamed(const std::string& assetPath, const std::optional<std::string>& type,
                                LoadedCallback callback, std::optional<int> param1, std::optional<std::string> param2,
                                bool isImmediate) {
  const TypeInfo* wanted = type ? FindType(*type) : &TypeOf<Bundle>();
  if (!wanted) throw ValueError("there is no type '" + *type + "'");
  return Request(assetPath, *wanted, std::move(callback), {param1.value_or(0), param2.value_or("")}, isImmediate);
}

SCRIPT_CLASS(LoadComponent, OPERATION(Unload), OPERATION(UnloadAll),
             FUNCTION("Load",
                      [](LoadComponent& self, std::string assetPath, std::optional<std::string> type,
                         LoadComponent::ScriptCallback callback, std::optional<int> param1,
                         std::optional<std::string> param2) {
                        return self.RequestNamed(assetPath, type, callback, param1, param2, false);
                      }),
             FUNCTION("LoadImmediate", [](LoadComponent& self, std::string assetPath, std::optional<std::string> type,
                                          LoadComponent::ScriptCallback callback, std::optional<int> param1,
                                          std::optional<std::string> param2) {
               return self.RequestNamed(assetPath, type, callback, param1, param2, true);
             }))

}  // namespace Mordane::Corvane
