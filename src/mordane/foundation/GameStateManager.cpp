#include "mordane/foundation/GameStateManager.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

SCRIPT_CLASS(GameStateManager, READ_ONLY(Instance), READ_ONLY(CurrentStateID), READ_ONLY(CurrentGlobalStateID),
             // Adds a state whose callbacks are functions of the table, see CustomLuaState. Ignored if the id is taken.
             FUNCTION("AddLuaState",
                      [](Self& self, int id, const ScriptValue& table) { self.stateMachine.AddLuaState(id, table); }),
             // Exits the state if it is current, then destroys it.
             FUNCTION("RemoveState", [](Self& self, int id) { self.stateMachine.RemoveState(id); }),
             FUNCTION("RemoveState", [](Self& self, Corvane::State& state) { self.stateMachine.RemoveState(state); }),
             // Exits the current state and enters this one. Does nothing if it is current already. After an unknown id
             // there is no current state.
             FUNCTION("SwitchState", [](Self& self, int id) { self.stateMachine.SwitchState(id); }),
             // Switches the global state, as SwitchState does the current one.
             FUNCTION("SwitchGlobalState", [](Self& self, int id) { self.stateMachine.SwitchGlobalState(id); }))

}  // namespace Mordane
