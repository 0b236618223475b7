#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "mordane/engine/BlockAllocated.h"
#include "mordane/engine/Describe.h"
#include "mordane/engine/math/Vector.h"
#include "mordane/engine/tasks/Routine.h"

namespace Mordane::Engine {

class Component;
class Scene;
class Template;

// Called when an object gets another position or parent, but not when its parent moves.
class MoveWatcher {
 public:
  virtual void OnMoved(int number) = 0;

 protected:
  ~MoveWatcher() = default;
};

// A named object in the world, with a place, children and components. Made by Create or from a Template.
class SceneObject final : public Counted, public BlockAllocated<SceneObject> {
 public:
  static SceneObject& Create(std::string name, SceneObject* parent = nullptr);
  // Finds an active object by name, or by path from a root ("Canvas/Main").
  static SceneObject* Find(std::string_view nameOrPath);
  // All objects without a parent, in order. Like the other lists of objects this is a copy, so the caller may destroy
  // or move objects while it walks the list.
  static std::vector<Ref<SceneObject>> Roots();

  // Destroys the object and all below it. No search finds them from now on; their callbacks run at the end of the
  // frame.
  void Destroy();
  // Does what Destroy does, but runs the callbacks inside the call.
  void DestroyImmediate();
  void KeepAcrossScenes();  // scene loads leave the object in place, if it is a root
  // The template node from which the object was made; instantiate it for another one like it. Null if code made it.
  const Template* GetTemplate() const;

  const std::string& GetName() const { return name; }
  void SetName(std::string newName) { name = std::move(newName); }
  int GetLayer() const { return layer; }  // 0 to 31, see Layers
  void SetLayer(int newLayer) { layer = newLayer; }
  bool IsActive() const { return active; }                        // its own switch
  bool IsActiveInHierarchy() const { return activeInHierarchy; }  // its own switch and those of its parents
  void SetActive(bool isActive);                                  // runs enable and disable callbacks inside the call

  SceneObject* GetParent() const { return parent; }
  // Moves the object below another one, or to the roots for null. It keeps its place in the world, which is the
  // default, or else its place relative to the parent.
  void SetParent(SceneObject* newParent, bool keepsWorldPlace = true);
  std::vector<Ref<SceneObject>> GetChildren() const;
  // Finds a child by path ("Lod0/Fire"), also an inactive one. "" and "." are the object itself.
  SceneObject* FindChild(std::string_view path) const;
  int GetSiblingIndex() const;  // place among the children of its parent, from 0; clamped when set
  void SetSiblingIndex(int index);

  Quaternion localRotation;     // relative to the parent
  Vector3 localScale{1, 1, 1};  // relative to the parent
  void ResetLocalPlace() {      // to the place of its parent
    SetLocalPosition({});
    localRotation = {};
    localScale = {1, 1, 1};
  }

  const Vector3& GetLocalPosition() const { return localPosition; }  // relative to the parent
  void SetLocalPosition(const Vector3& position) {
    localPosition = position;
    if (watcher) watcher->OnMoved(watchedAs);
  }
  // Sets the only watcher, or null for none. The watcher knows the object by `number`.
  void SetMoveWatcher(MoveWatcher* newWatcher, int number) { watcher = newWatcher, watchedAs = number; }

  Vector3 GetPosition() const;  // in the world
  void SetPosition(const Vector3& position);
  Quaternion GetRotation() const;  // in the world
  void SetRotation(const Quaternion& rotation);
  Vector3 GetEulerAngles() const { return GetRotation().EulerAngles(); }  // the rotation, in degrees
  void SetEulerAngles(const Vector3& degrees) { SetRotation(Quaternion::Euler(degrees)); }
  Vector3 GetForward() const { return GetRotation() * Forward; }
  void SetForward(const Vector3& forward);  // a zero vector changes nothing
  Vector3 GetRight() const { return GetRotation() * Right; }
  Vector3 GetUp() const { return GetRotation() * Up; }
  Vector3 GetWorldScale() const;                     // product of the scales up to the root
  Vector3 ToWorld(const Vector3& localPoint) const;  // from the object's own space
  Vector3 ToLocal(const Vector3& worldPoint) const;  // into the object's own space

  // Adds a component. Its Awake runs inside the call if the object is active.
  template <class T>
  T& AddComponent() {
    return static_cast<T&>(AddComponent(New<T>()));
  }
  Component& AddComponent(Ref<Component> component);
  // Adds a component by the name of its class, "Rotate". It wakes inside the call if the object is active.
  Component& AddComponent(std::string_view type);
  template <class T>
  T* GetComponent() const {
    return static_cast<T*>(FindComponent(TypeOf<T>()));
  }
  // Returns the first such component on this object or below it, depth first, or null. Inactive objects count only when
  // asked for.
  template <class T>
  T* GetComponentInChildren(bool includesInactive = false) const {
    return static_cast<T*>(FindComponentBelow(TypeOf<T>(), includesInactive));
  }
  template <class T>
  std::vector<T*> GetComponentsInChildren(bool includesInactive = false) const {
    std::vector<T*> found;
    CollectComponents(TypeOf<T>(), includesInactive, [&](Component& c) { found.push_back(static_cast<T*>(&c)); });
    return found;
  }
  // The nearest one on this object or above it, or null.
  template <class T>
  T* GetComponentInParent() const {
    return static_cast<T*>(FindComponentAbove(TypeOf<T>()));
  }
  // The first live one anywhere in the world, inactive objects included, or null.
  template <class T>
  static T* FindAny() {
    return static_cast<T*>(FindAnyComponent(TypeOf<T>()));
  }
  std::vector<Ref<Component>> GetComponents() const;

