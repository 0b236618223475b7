#pragma once
#include "Mordane.h"

namespace Mordane {

// The transitions between animations that the controllers of the models make by themselves. Animations are given by
// their "action" values.
class RoleAnimationTransition {
 public:
  static void Initialize();                           // from the game's configuration
  static int GetTransitionValue(int actionNameHash);  // -1 if it has none
  static bool HasTransition(int from, int to);
};
DESCRIBE_CLASS(RoleAnimationTransition)

}  // namespace Mordane
