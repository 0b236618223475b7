#pragma once
#include "Mordane.h"

namespace engine {
class ScriptState;
}

namespace Mordane {

// Shows the library to the scripts, in two batches.
struct LuaBinder {
  // Makes the types of both batches, and the components that no script sees, known by name to templates, scenes and
  // records. The host calls it before it loads the start scene.
  static void RegisterAllTypes();
  // What scripts need from their first line on.
  static void BindFirst(ScriptState& state);
  // The large rest, once the scripts ask for it.
  static void BindSecond(ScriptState& state);
};

}  // namespace Mordane
