#pragma once
#include <exception>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>

// The engine's log: to standard error. A warning or error that comes again and again is printed now and then.
// Any thread may write to it.
namespace engine {

enum class LogLevel { Information, Warning, Error, Exception };

void LogInformation(std::string_view message);
void LogWarning(std::string_view message);
void LogError(std::string_view message);
// An error that nobody caught, as "ShortTypeName: message".
void LogException(const std::exception_ptr& error);
std::string ShortTypeName(const std::exception& error);  // without its namespaces

inline LogLevel lowestPrintedLevel = LogLevel::Information;

// Hears every message, printed or not, on the main thread: those of other threads at the start of the next frame.
using LogListener = std::function<void(LogLevel, std::string_view)>;
// Until it is removed by its id, which is never 0.
int AddLogListener(LogListener listener);
void RemoveLogListener(int id);
// One more listener, for tests and the host: the last one set counts. Returns the one before.
LogListener SetLogListener(LogListener listener);

// Runs a callback of the game. Its error is logged with `what`, and the caller goes on. `what` is a text, or a function
// that makes it when it is needed.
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

}  // namespace engine
