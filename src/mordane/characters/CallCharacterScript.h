#pragma once
#include "mordane/characters/EventSystem.h"
#include "mordane/characters/Fighter.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/script/Script.h"

namespace Mordane {

// Calls a function of the fighter's own script table (its Lua component). Without a table it does nothing and returns
// an empty R. A function that returns nothing may be missing, too: the scripts are told of much that a game may ignore.
// An error in the script is logged, and the fight goes on.
template <class R = void, class... Args>
R CallCharacterScript(const Fighter* fighter, const char* method, const Args&... args) {
  const ScriptValue table = fighter ? fighter->GetScript() : ScriptValue();
  if constexpr (std::is_void_v<R>) {
    if (table.HasMethod(method)) Guard(method, [&] { table.CallMethod(method, args...); });
  } else {
    R result{};
    if (table) Guard(method, [&] { result = table.CallMethod<R>(method, args...); });
    return result;
  }
}

// Sends an event from the fight to the listeners of EventSystem. An error in a listener is logged, and the fight goes
// on.
template <class... Values>
void SendEventGuarded(int32_t type, Values&&... values) {
  Guard("A listener told by the fight", [&] { EventSystem::SendEvent(type, values...); });
}

}  // namespace Mordane
