/*
 * Shows and hides scenery around a moving target by means of a quadtree over x and z. Start
 * switches off the renderers under SceneLodRoot and sorts them into the tree, which splits its
 * leaves as they fill. Update collects the nodes that overlap a square around the target and
 * switches only those that enter or leave it. Both node lists hold plain pointers into the tree,
 * so it must not grow after the first Update.
 */
#include "mordane/presentation/scene/SceneLod.h"

#include "mordane/engine/script/ScriptClass.h"
#include "mordane/math/FightMathUtils.h"
#include "mordane/presentation/cameras/CameraManager.h"

namespace Mordane {

// A leaf above the depth limit holds one renderer, and a second one splits it. With MaxNodeLayer
// 5, a leaf at layer 5 takes any number.
void SceneLodNode::Insert(Renderer& render, const SceneLodManager& settings) {
  constexpr int deepest = 16;  // deeper quarters would be lost to rounding
  if (childNodes.empty()) {
    if (renders.empty() || Layer >= std::min(settings.MaxNodeLayer, deepest)) return renders.push_back(&render);
    const Vector2 half = RectBounds.size * 0.5f;
    for (const Vector2 offset : {Vector2{}, {half.x, 0}, half, {0, half.y}})
      childNodes.emplace_back(Rect{RectBounds.corner + offset, half}, Layer + 1);
    // The list is emptied first because the old renderer may cross the new borders and come
    // straight back to it.
    InsertToChildNode(*std::exchange(renders, {}).front(), settings);
  }
  InsertToChildNode(render, settings);
}

void SceneLodNode::InsertToChildNode(Renderer& render, const SceneLodManager& settings) {
  const Bounds bounds = render.GetBounds();
  const Vector2 center{bounds.center.x, bounds.center.z}, size{1.5f * bounds.extents.x, 1.5f * bounds.extents.z};
  // Extents of 20 give a size of 30, so such a renderer goes by its area from layer 3 down and by
  // its middle above that.
  const bool isByOverlap = (std::max(size.x, size.y) >= 30 && Layer > 2) ||
                           std::ranges::count(settings.HighLayerRenderers, &render, &Ref<Renderer>::Get) > 0;
  const auto takes = [&](const SceneLodNode& child) {
    return isByOverlap ? child.RectBounds.Overlaps(Rect::Around(center, size)) : child.RectBounds.Contains(center);
  };
  if (isByOverlap && std::ranges::count_if(childNodes, takes) > 1) return renders.push_back(&render);
  if (const auto child = std::ranges::find_if(childNodes, takes); child != childNodes.end())
    child->Insert(render, settings);
}

void SceneLodNode::CheckVisible(const Rect& viewRect, std::vector<SceneLodNode*>& visibleNodes) {
  if (!RectBounds.Overlaps(viewRect)) return;
  if (!renders.empty()) visibleNodes.push_back(this);
  for (SceneLodNode& child : childNodes) child.CheckVisible(viewRect, visibleNodes);
}

void SceneLodNode::SetVisible(bool isVisible) {
  visible = isVisible;
  for (const Ref<Renderer>& render : renders)
    if (render) render->SetEnabled(isVisible);
}

void SceneLodManager::Start() {
  rootNode.emplace(Rect{SceneRectPosition, SceneRectSize}, 0);
  if (!SceneLodRoot) return;
  for (Renderer* render : SceneLodRoot->GetComponentsInChildren<Renderer>()) {
    render->SetEnabled(false);
    rootNode->Insert(*render, *this);
  }
}

void SceneLodManager::Update() {
  const SceneObject* const target = SceneViewTarget ? SceneViewTarget.Get() : CameraManager::FindFollowTarget();
  if (!target) return;
  const Vector3 position = target->GetPosition();
  // The default of 25 means a move of 5 units. A changed view size or offset also waits for such a
  // move.
  if (FightMathUtils::SqrDistance2D(preViewTargetPosition, position) < SceneViewRefreshSqrDistance) return;
  preViewTargetPosition = position;

  rootNode->CheckVisible(
      Rect::Around(Vector2{position.x, position.z} + SceneViewOffset, {SceneViewSize, SceneViewSize}), tempNodes);
  for (SceneLodNode* node : tempNodes) {
    node->isInView = true;
    if (!node->visible) node->SetVisible(true);
  }
  // If A and B were visible and now B and C are, C was shown above, A is hidden here and B is left
  // alone.
  for (SceneLodNode* node : visibleNodes)
    if (!node->isInView) node->SetVisible(false);
  for (SceneLodNode* node : tempNodes) node->isInView = false;
  visibleNodes.clear();
  std::swap(visibleNodes, tempNodes);
}

SCRIPT_CLASS(SceneLodManager, READ_ONLY(Instance), FIELD(SceneLodRoot), FIELD(SceneRectPosition), FIELD(SceneRectSize),
             FIELD(MaxNodeLayer), FIELD(SceneViewTarget), FIELD(SceneViewSize), FIELD(SceneViewOffset),
             FIELD(SceneViewRefreshSqrDistance), FIELD(HighLayerRenderers))

}  // namespace Mordane
