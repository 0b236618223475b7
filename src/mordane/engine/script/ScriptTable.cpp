/*
 * Reads and writes single integer entries of a Lua table through the Lua stack, which is back at
 * its old height afterwards even if an error is thrown.
 */
#include "mordane/engine/script/ScriptTable.h"

#include "mordane/engine/script/ScriptBinding.h"

namespace Mordane::Engine {

namespace {

// Keeps the table on top of the stack for the length of a scope.
struct Pushed {
  explicit Pushed(const ScriptValue& table) {
    table.Push(lua);
    if (lua_istable(lua, -1)) return;
    // The destructor does not run when the constructor throws, so the stack is reset by hand.
    lua_settop(lua, top);
    throw ValueError("expected a table");
  }
  ~Pushed() { lua_settop(lua, top); }

  lua_State* const lua = ScriptState::running;
  const int top = lua_gettop(lua);
};

}  // namespace

int GetEntry(const ScriptValue& table, int key) {
  const Pushed pushed(table);
  lua_rawgeti(pushed.lua, -1, key);
  // With 3 values on the stack before, the table is at 4 and the entry at 5.
  StackInput entry(pushed.lua, pushed.top + 2);
  std::optional<int> value;
  ValueOf<std::optional<int>>::Read(entry, value);
  return value.value_or(0);
}

void SetEntry(const ScriptValue& table, int key, std::optional<int> value) {
  const Pushed pushed(table);
  StackOutput(pushed.lua).Entry(key, [&](Output& to) { ValueOf<std::optional<int>>::Write(to, value); });
}

}  // namespace Mordane::Engine
