#pragma once
#include <cstdint>
#include <utility>

#include "engine/Value.h"

struct lua_State;

namespace engine {

// A script raised an error; the message ends in its traceback.
class ScriptError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// A table or function of the scripts, kept for later. It reads as absent once the scripts' state was closed.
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
  // The same table or function.
  bool operator==(const ScriptValue& other) const;

  // Calls a function; arguments and result are any described types. An error in it throws a ScriptError. A function
  // that returns nothing answers an empty R, and so does an absent one.
  template <class R = void, class... Args>
  R Call(const Args&... args) const;
  // Calls the table's function of that name with the table as its first argument.
  template <class R = void, class... Args>
  R CallMethod(const char* name, const Args&... args) const;
  bool HasMethod(const char* name) const;

  // For the engine: takes the value on top of the stack from it, and pushes it again (nil when it is absent).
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
  ScriptCall(const ScriptValue& table, const char* method);  // throws a ScriptError when there is no such function
  explicit ScriptCall(const char* globalFunction);
  ~ScriptCall();
  ScriptCall(const ScriptCall&) = delete;

  // False when there is nothing to call, or no scripts run.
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
  int function = 0;  // its place on the stack, where the first result will be; the error handler stands below it
};

// Calls a global function of the scripts; does nothing, and answers an empty R, when they define none.
template <class R = void, class... Args>
R CallScript(const char* globalFunction, const Args&... args);

}  // namespace engine
