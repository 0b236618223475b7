#pragma once
#include <cstddef>
#include <cstring>
#include <new>
#include <type_traits>
#include <utility>

#include "mordane/engine/Memory.h"

namespace Mordane::Engine {

template <class Signature>
class Callable;

// A function object of 48 bytes that is copied like a number, without allocating. Handler lists and timers store many
// of them and call copies. It may only capture pointers, ids and numbers.
template <class R, class... Args>
class Callable<R(Args...)> {
 public:
  Callable() = default;
  Callable(std::nullptr_t) {}
  template <class F>
    requires(!std::is_same_v<std::remove_cvref_t<F>, Callable> && std::is_invocable_r_v<R, F&, Args...>)
  Callable(F function) {
    static_assert(std::is_trivially_copyable_v<F>, "capture pointers, ids and numbers; keep the rest in the record");
    static_assert(sizeof(F) <= sizeof(captured) && alignof(F) <= alignof(void*), "captures too much");
    new (captured) F(function);
    call = [](void* self, Args... args) -> R { return (*static_cast<F*>(self))(std::forward<Args>(args)...); };
  }

  explicit operator bool() const { return call != nullptr; }
  R operator()(Args... args) { return call(captured, std::forward<Args>(args)...); }
  // Call this shortly before the function: it starts to fetch what the first two captures may point to.
  void Prefetch() const {
    const void* pointers[2];
    std::memcpy(pointers, captured, sizeof pointers);
    for (const void* pointer : pointers) Engine::Prefetch(pointer, 3 * CacheLine);
  }

 private:
  alignas(void*) std::byte captured[40] = {};
  R (*call)(void*, Args...) = nullptr;
};

}  // namespace Mordane::Engine
