#include "mordane/fight/HudManager.h"

#include "mordane/characters/Fighter.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/script/Script.h"

namespace Mordane {

void HudManager::ShowHud(Fighter& fighter, int type, int value, const Vector3& damagePosition, Fighter* caster,
                         int skillBlessType) {
  Guard("HudManager_showHud",
        [&] { CallScript("HudManager_showHud", fighter, type, value, damagePosition, caster, skillBlessType); });
}

void HudManager::ShowHudColor(Fighter& fighter, int type, int value, const Vector3& damagePosition, Fighter* caster,
                              const Color& color) {
  Guard("HudManager_showHudColor",
        [&] { CallScript("HudManager_showHudColor", fighter, type, value, damagePosition, caster, color); });
}

}  // namespace Mordane
