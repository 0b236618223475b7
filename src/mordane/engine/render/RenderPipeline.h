#pragma once
#include "mordane/engine/render/Camera.h"
#include "mordane/engine/render/Renderer.h"

// The render loop. For each camera in each frame, the handlers are called, the features queue their passes, the
// renderers and batches are drawn, and the passes run. FrameRecord records the result.
namespace Mordane::Engine {

struct CameraRecord;
class RenderPass;

// The drawing of one camera.
class RenderContext {
 public:
  void Enqueue(RenderPass& pass);  // passes run in order of `event`, equal ones in the order of these calls
  // For passes: draws the material over the camera's whole target, without clearing it.
  void DrawFullScreen(std::string_view tag, const Material& material);
  // For passes: draws the opaque renderers on these layers once more, all with this material.
  void DrawOpaqueObjects(std::string_view tag, int layerMask, const Material* material);

  Camera& camera;
  const bool isOverlay;        // it draws on top of a base camera
  CameraRecord* const record;  // null while nothing is recorded

 private:
  friend class RenderPipeline;
  RenderContext(Camera& drawing, bool onTop, CameraRecord* into) : camera(drawing), isOverlay(onTop), record(into) {}
  std::vector<Ref<RenderPass>> passes;
  int event = 0;  // of the pass that runs
};

class RenderPass : public Counted {
 public:
  static constexpr int AfterOpaques = 300;
  explicit RenderPass(int itsEvent) : event(itsEvent) {}
  virtual void Execute(RenderContext& context) = 0;

  const int event;  // its place among the passes of a camera
};

// Adds passes to each camera, while it is active and in the pipeline's list.
class RenderFeature : public Counted {
 public:
  virtual void Create() = 0;  // makes its passes from its settings
  virtual void AddRenderPasses(RenderContext& context) = 0;

  bool isActive = true;
};

// Draws the opaque objects of some layers once more, with one material.
class RenderObjectsFeature final : public RenderFeature {
 public:
  void Create() override;
  void AddRenderPasses(RenderContext& context) override { context.Enqueue(*pass); }

  std::string passTag;
  int event = RenderPass::AfterOpaques;
  int layerMask = 0;
  Ref<Material> overrideMaterial;

 private:
  Ref<RenderPass> pass;
};

DESCRIBE_ENUM(FogMode, int32_t, Linear = 1, Exponential = 2, ExponentialSquared = 3)

struct Fog {
  bool isOn = false;
  Color color;
  FogMode mode = FogMode::Exponential;
  float density = 0.01f, startDistance = 0, endDistance = 300;
};

// Settings for all cameras. They return to these values when the world is cleared.
class RenderPipeline {
 public:
  static RenderPipeline& Get();  // from the first call on, frames are drawn

  // The handler runs before each camera draws, until it is removed by its id. It may add what it draws to the record.
  int AddCameraHandler(std::function<void(RenderContext&)> handler);
  void RemoveCameraHandler(int id) { handlers.erase(id); }

  Material globals;  // keywords and values that every shader reads
  Fog fog;
  Color ambientLight{0.2f, 0.2f, 0.2f, 1};
  std::vector<Ref<RenderFeature>> features;
  bool invertsCulling = false;  // draws the back faces, as a mirror needs it
  bool supportsHdr = false;
  bool requiresOpaqueTexture = false;  // shaders may read a copy of the picture after the opaque objects
  int targetFrameRate = -1;            // -1 means no limit
  int qualityLevel = 0;
  int maximumShaderLod = std::numeric_limits<int>::max();

 private:
  friend class Camera;
  void RenderFrame();
  void Render(Camera& camera, bool isOverlay, bool isByHand);

  std::map<int, std::function<void(RenderContext&)>> handlers;
  std::vector<const Camera*> drawing;  // several, since a handler may make another camera draw
};

}  // namespace Mordane::Engine
