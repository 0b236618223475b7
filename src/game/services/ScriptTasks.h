#pragma once
#include "engine/script/ScriptClass.h"
#include "engine/tasks/Task.h"

// For the script classes of the services.
namespace Mordane {

template <auto F, class Signature = decltype(F)>
struct DetachedOperation;
template <auto F, class C, class... P>
struct DetachedOperation<F, Task<> (C::*)(P...)> {
  static OperationInfo Info(const char* name) {
    const auto start = [](C& self, P... arguments) { Detach((self.*F)(std::move(arguments)...)); };
    return Function<C, std::remove_const_t<decltype(start)>>::Info(name);
  }
};
template <auto F, class... P>
struct DetachedOperation<F, Task<> (*)(P...)> {
  static void Start(P... arguments) { Detach(F(std::move(arguments)...)); }
  static OperationInfo Info(const char* name) { return Operation<&Start>::Info(name); }
};

// Returns `function` as a callback with `table` as its first argument. Empty without a function.
template <class... Args>
std::function<void(Args...)> BindToTable(const ScriptValue& table, const ScriptValue& function) {
  if (!function) return {};
  return ScriptFunction<void(Args...)>{{table, function}};
}

}  // namespace Mordane

// An operation that is a task. Scripts start it and go on; its error is logged.
#define DETACHED(name) ::Mordane::DetachedOperation<&Self::name>::Info(#name)
