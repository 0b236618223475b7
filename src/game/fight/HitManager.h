#pragma once
#include "characters/FightTypes.h"

namespace Mordane {

class Character;

// What a fighter does when a hit reaches it: tremble, stiffen, play its hit timeline.
class HitManager {
 public:
  static void PlayHit(Character& hitCharacter, Character* casterCharacter, bool isEnterHit);
  static HitBeforeState GetHitBeforeState(const Character& character);
  static int GetHitExpId(const Character& character);
};

}  // namespace Mordane
