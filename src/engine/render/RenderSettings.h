#pragma once
#include "engine/math/VectorTypes.h"

// The settings of the render pipeline, for scripts.
namespace engine {

struct QualitySettings {
  static int GetQualityLevel();
  static void SetQualityLevel(int level);
};
DESCRIBE_CLASS(QualitySettings)

// Fog and ambient light.
struct RenderSettings {
  static class RenderPipeline& GetPipeline();
};
DESCRIBE_CLASS(RenderSettings)

}  // namespace engine
