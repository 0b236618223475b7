#pragma once
#include "mordane/engine/math/VectorTypes.h"

namespace Mordane::Engine {

DESCRIBE_ENUM(ScreenOrientation, int32_t, Portrait = 1, PortraitUpsideDown = 2, LandscapeLeft = 3, LandscapeRight = 4)

// The player's screen. Its points are in pixels from the lower left corner.
struct Screen {
  static int GetWidth();
  static int GetHeight();
  static Vector2 GetSize();
  static void SetResolution(int width, int height, bool fullScreen);  // ignored if a side is below 1

  static inline bool isFullScreen = false;
  static inline ScreenOrientation orientation = ScreenOrientation::LandscapeLeft;
};
DESCRIBE_CLASS(Screen)

}  // namespace Mordane::Engine
