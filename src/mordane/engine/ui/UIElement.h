#pragma once
#include <array>

#include "mordane/engine/math/Rect.h"
#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

class Camera;

// The rectangle of an object on the screen, inside that of its parent.
//
// Only the scene object stores the position, which is that of the pivot, so moving the object changes the anchored
// position as well. When the anchors move, because of a new parent or a new size of the parent, the element moves its
// object along. So a frame without layout changes costs nothing.
class UIElement : public Component {
 public:
  // Returns the object's element, and adds one if it has none.
  static UIElement& Of(SceneObject& object);

  // The lower left point to which it is anchored, as a fraction of the parent's rectangle.
  Vector2 GetAnchorMin() const { return anchorMin; }
  void SetAnchorMin(Vector2 value) { Change(anchorMin, value); }
  // The upper right point to which it is anchored, as a fraction of the parent's rectangle.
  Vector2 GetAnchorMax() const { return anchorMax; }
  void SetAnchorMax(Vector2 value) { Change(anchorMax, value); }
  // How much larger the element is than the space between its anchors.
  Vector2 GetSizeOffset() const { return sizeOffset; }
  void SetSizeOffset(Vector2 value) { Change(sizeOffset, value); }
  // The point about which the element turns and grows, as a fraction of its own rectangle.
  Vector2 GetPivot() const { return pivot; }
  void SetPivot(Vector2 value) { Change(pivot, value); }
  // The way from the anchors to the pivot.
  Vector2 GetAnchoredPosition() const;
  void SetAnchoredPosition(Vector2 position);
  void Stretch();  // fills the parent

  // The rectangle in the object's own space, so its pivot is (0, 0).
  const Rect& GetRect() const { return rect; }
  // Lower left, upper left, upper right, lower right.
  std::array<Vector3, 4> GetWorldCorners() const;
  // Returns the point of the rectangle's plane that is seen at a pixel, in the object's own space; null if there is
  // none. Without a camera, world positions are pixels, as on an overlay canvas.
  std::optional<Vector2> ScreenToLocal(Vector2 screenPoint, const Camera* camera) const;
  bool ContainsScreenPoint(Vector2 screenPoint, const Camera* camera) const;

  void Awake() override { Arrange(); }

 private:
  friend class SceneObject;
  void Change(Vector2& setting, Vector2 value);
  // Computes the rectangle from the parent's, and then those of the children.
  void Arrange(bool keepsPlace = false);

  Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, sizeOffset{100, 100}, pivot{0.5f, 0.5f};
  Vector2 anchorPoint;  // in the parent's space
  Rect rect{{-50, -50}, {100, 100}};
};
DESCRIBE_CLASS(UIElement)

// Turns an object about the view axis only, so that its top points along `direction`; upright for a zero direction.
void PointUp(SceneObject& object, Vector2 direction);

// Relates points of the screen, in pixels from the lower left corner, to elements. The camera is that of the canvas;
// null for an overlay canvas.
struct UIElementUtility {};
DESCRIBE_CLASS(UIElementUtility)

}  // namespace Mordane::Engine
