#include "engine/Log.h"

#include <cstdio>

namespace engine {

// Never freed, like the counts below: other statics log at their end.
static LogListener& Listener() {
  static auto& listener = *new LogListener;
  return listener;
}

// How often this message came. What goes wrong in every frame would else hide all other messages.
static int CountMessage(std::string_view message) {
  static auto& counts = *new std::unordered_map<size_t, int>;
  if (counts.size() > 10'000) counts.clear();
  return ++counts[std::hash<std::string_view>()(message)];
}

static void Print(LogLevel level, std::string_view message) {
  if (level == LogLevel::Information) return fmt::print(stderr, "{}\n", message);
  const char* mark = level == LogLevel::Warning ? "warning" : "error";
  const int count = CountMessage(message);
  if (count == 1)
    fmt::print(stderr, "{}: {}\n", mark, message);
  else if (count == 10 || count == 100 || count % 1000 == 0)
    fmt::print(stderr, "{}, for the {}th time: {}\n", mark, count, message);
}

static void Log(LogLevel level, std::string_view message) {
  if (level >= lowestPrintedLevel) Print(level, message);
  if (Listener()) Listener()(level, message);
}

void LogInformation(std::string_view message) { Log(LogLevel::Information, message); }
void LogWarning(std::string_view message) { Log(LogLevel::Warning, message); }
void LogError(std::string_view message) { Log(LogLevel::Error, message); }

LogListener SetLogListener(LogListener listener) { return std::exchange(Listener(), std::move(listener)); }

}  // namespace engine
