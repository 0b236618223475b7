#pragma once
#include "mordane/engine/math/VectorTypes.h"

// The settings of the render pipeline, for scripts.
namespace Mordane::Engine {

// The quality level that scripts have chosen. The engine only stores it.
struct QualitySettings {
  static int GetQualityLevel();  // 0 until it is set
  static void SetQualityLevel(int level);
};
DESCRIBE_CLASS(QualitySettings)

// Fog and ambient light, for all cameras.
struct RenderSettings {
  static class RenderPipeline& GetPipeline();
};
DESCRIBE_CLASS(RenderSettings)

}  // namespace Mordane::Engine
