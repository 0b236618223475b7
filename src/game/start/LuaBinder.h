#pragma once
#include "Mordane.h"

namespace engine {
class ScriptState;
}

namespace Mordane {

// Shows the library to the scripts, in two batches. The types of each are known by name to records and templates, too.
struct LuaBinder {
  // What scripts need from their first line on.
  static void BindFirst(ScriptState& state);
  // The large rest, once the scripts ask for it.
  static void BindSecond(ScriptState& state);
};

}  // namespace Mordane
