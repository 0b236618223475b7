#include "mordane/engine/ui/UIElement.h"

#include "mordane/engine/render/Camera.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

UIElement& UIElement::Of(SceneObject& object) {
  UIElement* element = object.GetComponent<UIElement>();
  return element ? *element : object.AddComponent<UIElement>();
}

Vector2 UIElement::GetAnchoredPosition() const {
  const Vector3& place = GetSceneObject().GetLocalPosition();
  return Vector2{place.x, place.y} - anchorPoint;
}

void UIElement::SetAnchoredPosition(Vector2 position) {
  SceneObject& object = GetSceneObject();
  object.SetLocalPosition({anchorPoint.x + position.x, anchorPoint.y + position.y, object.GetLocalPosition().z});
}

void UIElement::Stretch() {
  anchorMin = sizeOffset = {};
  anchorMax = {1, 1};
  Arrange();
  SetAnchoredPosition({});
}

void UIElement::Change(Vector2& setting, Vector2 value) {
  if (std::exchange(setting, value) != value) Arrange();
}

void UIElement::Arrange(bool keepsPlace) {
  const SceneObject* parent = GetSceneObject().GetParent();
  const UIElement* outer = parent ? parent->GetComponent<UIElement>() : nullptr;
  const Rect space = outer ? outer->rect : Rect{};
  const Rect anchors{space.At(anchorMin), space.At(anchorMax) - space.At(anchorMin)};

  const Vector2 position = GetAnchoredPosition();
  const Vector2 pointBefore = std::exchange(anchorPoint, anchors.At(pivot));
  if (!keepsPlace && anchorPoint != pointBefore) SetAnchoredPosition(position);

  const Vector2 size = anchors.size + sizeOffset;
  rect = {{-size.x * pivot.x, -size.y * pivot.y}, size};
  for (const Ref<SceneObject>& child : GetSceneObject().GetChildren())
    if (UIElement* inner = child->GetComponent<UIElement>()) inner->Arrange();
}

std::array<Vector3, 4> UIElement::GetWorldCorners() const {
  const auto corner = [&](Vector2 fraction) {
    const Vector2 point = rect.At(fraction);
    return GetSceneObject().ToWorld({point.x, point.y, 0});
  };
  return {corner({0, 0}), corner({0, 1}), corner({1, 1}), corner({1, 0})};
}

std::optional<Vector2> UIElement::ScreenToLocal(Vector2 screenPoint, const Camera* camera) const {
  const SceneObject& object = GetSceneObject();
  const Vector3 pixel{screenPoint.x, screenPoint.y, 0};
  const Ray ray = camera ? camera->ScreenPointToRay(pixel) : Ray{pixel, Forward};
  const Vector3 normal = object.GetForward();
  const float slope = Dot(ray.direction, normal);
  if (!(std::abs(slope) > 1e-6f)) return {};
  const float distance = Dot(object.GetPosition() - ray.origin, normal) / slope;
  if (camera && distance < 0) return {};
  const Vector3 point = object.ToLocal(ray.origin + ray.direction * distance);
  return Vector2{point.x, point.y};
}

bool UIElement::ContainsScreenPoint(Vector2 screenPoint, const Camera* camera) const {
  const Vector3 scale = GetSceneObject().GetWorldScale();
  if (scale.x == 0 || scale.y == 0) return false;  // every point would map to its pivot
  const auto point = ScreenToLocal(screenPoint, camera);
  return point && rect.Contains(*point);
}

void PointUp(SceneObject& object, Vector2 direction) {
  const float radians = direction == Vector2{} ? 0 : std::atan2(-direction.x, direction.y);
  object.SetEulerAngles({0, 0, radians * RadiansToDegrees});
}

SCRIPT_CLASS(UIElement, PROPERTY_AS(anchorMin, GetAnchorMin, SetAnchorMin),
             PROPERTY_AS(anchorMax, GetAnchorMax, SetAnchorMax), PROPERTY_AS(sizeOffset, GetSizeOffset, SetSizeOffset),
             PROPERTY_AS(pivot, GetPivot, SetPivot),
             PROPERTY_AS(anchoredPosition, GetAnchoredPosition, SetAnchoredPosition), READ_ONLY_AS(rect, GetRect),
             OPERATION(Stretch))

SCRIPT_CLASS(UIElementUtility,
             // Returns the point of the element's plane that is seen at a pixel, in the object's own space, or null.
             FUNCTION("ScreenToLocal", [](UIElement& element, Vector2 point,
                                          Camera* camera) { return element.ScreenToLocal(point, camera); }),
             FUNCTION("ContainsScreenPoint", [](UIElement& element, Vector2 point, Camera* camera) {
               return element.ContainsScreenPoint(point, camera);
             }))

}  // namespace Mordane::Engine
