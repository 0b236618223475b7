#pragma once
#include <exception>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>

// The engine's log, on standard error. A warning or error that keeps coming is printed only now and then. Any thread
// may write to it.
namespace Mordane::Engine {

enum class LogLevel { Information, Warning, Error, Exception };

void LogInformation(std::string_view message);
void LogWarning(std::string_view message);
void LogError(std::string_view message);
// Logs an uncaught error as "ShortTypeName: message".
void LogException(const std::exception_ptr& error);
std::string ShortTypeName(const std::exception& error);  // without its namespaces

inline LogLevel lowestPrintedLevel = LogLevel::Information;

// Called on the main thread with every message, printed or not. Those of other threads come at the start of the next
// frame.
using LogListener = std::function<void(LogLevel, std::string_view)>;
// Returns the id for RemoveLogListener, never 0.
int AddLogListener(LogListener listener);
void RemoveLogListener(int id);
// Sets one extra listener, for tests and the host. Returns the one that it replaces.
LogListener SetLogListener(LogListener listener);

// Runs a callback of the game. If it throws, the error is logged with `what`, and the caller goes on. `what` is a text,
// or a function that makes the text when it is needed.
template <class What, class F>
void Guard(const What& what, F&& function) {
  try {
    function();
  } catch (const std::exception& error) {
    if constexpr (std::is_invocable_v<const What&>)
      LogError(std::string(what()) + ": " + error.what());
    else
      LogError(std::string(what) + ": " + error.what());
  }
}

}  // namespace Mordane::Engine

namespace Mordane {
using namespace Engine;  // Describe.h does the same, but this header does not include it
}  // namespace Mordane
