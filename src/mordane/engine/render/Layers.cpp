#include "mordane/engine/render/Layers.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

// Templates store the numbers, so a name must keep its place.
static constexpr std::string_view Names[32] = {"Default",   "Transparent", "IgnoreRays", "",
                                               "Water",     "UI",          "",           "",
                                               "Character", "Ground",      "Effect",     "SceneObjectAvoidBlock"};

int Layers::NameToLayer(std::string_view name) {
  const auto found = std::ranges::find(Names, name);
  return name.empty() || found == std::end(Names) ? -1 : static_cast<int>(found - Names);
}

std::string_view Layers::LayerToName(int layer) { return layer >= 0 && layer < std::ssize(Names) ? Names[layer] : ""; }

int Layers::GetMask(std::string_view name) {
  const int layer = NameToLayer(name);
  return layer < 0 ? 0 : 1 << layer;
}

SCRIPT_CLASS(Layers, OPERATION(NameToLayer), OPERATION(LayerToName), OPERATION(GetMask))

}  // namespace Mordane::Engine
