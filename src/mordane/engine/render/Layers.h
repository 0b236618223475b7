#pragma once
#include <string_view>

#include "mordane/engine/Describe.h"

namespace Mordane::Engine {

// The 32 layers of scene objects, by name. Cameras and rays choose layers with a mask, one bit for each.
struct Layers {
  static constexpr int All = -1;  // as a mask

  static int NameToLayer(std::string_view name);   // -1 for an unknown name
  static std::string_view LayerToName(int layer);  // empty for a layer without a name
  static int GetMask(std::string_view name);       // the bit of this layer; 0 for an unknown name
  static constexpr bool Contains(int mask, int layer) { return (mask >> (layer & 31) & 1) != 0; }
};
DESCRIBE_CLASS(Layers)

}  // namespace Mordane::Engine
