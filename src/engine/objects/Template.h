#pragma once
#include "engine/files/Json.h"
#include "engine/objects/SceneObject.h"

namespace engine {

// A tree of scene objects as a JSON file tells it:
//   {"name": "Dog", "active": true, "layer": 0, "position": [0, 0, 0], "rotation": [0, 90, 0], "scale": [1, 1, 1],
//    "components": [{"type": "Rotate", ...fields}], "children": [...]}
// All but the name may be left out. The fields of a component are those that its class describes, and its properties.
// One that refers to a scene object or component holds its path below the root of the file, "Lod0/Fire"; "" and "." are
// the root. Each node is a template of its own.
class Template : public Counted {
 public:
  static Ref<Template> Parse(std::string_view json, const std::string& file);

  // Builds all objects, fills their fields, then wakes them, parents first. Throws an error that names the file and the
  // type, field or path that is unknown; then no object is made.
  SceneObject& Instantiate(SceneObject* parent = nullptr) const;
  // Builds them only for `look`: they stay outside the world and never wake. Throws as Instantiate does.
  void Examine(FunctionRef<void(SceneObject& root)> look) const;

  std::string name;
  bool active = true;
  int layer = 0;
  Vector3 position, rotation, scale{1, 1, 1};
  std::vector<JsonPart> components;
  std::vector<Ref<Template>> children;

 private:
  friend class Scene;
  using Parts = std::vector<std::pair<Component*, const JsonPart*>>;
  Ref<SceneObject> Build(const JsonPart::Finder* findAsset = nullptr) const;
  void BuildInto(SceneObject& object, Parts& parts) const;
  Counted* FindPart(SceneObject& root, std::string_view path, const TypeInfo& type) const;

  mutable std::string path;  // below the root of the file, known once that was built
};
DESCRIBE_CLASS(Template)

}  // namespace engine
