#pragma once
#include "mordane/characters/FightTypes.h"

namespace Mordane {

class Fighter;

// How a fighter reacts to a hit: it trembles, stiffens, plays its hit timeline.
class HitManager {
 public:
  static void PlayHit(Fighter& hitCharacter, Fighter* casterCharacter, bool isEnterHit);
  static HitBeforeState GetHitBeforeState(const Fighter& character);
  static int GetHitExpId(const Fighter& character);
};

}  // namespace Mordane
