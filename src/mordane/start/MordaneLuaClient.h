#pragma once
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/engine/objects/World.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Runs the scripts of the game. Before its first frame it creates their state, runs "main.lua" and calls the function
// `main` that this file defines. An error there ends the program. When the program ends, or when this component is
// destroyed earlier, the scripts' OnApplicationQuit is called once. At the end of the program all objects and services
// still work then, so that scripts can save.
class MordaneLuaClient : public Component {
 public:
  static constexpr int UpdateOrder = UpdateOrders::ScriptClient;

  void Awake() override;
  void Start() override;
  void Update() override;
  void OnDestroy() override;

 private:
  void OnLowMemory();
  void TellEnd();

  Ref<ScriptState> state;  // freed at the end of the frame, since a script may destroy this component
  int lowMemoryHandler = 0, quitHandler = 0;
};
DESCRIBE(MordaneLuaClient)

}  // namespace Mordane
