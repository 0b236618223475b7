#pragma once
#include <string>
#include <string_view>

namespace Mordane {

enum class LogSeverity : int32_t { Log, LogDebug, LogInfo, LogWarning, LogAssert, LogError, LogException };
const char* NameOf(LogSeverity severity);

// What the crash service is told of one error.
struct CrashReport {
  std::string name, reason, stackTrace;

  // Takes a message of the log apart. "Type: text" of an exception gives name and reason; frames and a script's
  // traceback in the message go to the end of the stack trace. Without a type in it, the name tells the severity.
  static CrashReport FromLog(LogSeverity severity, std::string_view message, std::string_view stackTrace);

  // One frame a line, so that equal errors look equal: without the frames of containers, constructors and the reporter,
  // and with paths from "/assets/" on. A script's traceback stays as it is.
  static std::string CleanStackTrace(std::string_view stackTrace);
};

}  // namespace Mordane
