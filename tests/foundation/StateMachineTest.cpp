#include "mordane/foundation/StateMachine.h"

namespace {

using namespace Mordane;
using namespace Mordane::Corvane;

std::string calls;

struct RecordingState : State {
  using State::State;
  std::function<void()> onUpdate, onExit;

  void Note(const char* callback) { calls += std::to_string(GetID()) + callback + " "; }
  void Enter() override { Note("Enter"); }
  void Update() override {
    Note("Update");
    if (onUpdate) onUpdate();
  }
  void Exit() override {
    Note("Exit");
    if (onExit) onExit();
  }
  void Pause() override { Note("Pause"); }
  void Resume() override { Note("Resume"); }
  void Destroy() override { Note("Destroy"); }
};

// Each case starts with the states 5, 7 and 9, with 5 current and 9 global.
TEST(StateMachineTest, CallsItsStates) {
  struct Case {
    const char* name;
    std::function<void(StateMachine&)> act;
    const char* calls;
    int current, global;
  };
  const Case cases[] = {
      {"the current state is updated first", [](auto& m) { m.Update(); }, "5Update 9Update ", 5, 9},
      {"a switch to the current state does nothing", [](auto& m) { m.SwitchState(5); }, "", 5, 9},
      {"a switch exits, then enters", [](auto& m) { m.SwitchState(7); }, "5Exit 7Enter ", 7, 9},
      {"an unknown id leaves no state", [](auto& m) { m.SwitchState(6); }, "5Exit ", 0, 9},
      {"one state may have both roles", [](auto& m) { m.SwitchGlobalState(5), m.Update(); },
       "9Exit 5Enter 5Update 5Update ", 5, 5},
      {"a removed state leaves both roles", [](auto& m) { m.SwitchGlobalState(5), m.RemoveState(5), m.Update(); },
       "9Exit 5Enter 5Exit 5Exit 5Destroy ", 0, 0},
      {"a disabled machine still pauses", [](auto& m) { m.Enabled = false, m.Update(), m.Pause(), m.Resume(); },
       "5Pause 9Pause 5Resume 9Resume ", 5, 9},
      {"removing all exits those that are current", [](auto& m) { m.RemoveAllStates(); },
       "5Exit 5Destroy 7Destroy 9Exit 9Destroy ", 0, 0},
      {"its end exits none", [](auto& m) { m.Destroy(), m.SwitchState(7); }, "5Destroy 7Destroy 9Destroy ", 0, 0},
      {"the first state of an id stays", [](auto& m) { m.AddState(*New<State>(7)), m.SwitchState(7); }, "5Exit 7Enter ",
       7, 9},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    StateMachine machine;
    for (const int id : {5, 7, 9}) machine.AddState(*New<RecordingState>(id));
    machine.SwitchState(5);
    machine.SwitchGlobalState(9);
    calls.clear();
    c.act(machine);
    EXPECT_EQ(calls, c.calls);
    EXPECT_EQ(machine.GetCurrentStateID(), c.current);
    EXPECT_EQ(machine.GetCurrentGlobalStateID(), c.global);
  }
}

TEST(StateMachineTest, AStateMayRemoveItselfInItsUpdate) {
  StateMachine machine;
  machine.AddState(*New<RecordingState>(9));
  {
    const auto state = New<RecordingState>(5);
    state->onUpdate = [&] { machine.RemoveState(5), machine.SwitchState(9), machine.SwitchGlobalState(9); };
    machine.AddState(*state);
  }
  machine.SwitchState(5);
  calls.clear();
  machine.Update();
  EXPECT_EQ(calls, "5Update 5Exit 5Destroy 9Enter 9Enter 9Update ");
}

TEST(StateMachineTest, AStateMaySwitchAndRemoveInItsExit) {
  StateMachine machine;
  const auto state = New<RecordingState>(5);
  for (const int id : {7, 9}) machine.AddState(*New<RecordingState>(id));
  machine.AddState(*state);
  machine.SwitchState(5);
  calls.clear();
  state->onExit = [&] {
    machine.SwitchState(5);
    EXPECT_EQ(machine.GetCurrentStateID(), 5);
    machine.SwitchState(9);
    EXPECT_EQ(machine.GetCurrentStateID(), 9);
  };
  machine.SwitchState(7);
  EXPECT_EQ(machine.GetCurrentStateID(), 9);
  machine.SwitchState(5);
  EXPECT_EQ(calls, "5Exit 9Enter 9Exit 5Enter ");
  calls.clear();
  state->onExit = [&] { machine.SwitchState(5); };
  machine.SwitchState(7);
  EXPECT_EQ(calls, "5Exit 7Enter ");
  machine.SwitchState(5);
  calls.clear();
  state->onExit = [&] { machine.SwitchState(9), machine.SwitchState(5); };
  machine.RemoveState(5);
  EXPECT_EQ(calls, "5Exit 9Enter 9Exit 5Enter 5Destroy ");
  EXPECT_EQ(machine.GetCurrentState(), nullptr);

  machine.AddState(*state);
  machine.SwitchState(5);
  calls.clear();
  state->onExit = [&] { machine.RemoveState(5); };
  machine.RemoveState(5);
  EXPECT_EQ(calls, "5Exit 5Destroy ");
}

TEST(StateMachineTest, AnErrorOfOneStateSparesTheOthers) {
  StateMachine machine;
  const auto state = New<RecordingState>(5);
  state->onUpdate = state->onExit = [] { throw std::runtime_error("lost"); };
  machine.AddState(*state);
  machine.AddState(*New<RecordingState>(9));
  machine.SwitchState(5);
  machine.SwitchGlobalState(9);
  calls.clear();
  EXPECT_THROW(machine.Update(), std::runtime_error);
  EXPECT_EQ(calls, "5Update 9Update ");

  EXPECT_THROW(machine.SwitchState(9), std::runtime_error);
  EXPECT_EQ(machine.GetCurrentStateID(), 9) << "without a state, a game would stand still";
  machine.SwitchState(5);
  calls.clear();
  EXPECT_THROW(machine.RemoveState(5), std::runtime_error);
  machine.AddState(*state);
  machine.SwitchState(5);
  machine.RemoveAllStates();
  EXPECT_EQ(calls, "5Exit 5Destroy 5Enter 5Exit 5Destroy 9Exit 9Destroy ");
}

}  // namespace
