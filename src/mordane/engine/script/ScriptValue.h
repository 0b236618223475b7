#pragma once
#include <cstdint>
#include <utility>

#include "mordane/engine/Value.h"

struct lua_State;

namespace Mordane::Engine {

// An error that a script raised. The message ends with its traceback.
class ScriptError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// A table or function of the scripts, kept for later. It reads as absent once the script state is closed.
class ScriptValue {
 public:
  ScriptValue() = default;
  ScriptValue(const ScriptValue& other);
  ScriptValue(ScriptValue&& other) noexcept : reference(std::exchange(other.reference, nullptr)) {}
  ScriptValue& operator=(ScriptValue other) noexcept {
    std::swap(reference, other.reference);
    return *this;
  }
  ~ScriptValue();

  explicit operator bool() const;
  // True for the same table or function.
  bool operator==(const ScriptValue& other) const;

  // Calls the function; arguments and result may have any described type. Throws a ScriptError if the function raises
  // an error. Returns an empty R if it returns nothing or is absent.
  template <class R = void, class... Args>
  R Call(const Args&... args) const;
  // Calls the table's function of that name with the table as its first argument.
  template <class R = void, class... Args>
  R CallMethod(const char* name, const Args&... args) const;
  bool HasMethod(const char* name) const;

  // For the engine: Take removes the value on top of the stack and keeps it; Push pushes it again, or nil if it is
  // absent.
  static ScriptValue Take(lua_State* lua);
  void Push(lua_State* lua) const;

 private:
  struct Reference;
  Reference* reference = nullptr;
};

// One call into the scripts: push the arguments, run, read the result. Leaves the stack as it was.
class ScriptCall {
 public:
  explicit ScriptCall(const ScriptValue& function);
  ScriptCall(const ScriptValue& table, const char* method);  // throws a ScriptError if there is no such function
  explicit ScriptCall(const char* globalFunction);
  ~ScriptCall();
  ScriptCall(const ScriptCall&) = delete;

  // False if there is nothing to call, or no open script state.
  explicit operator bool() const { return lua != nullptr; }

  template <class... Args>
  void Run(int results, const Args&... args);
  template <class R>
  R Result();

 private:
  bool Begin();
  void End();
  void RunPushed(int results);

  lua_State* lua = nullptr;
  int function = 0;  // its stack index, where the first result will be; the error handler is below it
};

// Calls a global function of the scripts. If there is none, returns an empty R and logs a warning. A void call logs
// nothing then: the scripts are told of much that a game may ignore.
template <class R = void, class... Args>
R CallScript(const char* globalFunction, const Args&... args);

}  // namespace Mordane::Engine
