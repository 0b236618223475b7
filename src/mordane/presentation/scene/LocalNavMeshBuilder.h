#pragma once
#include "mordane/engine/physics/NavMesh.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Ground that a level opens later: a bridge, a passage. Its object is active only for the moment of a bake.
class LocalNavMeshSourceTag final : public Component {
 public:
  NavMeshSource GetNavMeshBuildSource();  // the terrain of its object, else its mesh; empty if disabled

  int Area = 0;
};
DESCRIBE(LocalNavMeshSourceTag, Area)

// Builds the navigation mesh of a level when it is enabled, from all objects with a NavMeshSourceTag inside a box.
// Removes the mesh when it is disabled.
class LocalNavMeshBuilder final : public Component {
 public:
  void UpdateNavMesh(bool asyncUpdate);  // builds the mesh again, without what Bake has added

  // Adds the tag of this object, or the first one below it, to DynamicNavMeshSourceTags.
  void AddNavMeshSourceTag(SceneObject& source);
  // Adds the ground of DynamicNavMeshSourceTags to the mesh, and deactivates their objects. The key B does it too.
  void Bake();

  Bounds QuantizedBounds() const;  // the box; its center snaps to a grid of a tenth of its size
  static Vector3 Quantize(const Vector3& v, const Vector3& quant);

  void OnEnable() override;
  void Update() override;
  void OnDisable() override;

  Ref<SceneObject> Tracked;  // center of the box; null means its own object
  Vector3 Size{80, 20, 80};
  std::vector<Ref<LocalNavMeshSourceTag>> DynamicNavMeshSourceTags;

 private:
  std::vector<NavMeshSource> m_Sources;
  Ref<NavMeshData> m_NavMesh;
};
DESCRIBE_CLASS(LocalNavMeshBuilder)

}  // namespace Mordane
