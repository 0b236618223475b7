#pragma once
#include <string>
#include <string_view>

namespace Mordane {

enum class LogSeverity : int32_t { Log, LogDebug, LogInfo, LogWarning, LogAssert, LogError, LogException };
const char* NameOf(LogSeverity severity);

// What the crash service is told about one error.
struct CrashReport {
  std::string name, reason, stackTrace;

  // Splits a log message into its parts. The "Type: text" of an exception gives the name and the reason. Frames and a
  // script's traceback in the message are added to the stack trace. Without a type, the severity becomes the name.
  static CrashReport FromLog(LogSeverity severity, std::string_view message, std::string_view stackTrace);

  // Returns one frame per line, so that equal errors look equal: without the frames of the standard library, of
  // constructors and of the reporter, and with paths that begin at "/assets/". A script's traceback stays as it is.
  static std::string CleanStackTrace(std::string_view stackTrace);
};

}  // namespace Mordane
