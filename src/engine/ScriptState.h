#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "engine/Script.h"

struct lua_State;

namespace engine {

// The one state in which the scripts run (Lua 5.1). Errors of scripts leave its operations as ScriptError with a traceback.
class ScriptState {
 public:
  // Finds the source text of a module by the name given to `require`; nothing when there is none.
  using Loader = std::function<std::optional<std::string>(std::string_view name)>;

  explicit ScriptState(Loader loader);
  ~ScriptState();  // every ScriptValue reads as absent from here on
  ScriptState(const ScriptState&) = delete;

  // The open state, or none.
  static ScriptState* Current();

  // Makes types visible as class tables in the tables of their modules; again for the same type changes nothing.
  void Register(const TypeList& types);

  void RunFile(std::string_view name);                         // through the loader
  void RunText(std::string_view text, const std::string& name);  // `name` stands in error messages
  ScriptValue Global(const char* name);

  // Lets go of the references that were dropped since the last call; the script client calls it once a frame.
  void ReleaseDropped();
  void CollectGarbage();

  lua_State* Lua() const { return lua; }

 private:
  lua_State* lua;
  Loader loader;
};

}  // namespace engine
