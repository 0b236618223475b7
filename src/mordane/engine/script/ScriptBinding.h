#pragma once
#include <lua.hpp>

#include "mordane/engine/script/ScriptState.h"

// Shared by the sources of the script binding. No other code uses the C interface of Lua.
namespace Mordane::Engine {

// Makes a C++ function callable by scripts: an exception becomes a script error with its message. Code here and below
// may catch nothing but std::exception, since script errors pass through the C++ frames, too.
template <int (*Function)(lua_State*)>
int Guarded(lua_State* lua) {
  try {
    struct Running {
      lua_State* before;
      ~Running() { ScriptState::running = before; }
    } running{std::exchange(ScriptState::running, lua)};
    return Function(lua);
  } catch (const ScriptError& error) {  // names its place already
    lua_pushstring(lua, error.what());
  } catch (const std::exception& error) {
    luaL_where(lua, 1);
    lua_pushstring(lua, error.what());
    lua_concat(lua, 2);
  }
  return lua_error(lua);
}

// Keys in the registry. References count from 1, so negative keys are free.
enum RegistrySlot { TracebackSlot = -1, ObjectsSlot = -2, MetatablesSlot = -3, ClassesSlot = -4, HiddenSlot = -5 };

// Makes the registry's tables of objects, metatables and classes.
void OpenObjects(lua_State* lua);
// Pushes the userdata that stands for the object in the scripts. Each object has only one.
void PushObject(lua_State* lua, Counted& object);

// Opens the module "protobuf.c".
int OpenProtobuf(lua_State* lua);

}  // namespace Mordane::Engine
