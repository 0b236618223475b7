#pragma once
#include "Mordane.h"

namespace Mordane {

class Character;

// Hands the numbers of the fight to the scripts' HUD.
class HudManager {
 public:
  // A number over a fighter; a negative value is a heal. `type` is a DamageResultType.
  static void ShowHud(Character& character, int type, int value, const Vector3& damagePosition, Character* caster,
                      int skillBlessType);
  static void ShowHudColor(Character& character, int type, int value, const Vector3& damagePosition, Character* caster,
                           const Color& color);
};

}  // namespace Mordane
