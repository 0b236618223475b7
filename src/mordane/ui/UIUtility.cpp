/*
 * Turns places in the world into places on a canvas and registers small helpers for scripts.
 * GetTargetCenter finds the middle of an element and leaves the conversion to WorldToCanvasPos;
 * nothing is stored between calls.
 */
#include "mordane/ui/UIUtility.h"

#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/ui/Controls.h"

namespace Mordane {

// Takes x halfway along the lower edge and y halfway up the left edge, so it expects an upright
// element. Corners from (100, 200) to (300, 260) give (200, 230).
Vector2 RectTransformUtilityEx::GetTargetCenter(const UIElement& target, const Canvas& canvas) {
  const auto [lowerLeft, upperLeft, upperRight, lowerRight] = target.GetWorldCorners();
  return WorldToCanvasPos({Lerp(lowerLeft.x, lowerRight.x, 0.5f), Lerp(lowerLeft.y, upperLeft.y, 0.5f), 0}, canvas);
}

Vector2 RectTransformUtilityEx::WorldToCanvasPos(const Vector3& world, const Canvas& canvas) {
  const Camera* camera = canvas.GetSceneObject().GetComponent<Camera>();
  // A caller cannot tell a failed conversion from a point that really lies at (0, 0).
  return canvas.GetElement().ScreenToLocal({world.x, world.y}, camera).value_or(Vector2{});
}

SCRIPT_CLASS(RectTransformUtilityEx, OPERATION(GetTargetCenter), OPERATION(WorldToCanvasPos),
             FUNCTION("IsNull", [](Counted* object) { return object == nullptr; }),
             FUNCTION("GetWorldCorners", [](UIElement& element) {
               // Copied into a vector, in the order lower left, upper left, upper right, lower
               // right.
               const auto corners = element.GetWorldCorners();
               return std::vector(corners.begin(), corners.end());
             }))

SCRIPT_CLASS(UIControlUtility,
             FUNCTION("SetDropdownValueChangedAction",
                      [](Dropdown& dropdown, std::function<void(int)> hear) { dropdown.onValueChanged.Add(hear); }),
             FUNCTION("SetEndEditorAction",
                      [](InputField& field, std::function<void(std::string)> hear) { field.onEndEdit.Add(hear); }))

}  // namespace Mordane
