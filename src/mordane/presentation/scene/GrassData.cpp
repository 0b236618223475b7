#include "mordane/presentation/scene/GrassData.h"

#include "mordane/engine/Strings.h"

namespace Mordane {

template <class T>
static bool Has(const std::vector<T>& list, int index) {
  return index >= 0 && index < std::ssize(list);
}

template <class T>
static void SetOrAdd(std::vector<T>& list, int index, T value) {
  (Has(list, index) ? list[static_cast<size_t>(index)] : list.emplace_back()) = std::move(value);
}

static int IndexWhere(const auto& list, auto fits) {
  const auto found = std::ranges::find_if(list, fits);
  return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

List<Vector4> GrassData::GetColors() const {
  List<Vector4> colors;
  if (originColors.IsAbsent() || lightmapColors.IsAbsent()) return colors;
  colors.MarkGiven();
  for (size_t i = 0; i < std::min(originColors.size(), lightmapColors.size()); ++i) {
    const Vector4 &painted = originColors[i], &light = lightmapColors[i];
    const auto baked = [&](float Vector4::* part) {
      return std::pow(painted.*part * light.*part * (painted.w * light.w * 1.5f), 2.2f);
    };
    colors.push_back({baked(&Vector4::x), baked(&Vector4::y), baked(&Vector4::z), 1});
  }
  return colors;
}

PropertyBlock GrassData::GetPropertyBlock() const {
  const List<Vector4> colors = GetColors();
  if (colors.IsAbsent() || colors.size() != localPositions.size()) return {};
  return {{"_Color", colors}};
}

Matrix4 GrassData::GetMatrix(int instance) const {
  const Quaternion& q = ElementAt(localRotations, instance);
  const float length = std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
  return Matrix4::Place(ElementAt(localPositions, instance),
                        length > 0 ? Quaternion{q.x / length, q.y / length, q.z / length, q.w / length} : Quaternion{},
                        Has(localScales, instance) ? ElementAt(localScales, instance) : Vector3{1, 1, 1});
}

int GrassGroupData::GetTotalInstanceCount() const {
  int count = 0;
  for (const GrassData& block : grassDatas) count += block.GetInstanceCount();
  return count;
}

float GrassGroupData::GetMaxDistance(int lodLevel) const {
  if (meshGroup.size() == 1 && !lodMetrics.empty()) return lodMetrics.back();
  return Has(lodMetrics, lodLevel) ? ElementAt(lodMetrics, lodLevel) : std::numeric_limits<float>::infinity();
}

void GrassGroupData::SetGrassData(int i, GrassData data) { SetOrAdd(grassDatas, i, std::move(data)); }

int GrassGroupData::FindGrassIndex(int ix, int iz) const {
  return IndexWhere(grassDatas, [&](const GrassData& block) { return block.ix == ix && block.iz == iz; });
}

static int SumWithLods(const TerrainDetailData& data, int (GrassGroupData::*count)() const) {
  int sum = 0;
  for (const Ref<GrassGroupData>& group : data.grassGroupDatas)
    if (group) sum += (*group.*count)() * group->GetLodLevels();
  return sum;
}
int TerrainDetailData::GetTotalGrassInstancesWithLods() const {
  return SumWithLods(*this, &GrassGroupData::GetTotalInstanceCount);
}
int TerrainDetailData::GetTotalGrassBlocksWithLods() const {
  return SumWithLods(*this, &GrassGroupData::GetBlockCount);
}

int TerrainDetailData::FindGrassGroupIndex(const std::string& brushName) const {
  if (brushName.empty()) return -1;
  const std::string wanted = ToLower(brushName);
  return IndexWhere(grassGroupDatas, [&](const auto& group) { return group && ToLower(group->brushName) == wanted; });
}

void TerrainDetailData::SetGrassGroup(int i, Ref<GrassGroupData> groupData) {
  SetOrAdd(grassGroupDatas, i, std::move(groupData));
}

void TerrainDetailData::RemoveGrassGroup(int i) {
  if (Has(grassGroupDatas, i)) grassGroupDatas.erase(grassGroupDatas.begin() + i);
}

}  // namespace Mordane
