#pragma once
#include "Mordane.h"

namespace Mordane {

class Character;

// Passes the numbers of the fight on to the scripts' HUD.
class HudManager {
 public:
  // Shows a number over a fighter. A negative value is a heal; `type` is a DamageResultType.
  static void ShowHud(Character& character, int type, int value, const Vector3& damagePosition, Character* caster,
                      int skillBlessType);
  static void ShowHudColor(Character& character, int type, int value, const Vector3& damagePosition, Character* caster,
                           const Color& color);
};

}  // namespace Mordane
