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

  // A subclass with an Awake or OnDestroy of its own calls the one here first.
  void Awake() override { newestFirst.insert(newestFirst.begin(), static_cast<T*>(this)); }
  void OnDestroy() override { std::erase(newestFirst, nullptr); }  // or it would keep the whole scenery in memory

 private:
  static inline std::vector<Ref<T>> newestFirst;
};

}  // namespace Mordane::Engine
