#pragma once
#include "mordane/engine/math/Rect.h"
#include "mordane/engine/objects/SceneSingleton.h"
#include "mordane/engine/render/Renderer.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

class SceneLodManager;

// A part of the ground with the renderers that stand on it: a leaf, or four quarters and the renderers that cross their
// borders.
class SceneLodNode {
 public:
  SceneLodNode(const Rect& rect, int layer) : Layer(layer), RectBounds(rect) {}

  void Insert(Renderer& render, const SceneLodManager& settings);
  // Adds the nodes that have renderers and overlap the view.
  void CheckVisible(const Rect& viewRect, std::vector<SceneLodNode*>& visibleNodes);
  void SetVisible(bool isVisible);

  const int Layer;        // 0 at the root
  const Rect RectBounds;  // over x and z
  bool visible = false;
  bool isInView = false;  // only used during SceneLodManager::Update

 private:
  void InsertToChildNode(Renderer& render, const SceneLodManager& settings);

  std::vector<SceneLodNode> childNodes;
  std::vector<Ref<Renderer>> renders;
};

// Shows the scenery only near the center of the action. The renderers are sorted into nodes once, at the start. Those
// outside the scene's rectangle are never shown.
class SceneLodManager final : public SceneSingleton<SceneLodManager> {
 public:
  void Start() override;
  void Update() override;

  Ref<SceneObject> SceneLodRoot;  // root of the scenery
  Vector2 SceneRectPosition, SceneRectSize;
  int MaxNodeLayer = 5;
  Ref<SceneObject> SceneViewTarget;  // null means what the camera follows
  float SceneViewSize = 0;           // side of the square that is shown
  Vector2 SceneViewOffset;           // from the target to the middle of that square
  float SceneViewRefreshSqrDistance = 25;
  std::vector<Ref<Renderer>> HighLayerRenderers;  // sorted by their whole area, not by their middle

 private:
  std::optional<SceneLodNode> rootNode;
  Vector3 preViewTargetPosition{10000, 10000, 10000};
  std::vector<SceneLodNode*> visibleNodes, tempNodes;
};
DESCRIBE_CLASS(SceneLodManager)

}  // namespace Mordane
