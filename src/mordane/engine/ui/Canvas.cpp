/*
 * Fits root canvases to the screen and lists them for drawing. Enabling a canvas registers it and
 * calls Fit, which asks an enabled CanvasScaler on the same object for the scale. InDrawingOrder
 * sorts the registered roots that are active.
 */
#include "mordane/engine/ui/Canvas.h"

#include "mordane/engine/render/Screen.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

static std::vector<Canvas*> enabledCanvases;

void Canvas::OnEnable() {
  enabledCanvases.push_back(this);
  Fit();
}

void Canvas::OnDisable() { std::erase(enabledCanvases, this); }

bool Canvas::IsRoot() const {
  const SceneObject* parent = GetSceneObject().GetParent();
  return !parent || !parent->GetComponentInParent<Canvas>();
}

std::vector<Canvas*> Canvas::InDrawingOrder() {
  // False sorts before true, so canvases with a camera come first, then lower sortingOrder; equal
  // ones keep the order in which they were enabled.
  const auto order = [](const Canvas* canvas) { return std::pair(!canvas->worldCamera, canvas->sortingOrder); };
  std::vector<Canvas*> roots;
  for (Canvas* canvas : enabledCanvases)
    if (canvas->IsActiveAndEnabled() && canvas->IsRoot())
      roots.insert(std::ranges::upper_bound(roots, order(canvas), {}, order), canvas);
  return roots;
}

void Canvas::Fit() {
  const Vector2 screen = Screen::GetSize();
  if (!IsRoot() || screen.x <= 0 || screen.y <= 0) return;
  SceneObject& object = GetSceneObject();
  const auto* scaler = object.GetComponent<CanvasScaler>();
  float scale = scaler && scaler->IsEnabled() ? scaler->GetScale(screen) : 1;
  // At scale 2 a screen 1920 wide gives a width of 960, which localScale doubles again.
  GetElement().SetSizeOffset(screen * (1 / scale));

  if (worldCamera) {
    const auto pointAt = [&](float height) { return worldCamera->ViewportToWorldPoint({0.5f, height, planeDistance}); };
    object.SetPosition(pointAt(0.5f));
    object.SetRotation(worldCamera->GetSceneObject().GetRotation());
    // Converts pixels to world units: a view 10 units high at planeDistance on 1000 pixels
    // multiplies the scale by 0.01.
    scale *= Distance(pointAt(0), pointAt(1)) / screen.y;
  } else {
    object.SetPosition({screen.x / 2, screen.y / 2, 0});
  }
  object.localScale = {scale, scale, scale};
}

float CanvasScaler::GetScale(Vector2 screenSize) const {
  // Mixed as powers, so that at 0.5 twice the width and half the height cancel out.
  const float match = std::clamp(matchWidthOrHeight, 0.0f, 1.0f);
  const float scale =
      std::pow(screenSize.x / referenceResolution.x, 1 - match) * std::pow(screenSize.y / referenceResolution.y, match);
  // A reference size of 0 can give infinity; 1 replaces it, as Fit divides by the scale.
  return std::isnormal(scale) && scale > 0 ? scale : 1;
}

SCRIPT_CLASS(Canvas, FIELD(worldCamera), FIELD(planeDistance), FIELD(sortingOrder))

}  // namespace Mordane::Engine
