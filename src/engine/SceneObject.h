#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/Describe.h"
#include "engine/Routine.h"
#include "engine/Vector.h"

namespace engine {

class Component;

// A named thing in the world: a place, children and components. Made with Create or from a Template.
class SceneObject : public Counted {
 public:
  static SceneObject& Create(std::string name, SceneObject* parent = nullptr);
  // By name anywhere, or by path from a root ("Canvas/Main"); active objects only.
  static SceneObject* Find(std::string_view nameOrPath);
  static const std::vector<Ref<SceneObject>>& Roots();

  // Counts as gone at once for every Ref and search; its callbacks run at the end of the frame.
  void Destroy();
  // Runs the destroy callbacks inside the call.
  void DestroyImmediate();
  void KeepAcrossScenes();  // a scene load leaves it in place

  const std::string& GetName() const { return name; }
  void SetName(std::string newName) { name = std::move(newName); }
  int GetLayer() const { return layer; }
  void SetLayer(int newLayer) { layer = newLayer; }
  bool IsActive() const { return active; }           // its own switch
  bool IsActiveInHierarchy() const;                  // with those of its parents
  void SetActive(bool isActive);                     // runs enable and disable callbacks inside the call

  SceneObject* GetParent() const { return parent; }
  // Keeps the place in the world, or the place below the parent.
  void SetParent(SceneObject* newParent, bool keepsWorldPlace = true);
  const std::vector<Ref<SceneObject>>& GetChildren() const { return children; }
  SceneObject* FindChild(std::string_view path) const;  // inactive ones too

  Vector3 localPosition;
  Quaternion localRotation;
  Vector3 localScale{1, 1, 1};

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
  // First live one anywhere in the world, or none.
  template <class T>
  static T* FindAny() {
    return static_cast<T*>(FindAnyComponent(TypeOf<T>()));
  }
  const std::vector<Ref<Component>>& GetComponents() const { return components; }

  Component* FindComponent(const TypeInfo& type) const;
  Component* FindComponentBelow(const TypeInfo& type, bool includesInactive) const;
  void CollectComponents(const TypeInfo& type, bool includesInactive, FunctionRef<void(Component&)> use) const;
  static Component* FindAnyComponent(const TypeInfo& type);

 private:
  friend class Component;
  friend class World;

  std::string name;
  int layer = 0;
  bool active = true;
  bool keptAcrossScenes = false;
  SceneObject* parent = nullptr;
  std::vector<Ref<SceneObject>> children;
  std::vector<Ref<Component>> components;
};
DESCRIBE_CLASS(SceneObject)

// A part of a scene object with callbacks of the frame. A subclass overrides those it needs, publicly; the others cost
// nothing. Every component class is described, so that templates and searches know it.
class Component : public Counted {
 public:
  SceneObject& GetSceneObject() const { return *object; }
  bool IsEnabled() const { return enabled; }
  void SetEnabled(bool isEnabled);
  bool IsActiveAndEnabled() const { return enabled && object->IsActiveInHierarchy(); }
  void Destroy();  // this component alone

  virtual void Awake() {}        // inside the call that adds it, once its object is active
  virtual void OnEnable() {}
  virtual void Start() {}        // before its first update
  virtual void Update() {}
  virtual void LateUpdate() {}
  virtual void FixedUpdate() {}
  virtual void OnDisable() {}
  virtual void OnDestroy() {}    // at the end of the frame in which it was destroyed

  // Ends when the object is hidden or destroyed.
  RoutineHandle StartRoutine(Routine routine);

  // Place in each frame: lower ones are updated first, equal ones in the order of their creation.
  static constexpr int UpdateOrder = 0;

 private:
  friend class SceneObject;
  friend class World;
  template <class T, class... Args>
  friend auto New(Args&&... args);

  enum Hook : uint8_t { HookUpdate = 1, HookLateUpdate = 2, HookFixedUpdate = 4 };
  template <class T>
  void OnNew() {  // notes which callbacks T overrides
    updateOrder = T::UpdateOrder;
    hooks = (std::is_same_v<decltype(&T::Update), void (Component::*)()> ? 0 : HookUpdate) |
            (std::is_same_v<decltype(&T::LateUpdate), void (Component::*)()> ? 0 : HookLateUpdate) |
            (std::is_same_v<decltype(&T::FixedUpdate), void (Component::*)()> ? 0 : HookFixedUpdate);
  }

  SceneObject* object = nullptr;
  int updateOrder = 0;
  uint8_t hooks = 0;
  bool enabled = true;
  bool awake = false;
  bool started = false;
  std::vector<RoutineHandle> routines;
};
DESCRIBE_CLASS(Component)

}  // namespace engine
