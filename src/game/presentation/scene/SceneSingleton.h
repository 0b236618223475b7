#pragma once
#include "Mordane.h"
#include "engine/objects/SceneObject.h"

namespace Mordane {

// Base of what each level scene brings one of. The newest counts.
template <class T>
class SceneSingleton : public Component {
 public:
  static T* GetInstance() { return instance.Get(); }  // none once the newest is gone

  // A subclass that has its own calls this one first.
  void Awake() override { instance = static_cast<T*>(this); }

 private:
  static inline Ref<T> instance;
};

}  // namespace Mordane
