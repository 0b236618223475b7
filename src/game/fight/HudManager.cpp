#include "fight/HudManager.h"

#include "characters/Character.h"
#include "engine/Log.h"
#include "engine/script/Script.h"

namespace Mordane {

void HudManager::ShowHud(Character& character, int type, int value, const Vector3& damagePosition, Character* caster,
                         int skillBlessType) {
  Guard("HudManager_showHud",
        [&] { CallScript("HudManager_showHud", character, type, value, damagePosition, caster, skillBlessType); });
}

void HudManager::ShowHudColor(Character& character, int type, int value, const Vector3& damagePosition,
                              Character* caster, const Color& color) {
  Guard("HudManager_showHudColor",
        [&] { CallScript("HudManager_showHudColor", character, type, value, damagePosition, caster, color); });
}

}  // namespace Mordane
