#pragma once
#include "Mordane.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/World.h"
#include "engine/script/ScriptState.h"

namespace Mordane {

// Runs the scripts of the game. Before its first frame it opens their state, runs "main.lua" and calls the function
// `main` that it defined; an error in there ends the program. When it is destroyed, the scripts get a last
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

  Ref<ScriptState> state;  // closes at the end of the frame: a script may have ended this component
  int lowMemoryHandler = 0;
};
DESCRIBE(MordaneLuaClient)

}  // namespace Mordane
