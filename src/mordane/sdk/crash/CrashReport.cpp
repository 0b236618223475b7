/*
 * Turns a log message into a crash report with a name, a reason and a stack trace, and tidies
 * stack traces. FromLog chooses a way to split the message by its severity and by marker texts,
 * and falls back to the whole message. It renames the marker of a script's traceback, by which
 * CleanStackTrace later knows where to stop cleaning.
 */
#include "mordane/sdk/crash/CrashReport.h"

#include "mordane/engine/Strings.h"

// The texts are searched by hand, since std::regex recurses for each character and a log message may have any length.
namespace Mordane {

using Engine::Replace;
using Engine::Trim;

namespace {

constexpr std::string_view Traceback = "stack traceback:", LuaTraceback = "lua_stack_traceback:";
constexpr size_t Nowhere = std::string_view::npos;

// Returns where `part` first occurs, or Nowhere if that is the very start.
size_t FindAfterStart(std::string_view text, std::string_view part) {
  // Only the first occurrence counts: a text that begins with `part` gives Nowhere even if `part`
  // comes again later.
  const size_t at = text.find(part);
  return at == 0 ? Nowhere : at;
}

// Splits "Type: detail". The type is the first word up to its last colon.
bool SplitType(std::string_view text, std::string_view& type, std::string_view& detail) {
  // For "Foo::Bar: text" the first word is "Foo::Bar:", so the type is "Foo::Bar" and the detail
  // "text". On failure the outputs stay untouched.
  const size_t colon = text.substr(0, text.find_first_of(Engine::WhiteSpace)).rfind(':');
  if (colon == Nowhere || colon == 0) return false;
  type = text.substr(0, colon);
  detail = Trim(text.substr(colon + 1));
  return true;
}

void AppendFrames(CrashReport& report, std::string_view frames) { (report.stackTrace += '\n') += Trim(frames); }

// Adds the traceback to the report, and returns the text before it.
std::string_view TakeTraceback(CrashReport& report, std::string_view text) {
  // The caller must have checked that the marker occurs, since substr throws if `at` is Nowhere.
  const size_t at = text.find(Traceback);
  AppendFrames(report, Replace(text.substr(at), Traceback, LuaTraceback));
  return text.substr(0, at);
}

// For "System.Foo: bad at A.B () at C.D ()" the name is "Foo", the reason is "bad", and the frames
// are "A.B ()" and "C.D ()" on lines of their own.
void ReadUnhandled(CrashReport& report, std::string_view text) {
  std::string_view type, detail;
  if (!SplitType(Trim(text), type, detail)) return;
  const size_t dot = type.rfind('.');
  report.name = dot == Nowhere || dot == 0 ? type : type.substr(dot + 1);
  const size_t frames = FindAfterStart(detail, " at ");
  report.reason = detail.substr(0, frames);
  if (frames != Nowhere) {
    const std::string lines = Replace(detail.substr(frames + 4), " at ", "\n");
    AppendFrames(report, Replace(Replace(lines, "in <filename unknown>:0", ""), "[0x00000]", ""));
  }
  // A script error takes its reason anew from the whole detail, so that an " at " inside the
  // script's message does not shorten it.
  if (report.name == "LuaScriptException" && detail.find(".lua") != Nowhere &&
      FindAfterStart(detail, Traceback) != Nowhere)
    report.reason = TakeTraceback(report, detail);
}

// "Game::Hero::Hero(int)"
bool IsConstructor(std::string_view frame) {
  const std::string_view function = Trim(frame.substr(0, frame.find('(')));
  const size_t scope = function.rfind("::");
  if (scope == Nowhere) return false;
  const std::string_view type = function.substr(0, scope);
  // Without an outer scope, rfind gives npos, and adding 1 wraps to 0, so "Hero::Hero" matches as
  // well.
  return type.substr(type.rfind(':') + 1) == function.substr(scope + 2);
}

std::string CleanFrame(std::string_view frame) {
  // The lower-case copy serves only the search. Its positions are used on `frame`, so both must
  // have the same length.
  const std::string lower = Engine::ToLower(frame);
  const size_t place = FindAfterStart(lower, "(at"), assets = FindAfterStart(lower, "/assets/");
  if (place == Nowhere || assets == Nowhere) return Replace(frame, ":", ".");
  // "Hero:Update() (at C:/x/Assets/Hero.cs:12)" becomes "Hero.Update() (at /Assets/Hero.cs.12)".
  return Replace(fmt::format("{}(at {}", frame.substr(0, place), frame.substr(assets)), ":", ".");
}

}  // namespace

const char* NameOf(LogSeverity severity) {
  // The severity is the index, so the names must keep the order of the enumerators.
  constexpr const char* names[] = {"Log", "LogDebug", "LogInfo", "LogWarning", "LogAssert", "LogError", "LogException"};
  return names[static_cast<size_t>(severity)];
}

CrashReport CrashReport::FromLog(LogSeverity severity, std::string_view message, std::string_view stackTrace) {
  constexpr std::string_view unhandled = "Unhandled Exception:";
  CrashReport report{"", "", std::string(stackTrace)};
  if (severity == LogSeverity::LogException) {
    // The log writes every exception as "Type: text", though few types have "Exception" in their name.
    if (std::string_view type, detail; SplitType(message, type, detail)) {
      report.name = type;
      report.reason = detail;
    }
  } else if (severity == LogSeverity::LogError && message.starts_with(unhandled)) {
    ReadUnhandled(report, message.substr(unhandled.size()));
  } else if (severity == LogSeverity::LogError && FindAfterStart(message, Traceback) != Nowhere) {
    report.reason = Trim(TakeTraceback(report, message));
  }
  // These defaults also serve messages that could not be split. An error with only a traceback
  // gets the name "EngineLogError".
  if (report.reason.empty()) report.reason = message;
  if (report.name.empty()) report.name = std::string("Engine") + NameOf(severity);
  return report;
}

std::string CrashReport::CleanStackTrace(std::string_view stackTrace) {
  std::string cleaned;
  for (std::string_view rest = stackTrace; !rest.empty();) {
    if (rest.starts_with(LuaTraceback)) return fmt::format("{}\n{}\n", cleaned, rest);
    // Takes one line with its newline, or the rest if there is none. The loop runs only while
    // `rest` is not empty, so size() - 1 cannot wrap and each pass removes at least one character.
    const size_t length = std::min(rest.find('\n'), rest.size() - 1) + 1;
    const std::string_view frame = Trim(rest.substr(0, length));
    rest.remove_prefix(length);
    const bool isNoise = frame.starts_with("std::") || frame.starts_with("__gnu_cxx::") || frame.starts_with("ORRIN");
    // The constructor test needs the "::" of the raw frame, so it comes before CleanFrame replaces
    // the colons.
    if (!frame.empty() && !isNoise && !IsConstructor(frame)) cleaned += CleanFrame(frame) + '\n';
  }
  return cleaned;
}

}  // namespace Mordane
