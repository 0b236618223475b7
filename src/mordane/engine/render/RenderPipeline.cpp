/*
 * Draws the active base cameras once per frame, each followed by the active overlays of its stack.
 * For one camera, the handlers come first, then the features queue their passes, the target is
 * cleared, the record takes in the camera, and the passes run last. A RenderContext carries the
 * queue and the optional record through these steps. The draw calls on it write only to that
 * record, so without one they have no effect.
 */
#include "mordane/engine/render/RenderPipeline.h"

#include <cstring>

#include "mordane/engine/Log.h"
#include "mordane/engine/objects/World.h"
#include "mordane/engine/render/FrameRecord.h"
#include "mordane/engine/render/Layers.h"

namespace Mordane::Engine {

namespace {

// Takes over the feature's settings when it is made. A tag or mask changed later has no effect
// until Create makes a new pass.
struct RenderObjectsPass final : RenderPass {
  explicit RenderObjectsPass(const RenderObjectsFeature& feature)
      : RenderPass(feature.event),
        tag(feature.passTag),
        layerMask(feature.layerMask),
        material(feature.overrideMaterial) {}
  void Execute(RenderContext& context) override { context.DrawOpaqueObjects(tag, layerMask, material.Get()); }

  std::string tag;
  int layerMask;
  Ref<Material> material;
};

void Clear(const Camera& camera) {
  if (!camera.targetTexture || camera.clearFlags > CameraClearFlags::SolidColor) return;
  // Rounds to the nearest byte: 0.5 gives 128. Parts above 1 give 255, and negative ones or NaN
  // give 0.
  const auto byte = [](float part) { return static_cast<uint8_t>(part > 0 ? std::min(part, 1.0f) * 255 + 0.5f : 0); };
  const Color& color = camera.backgroundColor;
  const uint8_t pixel[] = {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
  std::vector<uint8_t>& pixels = camera.targetTexture->pixels;
  for (size_t i = 0; i < pixels.size(); i += 4) std::memcpy(&pixels[i], pixel, 4);
}

}  // namespace

void RenderContext::Enqueue(RenderPass& pass) {
  // Inserting before the first later event keeps equal events in call order: with 300 and 500
  // queued, another 300 lands between them.
  passes.insert(std::ranges::find_if(passes, [&](const auto& one) { return one->event > pass.event; }), &pass);
}

void RenderContext::DrawFullScreen(std::string_view tag, const Material& material) {
  if (record) record->passes.push_back({std::string(tag), event, material, {}});
}

void RenderContext::DrawOpaqueObjects(std::string_view tag, int layerMask, const Material* material) {
  if (!record) return;
  CameraRecord::Pass pass{std::string(tag), event, material ? *material : Material(), {}};
  // Picks from the draws already in the record; any added afterwards are not drawn again.
  for (const CameraRecord::Draw& draw : record->draws)
    if (draw.renderer && draw.queue <= Material::LastOpaqueQueue &&
        Layers::Contains(layerMask, draw.renderer->GetSceneObject().GetLayer()))
      pass.renderers.push_back(draw.renderer);
  record->passes.push_back(std::move(pass));
}

void RenderObjectsFeature::Create() { pass = New<RenderObjectsPass>(*this); }

RenderPipeline& RenderPipeline::Get() {
  static RenderPipeline& pipeline = []() -> RenderPipeline& {
    World::AddStep(World::Stage::Input, [] { FrameRecord::cameras.clear(); });
    World::AddStep(World::Stage::Render, [] { Get().RenderFrame(); });
    World::AddStep(World::Stage::Clear, [] {
      // Resets the object in place, so references from Get stay valid. Handlers and features go,
      // too.
      Get() = {};
      FrameRecord::cameras.clear();
    });
    return *new RenderPipeline;  // never freed: its users may outlive other statics
  }();
  return pipeline;
}

int RenderPipeline::AddCameraHandler(std::function<void(RenderContext&)> handler) {
  // Not reset with the pipeline, so an old id cannot remove a handler that was added after a
  // clear.
  static int lastId = 0;
  handlers[++lastId] = std::move(handler);
  return lastId;
}

void RenderPipeline::RenderFrame() {
  for (const Ref<Camera>& base : Camera::GetAll()) {
    if (!base || !base->IsActiveAndEnabled() || base->renderType != CameraRenderType::Base) continue;
    Render(*base, false, false);
    for (const Ref<Camera>& overlay : std::vector(base.Raw()->cameraStack))
      if (overlay && overlay->IsActiveAndEnabled() && overlay->renderType == CameraRenderType::Overlay)
        Render(*overlay, true, false);
  }
}

void RenderPipeline::Render(Camera& camera, bool isOverlay, bool isByHand) {
  // A handler may draw another camera, but drawing the same one again would recurse without end.
  if (std::ranges::count(drawing, &camera)) return LogError(camera.Label() + " is drawing already");
  drawing.push_back(&camera);
  std::optional<CameraRecord> record;
  if (FrameRecord::isOn) record.emplace();
  RenderContext context(camera, isOverlay, record ? &*record : nullptr);

  const auto label = [&] { return camera.Label(); };
  for (auto handler = handlers.begin(); handler != handlers.end();) {  // a handler may remove any handler
    const int id = handler->first;
    Guard(label, [&, call = handler->second] { call(context); });
    // Searching by id works even if the handler has erased itself or its neighbours: if 1 removes
    // 2, the search goes on at 3.
    handler = handlers.upper_bound(id);
  }
  for (const Ref<RenderFeature>& feature : std::vector(features))
    if (feature && feature->isActive) Guard(label, [&] { feature->AddRenderPasses(context); });
  if (!isOverlay) Clear(camera);
  if (record)
    record->Take(camera, isOverlay ? CameraRecord::Overlay : isByHand ? CameraRecord::ByHand : CameraRecord::Base);
  // The queue is emptied first, so a pass that is enqueued by a running pass does not disturb this
  // loop and is not run.
  for (const Ref<RenderPass>& pass : std::exchange(context.passes, {})) {
    context.event = pass->event;
    Guard(label, [&] { pass->Execute(context); });
  }

  if (record) FrameRecord::cameras.push_back(std::move(*record));
  drawing.pop_back();
}

}  // namespace Mordane::Engine
