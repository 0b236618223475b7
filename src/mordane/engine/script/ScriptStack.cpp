#include "mordane/engine/script/ScriptStack.h"

#include "mordane/engine/script/ScriptBinding.h"

namespace Mordane::Engine {

// A table that needs so many values on the stack contains itself, or nearly so.
static void ReserveStack(lua_State* lua) {
  if (lua_gettop(lua) > 1000 || !lua_checkstack(lua, LUA_MINSTACK)) throw ValueError("a value is nested too deeply");
}

Input::Kind StackInput::GetKind() const {
  switch (lua_type(lua, index)) {
    case LUA_TNONE:
    case LUA_TNIL: return Kind::None;
    case LUA_TBOOLEAN: return Kind::Bool;
    case LUA_TNUMBER: return Kind::Number;
    case LUA_TSTRING: return Kind::Text;
    case LUA_TTABLE: return Kind::Table;
    case LUA_TUSERDATA: return Kind::Object;
    default: return Kind::Function;  // coroutines too
  }
}

bool StackInput::Bool() const { return lua_toboolean(lua, index) != 0; }
double StackInput::Number() const { return lua_tonumber(lua, index); }

std::string_view StackInput::Text() const {
  size_t length = 0;
  const char* text = lua_tolstring(lua, index, &length);
  return {text, length};
}

Counted* StackInput::Object() const {
  Counted* object = *static_cast<Counted**>(lua_touserdata(lua, index));
  return object->IsDestroyed() ? nullptr : object;
}

ScriptValue StackInput::Script() const {
  if (lua_isnoneornil(lua, index)) return {};
  lua_pushvalue(lua, index);
  return ScriptValue::Take(lua);
}

size_t StackInput::CountElements() const { return lua_objlen(lua, index); }

void StackInput::ForEachElement(FunctionRef<void(Input&)> use) const {
  const int count = static_cast<int>(CountElements());
  if (count == 0) return;
  ReserveStack(lua);
  const int top = lua_gettop(lua);
  for (int i = 1; i <= count; ++i) {
    lua_rawgeti(lua, index, i);
    StackInput element(lua, top + 1);
    use(element);
    lua_settop(lua, top);
  }
}

void StackInput::ForEachField(FunctionRef<void(std::string_view, Input&)> use) const {
  ReserveStack(lua);
  const int key = lua_gettop(lua) + 1;
  for (lua_pushnil(lua); lua_next(lua, index); lua_settop(lua, key)) {
    StackInput value(lua, key + 1);
    if (lua_type(lua, key) == LUA_TNUMBER) {  // the key itself must stay a number, or lua_next loses its place
      const double number = lua_tonumber(lua, key);
      use(fmt::format("{:.{}f}", number, number == std::floor(number) ? 0 : 6), value);
    } else {
      StackInput name(lua, key);
      if (name.GetKind() != Kind::Text) name.Reject("the name of a field");
      use(name.Text(), value);
    }
  }
}

bool StackInput::UseField(const char* name, FunctionRef<void(Input&)> use) const {
  const int top = lua_gettop(lua);
  lua_pushstring(lua, name);
  lua_rawget(lua, index);
  const bool has = !lua_isnil(lua, -1);
  if (has) {
    StackInput value(lua, top + 1);
    use(value);
  }
  lua_settop(lua, top);
  return has;
}

void StackOutput::None() { lua_pushnil(lua); }
void StackOutput::Bool(bool value) { lua_pushboolean(lua, value); }
void StackOutput::Number(double value) { lua_pushnumber(lua, value); }
void StackOutput::Text(std::string_view value) { lua_pushlstring(lua, value.data(), value.size()); }
void StackOutput::Object(Counted& value, const TypeInfo&) { PushObject(lua, value); }
void StackOutput::Script(const ScriptValue& value) { value.Push(lua); }

void StackOutput::List(size_t count, FunctionRef<void(size_t, Output&)> write) {
  ReserveStack(lua);
  lua_createtable(lua, static_cast<int>(count), 0);
  for (size_t i = 0; i < count; ++i) {
    write(i, *this);
    lua_rawseti(lua, -2, static_cast<int>(i) + 1);
  }
}

void StackOutput::Table(FunctionRef<void()> write) {
  ReserveStack(lua);
  lua_createtable(lua, 0, 4);  // with room for a vector: scripts read positions all the time
  write();
}

void StackOutput::Field(std::string_view name, FunctionRef<void(Output&)> write) {
  Text(name);
  write(*this);
  lua_rawset(lua, -3);
}

void StackOutput::Entry(int64_t key, FunctionRef<void(Output&)> write) {
  Number(static_cast<double>(key));
  write(*this);
  lua_rawset(lua, -3);
}

}  // namespace Mordane::Engine
