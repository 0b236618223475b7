#pragma once
#include "Mordane.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/World.h"

namespace Corvane {

// Ends the instances of all plain singletons, the last one first, and whatever else registered itself: for the host's
// end and between tests. Their next use makes them anew.
void ResetSingletons();
// Runs `reset` once, in the next ResetSingletons: for other state that lives as long as the process.
void OnResetSingletons(void (*reset)());

// What a file keeps as long as the game runs, in a type of its own: made on first use, ended by ResetSingletons.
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

// Base of the managers that are components. A scene may bring them; the first live one is the instance, and their scene
// objects stay across scene loads.
template <class T>
class SingletonComponent : public Component {
 public:
  // The live instance, or one found in the scene, or a new one on an object of its own. While the world ends nothing is
  // made any more: the one that has just ended answers then.
  static T& GetInstance() {
    if (!sInstance) Keep(SceneObject::FindAny<T>());
    if (!sInstance && World::isEnding) return GetEnded();
    if (!sInstance) Keep(&SceneObject::Create(TypeOf<T>().name).template AddComponent<T>());
    return *sInstance;
  }

  // A subclass that has its own calls this one first.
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
  static inline Ref<SceneObject> home;  // its object stays readable as long as it does
};

}  // namespace Corvane
