#include "mordane/fight/FightInputManager.h"

#include "mordane/engine/script/ScriptClass.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"

namespace Mordane {

void FightInputManager::OnBubblePrisonClick(Fighter& fighter) {
  FightEventManager::InvokeEntityEvent(fighter, FightEventArgsHeroBubblePrisonClick());
}

SCRIPT_CLASS(FightInputManager, READ_ONLY(Instance), STATIC_ON_INSTANCE(OnBubblePrisonClick))

}  // namespace Mordane
