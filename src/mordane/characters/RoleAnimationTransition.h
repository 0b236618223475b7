#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// The transitions between animations that the controllers of the models make by themselves. Animations are given by
// their "action" values.
class RoleAnimationTransition {
 public:
  static void Initialize();                           // reads GameConfig::CharacterAnimationConfig
  static int GetTransitionValue(int actionNameHash);  // the "action" value of an animation; -1 if it has none
  static bool HasTransition(int from, int to);        // between two "action" values
};
DESCRIBE_CLASS(RoleAnimationTransition)

}  // namespace Mordane
