#pragma once
#include "Mordane.h"
#include "engine/script/ScriptClass.h"
#include "engine/tasks/Task.h"

// For the script classes of the services.
namespace engine {

// An operation that is a task: scripts start it and go on. Its error is logged.
template <>
struct Result<Task<>> {
  static void Write(Output&, const Task<>& task) { Detach(task); }
  static std::string Name() { return ""; }
};

}  // namespace engine

namespace Mordane {

// Returns `function` as a callback with `table` as its first argument. Empty without a function.
template <class... Args>
std::function<void(Args...)> BindToTable(const ScriptValue& table, const ScriptValue& function) {
  if (!function) return {};
  return ScriptFunction<void(Args...)>{{table, function}};
}

}  // namespace Mordane
