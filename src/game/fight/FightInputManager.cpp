#include "fight/FightInputManager.h"

#include "engine/script/ScriptClass.h"
#include "fight/battle/FightEventManager.h"
#include "fight/battle/FightEvents.h"

namespace Mordane {

void FightInputManager::OnBubblePrisonClick(Fighter& entity) {
  FightEventManager::InvokeEntityEvent(entity, FightEventArgsHeroBubblePrisonClick());
}

SCRIPT_CLASS(FightInputManager, READ_ONLY(Instance), STATIC_ON_INSTANCE(OnBubblePrisonClick))

}  // namespace Mordane
