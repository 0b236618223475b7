#include "mordane/engine/render/Primitives.h"

#include "mordane/engine/physics/Physics.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

// Rotates an outline of (radius, height), given from top to bottom, about the up axis.
static void Turn(Mesh& mesh, const std::vector<Vector2>& outline, int sides) {
  for (const auto& [radius, height] : outline)
    for (int side = 0; side < sides; ++side) {
      const float angle = (static_cast<float>(side) + 0.5f) * 2 * Pi / static_cast<float>(sides);
      const int here = static_cast<int>(mesh.vertices.size()), next = here - side + (side + 1) % sides;
      mesh.vertices.push_back({std::sin(angle) * radius, height, std::cos(angle) * radius});
      if (here >= sides)
        mesh.triangles.insert(mesh.triangles.end(), {here - sides, here, next, here - sides, next, next - sides});
    }
}

// The outline of two half balls, `length` apart.
static std::vector<Vector2> RoundOutline(float length) {
  std::vector<Vector2> outline;
  for (const float half : {0.0f, 1.0f})
    for (float step = 0; step <= 4; ++step) {
      const float angle = (half + step / 4) * Pi / 2;
      outline.push_back({std::sin(angle) / 2, std::cos(angle) / 2 + (0.5f - half) * length});
    }
  return outline;
}

Ref<Mesh> Primitives::MakeMesh(PrimitiveType type) {
  const Ref<Mesh> mesh = New<Mesh>();
  const float corner = std::sqrt(0.5f);
  switch (type) {
    case PrimitiveType::Sphere: Turn(*mesh, RoundOutline(0), 16); break;
    case PrimitiveType::Capsule: Turn(*mesh, RoundOutline(1), 16); break;
    case PrimitiveType::Cylinder: Turn(*mesh, {{0, 1}, {0.5f, 1}, {0.5f, -1}, {0, -1}}, 16); break;
    case PrimitiveType::Cube: Turn(*mesh, {{0, 0.5f}, {corner, 0.5f}, {corner, -0.5f}, {0, -0.5f}}, 4); break;
    case PrimitiveType::Plane: mesh->vertices = {{-5, 0, -5}, {-5, 0, 5}, {5, 0, 5}, {5, 0, -5}}; break;
    case PrimitiveType::Quad:
      mesh->vertices = {{-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}};
      break;
    default: throw std::invalid_argument(fmt::format("there is no primitive {}", static_cast<int>(type)));
  }
  if (mesh->triangles.empty()) mesh->triangles = {0, 1, 2, 0, 2, 3};
  mesh->name = TypeOf<PrimitiveType>().enumerators[static_cast<size_t>(type)].name;
  return mesh;
}

Ref<Mesh> Primitives::FindMesh(std::string_view name) {
  for (const Enumerator& type : TypeOf<PrimitiveType>().enumerators)
    if (type.name == name) return MakeMesh(static_cast<PrimitiveType>(type.value));
  return nullptr;
}

SceneObject& Primitives::Create(PrimitiveType type) {
  const Ref<Mesh> mesh = MakeMesh(type);
  SceneObject& object = SceneObject::Create(mesh->name);
  object.AddComponent<MeshRenderer>().mesh = mesh;
  switch (type) {
    case PrimitiveType::Sphere: object.AddComponent<SphereCollider>(); break;
    case PrimitiveType::Capsule: object.AddComponent<CapsuleCollider>(); break;
    case PrimitiveType::Cube: object.AddComponent<BoxCollider>(); break;
    default: object.AddComponent<MeshCollider>();
  }
  return object;
}

StaticBatch& StaticBatch::Combine(SceneObject& root) {
  StaticBatch* batch = root.GetComponent<StaticBatch>();
  if (!batch) batch = &root.AddComponent<StaticBatch>();
  const std::vector<MeshRenderer*> found = root.GetComponentsInChildren<MeshRenderer>();
  batch->renderers.assign(found.begin(), found.end());
  return *batch;
}

SCRIPT_CLASS(Primitives, OPERATION(MakeMesh), OPERATION(Create))
SCRIPT_CLASS(StaticBatch, OPERATION(Combine), FIELD(renderers))

}  // namespace Mordane::Engine
