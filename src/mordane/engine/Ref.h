#pragma once
#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>

namespace Mordane::Engine {

struct TypeInfo;
template <class T>
class Ref;

// Base of everything that is shared: scene objects, components, records that scripts may keep.
// An object lives while a Ref holds it, and at least until the frame ends, so that all callers can still read it.
class Counted {
 public:
  Counted() = default;
  Counted(const Counted& other) : type(other.type) {}  // a copy has its own holders, and is not destroyed
  Counted& operator=(const Counted&) { return *this; }
  virtual ~Counted() = default;

  // True once the game has destroyed the object. Every Ref to it then reads as empty.
  bool IsDestroyed() const { return destroyed; }
  // The described class as which scripts see the object. Set by New; null for a plain C++ value.
  const TypeInfo* GetType() const { return type; }

  bool IsShared() const { return holders > 1; }
  void AddHolder() const { ++holders; }
  void DropHolder() const {
    if (--holders == 0) PutIntoBin();
  }

  // Frees the objects that nobody holds any more. The engine calls it at the end of each frame, when no game code is on
  // the stack.
  static void EmptyBin();

 protected:
  void MarkDestroyed() { destroyed = true; }

 private:
  template <class T, class... Args>
  friend Ref<T> New(Args&&... args);
  void PutIntoBin() const;

  const TypeInfo* type = nullptr;
  mutable uint32_t holders = 0;
  mutable bool inBin = false;
  bool destroyed = false;
};

[[noreturn, gnu::cold]] void ThrowEmptyRef();

// Holds an object, and reads as empty once the object is destroyed. Parameters are `T&`; a Ref is for objects that are
// kept. T may be incomplete where a Ref is only stored.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* target) : object(const_cast<std::remove_const_t<T>*>(target)) { Hold(); }
  Ref(const Ref& other) : object(other.object) { Hold(); }
  Ref(Ref&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
  template <class U>
    requires std::is_convertible_v<U*, T*>
  Ref(const Ref<U>& other) : object(other.object) {
    Hold();
  }
  ~Ref() { Drop(); }
  Ref& operator=(Ref other) noexcept {
    std::swap(object, other.object);
    return *this;
  }

  T* Get() const { return *this ? static_cast<T*>(object) : nullptr; }
  // Both throw if the Ref is empty, so a script that destroyed the object or never gave one gets an error.
  T* operator->() const { return &**this; }
  T& operator*() const {
    if (!*this) [[unlikely]]
      ThrowEmptyRef();
    return *static_cast<T*>(object);
  }
  explicit operator bool() const { return object && !object->IsDestroyed(); }

  // The object even if it was destroyed, for clean-up by its owner.
  T* Raw() const { return static_cast<T*>(object); }
  // Returns the object without dropping the hold. The receiver must pass it to Adopt.
  T* Release() { return static_cast<T*>(std::exchange(object, nullptr)); }
  static Ref Adopt(T* held) {
    Ref ref;
    ref.object = held;
    return ref;
  }

  template <class U>
  bool operator==(const Ref<U>& other) const {
    return object == other.object || (!*this && !other);
  }
  bool operator==(const T* other) const { return Get() == other; }
  bool operator==(std::nullptr_t) const { return Get() == nullptr; }

 private:
  template <class U>
  friend class Ref;

  void Hold() {
    if (object) object->AddHolder();
  }
  void Drop() {
    if (object) object->DropHolder();
  }
  Counted* object = nullptr;
};

}  // namespace Mordane::Engine
