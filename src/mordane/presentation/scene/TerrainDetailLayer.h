#pragma once
#include "mordane/presentation/scene/GrassData.h"

namespace Mordane {

// Draws the grass of a scene while it is enabled: a batch for each block and level of detail. Worker threads choose the
// batches for each camera, by their distance on the ground from what the camera follows.
class TerrainDetailLayer final : public Component {
 public:
  void InitBatchRendererGroup();  // does nothing if there is one, or if the device lacks instancing
  void DestroyBatchRendererGroup();
  void ReinitBatchRendererGroup();  // call after the data or the object has changed

  void OnEnable() override;
  void OnDisable() override { DestroyBatchRendererGroup(); }

  Ref<TerrainDetailData> detailData;

 private:
  struct CullData {
    Vector3 position;
    float minDistanceSqr, maxDistanceSqr;
  };
  void AddBatches(const GrassGroupData& group, const GrassData& block);
  ParallelJob& StartCulling(BatchCulling& request);
  void CullBatch(int index) const;  // on a worker thread

  std::optional<BatchGroup> rendererGroup;
  std::vector<CullData> cullingParams;  // by batch
  BatchCulling* culling = nullptr;
  Vector3 cameraTargetPosition;
  ParallelJob job{[this](int index) { CullBatch(index); }};  // declared last, so that it ends before the data it reads
};
DESCRIBE(TerrainDetailLayer, detailData)

}  // namespace Mordane