  Component* FindComponent(const TypeInfo& type) const;
  Component* FindComponentBelow(const TypeInfo& type, bool includesInactive) const;
  Component* FindComponentAbove(const TypeInfo& type) const;
  void CollectComponents(const TypeInfo& type, bool includesInactive, FunctionRef<void(Component&)> use) const;
  static Component* FindAnyComponent(const TypeInfo& type);

 private:
  friend class Component;
  friend class Scene;
  friend class Template;
  friend class World;
  template <class T, class... Args>
  friend Ref<T> New(Args&&... args);
  SceneObject() = default;

  std::vector<Ref<SceneObject>>& Siblings();
  void CheckParent(const SceneObject* newParent) const;
  void Join(SceneObject* newParent);  // as the last child of the parent, or the last root
  void Leave();
  void SettleActivity();
  void SpreadActivity(std::vector<Ref<Component>>& changed);
  static void RunActivityCallbacks(const std::vector<Ref<Component>>& changed);
  void MarkGone();
  void RunDestroyCallbacks();

  Vector3 localPosition;  // written only by SetLocalPosition, which tells the watcher
  SceneObject* parent = nullptr;
  std::string name;
  int layer = 0;
  bool active = true;
  bool activeInHierarchy = false;  // false in a destroyed object and below it
  bool keptAcrossScenes = false;
  bool listed = false;  // among the children of its parent, or among the roots
  bool ended = false;   // its destroy callbacks have run
  MoveWatcher* watcher = nullptr;
  int watchedAs = 0;
  Ref<Scene> scene;  // only of a root
  Ref<const Template> madeFrom;
  std::vector<Ref<SceneObject>> children;
  std::vector<Ref<Component>> components;
};
DESCRIBE_CLASS(SceneObject)

// A part of a scene object, which does something in each frame while it is enabled.
//
// A subclass overrides the callbacks that it needs, publicly; the others cost nothing. Every component class must be
// described, so that templates and searches know it.
class Component : public Counted {
 public:
  SceneObject& GetSceneObject() const { return *object.Raw(); }
  bool IsEnabled() const { return enabled; }
  void SetEnabled(bool isEnabled);
  bool IsActiveAndEnabled() const { return enabled && !IsDestroyed() && GetSceneObject().IsActiveInHierarchy(); }
  void Destroy();             // only this component, not its object
  std::string Label() const;  // "Dog: Rotate", for messages

  virtual void Awake() {}  // when it is added, or once its object is active
  virtual void OnEnable() {}
  virtual void Start() {}  // before its first update
  virtual void Update() {}
  virtual void LateUpdate() {}
  virtual void FixedUpdate() {}
  virtual void OnDisable() {}
  virtual void OnDestroy() {}  // at the end of the frame in which it was destroyed
  // Called last, also if the component never woke. Lets go of the scripts' functions and tables: as long as C++ holds
  // them, they hold the component.
  virtual void DropCallbacks() {}

  // The routine ends when the object is hidden or destroyed.
  RoutineHandle StartRoutine(Routine routine);

  // Place in the order of updates: lower ones come first, equal ones in the order of their creation.
  static constexpr int UpdateOrder = 0;

 private:
  friend class SceneObject;
  friend class World;
  template <class T, class... Args>
  friend Ref<T> New(Args&&... args);

  enum Hook : uint8_t { HookUpdate = 1, HookLateUpdate = 2, HookFixedUpdate = 4 };
  template <class T>
  void OnNew() {  // notes which callbacks T overrides
    updateKey = static_cast<uint64_t>(T::UpdateOrder + 0x8000) << 48 | ++created;
    hooks = (std::is_same_v<decltype(&T::Update), void (Component::*)()> ? 0 : HookUpdate) |
            (std::is_same_v<decltype(&T::LateUpdate), void (Component::*)()> ? 0 : HookLateUpdate) |
            (std::is_same_v<decltype(&T::FixedUpdate), void (Component::*)()> ? 0 : HookFixedUpdate);
  }
  void Call(void (Component::*callback)());
  void RunActivityCallbacks();
  void Pause();
  void StopRoutines();
  void RunDestroyCallbacks();

  static inline uint64_t created = 0;

  Ref<SceneObject> object;  // keeps a destroyed object readable as long as its component
  uint64_t updateKey = 0;   // its place in the frame: update order, then creation
  uint8_t hooks = 0;
  uint8_t listedHooks = 0;  // those whose lists contain it, see World
  bool enabled = true;
  bool awake = false;
  bool hasRunOnEnable = false;  // and no OnDisable since
  bool started = false;
  bool running = false;  // gets the frame callbacks
  bool waitsForStart = false;
  bool hostsRoutines = false;
};
DESCRIBE_CLASS(Component)

}  // namespace Mordane::Engine
