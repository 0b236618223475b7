#include "mordane/fight/battle/LuaComponent.h"

#include "mordane/characters/Fighter.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

void LuaComponent::Call(const char* method) {
  if (!LuaObject.HasMethod(method)) return;
  Guard([&] { return fmt::format("{} of character {}", method, character.CharacterID); },
        [&] { LuaObject.CallMethod(method); });
}

SCRIPT_CLASS(LuaComponent, FIELD(LuaObject))

}  // namespace Mordane
