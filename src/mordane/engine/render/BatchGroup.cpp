/*
 * Lets a group of instance batches take part in the drawing of each camera: the handler runs the
 * cull job, waits for it, and records the visible instances of each batch.
 */
#include "mordane/engine/render/BatchGroup.h"

#include "mordane/engine/render/FrameRecord.h"
#include "mordane/engine/render/Layers.h"

namespace Mordane::Engine {

BatchGroup::BatchGroup(Cull itsCull)
    : cull(std::move(itsCull)),
      handlerId(RenderPipeline::Get().AddCameraHandler([this](RenderContext& context) { Draw(context); })) {}

BatchGroup::~BatchGroup() { RenderPipeline::Get().RemoveCameraHandler(handlerId); }

void BatchGroup::AddBatch(Ref<const InstanceBatch> batch) {
  std::vector<int>& indices = culling.visibleIndices;
  // Each batch owns a fixed stretch of the index list. Batches of 3 and 5 instances get offsets 0
  // and 3, and 8 indices in all.
  culling.batches.push_back({static_cast<int>(indices.size()), static_cast<int>(batch->matrices.size()), 0});
  indices.resize(indices.size() + batch->matrices.size());
  batches.push_back(std::move(batch));
}

void BatchGroup::Draw(RenderContext& context) {
  cull(culling).Complete();
  if (!context.record) return;
  for (size_t i = 0; i < batches.size(); ++i) {
    const BatchCulling::Visibility& visibility = culling.batches[i];
    if (visibility.visibleCount == 0 || !batches[i]->owner ||
        !Layers::Contains(context.camera.cullingMask, batches[i]->layer))
      continue;
    const auto first = culling.visibleIndices.begin() + visibility.offset;
    // Copies the indices, because the next camera's job fills the same list again.
    context.record->batches.push_back({batches[i], {first, first + visibility.visibleCount}});
  }
}

}  // namespace Mordane::Engine
