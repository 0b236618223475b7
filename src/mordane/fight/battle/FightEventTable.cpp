#include "mordane/fight/battle/FightEventTable.h"

namespace Mordane {

void FightEventTable::LogFailure(const char* event, const std::exception& error) {
  LogError(fmt::format("A handler of the fight event {}: {}", event, error.what()));
}

FightEventTable::Listener FightEventTable::Register(FightEventType type, Handler handler) {
  return {type, lists.Register(ListOf(type), handler), number};
}

void FightEventTable::Unregister(const Listener& listener) {
  if (listener.table == number) lists.Unregister(listener.id);
}

void FightEventTable::Clear() {
  lists.UnregisterAll();
  lists.EndPasses();
}

}  // namespace Mordane
