#pragma once
#include "mordane/engine/render/RenderPipeline.h"

namespace Mordane::Engine {

// What one camera would have drawn, with all values as they were at that time.
struct CameraRecord {
  enum Kind { Base, Overlay, ByHand };
  struct Draw {
    Ref<Renderer> renderer;
    std::vector<Material> materials;
    int queue = Material::OpaqueQueue;  // of its first material
  };
  struct Batch {
    Ref<const struct InstanceBatch> batch;
    std::vector<int> visibleIndices;
  };
  struct Pass {
    std::string tag;
    int event;
    Material material;
    std::vector<Ref<Renderer>> renderers;  // empty if the pass covers the whole target
  };

  const Draw* Find(const SceneObject& object) const;  // the draw of the renderer on this object, or null
  const Pass* FindPass(std::string_view tag) const;
  // For the pipeline: records the camera, the values for all shaders, and the draws.
  void Take(const Camera& drawing, Kind itsKind);

  std::string camera;  // name of its object
  Kind kind = Base;
  Ref<RenderTexture> target;  // null means the screen
  CameraClearFlags clearFlags = CameraClearFlags::Skybox;
  int cullingMask = 0;
  Matrix4 view, projection;
  bool invertsCulling = false;
  Material globals;
  Fog fog;
  std::vector<Draw> draws;     // by queue, then in the order of the scene
  std::vector<Batch> batches;  // those with visible instances
  std::vector<Pass> passes;
};

// The record of the last frame, for tests and tools. It costs nothing until it is switched on.
class FrameRecord {
 public:
  static void SwitchOn(bool records) { isOn = records; }
  // Throws if no camera of this name has drawn.
  static const CameraRecord& Of(std::string_view camera);
  static inline std::vector<CameraRecord> cameras;  // in the order in which they drew

 private:
  friend class RenderPipeline;
  static inline bool isOn = false;
};

}  // namespace Mordane::Engine
