#include "mordane/foundation/LuaBehaviour.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

void LuaBehaviour::SetLuaObject(const ScriptValue& table) {
  luaObject = table;
  if (luaObject) luaObject.CallMethod("setInternalBehaviour", *this);
}

void LuaBehaviour::Call(const char* callback) {
  if (luaObject) luaObject.CallMethod(callback);
}

SCRIPT_CLASS(LuaBehaviour, PROPERTY(LuaObject))

}  // namespace Mordane
