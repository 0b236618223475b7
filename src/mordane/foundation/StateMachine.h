#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane::Corvane {

// One state of a game or of a character. Whoever keeps the state calls these functions.
//
// A subclass overrides the callbacks that it needs.
class State : public Counted {
 public:
  explicit State(int id) : id(id) {}
  int GetID() const { return id; }  // the number by which others switch to it

  virtual void Enter() {}
  virtual void Update() {}       // in each frame
  virtual void LateUpdate() {}   // in each frame, after all updates
  virtual void FixedUpdate() {}  // in each fixed step of 0.02 seconds
  virtual void Exit() {}
  virtual void Pause() {}
  virtual void Resume() {}
  virtual void Destroy() {}  // when the state is removed

 private:
  int id;
};
DESCRIBE_CLASS(State)

// A state that the scripts define as a table. The table needs a function for each callback except FixedUpdate: a call
// of a missing one throws.
class CustomLuaState : public State {
 public:
  CustomLuaState(int id, ScriptValue table) : State(id), luaObj(std::move(table)) {
    if (!luaObj) throw std::invalid_argument("a state needs a table");
  }

  void Enter() override { luaObj.CallMethod("Enter"); }
  void Update() override { luaObj.CallMethod("Update"); }
  void LateUpdate() override { luaObj.CallMethod("LateUpdate"); }
  void Exit() override { luaObj.CallMethod("Exit"); }
  void Pause() override { luaObj.CallMethod("Pause"); }
  void Resume() override { luaObj.CallMethod("Resume"); }
  void Destroy() override { luaObj.CallMethod("Destroy"); }

 private:
  ScriptValue luaObj;
};
DESCRIBE_CLASS(CustomLuaState)

// Keeps states by id. One is the current state, and one, perhaps the same, is the global state. Both are updated, the
// current one first. From its callbacks a state may switch or remove any state, including itself. A state stays current
// until its Exit has returned, so a switch to itself does nothing there. If Exit switches to another state, that one
// follows, and the switch that called Exit is dropped.
//
// An error of one state spares the others: the global one is still updated, the next one entered, a removed one
// destroyed. After that the error leaves the call.
class StateMachine {
 public:
  bool Enabled = true;  // false stops only the updates

  State* GetCurrentState() const { return current.Get(); }
  State* GetCurrentGlobalState() const { return currentGlobal.Get(); }
  int GetCurrentStateID() const { return IdOf(current); }  // 0 without a state
  int GetCurrentGlobalStateID() const { return IdOf(currentGlobal); }

  void Update() { UpdateBoth(&State::Update); }
  void LateUpdate() { UpdateBoth(&State::LateUpdate); }
  void FixedUpdate() { UpdateBoth(&State::FixedUpdate); }

  // If the id is taken already, the new state is ignored.
  void AddState(State& state);
  void AddLuaState(int id, const ScriptValue& table);
  // Exits the state if it is current, then destroys it.
  void RemoveState(int id);
  void RemoveState(State& state);
  void RemoveAllStates();  // only logs errors

  // Do nothing if the state is current already. After an unknown id there is no current state, and the result is false.
  bool SwitchState(int id) { return Switch(current, id); }
  bool SwitchGlobalState(int id) { return Switch(currentGlobal, id); }

  void Pause() { CallOnBoth(&State::Pause); }
  void PauseCurrentState() { CallOn(current.state, &State::Pause); }
  void PauseCurrentGlobalState() { CallOn(currentGlobal.state, &State::Pause); }
  void Resume() { CallOnBoth(&State::Resume); }
  void ResumeCurrentState() { CallOn(current.state, &State::Resume); }
  void ResumeCurrentGlobalState() { CallOn(currentGlobal.state, &State::Resume); }

  // Destroys all states without exiting them. Only logs errors.
  void Destroy();

 private:
  using Callback = void (State::*)();
  struct Role {
    Ref<State> state;
    Ref<State> leaving;  // the last state, while its Exit runs
    State* Get() const { return state ? state.Get() : leaving.Get(); }
  };
  static int IdOf(const Role& role) { return role.Get() ? role.Get()->GetID() : 0; }
  static void CallOn(const Ref<State>& state, Callback callback);
  void CallOnBoth(Callback callback);
  void UpdateBoth(Callback callback) {
    if (Enabled) CallOnBoth(callback);
  }
  static void Leave(Role& role);
  bool Switch(Role& role, int id);

  std::map<int, Ref<State>> allStates;
  Role current, currentGlobal;
};

}  // namespace Mordane::Corvane
