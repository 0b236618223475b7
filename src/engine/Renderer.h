#pragma once
#include "engine/SceneObject.h"

// What objects look like. It is stored for those who ask; nothing is painted.
namespace engine {

// A shader and the values that it reads, by the names of its properties: colors["_MainColor"].
struct Material : Counted {
  void SetKeyword(const std::string& keyword, bool isOn);

  std::string shader;
  std::vector<std::string> keywords;
  std::map<std::string, float> floats;
  std::map<std::string, Color> colors;
  std::map<std::string, Vector2> textureOffsets;
};
DESCRIBE(Material, shader, keywords, floats, colors, textureOffsets)

class Renderer : public Component {
 public:
  // Its own copies of the shared materials, made on first use: a change shows on this renderer alone.
  const std::vector<Ref<Material>>& GetMaterials();
  void SetMaterials(std::vector<Ref<Material>> materials) { ownMaterials = std::move(materials); }

  std::vector<Ref<Material>> sharedMaterials;

 private:
  std::vector<Ref<Material>> ownMaterials;
};
DESCRIBE(Renderer, sharedMaterials)

// The points of a shape.
struct Mesh : Counted {
  std::string name;
  std::vector<Vector3> vertices;
};
DESCRIBE(Mesh, name, vertices)

// Draws a shape.
class MeshRenderer : public Renderer {
 public:
  // For others to show: it keeps the pose that the model has now.
  virtual Ref<Mesh> TakeMesh() const { return mesh; }

  Ref<Mesh> mesh;
};
DESCRIBE(MeshRenderer, mesh)

// Draws a shape that moves with the bones of the model. Each point belongs to the bone of the same number.
class SkinnedRenderer : public MeshRenderer {
 public:
  Ref<Mesh> TakeMesh() const override;

  std::vector<Ref<SceneObject>> bones;
};
DESCRIBE(SkinnedRenderer, bones)

// A program that paints materials, as a file names it.
struct Shader : Counted {
  std::string name;
};
DESCRIBE(Shader, name)

// Draws a line through points of the world.
class LineRenderer : public Renderer {
 public:
  std::vector<Vector3> positions;
};
DESCRIBE(LineRenderer, positions)

// Draws the way that its object has come.
class TrailRenderer : public Renderer {
 public:
  Color startColor{1, 1, 1, 1}, endColor{1, 1, 1, 1};
};
DESCRIBE(TrailRenderer, startColor, endColor)

}  // namespace engine
