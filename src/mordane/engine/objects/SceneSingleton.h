#pragma once
#include <algorithm>

#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

// Base of the components of which each level scene has one.
template <class T>
class SceneSingleton : public Component {
 public:
  // Returns the newest component that is shown. If all are hidden, returns the newest, or null if there is none.
  static T* GetInstance() {
    std::erase(newestFirst, nullptr);
    const auto isShown = [](const Ref<T>& one) { return one->GetSceneObject().IsActiveInHierarchy(); };
    const auto shown = std::ranges::find_if(newestFirst, isShown);
    return (shown != newestFirst.end() ? *shown : ElementAt(newestFirst, 0)).Get();
  }

  // A subclass with an Awake of its own calls this one first.
  void Awake() override {
    std::erase(newestFirst, nullptr);  // each would keep its whole scene in memory
    newestFirst.insert(newestFirst.begin(), static_cast<T*>(this));
  }

 private:
  static inline std::vector<Ref<T>> newestFirst;
};

}  // namespace Mordane::Engine
