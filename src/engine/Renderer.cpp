#include "engine/Renderer.h"

namespace engine {

const std::vector<Ref<Material>>& Renderer::GetMaterials() {
  if (ownMaterials.empty())
    for (const Ref<Material>& shared : sharedMaterials)
      ownMaterials.push_back(shared ? New<Material>(*shared) : New<Material>());
  return ownMaterials;
}

}  // namespace engine
