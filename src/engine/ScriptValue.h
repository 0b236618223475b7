#pragma once
#include <cstdint>
#include <utility>

#include "engine/Value.h"

namespace engine {

class ScriptState;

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

  // Calls a function; arguments and result are any described types. An error in it throws a ScriptError.
  template <class R = void, class... Args>
  R Call(const Args&... args) const;
  // Calls the table's function of that name with the table as its first argument.
  template <class R = void, class... Args>
  R CallMethod(const char* name, const Args&... args) const;
  bool HasMethod(const char* name) const;

 private:
  friend class ScriptState;
  friend class ScriptCall;
  struct Reference;
  explicit ScriptValue(Reference* taken) : reference(taken) {}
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

  // False when the global function does not exist, or no scripts run.
  explicit operator bool() const { return state != nullptr; }

  template <class... Args>
  void Run(int results, const Args&... args);
  template <class R>
  R Result();

 private:
  template <class T>
  void Push(const T& value);
  Output& Argument();
  void RunPushed(int results);
  Input& FirstResult();

  void* state = nullptr;  // the lua_State, or none when there is nothing to call
  int top = 0;
  int arguments = 0;
};

// Calls a global function of the scripts; does nothing, and answers an empty R, when they define none.
template <class R = void, class... Args>
R CallScript(const char* globalFunction, const Args&... args);

}  // namespace engine
