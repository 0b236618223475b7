#pragma once
#include "mordane/fight/battle/AttrType.h"

namespace Mordane {

class Fighter;

// Writes attributes and what depends on them: limits, dependent values, script callbacks, fight events.
class AttrSetManager {
 public:
  static void SetAttr(Fighter& fighter, AttrType type, int value);
};

}  // namespace Mordane
