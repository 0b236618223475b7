#pragma once
#include "engine/SceneObject.h"

namespace engine {

// Root objects that come and go together. Its JSON file lists them as templates; references may go from one to another,
// "Canvas/Main":  {"name": "gamemain", "roots": [{"name": "Canvas", ...}, ...]}
class Scene : public Counted {
 public:
  // Makes the objects, which wake when all of them stand. Unless `additive`, the other scenes and all roots that are
  // not kept across scenes are destroyed before. Throws as Template does, and then nothing has changed.
  static Scene& Load(std::string_view json, const std::string& file, bool additive);
  // Destroys its roots, but for those kept across scenes.
  void Unload();

  // The scene to which new roots belong: the first one loaded, or the last one activated. None before any is loaded.
  static Scene* GetActive();
  void Activate();

  std::vector<Ref<SceneObject>> GetRoots() const;  // in order, without those kept across scenes

  std::string name;

 private:
  friend class World;
  static void UnloadAll();
};
DESCRIBE_CLASS(Scene)

}  // namespace engine
