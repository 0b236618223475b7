#include "engine/Log.h"

#include <cstdio>

namespace engine {

static LogListener& Listener() {
  static LogListener listener;
  return listener;
}

static void Log(LogLevel level, std::string_view message) {
  static constexpr const char* marks[] = {"", "warning: ", "error: "};
  if (level >= lowestPrintedLevel) fmt::print(stderr, "{}{}\n", marks[static_cast<int>(level)], message);
  if (Listener()) Listener()(level, message);
}

void LogInformation(std::string_view message) { Log(LogLevel::Information, message); }
void LogWarning(std::string_view message) { Log(LogLevel::Warning, message); }
void LogError(std::string_view message) { Log(LogLevel::Error, message); }

LogListener SetLogListener(LogListener listener) { return std::exchange(Listener(), std::move(listener)); }

}  // namespace engine
