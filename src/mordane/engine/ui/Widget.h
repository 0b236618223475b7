#pragma once
#include <algorithm>

#include "mordane/engine/render/Camera.h"
#include "mordane/engine/ui/UIElement.h"

namespace Mordane::Engine {

// What a pointer, a finger or the mouse, does to a widget.
DESCRIBE_ENUM(PointerEvent, int32_t, Enter, Exit, Down, Up, Click, BeginDrag, Drag, EndDrag, Submit)
constexpr bool IsDragEvent(PointerEvent event) {
  return event == PointerEvent::BeginDrag || event == PointerEvent::Drag || event == PointerEvent::EndDrag;
}

// What a finger or the mouse did. Each event has its own copy, so a handler may keep it.
struct PointerEventData : Counted {
  static constexpr int LeftMouseButton = -1;

  int pointerId = LeftMouseButton;  // fingers count from 0; -1, -2 and -3 are the left, right and middle mouse button
  Vector2 position;                 // in pixels from the lower left corner of the screen
  Vector2 pressPosition;            // where the press began
  Vector2 delta;                    // distance since the last move, in pixels
  Ref<Camera> pressEventCamera;     // of the canvas that was pressed; null on an overlay canvas
  Ref<SceneObject> currentObject;   // the frontmost object under the pointer
};
DESCRIBE_CLASS(PointerEventData)

// A component on a canvas.
//
// It chooses its pointer events in Handles; the others go on to its parents.
class Widget : public Component {
 public:
  // The rectangle of its object.
  UIElement& GetElement() const { return UIElement::Of(GetSceneObject()); }

  virtual bool Handles(PointerEvent) const { return false; }
  virtual void OnPointer(PointerEvent, PointerEventData&) {}
  // False lets a pointer at this point pass through the object and all its children.
  virtual bool IsHitAt(Vector2 /*screenPoint*/, const Camera*) const { return true; }
};
DESCRIBE_CLASS(Widget)

// A visible widget, which pointers can hit.
class Graphic : public Widget {
 public:
  void Awake() override { GetElement(); }  // a subclass that overrides this calls it first

  Color color{1, 1, 1, 1};
  bool raycastTarget = true;  // false lets pointers pass through
};
DESCRIBE(Graphic, color, raycastTarget)

// How an image fills its rectangle.
DESCRIBE_ENUM(ImageType, int32_t, Simple, Sliced, Tiled, Filled)

// Shows a sprite.
class Image : public Graphic {
 public:
  // The fraction of the image that is shown, clamped to 0 to 1.
  float GetFillAmount() const { return fillAmount; }
  void SetFillAmount(float amount) { fillAmount = std::clamp(amount, 0.0f, 1.0f); }

  Ref<Sprite> sprite;
  ImageType imageType = ImageType::Simple;

 private:
  float fillAmount = 1;
};
DESCRIBE_CLASS(Image)

// Shows a whole texture.
class RawImage : public Graphic {
 public:
  Ref<Texture> texture;
};
DESCRIBE(RawImage, texture)

// Its children are shown, and hit, only inside its rectangle.
class Mask : public Widget {
 public:
  bool IsHitAt(Vector2 screenPoint, const Camera* camera) const override {
    return GetElement().ContainsScreenPoint(screenPoint, camera);
  }
};
DESCRIBE(Mask)

// Settings for all widgets below it.
class CanvasGroup : public Widget {
 public:
  bool IsHitAt(Vector2, const Camera*) const override { return blocksRaycasts; }

  float alpha = 1;             // 0 is invisible
  bool blocksRaycasts = true;  // false lets pointers pass through
};
DESCRIBE(CanvasGroup, alpha, blocksRaycasts)

}  // namespace Mordane::Engine
