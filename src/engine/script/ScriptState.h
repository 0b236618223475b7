#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "engine/script/Script.h"

namespace engine {

// The one state in which the scripts run (Lua 5.1). Errors of scripts leave its operations as ScriptError with a
// traceback. The scripts have the standard libraries without files, commands, C libraries and bytecode; `require
// "protobuf.c"` gives the raw fields of protocol buffers.
class ScriptState : public Counted {
 public:
  // Finds the source text of a module by the name given to `require`; nothing when there is none.
  using Loader = std::function<std::optional<std::string>(std::string_view name)>;

  explicit ScriptState(Loader loader);  // nullptr: there are no modules
  ~ScriptState();                       // every ScriptValue reads as absent from here on
  ScriptState(const ScriptState&) = delete;

  // The open state, or none.
  static ScriptState* Current() { return current; }

  // Makes types visible as class tables in the tables of their modules; again for the same type changes nothing.
  void Register(const TypeList& types);
  // A second name for a class table: "Corvane.Singleton_Mordane_ConfigMgr".
  void RegisterAlias(std::string_view path, const TypeInfo& type);

  void RunFile(std::string_view name);                           // through the loader
  void RunText(std::string_view text, const std::string& name);  // `name` stands in error messages
  ScriptValue Global(const char* name);                          // absent unless it is a table or function

  // Lets go of the references that were dropped since the last call; the script client calls it once a frame.
  void ReleaseDropped();
  void CollectGarbage();

  const Loader& GetLoader() const { return loader; }

  // For the engine: the stack of the coroutine that runs now, none without an open state.
  static inline lua_State* running = nullptr;

 private:
  friend class ScriptValue;
  static inline ScriptState* current = nullptr;
  static inline uint64_t opened = 0;

  const uint64_t number = ++opened;  // tells references to this state from older ones
  lua_State* lua;
  Loader loader;
  std::vector<int> dropped;  // references that nobody holds any more
};

}  // namespace engine
