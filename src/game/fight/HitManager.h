#pragma once
#include "characters/FightTypes.h"

namespace Mordane {

class Character;

// How a fighter reacts to a hit: it trembles, stiffens, plays its hit timeline.
class HitManager {
 public:
  static void PlayHit(Character& hitCharacter, Character* casterCharacter, bool isEnterHit);
  static HitBeforeState GetHitBeforeState(const Character& character);
  static int GetHitExpId(const Character& character);
};

}  // namespace Mordane
