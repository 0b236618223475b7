#pragma once
#include "mordane/engine/render/RenderPipeline.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

class SceneEnvironment;

// Draws the outline material of the scene over the whole picture.
class OpaqueOutlinePass final : public RenderPass {
 public:
  static constexpr std::string_view RenderOpaqueOutlineTag = "Render Opaque Outline";
  using RenderPass::RenderPass;

  static void SetOutlineWidth(float width);  // takes effect with the next camera
  // Fog for the outlines is switched on or off only when their material changes.
  void Setup(const SceneEnvironment& environment);
  void Execute(RenderContext& context) override;

 private:
  Ref<Material> m_OutlineMaterial;
  bool m_EnableFog = false;
};

// Adds that pass to each camera except overlays, while the live scene has an outline material.
class OpaqueOutlineFeature final : public RenderFeature {
 public:
  void Create() override { m_OutlinePass = New<OpaqueOutlinePass>(Event); }
  void AddRenderPasses(RenderContext& context) override;

  int Event = RenderPass::AfterOpaques;

 private:
  Ref<OpaqueOutlinePass> m_OutlinePass;
};

}  // namespace Mordane
