#pragma once
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Passes its callbacks on to a table of the scripts: start, update, lateUpdate, onEnable, onDisable and onDestroy, each
// called with the table. Without a table, or once the script state is closed, nothing is called.
class LuaBehaviour : public Component {
 public:
  // The table. When it is set, its function setInternalBehaviour is called with this component.
  const ScriptValue& GetLuaObject() const { return luaObject; }
  void SetLuaObject(const ScriptValue& table);

  void Start() override { Call("start"); }
  void Update() override { Call("update"); }
  void LateUpdate() override { Call("lateUpdate"); }
  void OnEnable() override { Call("onEnable"); }
  void OnDisable() override { Call("onDisable"); }
  void OnDestroy() override { Call("onDestroy"); }
  void DropCallbacks() override { luaObject = {}; }

 private:
  void Call(const char* callback);
  ScriptValue luaObject;
};
DESCRIBE_CLASS(LuaBehaviour)

}  // namespace Mordane
