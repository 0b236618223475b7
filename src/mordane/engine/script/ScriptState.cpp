#include "mordane/engine/script/ScriptState.h"

#include <csignal>

#include "mordane/engine/script/ScriptBinding.h"

namespace Mordane::Engine {

namespace {

// `require` returns `true` for a script that returns nothing. If the error on top of the stack comes from using this
// `true`, in a variable with the name of the script, adds the reason to the error. A script that has caught the error
// may have added a traceback.
void ExplainSilentModule(lua_State* lua) {
  constexpr std::string_view ending = "' (a boolean value)";
  const char* text = lua_tostring(lua, -1);
  const std::string_view error = text ? text : "";
  const size_t length = std::min(error.find("\nstack traceback:"), error.size());
  std::string_view variable = error.substr(0, length);
  if (!variable.ends_with(ending)) return;
  variable.remove_suffix(ending.size());
  variable.remove_prefix(variable.rfind('\'') + 1);
  const auto toLower = [](unsigned char letter) { return std::tolower(letter); };
  const int message = lua_gettop(lua);
  lua_getfield(lua, LUA_REGISTRYINDEX, "_LOADED");
  for (lua_pushnil(lua); lua_next(lua, message + 1) != 0; lua_pop(lua, 1)) {
    if (lua_type(lua, -2) != LUA_TSTRING || !lua_isboolean(lua, -1)) continue;
    const std::string_view module = lua_tostring(lua, -2);
    if (!std::ranges::equal(module, variable, {}, toLower, toLower)) continue;
    lua_pushlstring(lua, text, length);
    lua_pushfstring(lua, ": the script '%s' returns nothing%s", module.data(), text + length);
    lua_concat(lua, 2);
    lua_replace(lua, message);
    break;
  }
  lua_settop(lua, message);
}

// Turns an error into a text with the traceback of the place where it was raised.
int AddTraceback(lua_State* lua) {
  if (!lua_isstring(lua, 1) && !luaL_callmeta(lua, 1, "__tostring"))
    lua_pushfstring(lua, "an error that is a %s", luaL_typename(lua, 1));
  ExplainSilentModule(lua);
  const char* message = lua_tostring(lua, -1);
  if (message && std::string_view(message).find("\nstack traceback:") == std::string_view::npos)
    luaL_traceback(lua, lua, message, 1);
  return 1;
}

std::string TakeText(lua_State* lua) {
  const char* text = lua_tostring(lua, -1);
  std::string taken = text ? text : "an error without text";
  lua_pop(lua, 1);
  return taken;
}

// Pushes the compiled function, or the error. Takes source text only, since bytecode could reach any memory.
bool Compile(lua_State* lua, std::string_view text, const std::string& name) {
  return luaL_loadbufferx(lua, text.data(), text.size(), ("@" + name).c_str(), "t") == 0;
}

// Pushes the compiled script of that name, or the reason why there is none.
bool CompileFile(lua_State* lua, const char* name) {
  const auto text = ScriptState::Current()->GetLoader()(name);
  if (text) return Compile(lua, *text, name);
  lua_pushfstring(lua, "there is no script '%s'", name);
  return false;
}

int FindModule(lua_State* lua) {
  const char* name = luaL_checkstring(lua, 1);
  const auto text = ScriptState::Current()->GetLoader()(name);
  if (!text)
    lua_pushfstring(lua, "\n\tno script '%s'", name);
  else if (!Compile(lua, *text, std::string(name) + ".lua"))
    return lua_error(lua);
  return 1;
}

int LoadFile(lua_State* lua) {
  if (CompileFile(lua, luaL_checkstring(lua, 1))) return 1;
  lua_pushnil(lua);
  lua_insert(lua, -2);
  return 2;
}

int DoFile(lua_State* lua) {
  lua_settop(lua, 1);
  if (!CompileFile(lua, luaL_checkstring(lua, 1))) return lua_error(lua);
  lua_call(lua, 0, LUA_MULTRET);
  return lua_gettop(lua) - 1;
}

// Stands for `load` and `loadstring`, but takes source text only. The original function is the upvalue.
int LoadText(lua_State* lua) {
  lua_settop(lua, 4);
  const int arguments = lua_isnil(lua, 4) ? 3 : 4;  // a nil that is passed would become the environment
  lua_pushliteral(lua, "t");
  lua_replace(lua, 3);
  lua_settop(lua, arguments);
  lua_pushvalue(lua, lua_upvalueindex(1));
  lua_insert(lua, 1);
  lua_call(lua, arguments, LUA_MULTRET);
  return lua_gettop(lua);
}

// Stands for `debug.getinfo`, but tells only the places and names of functions: through the functions themselves
// scripts would reach what was taken from them. The original function is the upvalue.
int TellPlace(lua_State* lua) {
  const int asked = lua_isthread(lua, 1) ? 2 : 1;
  lua_settop(lua, asked);
  if (asked == 1 && lua_type(lua, 1) == LUA_TNUMBER) {  // a level of this stack, on which this function is one more
    lua_pushnumber(lua, lua_tonumber(lua, 1) + 1);
    lua_replace(lua, 1);
  }
  lua_pushliteral(lua, "Sln");
  lua_pushvalue(lua, lua_upvalueindex(1));
  lua_insert(lua, 1);
  lua_call(lua, asked + 1, 1);
  return 1;
}

// Puts a C function with the original as its upvalue in the place of a function of the table on top of the stack.
void Wrap(lua_State* lua, const char* name, lua_CFunction wrapper) {
  lua_getfield(lua, -1, name);
  lua_pushcclosure(lua, wrapper, 1);
  lua_setfield(lua, -2, name);
}

// Replaces a library's table by one that has only the named functions.
void KeepOnly(lua_State* lua, const char* library, std::initializer_list<const char*> names) {
  lua_getglobal(lua, library);
  lua_newtable(lua);
  for (const char* name : names) {
    lua_getfield(lua, -2, name);
    lua_setfield(lua, -2, name);
  }
  lua_getfield(lua, LUA_REGISTRYINDEX, "_LOADED");
  lua_pushvalue(lua, -2);
  lua_setfield(lua, -2, library);
  lua_pop(lua, 1);
  lua_setglobal(lua, library);
  lua_pop(lua, 1);
}

// Removes entries from the table on top of the stack.
void Remove(lua_State* lua, std::initializer_list<const char*> names) {
  for (const char* name : names) {
    lua_pushnil(lua);
    lua_setfield(lua, -2, name);
  }
}

void LoadLibraries(lua_State* lua) {
  constexpr luaL_Reg libraries[] = {
      {"", luaopen_base},
      {LUA_LOADLIBNAME, luaopen_package},
      {LUA_TABLIBNAME, luaopen_table},
      {LUA_OSLIBNAME, luaopen_os},
      {LUA_STRLIBNAME, luaopen_string},
      {LUA_MATHLIBNAME, luaopen_math},
      {LUA_DBLIBNAME, luaopen_debug},
      {LUA_BITLIBNAME, luaopen_bit},
      {LUA_JITLIBNAME, luaopen_jit},
      {LUA_FFILIBNAME, luaopen_ffi},
  };
  for (const auto& [name, open] : libraries) {
    lua_pushcfunction(lua, open);
    lua_pushstring(lua, name);
    lua_call(lua, 1, 0);
  }
  // A number like 1LL loads `ffi` and offers it to `require`, but only the first time. So it is loaded here and hidden.
  // The state needs the library until its end.
  lua_getfield(lua, LUA_REGISTRYINDEX, "_LOADED");
  lua_getfield(lua, -1, LUA_FFILIBNAME);
  lua_rawseti(lua, LUA_REGISTRYINDEX, HiddenSlot);
  Remove(lua, {LUA_FFILIBNAME, "jit.opt"});
  lua_pop(lua, 1);
}

void SeedRandomNumbers(lua_State* lua, int seed) {
  lua_getglobal(lua, LUA_MATHLIBNAME);
  lua_getfield(lua, -1, "randomseed");
  lua_pushinteger(lua, seed);
  lua_call(lua, 1, 0);
  lua_pop(lua, 1);
}

// Takes away what reaches outside the game.
void RestrictLibraries(lua_State* lua) {
  KeepOnly(lua, LUA_OSLIBNAME, {"time", "clock", "date", "difftime"});
  KeepOnly(lua, LUA_DBLIBNAME, {"traceback", "getinfo"});
  // `jit.attach` would hand the compiler's own objects to the scripts. With the limits of `jit.opt`, it would write
  // beyond its buffers.
  KeepOnly(lua, LUA_JITLIBNAME, {"on", "off", "flush", "status", "version", "version_num", "os", "arch"});
  lua_getglobal(lua, LUA_DBLIBNAME);
  Wrap(lua, "getinfo", TellPlace);
  lua_pushvalue(lua, LUA_GLOBALSINDEX);
  for (const char* name : {"load", "loadstring"}) Wrap(lua, name, LoadText);
  Remove(lua, {"newproxy"});  // the binding takes every userdata for an object
  lua_pop(lua, 2);
}

// Lets scripts find each other through the loader alone.
void OpenModules(lua_State* lua) {
  lua_register(lua, "loadfile", Guarded<LoadFile>);
  lua_register(lua, "dofile", Guarded<DoFile>);
  lua_getglobal(lua, LUA_LOADLIBNAME);
  Remove(lua, {"loadlib", "searchpath", "path", "cpath"});
  lua_getfield(lua, -1, "loaders");
  lua_pushcfunction(lua, Guarded<FindModule>);
  lua_rawseti(lua, -2, 2);
  for (const int place : {3, 4}) {
    lua_pushnil(lua);
    lua_rawseti(lua, -2, place);
  }
  lua_getfield(lua, -2, "preload");
  Remove(lua, {"string.buffer", "jit.util", "jit.profile"});  // the first makes userdata, and reads memory
  lua_pushcfunction(lua, OpenProtobuf);
  lua_setfield(lua, -2, "protobuf.c");
  lua_pop(lua, 3);
}

lua_Alloc allocate;  // LuaJIT's own

bool IsFull(lua_State* lua) { return lua_gc(lua, LUA_GCCOUNT, 0) >> 10 >= ScriptState::mostMegabytes; }

// Called before the next instruction of the scripts once their memory is full.
void CheckMemory(lua_State* lua, lua_Debug*) {
  lua_gc(lua, LUA_GCCOLLECT, 0);
  const bool isFull = IsFull(lua);  // false if enough of it was garbage
  if (isFull) {
    luaL_where(lua, 0);
    lua_pushliteral(lua, "the scripts take too much memory, perhaps in a loop without end");
    lua_concat(lua, 2);
  }
  // Only now, since making the message sets the hook again. Whoever catches the error can drop what the loop has made.
  lua_sethook(lua, nullptr, 0, 0);
  if (isFull) lua_error(lua);
}

void* Allocate(void* data, void* block, size_t before, size_t after) {
  if (after > before && IsFull(ScriptState::running)) {
    lua_sethook(ScriptState::running, CheckMemory, LUA_MASKCOUNT, 1);
    if (ScriptState::onRunning) std::raise(SIGPROF);  // ends a compiled loop, which calls no hook
  }
  return allocate(data, block, before, after);
}

int OpenLibraries(lua_State* lua) {
  LoadLibraries(lua);
  if (ScriptState::randomSeed != 0) SeedRandomNumbers(lua, ScriptState::randomSeed);
  RestrictLibraries(lua);
  OpenModules(lua);
  return 0;
}

}  // namespace

ScriptState::ScriptState(Loader itsLoader) : lua(luaL_newstate()), loader(std::move(itsLoader)) {
  if (current) throw std::logic_error("the scripts have one state at a time");
  lua_pushcfunction(lua, OpenLibraries);
  if (lua_pcall(lua, 0, 0, 0) != 0) throw ScriptError(TakeText(lua));
  lua_pushcfunction(lua, AddTraceback);
  lua_rawseti(lua, LUA_REGISTRYINDEX, TracebackSlot);
  OpenObjects(lua);
  if (!loader) loader = [](std::string_view) { return std::nullopt; };
  running = lua;
  current = this;
  void* data = nullptr;
  allocate = lua_getallocf(lua, &data);
  lua_setallocf(lua, Allocate, data);
  // Only the profiler sees loops that are compiled: they call no hook. It looks when somebody raises SIGPROF. Its own
  // timer must never do so: a compiled loop that is interrupted may start anew for ever.
  const auto tell = [](void*, lua_State* state, int, int) {
    size_t length = 0;
    const char* place = luaJIT_profile_dumpstack(state, "l", 1, &length);
    if (onRunning) onRunning({place, length});
  };
  constexpr const char* mode = "li1000000000";  // lines; every so many milliseconds
  if (onRunning) luaJIT_profile_start(lua, mode, tell, nullptr);
}

ScriptState::~ScriptState() {
  void* data = nullptr;
  lua_getallocf(lua, &data);
  lua_setallocf(lua, allocate, data);
  current = nullptr;
  running = nullptr;
  lua_close(lua);
}

void ScriptState::RunFile(std::string_view name) {
  const auto text = loader(name);
  if (!text) throw ScriptError("there is no script '" + std::string(name) + "'");
  RunText(*text, std::string(name));
}

void ScriptState::RunText(std::string_view text, const std::string& name) {
  if (!Compile(running, text, name)) throw ScriptError(TakeText(running));
  ScriptValue::Take(running).Call();
}

ScriptValue ScriptState::Global(const char* name) {
  lua_pushstring(running, name);
  lua_rawget(running, LUA_GLOBALSINDEX);
  if (lua_istable(running, -1) || lua_isfunction(running, -1)) return ScriptValue::Take(running);
  lua_pop(running, 1);
  return {};
}

void ScriptState::ReleaseDropped() {
  for (const int index : dropped) luaL_unref(running, LUA_REGISTRYINDEX, index);
  dropped.clear();
  // No script runs here, so what a failed loop has made is no longer on a stack and can be collected.
  if (IsFull(running)) lua_gc(running, LUA_GCCOLLECT, 0);
}

void ScriptState::CollectGarbage() {
  ReleaseDropped();
  lua_gc(running, LUA_GCCOLLECT, 0);
}

void ScriptState::NoteMemory(size_t bytes) {
  if (running) lua_gc(running, LUA_GCSTEP, static_cast<int>(bytes >> 10));
}

}  // namespace Mordane::Engine
