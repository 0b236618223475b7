#pragma once
#include "engine/render/Camera.h"
#include "engine/ui/UIElement.h"

namespace engine {

DESCRIBE_ENUM(PointerEvent, int32_t, Enter, Exit, Down, Up, Click, BeginDrag, Drag, EndDrag, Submit)
constexpr bool IsDragEvent(PointerEvent event) {
  return event == PointerEvent::BeginDrag || event == PointerEvent::Drag || event == PointerEvent::EndDrag;
}

// What a finger or the mouse did. Each event has its own copy, so a handler may keep it.
struct PointerEventData : Counted {
  static constexpr int LeftMouseButton = -1;  // the other buttons have lower ids, fingers count from 0

  int pointerId = LeftMouseButton;
  Vector2 position, pressPosition;  // in pixels from the lower left corner
  Vector2 delta;                    // since the last move
  Ref<Camera> pressEventCamera;     // null on an overlay canvas
  Ref<SceneObject> currentObject;   // the frontmost one under the pointer
};
DESCRIBE_CLASS(PointerEventData)

// A component on a canvas. It chooses its pointer events in Handles; the others go on to its parents.
class Widget : public Component {
 public:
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
  bool raycastTarget = true;
};
DESCRIBE(Graphic, color, raycastTarget)

DESCRIBE_ENUM(ImageType, int32_t, Simple, Sliced, Tiled, Filled)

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

  float alpha = 1;
  bool blocksRaycasts = true;
};
DESCRIBE(CanvasGroup, alpha, blocksRaycasts)

}  // namespace engine
