#pragma once
#include "engine/Renderer.h"

namespace engine {

// Sees the renderers on the layers of its mask. It looks at nothing: all of them count as in sight.
class Camera : public Component {
 public:
  int cullingMask = -1;  // a bit for each layer of scene objects
};
DESCRIBE(Camera, cullingMask)

// What one camera would draw in a frame.
struct CameraRecord {
  struct Draw {
    Ref<Renderer> renderer;
    std::vector<Material> materials;  // as they were then
  };
  std::string camera;  // name of its object
  std::vector<Draw> draws;

  // Of the renderer on this object, or none.
  const Draw* Find(const SceneObject& object) const;
};

// The record of the last frame, for tests and tools. It costs nothing until somebody switches it on.
class FrameLog {
 public:
  static void SwitchOn(bool isOn);
  // Throws when no active camera has this name.
  static const CameraRecord& Of(std::string_view camera);
  static inline std::vector<CameraRecord> cameras;
};

}  // namespace engine
