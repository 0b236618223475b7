#pragma once
#include "engine/math/Rect.h"
#include "engine/render/Renderer.h"
#include "presentation/scene/SceneSingleton.h"

namespace Mordane {

class SceneLodManager;

// A part of the ground with the renderers that stand on it: a leaf, or four quarters and what straddles them.
class SceneLodNode {
 public:
  SceneLodNode(const Rect& rect, int layer) : Layer(layer), RectBounds(rect) {}

  void Insert(Renderer& render, const SceneLodManager& settings);
  // Adds the nodes with renderers that reach into the view.
  void CheckVisible(const Rect& viewRect, std::vector<SceneLodNode*>& visibleNodes);
  void SetVisible(bool isVisible);

  const int Layer;        // 0 at the root
  const Rect RectBounds;  // over x and z
  bool visible = false;
  bool isInView = false;  // during an evaluation

 private:
  void InsertToChildNode(Renderer& render, const SceneLodManager& settings);

  std::vector<SceneLodNode> childNodes;
  std::vector<Ref<Renderer>> renders;
};

// Shows the scenery only near the middle of the action. The renderers are filed once, at the start; those outside the
// scene's rectangle are never shown.
class SceneLodManager final : public SceneSingleton<SceneLodManager> {
 public:
  void Start() override;
  void Update() override;

  Ref<SceneObject> SceneLodRoot;  // of the scenery
  Vector2 SceneRectPosition, SceneRectSize;
  int MaxNodeLayer = 5;
  Ref<SceneObject> SceneViewTarget;  // none: what the camera follows
  float SceneViewSize = 0;           // side of the square that is shown
  Vector2 SceneViewOffset;           // of its middle from the target
  float SceneViewRefreshSqrDistance = 25;
  std::vector<Ref<Renderer>> HighLayerRenderers;  // filed by all that they cover, not by their middle

 private:
  std::optional<SceneLodNode> rootNode;
  Vector3 preViewTargetPosition{10000, 10000, 10000};
  std::vector<SceneLodNode*> visibleNodes, tempNodes;
};
DESCRIBE_CLASS(SceneLodManager)

}  // namespace Mordane
