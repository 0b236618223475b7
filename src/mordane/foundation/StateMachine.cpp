#include "mordane/foundation/StateMachine.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Corvane {

// Runs both steps, the second one even if the first fails. That error then leaves the call.
static void RunBoth(FunctionRef<void()> first, FunctionRef<void()> second) {
  try {
    first();
  } catch (const std::exception&) {
    Guard("after an error of a state", second);
    throw;
  }
  second();
}

void StateMachine::CallOn(const Ref<State>& state, Callback callback) {
  if (state) (state.Get()->*callback)();
}

void StateMachine::CallOnBoth(Callback callback) {
  RunBoth([&] { CallOn(current.state, callback); }, [&] { CallOn(currentGlobal.state, callback); });
}

void StateMachine::AddState(State& state) { allStates.try_emplace(state.GetID(), &state); }

void StateMachine::AddLuaState(int id, const ScriptValue& table) {
  if (!allStates.contains(id)) AddState(*New<CustomLuaState>(id, table));
}

void StateMachine::RemoveState(int id) {
  if (const auto found = allStates.find(id); found != allStates.end()) RemoveState(*found->second);
}

void StateMachine::RemoveState(State& state) {
  const Ref<State> kept = &state;
  const auto leave = [&] {
    for (Role* role : {&current, &currentGlobal})
      if (role->state == kept) Leave(*role);
  };
  RunBoth(leave, [&] {
    for (Role* role : {&current, &currentGlobal})
      if (role->state == kept) role->state = nullptr;  // Exit has switched back to it
    const auto found = allStates.find(state.GetID());
    if (found == allStates.end() || found->second != kept) return;  // Exit has removed it, or it never was here
    allStates.erase(found);
    state.Destroy();
  });
}

void StateMachine::RemoveAllStates() {
  std::vector<int> ids;
  for (const auto& [id, state] : allStates) ids.push_back(id);
  for (const int id : ids) Guard("removed state", [&] { RemoveState(id); });
}

void StateMachine::Leave(Role& role) {
  const Ref<State> left = std::exchange(role.state, nullptr);
  struct End {
    Role& role;
    const Ref<State> outer;  // its Exit has switched to the state that is left now
    ~End() { role.leaving = outer; }
  } const end{role, std::exchange(role.leaving, left)};
  left->Exit();
}

bool StateMachine::Switch(Role& role, int id) {
  if (role.Get() && role.Get()->GetID() == id) return true;
  bool isKnown = true;
  const auto leave = [&] {
    if (role.state) Leave(role);
  };
  RunBoth(leave, [&] {
    if (role.state) return;  // Exit has switched to another state
    const auto found = allStates.find(id);
    isKnown = found != allStates.end();
    if (!isKnown) return;
    role.state = found->second;
    role.state->Enter();
  });
  return isKnown;
}

void StateMachine::Destroy() {
  const auto states = std::exchange(allStates, {});
  current = currentGlobal = {};
  for (const auto& [id, state] : states) Guard("destroyed state", [&] { state->Destroy(); });
}

SCRIPT_CLASS(State, READ_ONLY(ID), OPERATION(Enter), OPERATION(Update), OPERATION(LateUpdate), OPERATION(FixedUpdate),
             OPERATION(Exit), OPERATION(Pause), OPERATION(Resume), OPERATION(Destroy))

SCRIPT_CLASS(CustomLuaState,
             FUNCTION("New", [](int id, const ScriptValue& table) { return New<CustomLuaState>(id, table); }),
             OPERATION(Enter), OPERATION(Update), OPERATION(LateUpdate), OPERATION(Exit), OPERATION(Pause),
             OPERATION(Resume), OPERATION(Destroy))

}  // namespace Mordane::Corvane
