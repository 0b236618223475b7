#pragma once
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/tasks/Task.h"
#include "mordane/foundation/Modules.h"

// For the script classes of the services.
namespace Mordane::Engine {

// An operation that is a task: scripts start it and go on. Its error is logged.
template <>
struct ReturnValue<Task<>> {
  static void Write(Output&, const Task<>& task) { Detach(task); }
  static std::string Name() { return ""; }
};

}  // namespace Mordane::Engine

namespace Mordane {

// Returns `function` as a callback with `table` as its first argument. Empty without a function.
template <class... Args>
std::function<void(Args...)> BindToTable(const ScriptValue& table, const ScriptValue& function) {
  if (!function) return {};
  return ScriptFunction<void(Args...)>{{table, function}};
}

}  // namespace Mordane
