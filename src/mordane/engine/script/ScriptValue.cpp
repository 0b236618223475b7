/*
 * Keeps Lua tables and functions alive for C++ through registry slots, and calls them in protected
 * mode. Copies of a value share one counted Reference, and the last holder hands the slot to the
 * script state's list of dropped ones. A ScriptCall puts the error handler, the function and the
 * arguments on the stack in that order, runs them, and cuts the stack back in End. Each Reference
 * has the number of its state, so a value from a closed state counts as absent.
 */
#include "mordane/engine/script/ScriptValue.h"

#include "mordane/engine/script/ScriptBinding.h"

namespace Mordane::Engine {

ScriptValue Input::Script() const { return {}; }
void Output::Script(const ScriptValue&) { None(); }
void ValueOf<ScriptValue>::Read(Input& from, ScriptValue& value) {
  if (from.GetKind() != Input::Kind::None && !Fits(from)) from.Reject("a table or function");
  value = from.Script();
}

struct ScriptValue::Reference {
  uint64_t state;  // number of the state that it belongs to
  int index;       // in the registry
  int holders;
};

ScriptValue::ScriptValue(const ScriptValue& other) : reference(other.reference) {
  if (reference) ++reference->holders;
}

ScriptValue::~ScriptValue() {
  if (!reference || --reference->holders > 0) return;
  // The slot is queued only if its state is still the current one, since the same index in another
  // state may hold something else. The test reads the reference, so it must come before the
  // delete.
  if (*this) ScriptState::current->dropped.push_back(reference->index);
  delete reference;
}

ScriptValue::operator bool() const {
  return reference && ScriptState::current && ScriptState::current->number == reference->state;
}

bool ScriptValue::operator==(const ScriptValue& other) const {
  if (!*this || !other) return !*this && !other;
  lua_State* lua = ScriptState::running;
  Push(lua);
  other.Push(lua);
  // Taking one table twice gives two slots, so the objects are compared and not the indices.
  const bool same = lua_rawequal(lua, -1, -2) != 0;
  lua_pop(lua, 2);
  return same;
}

ScriptValue ScriptValue::Take(lua_State* lua) {
  ScriptValue value;
  value.reference = new Reference{ScriptState::current->number, luaL_ref(lua, LUA_REGISTRYINDEX), 1};
  return value;
}

void ScriptValue::Push(lua_State* lua) const {
  if (*this)
    lua_rawgeti(lua, LUA_REGISTRYINDEX, reference->index);
  else
    lua_pushnil(lua);
}

// Pushes a function of the table on top of the stack, looked up as scripts do, metatables included. Returns false if
// there is none, or if a metatable raises an error; then something else may be on top.
static bool PushMethod(lua_State* lua, const char* name) {
  if (!lua_istable(lua, -1)) return false;
  lua_pushstring(lua, name);
  lua_rawget(lua, -2);
  if (lua_isfunction(lua, -1)) return true;
  if (!lua_getmetatable(lua, -2)) return false;
  lua_pop(lua, 1);
  // An __index function may raise an error, so the lookup runs inside lua_pcall, which turns the
  // error into a status instead of a jump across C++ frames.
  lua_pushcfunction(lua, [](lua_State* inside) {
    lua_gettable(inside, 1);
    return 1;
  });
  lua_pushvalue(lua, -3);
  lua_pushstring(lua, name);
  return lua_pcall(lua, 2, 1, 0) == 0 && lua_isfunction(lua, -1);
}

bool ScriptValue::HasMethod(const char* name) const {
  if (!*this) return false;
  lua_State* lua = ScriptState::running;
  const int top = lua_gettop(lua);
  Push(lua);
  const bool has = PushMethod(lua, name);
  lua_settop(lua, top);
  return has;
}

bool ScriptCall::Begin() {
  lua = ScriptState::running;
  if (!lua) return false;
  lua_checkstack(lua, LUA_MINSTACK);
  lua_rawgeti(lua, LUA_REGISTRYINDEX, TracebackSlot);
  // With 4 values on the stack before, the handler is at 5 and the function goes to 6; End cuts
  // back to 6 - 2 = 4.
  function = lua_gettop(lua) + 1;
  return true;
}

void ScriptCall::End() {
  if (lua) lua_settop(lua, function - 2);
  lua = nullptr;
}

ScriptCall::ScriptCall(const ScriptValue& value) {
  if (value && Begin()) value.Push(lua);
}

ScriptCall::ScriptCall(const ScriptValue& table, const char* method) {
  if (!table || !Begin()) return;
  table.Push(lua);
  if (!PushMethod(lua, method)) {
    // Needed here because the destructor does not run after this throw.
    End();
    throw ScriptError(fmt::format("the table has no function '{}'", method));
  }
  // Puts the method where the table was; settop then drops what the lookup left above it.
  lua_replace(lua, function);
  lua_settop(lua, function);
}

ScriptCall::ScriptCall(const char* globalFunction) {
  if (!Begin()) return;
  lua_pushstring(lua, globalFunction);
  lua_rawget(lua, LUA_GLOBALSINDEX);  // raw, since the scripts may forbid reading unknown globals
  if (lua_isnil(lua, -1)) End();
}

ScriptCall::~ScriptCall() { End(); }

void ScriptCall::RunPushed(int results) {
  static int depth = 0;
  if (depth >= 150) throw ScriptError("C++ and the scripts call each other without end");
  ++depth;
  // The arguments are whatever lies above the function: with the function at 6 and the top at 8,
  // there are two.
  const int status = lua_pcall(lua, lua_gettop(lua) - function, results, function - 1);
  --depth;
  if (status == 0) return;
  const char* message = lua_tostring(lua, -1);
  throw ScriptError(message ? message : "an error without text");
}

}  // namespace Mordane::Engine
