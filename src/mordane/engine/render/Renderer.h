#pragma once
#include "mordane/engine/math/Matrix.h"
#include "mordane/engine/objects/Reusable.h"
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/engine/render/Picture.h"

// What objects look like. It is only stored; nothing is painted.
namespace Mordane::Engine {

// A shader and the values that it reads, by the names of its properties: colors["_MainColor"].
struct Material : Counted {
  static constexpr int OpaqueQueue = 2000, LastOpaqueQueue = 2500, TransparentQueue = 3000;

  void SetKeyword(const std::string& keyword, bool isOn);
  bool HasKeyword(std::string_view keyword) const;

  std::string shader;
  int renderQueue = OpaqueQueue;  // lower numbers are drawn first; transparent materials have 3000
  std::vector<std::string> keywords;
  std::map<std::string, float> floats;
  std::map<std::string, Color> colors;
  std::map<std::string, Vector4> vectors;
  std::map<std::string, Matrix4> matrices;
  std::map<std::string, Ref<Texture>> textures;
  std::map<std::string, Vector2> textureOffsets;
};
DESCRIBE_CLASS(Material)

// Draws something at its object.
class Renderer : public Component, public Reusable {
 public:
  // Its own copies of the shared materials, made on first use. A change to them shows on this renderer alone.
  const std::vector<Ref<Material>>& GetMaterials();
  void SetMaterials(std::vector<Ref<Material>> materials) { ownMaterials = std::move(materials); }
  // Its own materials once it has them, else the shared ones, some of which may be null.
  const std::vector<Ref<Material>>& GetShownMaterials() const {
    return ownMaterials.empty() ? sharedMaterials : ownMaterials;
  }
  // The box around all that it draws, in world space. Without a shape, this is only the object's position.
  virtual Bounds GetBounds() const;

  void StartAnew() override { ownMaterials.clear(); }

  std::vector<Ref<Material>> sharedMaterials;  // other renderers may use them, too

 private:
  std::vector<Ref<Material>> ownMaterials;
};
DESCRIBE_CLASS(Renderer)

// The points of a shape, and its faces.
struct Mesh : Counted {
  std::string name;
  std::vector<Vector3> vertices;
  std::vector<int> triangles;  // three vertices for each, counted from 0; clockwise as seen from outside
};
DESCRIBE(Mesh, name, vertices, triangles)
void CheckTriangles(const Mesh& mesh);  // throws if one is incomplete or has a missing vertex

// Draws a shape.
class MeshRenderer : public Renderer {
 public:
  // Returns the mesh in the pose that the model has now, for others to show.
  virtual Ref<Mesh> TakeMesh() const { return mesh; }
  Bounds GetBounds() const override;

  Ref<Mesh> mesh;
};
DESCRIBE(MeshRenderer, mesh)

// Draws a shape that moves with the bones of the model. Each vertex belongs to the bone of the same number.
class SkinnedRenderer : public MeshRenderer {
 public:
  Ref<Mesh> TakeMesh() const override;

  std::vector<Ref<SceneObject>> bones;
};
DESCRIBE(SkinnedRenderer, bones)

// A shader, of which only the name is known.
struct Shader : Counted {
  std::string name;
};
DESCRIBE_CLASS(Shader)

// Draws a line through points in world space.
class LineRenderer : public Renderer {
 public:
  void StartAnew() override {
    Renderer::StartAnew();
    authored.Restore(positions);
  }

  std::vector<Vector3> positions;

 private:
  AuthoredFields<std::vector<Vector3>> authored;
};
DESCRIBE(LineRenderer, positions)

// Draws a trail behind its moving object.
class TrailRenderer : public Renderer {
 public:
  void Clear() { positions.clear(); }
  void StartAnew() override {
    Renderer::StartAnew();
    Clear();
  }

  Color startColor{1, 1, 1, 1}, endColor{1, 1, 1, 1};
  std::vector<Vector3> positions;  // points of the trail
};
DESCRIBE(TrailRenderer, startColor, endColor, positions)

}  // namespace Mordane::Engine
