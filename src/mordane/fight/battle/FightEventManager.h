#pragma once
#include "mordane/characters/Fighter.h"
#include "mordane/fight/battle/AttrComponent.h"

namespace Mordane {

// Raises the events of fighters and of the battle, and registers listeners. Casts, buffs and shots listen with
// FightRecord::On instead, which unregisters by itself.
class FightEventManager {
 public:
  // When this returns, every handler has run, and `args` holds their answers. Does nothing for a fighter without
  // attributes.
  static void InvokeEntityEvent(Fighter& fighter, FightEventArgs& args) {
    if (AttrComponent* attrs = fighter.attrComponent.Get()) attrs->events.Invoke(args);
  }
  // For an event without answers: InvokeEntityEvent(fighter, FightEventArgsCritChange()).
  static void InvokeEntityEvent(Fighter& fighter, FightEventArgs&& args) { InvokeEntityEvent(fighter, args); }

  // The argument of `handler` tells which event it is for: [=](FightEventArgsDamage& args) {...}.
  template <class F>
  static FightEventTable::Listener RegisterEntityEvent(Fighter& fighter, F handler) {
    AttrComponent* attrs = fighter.attrComponent.Get();
    return attrs ? attrs->events.Register(handler) : FightEventTable::Listener();
  }
  static void UnregisterEntityEvent(Fighter& fighter, const FightEventTable::Listener& listener) {
    if (AttrComponent* attrs = fighter.attrComponent.Get()) attrs->events.Unregister(listener);
  }
  static void ClearEntityEvents(Fighter& fighter) {
    if (AttrComponent* attrs = fighter.attrComponent.Get()) attrs->events.Clear();
  }

  static void InvokeBattleEvent(FightEventArgs& args) { OfBattle().Invoke(args); }
  static void InvokeBattleEvent(FightEventArgs&& args) { InvokeBattleEvent(args); }
  template <class F>
  static FightEventTable::Listener RegisterBattleEvent(F handler) {
    return OfBattle().Register(handler);
  }
  static void UnregisterBattleEvent(const FightEventTable::Listener& listener) { OfBattle().Unregister(listener); }
  static void ClearBattleEvents() { OfBattle().Clear(); }

 private:
  static FightEventTable& OfBattle();
};

// Raises an event that has nothing to fill in: Raise<FightEventArgsCritChange>(fighter).
template <class Args>
void Raise(Fighter& fighter) {
  FightEventManager::InvokeEntityEvent(fighter, Args());
}

// Raises an event on a fighter and returns it with the answers of the fighter's buffs:
// Ask<FightEventArgsX>(hero).extraComboCount
template <class Event>
Event Ask(Fighter& fighter, Event question = {}) {
  FightEventManager::InvokeEntityEvent(fighter, question);
  return question;
}

}  // namespace Mordane
