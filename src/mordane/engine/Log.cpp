#include "mordane/engine/Log.h"

#include <cxxabi.h>

#include <cstdio>
#include <mutex>

#include "mordane/engine/tasks/MainThread.h"

namespace Mordane::Engine {

// Never freed, like the counts below: other statics may log while they are destroyed.
static std::map<int, LogListener>& Listeners() {
  static auto& listeners = *new std::map<int, LogListener>;  // id 0 is the one from SetLogListener
  return listeners;
}

// Counts how often this message came. An error in every frame would otherwise hide all other messages.
static int CountMessage(std::string_view message) {
  static auto& counts = *new std::unordered_map<size_t, int>;
  static auto& lock = *new std::mutex;
  const std::lock_guard locked(lock);
  if (counts.size() > 10'000) counts.clear();
  return ++counts[std::hash<std::string_view>()(message)];
}

// Servers and other players have written parts of some lines, and a terminal would obey their control characters. A
// line that can't be written is lost: a full disk must not end the game.
static void WriteLine(std::string line) {
  unsigned char before = 0;
  const auto isObeyed = [&](unsigned char c) {
    const bool isWide = std::exchange(before, c) == 0xC2 && c < 0xA0;  // those of Unicode have two bytes
    return isWide || (std::iscntrl(c) && c != '\n' && c != '\t');
  };
  std::ranges::replace_if(line, isObeyed, '?');
  line += '\n';
  std::fwrite(line.data(), 1, line.size(), stderr);
}

static void Print(LogLevel level, std::string_view message) {
  if (level == LogLevel::Information) return WriteLine(std::string(message));
  const char* mark = level == LogLevel::Warning ? "warning" : "error";
  const int count = CountMessage(message);
  if (count == 1)
    WriteLine(fmt::format("{}: {}", mark, message));
  else if (count == 10 || count == 100 || count % 1000 == 0)
    WriteLine(fmt::format("{}, for the {}th time: {}", mark, count, message));
}

// A listener may log, and add and remove listeners.
static void TellListeners(LogLevel level, std::string_view message) {
  for (const auto& [id, listener] : std::map(Listeners()))
    if (listener && Listeners().contains(id)) listener(level, message);
}

static void Log(LogLevel level, std::string_view message) {
  if (level >= lowestPrintedLevel) Print(level, message);
  if (MainThread::IsCurrent()) return TellListeners(level, message);
  MainThread::Post([level, text = std::string(message)] { TellListeners(level, text); });
}

void LogInformation(std::string_view message) { Log(LogLevel::Information, message); }
void LogWarning(std::string_view message) { Log(LogLevel::Warning, message); }
void LogError(std::string_view message) { Log(LogLevel::Error, message); }

std::string ShortTypeName(const std::exception& error) {
  const char* mangled = typeid(error).name();
  const std::unique_ptr<char, void (*)(void*)> full(abi::__cxa_demangle(mangled, nullptr, nullptr, nullptr), std::free);
  std::string_view name = full ? full.get() : mangled;
  name = name.substr(0, name.find('<'));
  return std::string(name.substr(name.rfind(':') + 1));
}

void LogException(const std::exception_ptr& error) {
  try {
    std::rethrow_exception(error);
  } catch (const std::exception& known) {
    Log(LogLevel::Exception, ShortTypeName(known) + ": " + known.what());
  } catch (...) {
    Log(LogLevel::Exception, "Exception: of an unknown type");
  }
}

int AddLogListener(LogListener listener) {
  static int lastId = 0;
  Listeners().emplace(++lastId, std::move(listener));
  return lastId;
}

void RemoveLogListener(int id) {
  if (id) Listeners().erase(id);
}

LogListener SetLogListener(LogListener listener) { return std::exchange(Listeners()[0], std::move(listener)); }

}  // namespace Mordane::Engine
