#pragma once
#include "Mordane.h"

namespace Mordane {

// Tells where the controllers of the models lead from one animation to the next by themselves. Animations count by
// their "action" values.
class RoleAnimationTransition {
 public:
  static void Initialize();                           // from the game's configuration
  static int GetTransitionValue(int actionNameHash);  // -1: it has none
  static bool HasTransition(int from, int to);
};
DESCRIBE_CLASS(RoleAnimationTransition)

}  // namespace Mordane
