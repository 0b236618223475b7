#pragma once
#include "mordane/engine/files/Json.h"
#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

// Root objects that are loaded and unloaded together. The JSON file lists them as templates, which can refer to each
// other by path ("Canvas/Main"): {"name": "gamemain", "roots": [{"name": "Canvas", ...}, ...]}
class Scene : public Counted {
 public:
  // Makes the objects, and wakes them once all of them exist. Unless `additive`, first destroys the other scenes and
  // all roots that are not kept across scenes. Throws as Template does, and then changes nothing.
  // `findAsset` finds textures, meshes and other records that have files of their own, by name.
  static Scene& Load(std::string_view json, const std::string& file, bool additive,
                     const JsonPart::Finder* findAsset = nullptr);
  // Destroys its roots, except those kept across scenes.
  void Unload();
  void SetRootsActive(bool isActive);  // none of them wakes before all are active, as in Load

  // The scene to which new roots belong: the last one activated, or once that is gone, the first one loaded. Null if
  // there is none.
  static Scene* GetActive();
  void Activate();
  static Scene* Of(const SceneObject& object);  // the scene to which its root belongs, or null

  std::vector<Ref<SceneObject>> GetRoots() const;  // in order, without those kept across scenes

  std::string name;

 private:
  friend class World;
  friend class SceneLoading;
  static void UnloadAll();
  void End();  // unloads it, and runs the destroy callbacks inside the call

  bool isHidden = false;  // by SetRootsActive
};
DESCRIBE_CLASS(Scene)

}  // namespace Mordane::Engine
