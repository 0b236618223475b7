#pragma once
#include "Mordane.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/World.h"
#include "engine/script/ScriptState.h"

namespace Mordane {

// Runs the scripts of the game. Before its first frame it creates their state, runs "main.lua" and calls the function
// `main` that this file defines. An error there ends the program. When it is destroyed, it calls the scripts'
// OnApplicationQuit.
class MordaneLuaClient : public Component {
 public:
  static constexpr int UpdateOrder = UpdateOrders::ScriptClient;

  void Awake() override;
  void Start() override;
  void Update() override;
  void OnDestroy() override;

 private:
  void OnLowMemory();

  Ref<ScriptState> state;  // freed at the end of the frame, since a script may destroy this component
  int lowMemoryHandler = 0;
};
DESCRIBE(MordaneLuaClient)

}  // namespace Mordane
