#pragma once
#include "fight/battle/AttrComponent.h"
#include "fight/battle/Battle.h"

namespace Mordane {

// Raises the events of fighters and of the battle, and lets others than records listen; records have their own On,
// which also lets go by itself (FightRecord.h).
class FightEventManager {
 public:
  // When it returns, every handler has run: read the answers in `args`. A fighter without attributes hears nothing.
  static void InvokeEntityEvent(Character& entity, FightEventArgs& args) {
    if (AttrComponent* attrs = entity.attrComponent.Get()) attrs->events.Invoke(args);
  }
  // A notice, whose record nobody reads back: InvokeEntityEvent(entity, FightEventArgsCritChange()).
  static void InvokeEntityEvent(Character& entity, FightEventArgs&& args) { InvokeEntityEvent(entity, args); }

  // The handler's argument says which event it is for: [=](FightEventArgsDamage& args) {...}.
  template <class F>
  static FightEventTable::Listener RegisterEntityEvent(Character& entity, F handler) {
    return entity.attrComponent ? entity.attrComponent->events.Register(handler) : FightEventTable::Listener();
  }
  static void UnregisterEntityEvent(Character& entity, const FightEventTable::Listener& listener) {
    if (AttrComponent* attrs = entity.attrComponent.Get()) attrs->events.Unregister(listener);
  }
  static void ClearEntityEvents(Character& entity) {
    if (AttrComponent* attrs = entity.attrComponent.Get()) attrs->events.Clear();
  }

  static void InvokeBattleEvent(Battle& battle, FightEventArgs& args) {
    battle.fightBattleComponent.events.Invoke(args);
  }
  static void InvokeBattleEvent(Battle& battle, FightEventArgs&& args) { InvokeBattleEvent(battle, args); }
  template <class F>
  static FightEventTable::Listener RegisterBattleEvent(Battle& battle, F handler) {
    return battle.fightBattleComponent.events.Register(handler);
  }
  static void UnregisterBattleEvent(Battle& battle, const FightEventTable::Listener& listener) {
    battle.fightBattleComponent.events.Unregister(listener);
  }
  static void ClearBattleEvents(Battle& battle) { battle.fightBattleComponent.events.Clear(); }
};

// Raises a notice that has nothing to fill in: Raise<FightEventArgsCritChange>(entity).
template <class Args>
void Raise(Character& entity) {
  FightEventManager::InvokeEntityEvent(entity, Args());
}

// Asks the buffs of a fighter: the event as they have answered it. Ask<FightEventArgsX>(hero).extraComboCount
template <class Event>
Event Ask(Character& entity, Event question = {}) {
  FightEventManager::InvokeEntityEvent(entity, question);
  return question;
}

}  // namespace Mordane
