/*
 * Gives renderers their own materials and takes the current pose of skinned shapes.
 */
#include "engine/Renderer.h"

namespace engine {

void Material::SetKeyword(const std::string& keyword, bool isOn) {
  // Erased first, so a keyword is never listed twice; setting it again moves it to the end.
  std::erase(keywords, keyword);
  if (isOn) keywords.push_back(keyword);
}

const std::vector<Ref<Material>>& Renderer::GetMaterials() {
  // An empty slot gets a blank material, so that the places still match sharedMaterials. Setting
  // an empty list brings new copies on the next call.
  if (ownMaterials.empty())
    for (const Ref<Material>& shared : sharedMaterials)
      ownMaterials.push_back(shared ? New<Material>(*shared) : New<Material>());
  return ownMaterials;
}

Ref<Mesh> SkinnedRenderer::TakeMesh() const {
  const Ref<Mesh> pose = New<Mesh>();
  if (mesh) *pose = *mesh;
  pose->vertices.clear();
  // Point i goes from its bone's space through the world into this object's space. A missing bone
  // adds no point, so later ones move up; a missing point counts as the bone's origin.
  for (size_t i = 0; i < bones.size(); ++i)
    if (bones[i])
      pose->vertices.push_back(
          GetSceneObject().ToLocal(bones[i]->ToWorld(mesh ? ElementAt(mesh->vertices, int(i)) : Vector3{})));
  return pose;
}

}  // namespace engine
