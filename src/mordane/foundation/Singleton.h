#pragma once
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/engine/objects/World.h"
#include "mordane/foundation/Modules.h"

namespace Mordane::Corvane {

// Destroys the instances of all plain singletons, newest first, and runs the other registered resets. For the end of
// the host and between tests. Each instance is made again when it is next used.
void ResetSingletons();
// Runs `reset` once, in the next ResetSingletons. For other state that would live as long as the process.
void OnResetSingletons(void (*reset)());

// State that a source file keeps while the game runs, in a type of its own. Made on first use, destroyed by
// ResetSingletons.
template <class T>
T& KeptState() {
  static T* state = nullptr;
  if (!state) {
    state = new T();
    OnResetSingletons([] { delete std::exchange(state, nullptr); });
  }
  return *state;
}

// Base of the managers that live outside the scene. Scripts reach the instance as `Instance` of the class.
template <class T>
class Singleton : public Counted {
 public:
  // Made on first use.
  static T& GetInstance() {
    if (!sInstance) {
      sInstance = New<T>();
      OnResetSingletons([] { sInstance = nullptr; });
    }
    return *sInstance;
  }

 private:
  static inline Ref<T> sInstance;
};

// Base of the managers that are components. A scene may contain them. The first live one is the instance, and its scene
// object stays across scene loads.
template <class T>
class SingletonComponent : public Component {
 public:
  // Returns the live instance, or one found in the scene, or a new one on an object of its own. While the world ends,
  // nothing new is made: returns the instance that has just ended.
  static T& GetInstance() {
    if (!sInstance) Keep(SceneObject::FindAny<T>());
    if (!sInstance && World::isEnding) return GetEnded();
    if (!sInstance) Keep(&SceneObject::Create(TypeOf<T>().name).template AddComponent<T>());
    return *sInstance;
  }

  // A subclass that overrides this calls it first.
  void Awake() override {
    GetSceneObject().KeepAcrossScenes();
    if (!sInstance) Keep(static_cast<T*>(this));
  }

 private:
  static void Keep(T* found) {
    if (!found) return;
    sInstance = found;
    home = &found->GetSceneObject();
  }
  static T& GetEnded() {
    if (!sInstance.Raw()) throw std::logic_error(TypeOf<T>().name + " is wanted first when the world ends");
    return *sInstance.Raw();
  }

  static inline Ref<T> sInstance;
  static inline Ref<SceneObject> home;  // keeps the instance's object readable
};

}  // namespace Mordane::Corvane
