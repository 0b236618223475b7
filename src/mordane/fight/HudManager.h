#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

class Fighter;

// Passes the numbers of the fight on to the scripts' HUD.
class HudManager {
 public:
  // Shows a number over a fighter. A negative value is a heal; `type` is a DamageResultType.
  static void ShowHud(Fighter& fighter, int type, int value, const Vector3& damagePosition, Fighter* caster,
                      int skillBlessType);
  static void ShowHudColor(Fighter& fighter, int type, int value, const Vector3& damagePosition, Fighter* caster,
                           const Color& color);
};

}  // namespace Mordane
