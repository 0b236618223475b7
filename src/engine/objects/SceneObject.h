#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/Describe.h"
#include "engine/Shelved.h"
#include "engine/math/Vector.h"
#include "engine/tasks/Routine.h"

namespace engine {

class Component;
class Scene;
class Template;

// Hears when an object gets another position or parent; not when its parent moves.
class MoveWatcher {
 public:
  virtual void OnMoved(int number) = 0;

 protected:
  ~MoveWatcher() = default;
};

// A named thing in the world: a place, children and components. Made with Create or from a Template.
class SceneObject final : public Counted, public Shelved<SceneObject> {
 public:
  static SceneObject& Create(std::string name, SceneObject* parent = nullptr);
  // By name anywhere, or by path from a root ("Canvas/Main"); active objects only.
  static SceneObject* Find(std::string_view nameOrPath);
  // The live ones, in order. Like the other lists of objects it is a copy: the caller may destroy or move what it
  // walks.
  static std::vector<Ref<SceneObject>> Roots();

  // Counts as gone at once for every Ref and search; its callbacks run at the end of the frame.
  void Destroy();
  // The same, with the callbacks inside the call.
  void DestroyImmediate();
  void KeepAcrossScenes();  // a scene load leaves it in place, if it is a root
  // The node of the template from which it was made: instantiate it for another one like it. None when code made it.
  const Template* GetTemplate() const;

  const std::string& GetName() const { return name; }
  void SetName(std::string newName) { name = std::move(newName); }
  int GetLayer() const { return layer; }
  void SetLayer(int newLayer) { layer = newLayer; }
  bool IsActive() const { return active; }                        // its own switch
  bool IsActiveInHierarchy() const { return activeInHierarchy; }  // with those of its parents
  void SetActive(bool isActive);                                  // runs enable and disable callbacks inside the call

  SceneObject* GetParent() const { return parent; }
  // Keeps the place in the world, or the place below the parent.
  void SetParent(SceneObject* newParent, bool keepsWorldPlace = true);
  std::vector<Ref<SceneObject>> GetChildren() const;
  // By path, "Lod0/Fire", inactive ones too; "" and "." are the object itself.
  SceneObject* FindChild(std::string_view path) const;
  int GetSiblingIndex() const;
  void SetSiblingIndex(int index);  // cut to the number of siblings

  Quaternion localRotation;
  Vector3 localScale{1, 1, 1};
  void ResetLocalPlace() {  // to that of its parent
    SetLocalPosition({});
    localRotation = {};
    localScale = {1, 1, 1};
  }

  const Vector3& GetLocalPosition() const { return localPosition; }
  void SetLocalPosition(const Vector3& position) {
    localPosition = position;
    if (watcher) watcher->OnMoved(watchedAs);
  }
  // One at most, or none. It knows the object by this number.
  void SetMoveWatcher(MoveWatcher* newWatcher, int number) { watcher = newWatcher, watchedAs = number; }

  Vector3 GetPosition() const;
  void SetPosition(const Vector3& position);
  Quaternion GetRotation() const;
  void SetRotation(const Quaternion& rotation);
  Vector3 GetEulerAngles() const { return GetRotation().EulerAngles(); }
  void SetEulerAngles(const Vector3& degrees) { SetRotation(Quaternion::Euler(degrees)); }
  Vector3 GetForward() const { return GetRotation() * Forward; }
  void SetForward(const Vector3& forward);  // a zero vector changes nothing
  Vector3 GetRight() const { return GetRotation() * Right; }
  Vector3 GetUp() const { return GetRotation() * Up; }
  Vector3 GetWorldScale() const;  // product of the scales up to the root
  Vector3 ToWorld(const Vector3& localPoint) const;
  Vector3 ToLocal(const Vector3& worldPoint) const;

