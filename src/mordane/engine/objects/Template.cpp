/*
 * Turns a tree of template nodes into scene objects in two passes. The first makes the objects and
 * their components and remembers the JSON of each component; the second fills the fields, when the
 * objects that their paths name exist. The root stays out of the world meanwhile, so Instantiate
 * joins it and settles its activity last, while Examine only lends it out and destroys it.
 */
#include "mordane/engine/objects/Template.h"

#include "mordane/engine/render/Primitives.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

Ref<Template> Template::Parse(std::string_view json, const std::string& file) {
  return FromJson<Ref<Template>>(json, file);
}

SceneObject& Template::Instantiate(SceneObject* parent, bool isHidden) const {
  const Ref<SceneObject> object = Build();
  if (isHidden) object->active = false;
  object->Join(parent);
  object->SettleActivity();
  return *object.Raw();
}

void Template::Examine(FunctionRef<void(SceneObject&)> look) const {
  const Ref<SceneObject> root = Build();
  look(*root);
  root->DestroyImmediate();
}

// Makes the objects and fills their fields, but leaves them outside the world and asleep.
Ref<SceneObject> Template::Build(const JsonPart::Finder* findAsset) const {
  const Ref<SceneObject> root = New<SceneObject>();
  try {
    Parts parts;
    root->name = name;
    BuildInto(*root, parts);
    const auto findPart = [&](std::string_view target, const TypeInfo& type) {
      Counted* found = FindPart(*root, target, type);
      // FindPart returns null for a type that is neither object nor component. A mesh is then
      // looked up among the primitives, and what is still unknown goes to the caller's finder, if
      // there is one.
      if (!found && &type == &TypeOf<Mesh>()) found = Primitives::FindMesh(target).Get();
      return found || !findAsset ? found : (*findAsset)(target, type);
    };
    const JsonPart::Finder find = findPart;
    for (const auto& [component, json] : parts.components) {
      const auto fill = [&](Input& fields) {
        try {
          ReadRecord(fields, *component->GetType(), component);
        } catch (const ValueError& error) {
          throw error.Under(component->Label());
        }
      };
      json->Read(fill, &find);
    }
    return root;
  } catch (...) {
    root->DestroyImmediate();  // frees the objects made so far
    throw;
  }
}

void Template::BuildInto(SceneObject& object, Parts& parts) const {
  constexpr int most = 100'000;  // a script may put templates into each other
  // The count is shared by the whole recursion, root included: object 100,000 passes and the next
  // one throws.
  if (++parts.objects > most) throw ValueError(name + ": a template can't have more than 100,000 objects");
  object.active = active;
  object.layer = layer;
  object.SetLocalPosition(position);
  object.localRotation = Quaternion::Euler(rotation);
  object.localScale = scale;
  object.madeFrom = this;
  for (const JsonPart& json : components)
    json.Read([&](Input& fields) {
      std::string type;
      fields.UseField("type", [&](Input& value) { ValueOf<std::string>::Read(value, type); });
      try {
        // Keeps the address of this JSON part, so the list of components must not change until
        // Build has filled the fields.
        parts.components.emplace_back(&object.AddComponent(type), &json);
      } catch (const ValueError& error) {
        throw error.Under(name);
      }
    });
  for (const Ref<Template>& node : children) {
    if (!node) throw ValueError(name + ": one of its children is null");
    const Ref<SceneObject> child = New<SceneObject>();
    child->name = node->name;
    child->Join(&object);
    // Set only once per node: below a root with an empty path, "Lod0" gets "Lod0" and its child
    // "Fire" gets "Lod0/Fire".
    if (node->path.empty()) node->path = path.empty() ? node->name : path + "/" + node->name;
    node->BuildInto(*child, parts);
  }
}

Counted* Template::FindPart(SceneObject& root, std::string_view target, const TypeInfo& type) const {
  const bool isObject = &type == &TypeOf<SceneObject>();
  if (!isObject && !type.IsA(TypeOf<Component>())) return nullptr;
  // Paths start at the root of the file, even if only this node of it is built.
  std::string_view below = target;
  bool isInside = below.substr(0, path.size()) == path;
  if (isInside && !path.empty()) {
    below.remove_prefix(path.size());
    // For the node "Lod0", the target "Lod0/Fire" leaves "/Fire" and so finds "Fire", and "Lod0"
    // leaves nothing, which is the node itself. "Lod01" leaves "1" and is outside.
    isInside = below.empty() || below.front() == '/';
    if (!below.empty()) below.remove_prefix(1);
  }
  SceneObject* object = isInside ? root.FindChild(below) : nullptr;
  if (!object) throw ValueError("there is no object '" + std::string(target) + "' in the template");
  if (isObject) return object;
  Component* component = object->FindComponent(type);
  if (!component) throw ValueError("'" + std::string(target) + "' has no " + type.name);
  return component;
}

SCRIPT_CLASS(Template, FIELD(name), FIELD(active), FIELD(layer), FIELD(position), FIELD(rotation), FIELD(scale),
             FIELD(components), FIELD(children), OPERATION(Instantiate))

}  // namespace Mordane::Engine
