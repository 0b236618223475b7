#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "mordane/engine/script/Script.h"

namespace Mordane::Engine {

// The only state in which scripts run (Lua 5.1). Script errors leave its functions as a ScriptError with a traceback.
// Scripts get the standard libraries, but no files, commands, C libraries or bytecode. `require "protobuf.c"` reads and
// writes single fields of protocol buffers.
class ScriptState : public Counted {
 public:
  // Returns the source text of a module by the name given to `require`; nullopt if there is none.
  using Loader = std::function<std::optional<std::string>(std::string_view name)>;

  explicit ScriptState(Loader loader);  // nullptr means no modules
  ~ScriptState();                       // every ScriptValue reads as absent from here on
  ScriptState(const ScriptState&) = delete;

  // The open state, or null.
  static ScriptState* Current() { return current; }

  // Makes types visible to scripts, as class tables in the tables of their modules. Registering a type again does
  // nothing.
  void Register(const TypeList& types);
  // Adds a second name for a class table: "Corvane.Singleton_Mordane_ConfigMgr".
  void RegisterAlias(std::string_view path, const TypeInfo& type);

  void RunFile(std::string_view name);                           // through the loader
  void RunText(std::string_view text, const std::string& name);  // `name` appears in error messages
  ScriptValue Global(const char* name);                          // absent unless it is a table or function

  // Releases the references that were dropped since the last call. The script client calls it once a frame.
  void ReleaseDropped();
  void CollectGarbage();
  // Call this when scripts get an object that holds much memory outside of theirs: garbage is then collected sooner.
  static void NoteMemory(size_t bytes);

  const Loader& GetLoader() const { return loader; }

  // Called after a SIGPROF while scripts run, also in an endless loop, with the place where they are: "fight.lua:12".
  // It must not call any script. Counts for states that are opened later.
  static inline void (*onRunning)(std::string_view place) = nullptr;

  // A script that takes more memory gets an error. Some compiled loops get it only if `onRunning` is set.
  static inline int mostMegabytes = 2048;

  // Seeds `math.random` of the states that are opened later; 0 leaves it as it is.
  static inline int32_t randomSeed = 0;

  // For the engine: the stack of the running coroutine, or null if no state is open.
  static inline lua_State* running = nullptr;

 private:
  friend class ScriptValue;
  static inline ScriptState* current = nullptr;
  static inline uint64_t opened = 0;

  const uint64_t number = ++opened;  // distinguishes references to this state from older ones
  lua_State* lua;
  Loader loader;
  std::vector<int> dropped;  // references that nobody holds any more
};

}  // namespace Mordane::Engine