  // The component wakes inside the call.
  template <class T>
  T& AddComponent() {
    return static_cast<T&>(AddComponent(New<T>()));
  }
  Component& AddComponent(Ref<Component> component);
  Component& AddComponent(std::string_view type);  // by the name of its registered class
  template <class T>
  T* GetComponent() const {
    return static_cast<T*>(FindComponent(TypeOf<T>()));
  }
  // First one on this object or below it, depth first; inactive objects only when asked for.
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
  // Nearest one on this object or above it.
  template <class T>
  T* GetComponentInParent() const {
    return static_cast<T*>(FindComponentAbove(TypeOf<T>()));
  }
  // First live one anywhere in the world, inactive objects included, or none.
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
  void Join(SceneObject* newParent);  // last among the children of the parent, or among the roots
  void Leave();
  void SettleActivity();
  void SpreadActivity(std::vector<Ref<Component>>& changed);
  static void Settle(const std::vector<Ref<Component>>& changed);
  void MarkGone();
  void End();

  Vector3 localPosition;  // only SetLocalPosition writes it, for the watcher's sake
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
  Ref<Scene> scene;  // of a root
  Ref<const Template> madeFrom;
  std::vector<Ref<SceneObject>> children;
  std::vector<Ref<Component>> components;
};
DESCRIBE_CLASS(SceneObject)

// A part of a scene object with callbacks of the frame. A subclass overrides those it needs, publicly; the others cost
// nothing. Every component class is described, so that templates and searches know it.
class Component : public Counted {
 public:
  SceneObject& GetSceneObject() const { return *object.Raw(); }
  bool IsEnabled() const { return enabled; }
  void SetEnabled(bool isEnabled);
  bool IsActiveAndEnabled() const { return enabled && !IsDestroyed() && GetSceneObject().IsActiveInHierarchy(); }
  void Destroy();             // this component alone
  std::string Label() const;  // "Dog: Rotate", for messages

  virtual void Awake() {}  // inside the call that adds it, once its object is active
  virtual void OnEnable() {}
  virtual void Start() {}  // before its first update
  virtual void Update() {}
  virtual void LateUpdate() {}
  virtual void FixedUpdate() {}
  virtual void OnDisable() {}
  virtual void OnDestroy() {}  // at the end of the frame in which it was destroyed

  // Ends when the object is hidden or destroyed.
  RoutineHandle StartRoutine(Routine routine);

  // Place in each frame: lower ones are updated first, equal ones in the order of their creation.
  static constexpr int UpdateOrder = 0;

 private:
  friend class SceneObject;
  friend class World;
  template <class T, class... Args>
  friend Ref<T> New(Args&&... args);

  enum Hook : uint8_t { HookUpdate = 1, HookLateUpdate = 2, HookFixedUpdate = 4 };
  template <class T>
  void OnNew() {  // notes which callbacks T overrides
    place = static_cast<uint64_t>(T::UpdateOrder + 0x8000) << 48 | ++created;
    hooks = (std::is_same_v<decltype(&T::Update), void (Component::*)()> ? 0 : HookUpdate) |
            (std::is_same_v<decltype(&T::LateUpdate), void (Component::*)()> ? 0 : HookLateUpdate) |
            (std::is_same_v<decltype(&T::FixedUpdate), void (Component::*)()> ? 0 : HookFixedUpdate);
  }
  void Call(void (Component::*callback)());
  void Settle();
  void Pause();
  void StopRoutines();
  void End();

  static inline uint64_t created = 0;

  Ref<SceneObject> object;  // keeps the memory of a destroyed object for those who still hold its component
  uint64_t place = 0;       // in the frame: update order, then creation
  uint8_t hooks = 0;
  uint8_t listed = 0;  // hooks in whose lists it stands
  bool enabled = true;
  bool awake = false;
  bool on = false;  // OnEnable ran, and no OnDisable since
  bool started = false;
  bool running = false;  // gets the callbacks of the frame
  bool waitsForStart = false;
  bool hostsRoutines = false;
};
DESCRIBE_CLASS(Component)

}  // namespace engine
