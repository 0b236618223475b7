#pragma once
#include "mordane/engine/render/Renderer.h"

namespace Mordane::Engine {

DESCRIBE_ENUM(PrimitiveType, int32_t, Sphere = 0, Capsule = 1, Cylinder = 2, Cube = 3, Plane = 4, Quad = 5)

// Plain shapes around their object, 1 m wide. Capsule and cylinder are 2 m tall; the plane lies flat and is 10 m wide;
// the quad stands upright and faces -z. Scene files can use them as meshes by name: "mesh": "Cube".
struct Primitives {
  static Ref<Mesh> MakeMesh(PrimitiveType type);
  static Ref<Mesh> FindMesh(std::string_view name);  // null for any other name
  static SceneObject& Create(PrimitiveType type);    // with a renderer and a collider
};
DESCRIBE_CLASS(Primitives)

// The renderers below its object that never move, and may be drawn together.
class StaticBatch final : public Component {
 public:
  // Puts all renderers that are active below `root` now into one batch, which it adds to `root`.
  static StaticBatch& Combine(SceneObject& root);
  std::vector<Ref<MeshRenderer>> renderers;
};
DESCRIBE_CLASS(StaticBatch)

}  // namespace Mordane::Engine
