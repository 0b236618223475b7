#include "mordane/foundation/StateMachine.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Corvane {

void StateMachine::CallOn(const Ref<State>& state, Callback callback) {
  if (state) (state.Get()->*callback)();
}

void StateMachine::UpdateBoth(Callback callback) {
  if (!Enabled) return;
  try {
    CallOn(current.state, callback);
  } catch (const std::exception&) {
    Guard("global state", [&] { CallOn(currentGlobal.state, callback); });
    throw;
  }
  CallOn(currentGlobal.state, callback);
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
  for (Role* role : {&current, &currentGlobal})
    if (role->state == kept) Leave(*role);
  for (Role* role : {&current, &currentGlobal})
    if (role->state == kept) role->state = nullptr;  // Exit has switched back to it
  const auto found = allStates.find(state.GetID());
  if (found == allStates.end() || found->second != kept) return;  // Exit has removed it, or it never was here
  allStates.erase(found);
  state.Destroy();
}

void StateMachine::RemoveAllStates() {
  std::vector<int> ids;
  for (const auto& [id, state] : allStates) ids.push_back(id);
  for (const int id : ids) RemoveState(id);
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
  try {
    if (role.state) Leave(role);
  } catch (const std::exception&) {
    Guard("next state", [&] { EnterNext(role, id); });
    throw;
  }
  return EnterNext(role, id);
}

bool StateMachine::EnterNext(Role& role, int id) {
  if (role.state) return true;  // Exit has switched to another state
  const auto found = allStates.find(id);
  if (found == allStates.end()) return false;
  role.state = found->second;
  role.state->Enter();
  return true;
}

void StateMachine::Pause() {
  PauseCurrentState();
  PauseCurrentGlobalState();
}

void StateMachine::Resume() {
  ResumeCurrentState();
  ResumeCurrentGlobalState();
}

void StateMachine::Destroy() {
  const auto states = std::exchange(allStates, {});
  current = currentGlobal = {};
  for (const auto& [id, state] : states) state->Destroy();
}

SCRIPT_CLASS(State, READ_ONLY(ID), OPERATION(Enter), OPERATION(Update), OPERATION(LateUpdate), OPERATION(FixedUpdate),
             OPERATION(Exit), OPERATION(Pause), OPERATION(Resume), OPERATION(Destroy))

SCRIPT_CLASS(CustomLuaState,
             FUNCTION("New", [](int id, const ScriptValue& table) { return New<CustomLuaState>(id, table); }),
             OPERATION(Enter), OPERATION(Update), OPERATION(LateUpdate), OPERATION(Exit), OPERATION(Pause),
             OPERATION(Resume), OPERATION(Destroy))

}  // namespace Mordane::Corvane
