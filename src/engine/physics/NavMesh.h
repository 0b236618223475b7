#pragma once
#include "engine/render/Renderer.h"

// Navigation meshes that are built from the shapes of a scene.
namespace engine {

// Hilly ground: heights on a square grid that begins at its object and reaches along +x and +z.
struct TerrainData : Counted {
  Vector3 size;                // its y is the height of a 1
  int resolution = 0;          // points on a side
  std::vector<float> heights;  // 0 to 1, row by row along z; those left out are 0
};
DESCRIBE(TerrainData, size, resolution, heights)

// It never turns or scales with its object.
class Terrain final : public Component {
 public:
  Ref<TerrainData> terrainData;
};
DESCRIBE(Terrain, terrainData)

// A shape to walk on or around: a mesh, a terrain or, with neither, nothing.
struct NavMeshSource {
  // Empty when the object has no such shape.
  static NavMeshSource OfMesh(const SceneObject& object, int area, Component& component);
  static NavMeshSource OfTerrain(const SceneObject& object, int area, Component& component);
  bool IsEmpty() const { return !mesh && !terrain; }

  Ref<Mesh> mesh;
  Ref<TerrainData> terrain;
  Matrix4 place;
  int area = 0;              // 0 to 31
  Ref<Component> component;  // from which it came
};

// Makes the mesh and the terrain of its object sources of area 0.
class NavMeshSourceTag final : public Component {
 public:
  static std::vector<NavMeshSource> Collect();  // of all enabled tags
};
DESCRIBE(NavMeshSourceTag)

// Where a walker 1 m wide and 2 m tall can stand: slopes up to 45 degrees, steps up to 0.4 m. Patches below 8 square
// metres that lead nowhere are left out; a larger one inside a tall block stays, as an island. It counts once it was
// added to Navigation.
class NavMeshData final : public Counted {
 public:
  // An upright prism that is cut out: the corners of its floor, all at its lowest height, and its top.
  struct Hole {
    std::vector<Vector3> corners;
    float top;
    bool operator==(const Hole&) const = default;
  };

  NavMeshData();
  ~NavMeshData() override;

  // From what lies inside the box, in place of what it had. A broken source throws, and then nothing has changed.
  void Build(const std::vector<NavMeshSource>& sources, const Bounds& box);
  // The sources as they are now; the mesh changes before the agents walk next.
  void BuildLater(const std::vector<NavMeshSource>& sources, const Bounds& box);
  void Refresh(const std::vector<Hole>& holes);  // builds anew if that is due, or if these are other holes
  bool IsEmpty() const;

  std::optional<Vector3> Sample(const Vector3& position, float distance, int areaMask);
  // The corners of the shortest way between the walkable points nearest to the two, without the first. Where the end
  // can't be reached it leads as near as it can. Empty when the start is further than `reach` from the mesh.
  std::vector<Vector3> FindPath(const Vector3& from, const Vector3& to, float reach, int areaMask);

 private:
  std::unique_ptr<struct NavGeometry> geometry;
  std::unique_ptr<struct NavPolygons> polygons;
  std::vector<Hole> holes;
  bool isBuildDue = false;
};

}  // namespace engine
