#include "foundation/GameStateManager.h"

#include "engine/script/ScriptClass.h"

namespace Mordane {

SCRIPT_CLASS(GameStateManager, READ_ONLY(Instance), READ_ONLY(CurrentStateID), READ_ONLY(CurrentGlobalStateID),
             FUNCTION("AddLuaState",
                      [](Self& self, int id, const ScriptValue& table) { self.stateMachine.AddLuaState(id, table); }),
             FUNCTION("RemoveState", [](Self& self, int id) { self.stateMachine.RemoveState(id); }),
             FUNCTION("RemoveState", [](Self& self, Corvane::State& state) { self.stateMachine.RemoveState(state); }),
             FUNCTION("SwitchState", [](Self& self, int id) { self.stateMachine.SwitchState(id); }),
             FUNCTION("SwitchGlobalState", [](Self& self, int id) { self.stateMachine.SwitchGlobalState(id); }))

}  // namespace Mordane
