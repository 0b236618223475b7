#include "mordane/presentation/scene/TerrainDetailLayer.h"

#include <numeric>

#include "mordane/engine/Application.h"
#include "mordane/math/FightMathUtils.h"
#include "mordane/presentation/cameras/CameraManager.h"

namespace Mordane {

void TerrainDetailLayer::OnEnable() {
  if (!Application::device.supportsInstancing) SetEnabled(false);
  InitBatchRendererGroup();
}

void TerrainDetailLayer::InitBatchRendererGroup() {
  if (!Application::device.supportsInstancing || rendererGroup || !detailData) return;
  rendererGroup.emplace([this](BatchCulling& request) -> ParallelJob& { return StartCulling(request); });
  for (const Ref<GrassGroupData>& group : detailData->grassGroupDatas)
    if (group)
      for (const GrassData& block : group->grassDatas) AddBatches(*group, block);
}

void TerrainDetailLayer::AddBatches(const GrassGroupData& group, const GrassData& block) {
  const Matrix4 toWorld = LocalToWorld(GetSceneObject());
  InstanceBatch shared;
  shared.material = group.sharedMaterial;
  shared.layer = detailData->grassLayer;
  shared.bounds = {toWorld.MultiplyPoint(block.localBounds.center), toWorld.MultiplyVector(block.localBounds.extents)};
  shared.properties = block.GetPropertyBlock();
  shared.owner = &GetSceneObject();
  for (int i = 0; i < block.GetInstanceCount(); ++i) shared.matrices.push_back(toWorld * block.GetMatrix(i));

  for (int level = 0; level < group.GetLodLevels(); ++level) {
    shared.mesh = ElementAt(group.meshGroup, level);
    if (!shared.mesh) continue;
    rendererGroup->AddBatch(New<InstanceBatch>(shared));
    const float from = group.GetMinDistance(level), to = group.GetMaxDistance(level);
    cullingParams.push_back({shared.bounds.center, from * from, to * to});
  }
}

void TerrainDetailLayer::DestroyBatchRendererGroup() {
  job.Complete();
  rendererGroup.reset();
  cullingParams.clear();
}

void TerrainDetailLayer::ReinitBatchRendererGroup() {
  DestroyBatchRendererGroup();
  InitBatchRendererGroup();
}

ParallelJob& TerrainDetailLayer::StartCulling(BatchCulling& request) {
  const SceneObject* const target = CameraManager::FindFollowTarget();
  cameraTargetPosition = target ? target->GetPosition() : Vector3{};
  culling = &request;
  job.Schedule(static_cast<int>(cullingParams.size()), 32);
  return job;
}

void TerrainDetailLayer::CullBatch(int index) const {
  const CullData& data = cullingParams[static_cast<size_t>(index)];
  BatchCulling::Visibility& batch = culling->batches[static_cast<size_t>(index)];
  const float distanceSqr = FightMathUtils::SqrDistance2D(data.position, cameraTargetPosition);
  batch.visibleCount =
      data.minDistanceSqr <= distanceSqr && distanceSqr < data.maxDistanceSqr ? batch.instanceCount : 0;
  const auto first = culling->visibleIndices.begin() + batch.offset;
  std::iota(first, first + batch.visibleCount, 0);
}

}  // namespace Mordane
