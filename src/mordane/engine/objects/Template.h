#pragma once
#include "mordane/engine/files/Json.h"
#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

// A tree of scene objects, as described by a JSON file:
//   {"name": "Dog", "active": true, "layer": 0, "position": [0, 0, 0], "rotation": [0, 90, 0], "scale": [1, 1, 1],
//    "components": [{"type": "Rotate", ...fields}], "children": [...]}
// All but the name may be left out. A component takes the fields and properties that its class describes. A reference
// to a scene object or component is a path from the root of the file ("Lod0/Fire"); "" and "." are the root. Each node
// is a template of its own.
class Template : public Counted {
 public:
  static Ref<Template> Parse(std::string_view json, const std::string& file);

  // Makes the objects and returns their root. All fields are filled before the objects wake, parents first. Throws an
  // error that names the file and the unknown type, field or path; no object remains then. With `isHidden`, the root is
  // inactive whatever the file says, so that nothing wakes yet.
  SceneObject& Instantiate(SceneObject* parent = nullptr, bool isHidden = false) const;
  // Makes the objects only for the call of `look`: they stay outside the world and never wake. Throws as Instantiate
  // does.
  void Examine(FunctionRef<void(SceneObject& root)> look) const;

  std::string name;
  bool active = true;
  int layer = 0;
  Vector3 position, rotation, scale{1, 1, 1};
  std::vector<JsonPart> components;
  std::vector<Ref<Template>> children;

 private:
  friend class Scene;
  struct Parts {
    std::vector<std::pair<Component*, const JsonPart*>> components;
    int objects = 0;
  };
  Ref<SceneObject> Build(const JsonPart::Finder* findAsset = nullptr) const;
  void BuildInto(SceneObject& object, Parts& parts) const;
  Counted* FindPart(SceneObject& root, std::string_view path, const TypeInfo& type) const;

  mutable std::string path;  // from the root of the file; known once the root was built
};
DESCRIBE_CLASS(Template)

}  // namespace Mordane::Engine
