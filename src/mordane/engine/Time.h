#pragma once
#include "mordane/engine/Describe.h"

namespace Mordane::Engine {

// The times of the current frame, in seconds. They are set when the frame begins, so a new scale counts from the next
// frame on.
struct Time {
  static inline float delta = 0;          // scaled length of this frame
  static inline float unscaledDelta = 0;  // real length of this frame
  static inline double time = 0;          // scaled, since the start
  static inline double unscaledTime = 0;  // real, since the start
  static inline float scale = 1;          // set by GameMain::SetTimeScale
  static inline int64_t frame = 0;        // number of this frame
  static constexpr float FixedDelta = 0.02f;
};
DESCRIBE_CLASS(Time)

}  // namespace Mordane::Engine
