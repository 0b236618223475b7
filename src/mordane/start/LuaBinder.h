#pragma once
#include "mordane/engine/TypeInfo.h"
#include "mordane/foundation/Modules.h"

namespace Mordane::Engine {
class ScriptState;
}

namespace Mordane {

// Gives the scripts access to the library, in two batches.
struct LuaBinder {
  // Registers the types of both batches, and the components that scripts don't know, so that templates, scenes and
  // records can name them. The host calls it before it loads the start scene.
  static void RegisterAllTypes();
  // Everything that scripts know after both batches.
  static TypeList VisibleTypes();
  // Binds what scripts need from their first line on.
  static void BindFirst(ScriptState& state);
  // Binds the large rest, when the scripts ask for it.
  static void BindSecond(ScriptState& state);
};

}  // namespace Mordane
