#pragma once
#include "engine/files/Json.h"
#include "engine/objects/SceneObject.h"

namespace engine {

// Root objects that come and go together. Its JSON file lists them as templates; references may go from one to another,
// "Canvas/Main":  {"name": "gamemain", "roots": [{"name": "Canvas", ...}, ...]}
class Scene : public Counted {
 public:
  // Makes the objects, which wake when all of them stand. Unless `additive`, the other scenes and all roots that are
  // not kept across scenes are destroyed before. Throws as Template does, and then nothing has changed.
  // `findAsset` answers for the names of textures, meshes and other records that stand in files of their own.
  static Scene& Load(std::string_view json, const std::string& file, bool additive,
                     const JsonPart::Finder* findAsset = nullptr);
  // Destroys its roots, but for those kept across scenes.
  void Unload();

  // The scene to which new roots belong: the first one loaded, or the last one activated. None before any is loaded.
  static Scene* GetActive();
  void Activate();

  std::vector<Ref<SceneObject>> GetRoots() const;  // in order, without those kept across scenes

  std::string name;

 private:
  friend class World;
  friend class SceneLoading;
  static void UnloadAll();
  void End();  // unloads it, with the destroy callbacks inside the call
};
DESCRIBE_CLASS(Scene)

}  // namespace engine
