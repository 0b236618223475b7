#include "mordane/fight/battle/FightEventManager.h"

#include "mordane/fight/battle/Battle.h"

namespace Mordane {

FightEventTable& FightEventManager::OfBattle() { return Battle::GetInstance().fightBattleComponent.events; }

}  // namespace Mordane
