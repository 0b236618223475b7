#pragma once
#include "engine/render/Camera.h"
#include "engine/ui/UIElement.h"

namespace engine {

DESCRIBE_ENUM(PointerEvent, int32_t, Enter, Exit, Down, Up, Click, BeginDrag, Drag, EndDrag, Submit)
constexpr bool IsDragEvent(PointerEvent event) {
  return event == PointerEvent::BeginDrag || event == PointerEvent::Drag || event == PointerEvent::EndDrag;
}

// What a finger or the mouse did. Each event has its own, so a handler may keep it.
struct PointerEventData : Counted {
  static constexpr int LeftMouseButton = -1;  // the other buttons are below it, fingers count from 0

  int pointerId = LeftMouseButton;
  Vector2 position, pressPosition;  // in pixels from the lower left corner
  Vector2 delta;                    // since its last move
  Ref<Camera> pressEventCamera;     // none on an overlay canvas
  Ref<SceneObject> currentObject;   // the frontmost one under the pointer
};
DESCRIBE_CLASS(PointerEventData)

// A component on a canvas. It names the pointer events that it wants; the others go on to its parents.
class Widget : public Component {
 public:
  UIElement& GetElement() const { return UIElement::Of(GetSceneObject()); }

  virtual bool Handles(PointerEvent) const { return false; }
  virtual void OnPointer(PointerEvent, PointerEventData&) {}
  // False lets a pointer at this place pass through the object and all below it.
  virtual bool IsHitAt(Vector2 /*screenPoint*/, const Camera*) const { return true; }
};
DESCRIBE_CLASS(Widget)

// A widget that is seen, and that pointers hit.
class Graphic : public Widget {
 public:
  void Awake() override { GetElement(); }  // a subclass that has its own calls this one first

  Color color{1, 1, 1, 1};
  bool raycastTarget = true;
};
DESCRIBE(Graphic, color, raycastTarget)

DESCRIBE_ENUM(ImageType, int32_t, Simple, Sliced, Tiled, Filled)

class Image : public Graphic {
 public:
  // How much of it is shown, cut to 0 to 1.
  float GetFillAmount() const { return fillAmount; }
  void SetFillAmount(float amount) { fillAmount = std::clamp(amount, 0.0f, 1.0f); }

  Ref<Sprite> sprite;
  ImageType imageType = ImageType::Simple;

 private:
  float fillAmount = 1;
};
DESCRIBE_CLASS(Image)

class RawImage : public Graphic {
 public:
  Ref<Texture> texture;
};
DESCRIBE(RawImage, texture)

// What is below it shows, and is hit, only inside its rectangle.
class Mask : public Widget {
 public:
  bool IsHitAt(Vector2 screenPoint, const Camera* camera) const override {
    return GetElement().ContainsScreenPoint(screenPoint, camera);
  }
};
DESCRIBE(Mask)

// Settings for all that is below it.
class CanvasGroup : public Widget {
 public:
  bool IsHitAt(Vector2, const Camera*) const override { return blocksRaycasts; }

  float alpha = 1;
  bool blocksRaycasts = true;
};
DESCRIBE(CanvasGroup, alpha, blocksRaycasts)

}  // namespace engine
