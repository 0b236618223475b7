/*
 * Holds the data that describes how objects look, and derives bounds, private materials and posed
 * meshes from it on request. Renderers start with shared materials and switch to their own copies
 * once GetMaterials is called. The script functions of Shader write to the pipeline's global
 * material instead, which belongs to no renderer.
 */
#include "mordane/engine/render/Renderer.h"

#include "mordane/engine/render/RenderPipeline.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

// Keeps each keyword at most once when it is switched on, and removes all equal entries when it is
// switched off.
void Material::SetKeyword(const std::string& keyword, bool isOn) {
  if (!isOn) std::erase(keywords, keyword);
  if (isOn && !HasKeyword(keyword)) keywords.push_back(keyword);
}

bool Material::HasKeyword(std::string_view keyword) const { return std::ranges::count(keywords, keyword) > 0; }

void CheckTriangles(const Mesh& mesh) {
  // With 3 vertices, the indices 0 to 2 are valid. A mesh without triangles passes.
  const auto isPoint = [&](int index) { return index >= 0 && index < std::ssize(mesh.vertices); };
  if (mesh.triangles.size() % 3 != 0 || !std::ranges::all_of(mesh.triangles, isPoint))
    throw ValueError("the triangles of the mesh '" + mesh.name + "' do not fit its vertices");
}

Bounds Renderer::GetBounds() const { return {GetSceneObject().GetPosition(), {}}; }

Bounds MeshRenderer::GetBounds() const {
  return mesh ? Bounds::Around(mesh->vertices, LocalToWorld(GetSceneObject())) : Renderer::GetBounds();
}

const std::vector<Ref<Material>>& Renderer::GetMaterials() {
  // A null entry gets a default material, so that the indices still match the shared list. Once
  // copies exist, later changes to the shared list or its materials do not reach them until
  // StartAnew or SetMaterials replaces them.
  if (ownMaterials.empty())
    for (const Ref<Material>& shared : sharedMaterials)
      ownMaterials.push_back(shared ? New<Material>(*shared) : New<Material>());
  return ownMaterials;
}

// Builds a new mesh on each call, so a caller may change the result without touching the original.
// Name and triangles are copied, while the vertices are computed again from the bones.
Ref<Mesh> SkinnedRenderer::TakeMesh() const {
  const Ref<Mesh> pose = New<Mesh>();
  if (mesh) *pose = *mesh;
  pose->vertices.clear();
  // Vertex i is local to bone i, so it goes through world space into the space of this object.
  // Without rotation or scale, the vertex (1, 0, 0) of a bone at (0, 2, 0) is at (1, 2, 0) in the
  // world, and at (1, 1, 0) for an object at (0, 1, 0).
  for (size_t i = 0; i < bones.size(); ++i)
    if (bones[i])
      pose->vertices.push_back(
          GetSceneObject().ToLocal(bones[i]->ToWorld(mesh ? ElementAt(mesh->vertices, int(i)) : Vector3{})));
  return pose;
}

// Scripts get copies of a material's maps, so they need operations to change a value.
SCRIPT_CLASS(Material, FIELD(shader), FIELD(renderQueue), FIELD(keywords), FIELD(floats), FIELD(colors), FIELD(vectors),
             FIELD(matrices), FIELD(textures), FIELD(textureOffsets), OPERATION(SetKeyword), OPERATION(HasKeyword),
             FUNCTION("SetFloat", [](Material& self, std::string name, float value) { self.floats[name] = value; }),
             FUNCTION("SetColor", [](Material& self, std::string name, Color value) { self.colors[name] = value; }),
             FUNCTION("SetVector", [](Material& self, std::string name, Vector4 value) { self.vectors[name] = value; }),
             FUNCTION("SetTexture",
                      [](Material& self, std::string name, Texture* value) { self.textures[name] = value; }))

SCRIPT_CLASS(Renderer, FIELD(sharedMaterials), READ_ONLY_AS(materials, GetMaterials), READ_ONLY_AS(bounds, GetBounds))

SCRIPT_CLASS(Shader, FIELD(name),
             // Switches a keyword of all shaders.
             FUNCTION("SetGlobalKeyword",
                      [](std::string keyword, bool isOn) { RenderPipeline::Get().globals.SetKeyword(keyword, isOn); }),
             // Sets a value that all shaders read.
             FUNCTION("SetGlobalFloat",
                      [](std::string name, float value) { RenderPipeline::Get().globals.floats[name] = value; }),
             FUNCTION("SetGlobalColor",
                      [](std::string name, Color value) { RenderPipeline::Get().globals.colors[name] = value; }),
             FUNCTION("SetGlobalVector",
                      [](std::string name, Vector4 value) { RenderPipeline::Get().globals.vectors[name] = value; }))

}  // namespace Mordane::Engine
