#pragma once
#include <stdexcept>

namespace Mordane::Engine {

// Ends a task whose work nobody wants any more. It is no fault, so Detach does not log it.
struct TaskCancelled : std::runtime_error {
  using runtime_error::runtime_error;
};

}  // namespace Mordane::Engine
