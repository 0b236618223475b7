#pragma once
#include "mordane/engine/objects/World.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/foundation/StateMachine.h"

namespace Mordane {

// Drives the flow of the game: the scripts write it as states (log-in, lobby, battle) and switch between them here. One
// state is current, and another may be the global state; both are updated in each frame.
class GameStateManager : public Corvane::SingletonComponent<GameStateManager> {
 public:
  static constexpr int UpdateOrder = UpdateOrders::StateDriver;

  int GetCurrentStateID() const { return stateMachine.GetCurrentStateID(); }              // 0 without a state
  int GetCurrentGlobalStateID() const { return stateMachine.GetCurrentGlobalStateID(); }  // 0 without a state

  void Update() override { stateMachine.Update(); }
  void LateUpdate() override { stateMachine.LateUpdate(); }
  void FixedUpdate() override { stateMachine.FixedUpdate(); }

  Corvane::StateMachine stateMachine;
};
DESCRIBE_CLASS(GameStateManager)

}  // namespace Mordane
