#pragma once
#include <algorithm>

#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

// Base of the components of which each level scene has one. The newest one is the instance, but a hidden scene leaves
// that to one that is shown.
template <class T>
class SceneSingleton : public Component {
 public:
  static T* GetInstance() {  // null if there is none
    std::erase(newestFirst, nullptr);
    const auto isShown = [](const Ref<T>& one) { return one->GetSceneObject().IsActiveInHierarchy(); };
    const auto shown = std::ranges::find_if(newestFirst, isShown);
    return (shown != newestFirst.end() ? *shown : ElementAt(newestFirst, 0)).Get();
  }

  // A subclass with an Awake of its own calls this one first.
  void Awake() override { newestFirst.insert(newestFirst.begin(), static_cast<T*>(this)); }

 private:
  static inline std::vector<Ref<T>> newestFirst;
};

}  // namespace Mordane::Engine
