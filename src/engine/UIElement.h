#pragma once
#include "engine/SceneObject.h"

namespace engine {

// The rectangle of an object on the screen, inside that of its parent.
class UIElement : public Component {
 public:
  // The object's element, added when it has none.
  static UIElement& Of(SceneObject& object) {
    UIElement* element = object.GetComponent<UIElement>();
    return element ? *element : object.AddComponent<UIElement>();
  }
  // Fills the parent.
  void Stretch() {
    anchorMin = sizeOffset = anchoredPosition = {};
    anchorMax = {1, 1};
  }

  Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f};  // corners that it keeps to, as fractions of the parent
  Vector2 sizeOffset{100, 100};                          // by how much it is larger than the space between them
  Vector2 anchoredPosition;
};
DESCRIBE(UIElement, anchorMin, anchorMax, sizeOffset, anchoredPosition)

}  // namespace engine
