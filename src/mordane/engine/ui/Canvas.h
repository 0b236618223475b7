#pragma once
#include "mordane/engine/ui/Widget.h"

namespace Mordane::Engine {

// The root of a tree of widgets; its rectangle covers the screen. Children are drawn over their parent, later siblings
// over earlier ones. A canvas below another one is a part of that one.
class Canvas : public Widget {
 public:
  // The enabled root canvases, in the order in which they are drawn.
  static std::vector<Canvas*> InDrawingOrder();

  // Takes the size of the screen. This also happens in each frame.
  void Fit();

  void OnEnable() override;
  void Update() override { Fit(); }
  void OnDisable() override;

  // With a camera, the canvas stands `planeDistance` in front of it. With null the canvas is an overlay: it is drawn
  // over everything, and the world positions of its widgets are pixels.
  Ref<Camera> worldCamera;
  float planeDistance = 100;  // from worldCamera
  int sortingOrder = 0;       // canvases with a higher number are drawn later, over the others

 private:
  bool IsRoot() const;
};
DESCRIBE_CLASS(Canvas)

// Scales the canvas on its object, so that a layout made for one screen fits the others.
class CanvasScaler : public Widget {
 public:
  float GetScale(Vector2 screenSize) const;  // pixels for each unit of the layout

  Vector2 referenceResolution{1920, 1080};  // the screen for which the layout was made
  float matchWidthOrHeight = 0;             // 0 keeps the designed width, 1 the designed height
};
DESCRIBE(CanvasScaler, referenceResolution, matchWidthOrHeight)

}  // namespace Mordane::Engine
