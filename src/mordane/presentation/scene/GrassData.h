#pragma once
#include "mordane/engine/render/BatchGroup.h"
#include "mordane/foundation/Modules.h"

// The painted grass of a scene, as its file holds it: by brush, and cut into square blocks.
namespace Mordane {

DESCRIBE_ENUM(GrassType, int32_t, Stereo = 0, Slice = 1)

// One block. Its lists have an element for each instance, in the coordinates of the layer's object.
struct GrassData {
  int GetInstanceCount() const { return static_cast<int>(localPositions.size()); }
  // Returns the painted colors in the light of the scene. Absent if either list is.
  List<Vector4> GetColors() const;
  PropertyBlock GetPropertyBlock() const;  // with those colors, if each instance has one
  Matrix4 GetMatrix(int instance) const;   // without a rotation or scale it stands as its mesh does

  int ix = 0, iz = 0;  // its place in the grid
  std::vector<Vector3> localPositions, localScales;
  std::vector<Quaternion> localRotations;
  Vector3 position;
  Bounds localBounds;
  List<Vector4> originColors, lightmapColors;
};
DESCRIBE(GrassData, ix, iz, localPositions, localScales, localRotations, position, localBounds, originColors,
         lightmapColors)

// All that one brush has painted.
struct GrassGroupData : Counted {
  int GetBlockCount() const { return static_cast<int>(grassDatas.size()); }
  int GetLodLevels() const { return static_cast<int>(meshGroup.size()); }
  int GetTotalInstanceCount() const;
  // A level of detail is shown from its minimum distance to just below its maximum.
  float GetMinDistance(int lodLevel) const { return ElementAt(lodMetrics, lodLevel - 1); }
  float GetMaxDistance(int lodLevel) const;

  void AddGrassData(GrassData data) { grassDatas.push_back(std::move(data)); }
  void SetGrassData(int i, GrassData data);  // adds it if there is no such block
  void SetGrassData(const GrassData& data) { SetGrassData(FindGrassIndex(data.ix, data.iz), data); }
  int FindGrassIndex(int ix, int iz) const;  // or -1

  std::string brushName;
  std::vector<Ref<Mesh>> meshGroup;  // by level of detail; one may be missing
  std::vector<float> lodMetrics;     // distances between the levels
  Ref<Material> sharedMaterial;
  std::vector<GrassData> grassDatas;
};
DESCRIBE(GrassGroupData, brushName, meshGroup, lodMetrics, sharedMaterial, grassDatas)

struct TerrainDetailData : Counted {
  int GetTotalGrassInstancesWithLods() const;
  int GetTotalGrassBlocksWithLods() const;

  int FindGrassGroupIndex(const std::string& brushName) const;  // ignores upper and lower case; or -1
  void SetGrassGroup(int i, Ref<GrassGroupData> groupData);     // adds it if there is no such group
  void RemoveGrassGroup(int i);
  void ClearGrassGroup() { grassGroupDatas.clear(); }

  int version = 0;
  std::vector<Ref<GrassGroupData>> grassGroupDatas;  // one may be missing
  int grassLayer = 0;                                // see Layers
};
DESCRIBE(TerrainDetailData, version, grassGroupDatas, grassLayer)

// A block as a component of its own, as painting tools keep it. Nothing draws it.
class Grass final : public Component {
 public:
  static inline bool SupportsCpuBillboard = true, HasMainLight = true;

  int GetInstanceCount() const { return static_cast<int>(m_Matrices.size()); }
  PropertyBlock GetPropertyBlock() const { return {{"_Color", m_Colors}}; }
  Bounds GetBlockBounds() const { return {m_Pos, {m_fSize, m_fSize, m_fSize}}; }
  bool ShouldCull() const { return lodLevel == -1; }

  int m_Version = 0;
  Ref<Mesh> m_Mesh, m_LodMesh;
  Ref<Material> m_Material;
  std::vector<Matrix4> m_Matrices;
  std::vector<Vector4> m_Colors;
  std::vector<Vector3> m_LocalScales;
  bool m_GpuBillboard = false, m_CpuBillboard = false;
  Vector3 m_Pos;
  float m_fSize = 0;  // half of a side
  Vector2 m_rectSize;
  float cullMetric = 80, cullCosAngle = -0.5f, lod1Metric = 50, shadowMetric = 50;
  int lodLevel = 0;
};
DESCRIBE(Grass, m_Version, m_Mesh, m_LodMesh, m_Material, m_Matrices, m_Colors, m_LocalScales, m_GpuBillboard,
         m_CpuBillboard, m_Pos, m_fSize, m_rectSize, cullMetric, cullCosAngle, lod1Metric, shadowMetric, lodLevel)

}  // namespace Mordane
