#pragma once
#include <fmt/format.h>

#include <algorithm>

#include "mordane/engine/objects/Template.h"
#include "mordane/engine/render/Renderer.h"
#include "mordane/engine/ui/Controls.h"
#include "mordane/foundation/Modules.h"

// Widgets and assets that the template of a window lists for its script.
namespace Mordane {

template <class T>
struct UIWindowNode {
  std::string NodeName;
  Ref<T> Node;
};
DESCRIBE(UIWindowNode<SceneObject>, NodeName, Node)
DESCRIBE(UIWindowNode<Button>, NodeName, Node)
DESCRIBE(UIWindowNode<Image>, NodeName, Node)
DESCRIBE(UIWindowNode<RawImage>, NodeName, Node)
DESCRIBE(UIWindowNode<Text>, NodeName, Node)

// The widgets of a window, so that its script need not search the tree. Scripts get them by index or by name:
// GetText(0), GetText("title").
class UIWindow : public Component {
 public:
  template <class T>
  using Nodes = std::vector<UIWindowNode<T>>;

  // Throws if the index is out of range.
  template <class T>
  static T* At(const Nodes<T>& nodes, int index) {
    if (index < 0 || index >= std::ssize(nodes))
      throw std::out_of_range(fmt::format("index {} is out of range: the list has {} widgets", index, nodes.size()));
    return ElementAt(nodes, index).Node.Get();
  }
  // Returns the first widget of this name, or null.
  template <class T>
  static T* Named(const Nodes<T>& nodes, std::string_view name) {
    const auto found = std::ranges::find(nodes, name, &UIWindowNode<T>::NodeName);
    return found == nodes.end() ? nullptr : found->Node.Get();
  }

  Nodes<SceneObject> Objects, Transforms;
  Nodes<Button> Buttons;
  Nodes<Image> Images;
  Nodes<RawImage> RawImages;
  Nodes<Text> Texts;
};
DESCRIBE_CLASS(UIWindow)

// The assets of a window. Scripts get them by index, and nil if the index is out of range.
class UIResourceStorage : public Component {
 public:
  std::vector<Ref<Template>> Prefabs;
  std::vector<Ref<Sprite>> Sprites;
  std::vector<Ref<Material>> Materials;
};
DESCRIBE_CLASS(UIResourceStorage)

}  // namespace Mordane
