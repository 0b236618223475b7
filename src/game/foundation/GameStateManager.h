#pragma once
#include "engine/objects/World.h"
#include "foundation/Singleton.h"
#include "foundation/StateMachine.h"

namespace Mordane {

// Drives the flow of the game: the scripts write it as states (log-in, lobby, battle) and switch between them here.
class GameStateManager : public Corvane::SingletonComponent<GameStateManager> {
 public:
  static constexpr int UpdateOrder = UpdateOrders::StateDriver;

  int GetCurrentStateID() const { return stateMachine.GetCurrentStateID(); }
  int GetCurrentGlobalStateID() const { return stateMachine.GetCurrentGlobalStateID(); }

  void Update() override { stateMachine.Update(); }
  void LateUpdate() override { stateMachine.LateUpdate(); }
  void FixedUpdate() override { stateMachine.FixedUpdate(); }

  Corvane::StateMachine stateMachine;
};
DESCRIBE_CLASS(GameStateManager)

}  // namespace Mordane
