#pragma once
#include <memory>
#include <type_traits>
#include <utility>

namespace Mordane::Engine {

template <class Signature>
class FunctionRef;

// A reference to a function for the length of a call: no copy, no allocation.
template <class R, class... Args>
class FunctionRef<R(Args...)> {
 public:
  template <class F>
    requires(!std::is_same_v<std::remove_cvref_t<F>, FunctionRef>)
  FunctionRef(F&& function)
      : target(const_cast<void*>(static_cast<const void*>(std::addressof(function)))),
        call([](void* f, Args... args) -> R {
          return (*static_cast<std::remove_reference_t<F>*>(f))(std::forward<Args>(args)...);
        }) {}
  R operator()(Args... args) const { return call(target, std::forward<Args>(args)...); }

 private:
  void* target;
  R (*call)(void*, Args...);
};

}  // namespace Mordane::Engine
