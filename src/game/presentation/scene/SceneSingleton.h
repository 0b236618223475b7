#pragma once
#include "Mordane.h"
#include "engine/objects/SceneObject.h"

namespace Mordane {

// Base of the components of which each level scene has one. The newest one is the instance.
template <class T>
class SceneSingleton : public Component {
 public:
  static T* GetInstance() { return instance.Get(); }  // null once the newest is gone

  // A subclass with an Awake of its own calls this one first.
  void Awake() override { instance = static_cast<T*>(this); }

 private:
  static inline Ref<T> instance;
};

}  // namespace Mordane
