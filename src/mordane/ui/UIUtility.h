#pragma once
#include "mordane/engine/ui/Canvas.h"
#include "mordane/foundation/Modules.h"

// Odds and ends for the scripts' windows.
namespace Mordane {

// Finds places on a canvas.
struct RectTransformUtilityEx {
  // Both take x and y of the world as pixels, which is right only on an overlay canvas.

  // Returns the middle of an element in the space of an overlay canvas, or (0, 0) if the canvas has no such point.
  static Vector2 GetTargetCenter(const UIElement& target, const Canvas& canvas);
  // Returns where a place in the world lies in the space of an overlay canvas, or (0, 0) if the canvas has no such
  // point.
  static Vector2 WorldToCanvasPos(const Vector3& world, const Canvas& canvas);
};
DESCRIBE_CLASS(RectTransformUtilityEx)

// Lets scripts listen to drop-downs and input fields. Each call adds one more listener.
struct UIControlUtility {};
DESCRIBE_CLASS(UIControlUtility)

// Marks a circle for level designers. It has no effect in the game.
class UICircleRangle : public Component {
 public:
  float radius = 4.5f;
  Color color{1, 0.92f, 0.016f, 1};
};
DESCRIBE(UICircleRangle, radius, color)

}  // namespace Mordane
