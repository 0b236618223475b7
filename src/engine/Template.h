#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/SceneObject.h"

namespace engine {

// A tree of scene objects as a JSON file tells it:
//   {"name": "Dog", "active": true, "layer": 0, "position": [0, 0, 0], "rotation": [0, 90, 0], "scale": [1, 1, 1],
//    "components": [{"type": "Rotate", ...fields}], "children": [...]}
// A field that refers to a scene object or component holds its path inside the template. Errors name the file and the type
// or field that is unknown; then no object is made.
class Template : public Counted {
 public:
  static Ref<Template> Parse(std::string_view json, const std::string& file);
  ~Template() override;

  // Builds all objects, fills their fields, then wakes them, parents first.
  SceneObject& Instantiate(SceneObject* parent = nullptr) const;
  const std::string& GetName() const;

 private:
  struct Content;
  std::unique_ptr<Content> content;
};
DESCRIBE_CLASS(Template)

}  // namespace engine
