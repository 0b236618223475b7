#pragma once
#include <lua.hpp>

#include "engine/script/ScriptState.h"

// What the sources of the script binding share. No other code sees the C interface of the scripts.
namespace engine {

// Makes a C++ function callable by scripts: an exception becomes a script error with its message. Nothing but
// std::exception may be caught here or below, since errors of the scripts pass through the C++ frames as well.
template <int (*Function)(lua_State*)>
int Guarded(lua_State* lua) {
  try {
    struct Running {
      lua_State* before;
      ~Running() { ScriptState::running = before; }
    } running{std::exchange(ScriptState::running, lua)};
    return Function(lua);
  } catch (const ScriptError& error) {  // tells its place already
    lua_pushstring(lua, error.what());
  } catch (const std::exception& error) {
    luaL_where(lua, 1);
    lua_pushstring(lua, error.what());
    lua_concat(lua, 2);
  }
  return lua_error(lua);
}

// Places in the registry that references, which count from 1, never take.
enum RegistrySlot { TracebackSlot = -1, ObjectsSlot = -2, MetatablesSlot = -3, ClassesSlot = -4, HiddenSlot = -5 };

// Makes the tables in which the objects and classes are found.
void OpenObjects(lua_State* lua);
// Pushes the one userdata that stands for the object in the scripts.
void PushObject(lua_State* lua, Counted& object);

// The opener of the module "protobuf.c".
int OpenProtobuf(lua_State* lua);

}  // namespace engine
