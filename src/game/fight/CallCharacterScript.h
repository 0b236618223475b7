#pragma once
#include "engine/Log.h"
#include "engine/Script.h"
#include "fight/Character.h"

namespace Mordane {

// Calls a function of the character's own script table (its Lua component). Without one: nothing, or an empty R. An
// error in the script is logged here and the fight goes on.
template <class R = void, class... Args>
R CallCharacterScript(const Character* character, const char* method, const Args&... args) {
  const ScriptValue table =
      character ? character->GetLuaComponent(static_cast<int>(CharacterComponentType::LuaCharacter)) : ScriptValue();
  if constexpr (std::is_void_v<R>) {
    if (table) Guard(method, [&] { table.CallMethod(method, args...); });
  } else {
    R result{};
    if (table) Guard(method, [&] { result = table.CallMethod<R>(method, args...); });
    return result;
  }
}

}  // namespace Mordane
