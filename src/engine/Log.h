#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>

// The engine's log: to standard error. A warning or error that comes again and again is printed now and then.
namespace engine {

enum class LogLevel { Information, Warning, Error };

void LogInformation(std::string_view message);
void LogWarning(std::string_view message);
void LogError(std::string_view message);

inline LogLevel lowestPrintedLevel = LogLevel::Information;

// Also hears every message, printed or not, for tests and the host; the last one set counts. Returns the one before.
using LogListener = std::function<void(LogLevel, std::string_view)>;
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
