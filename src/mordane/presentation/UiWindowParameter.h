#pragma once
#include "mordane/characters/Fighter.h"

namespace Mordane::Timeline {

// What a timeline passes to a window of the scripts.
struct UiWindowParameter : Counted {
  float FloatValue = 0;
  Ref<Mordane::Fighter> Character;
  Vector3 Position;
};
DESCRIBE(UiWindowParameter, FloatValue, Character, Position)

}  // namespace Mordane::Timeline
