#pragma once
#include "mordane/characters/FightTypes.h"

namespace Mordane {

class Fighter;

// How a fighter reacts to a hit: it trembles, stiffens, plays its hit timeline.
class HitManager {
 public:
  static void PlayHit(Fighter& fighter, Fighter* caster, bool isEnterHit);
  static HitBeforeState GetHitBeforeState(const Fighter& fighter);
  static int GetHitExpId(const Fighter& fighter);
};

}  // namespace Mordane
