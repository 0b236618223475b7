#include "mordane/engine/render/FrameRecord.h"

#include "mordane/engine/render/Layers.h"

namespace Mordane::Engine {

const CameraRecord::Draw* CameraRecord::Find(const SceneObject& object) const {
  const auto found = std::ranges::find_if(
      draws, [&](const Draw& draw) { return draw.renderer && &draw.renderer->GetSceneObject() == &object; });
  return found == draws.end() ? nullptr : &*found;
}

const CameraRecord::Pass* CameraRecord::FindPass(std::string_view tag) const {
  const auto found = std::ranges::find(passes, tag, &Pass::tag);
  return found == passes.end() ? nullptr : &*found;
}

void CameraRecord::Take(const Camera& drawing, Kind itsKind) {
  const RenderPipeline& pipeline = RenderPipeline::Get();
  camera = drawing.GetSceneObject().GetName();
  kind = itsKind;
  target = drawing.targetTexture;
  clearFlags = drawing.clearFlags;
  cullingMask = drawing.cullingMask;
  view = drawing.GetWorldToCameraMatrix();
  projection = drawing.GetProjectionMatrix();
  invertsCulling = pipeline.invertsCulling;
  globals = pipeline.globals;
  fog = pipeline.fog;

  std::map<int, std::vector<Draw>> byQueue;
  for (const Ref<SceneObject>& root : SceneObject::Roots())
    for (Renderer* renderer : root->GetComponentsInChildren<Renderer>()) {
      if (!renderer->IsEnabled() || !Layers::Contains(cullingMask, renderer->GetSceneObject().GetLayer())) continue;
      Draw draw{renderer, {}};
      for (const Ref<Material>& material : renderer->GetShownMaterials())
        draw.materials.push_back(material ? *material : Material());
      if (!draw.materials.empty()) draw.queue = draw.materials.front().renderQueue;
      byQueue[draw.queue].push_back(std::move(draw));
    }
  for (auto& [queue, some] : byQueue) std::ranges::move(some, std::back_inserter(draws));
}

const CameraRecord& FrameRecord::Of(std::string_view camera) {
  const auto found = std::ranges::find(cameras, camera, &CameraRecord::camera);
  if (found == cameras.end()) throw std::out_of_range("no camera '" + std::string(camera) + "' has drawn");
  return *found;
}

}  // namespace Mordane::Engine
