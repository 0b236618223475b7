/*
 * Turns log messages and an exception that ends the process into reports for a native agent, which
 * is called through function pointers. InitORRIN fetches the pointers and then hooks the log and
 * std::terminate. A logged message goes through OnLog to CrashReport::FromLog and on to Send,
 * which cleans the stack, adds the extra fields and calls the agent. One kept Reporter holds the
 * state of all this, while CrashAgent at the end uses none of it.
 */
#include "mordane/sdk/crash/ZundOrrin.h"

#include "mordane/engine/Application.h"
#include "mordane/engine/Handlers.h"
#include "mordane/engine/PhoneSystem.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

namespace {

struct Reporter {
  static Reporter& Get() { return Corvane::KeptState<Reporter>(); }
  // Removes the hooks, so that neither the log nor std::terminate calls into a Reporter that is
  // gone.
  ~Reporter() { Unhook(); }

  // These pointers are null until InitORRINAgent has filled them, and CallNative skips a null one.
  void (*addCustomFieldFunc)(const char* key, const char* value) = nullptr;
  void (*reportCustomMessageFunc)(const char* message) = nullptr;
  void (*reportExceptionFunc)(const char* name, const char* reason, const char* stack, int type, bool quits) = nullptr;
  void (*eventTrackingFunc)(const char* event) = nullptr;
  void (*enableDebugModeFunc)(bool isEnable) = nullptr;

  Handlers<std::string_view, std::string_view, LogSeverity> logCallbacks;
  std::function<ZundOrrin::Extras()> extras;
  bool isInitialized = false;
  LogSeverity autoReportLogLevel = LogSeverity::LogError;
  bool debugMode = false;
  bool autoQuit = false;
  bool hasReportedLast = false;  // whether the report was sent after which the game quits
  bool isInHook = false;
  // Zero means that nothing is hooked.
  int logListener = 0;
  std::terminate_handler earlierTerminate = nullptr;

  void Unhook() {
    // Makes a second call harmless; it would otherwise put back a terminate handler that may be
    // out of date.
    if (!logListener) return;
    RemoveLogListener(std::exchange(logListener, 0));
    std::set_terminate(earlierTerminate);
  }
};

template <class... Values>
void LocalDebugLog(fmt::format_string<Values...> format, Values&&... values) {
  // OnLog recognizes the reporter's own messages by the "ORRIN:" in this prefix and does not
  // report them.
  if (Reporter::Get().debugMode)
    LogInformation("ORRIN: ZundOrrin: " + fmt::format(format, std::forward<Values>(values)...));
}

template <class Function, class... Arguments>
void CallNative(Function function, const char* errorPrefix, Arguments... arguments) {
  // The texts passed as pointers belong to the caller and are only sure to live until the call
  // returns. An exception is swallowed here and shows up only in debug mode.
  try {
    if (function) function(arguments...);
  } catch (const std::exception& error) {
    LocalDebugLog("{}{}", errorPrefix, error.what());
  }
}

// The agent returns the address of each of its functions as a number.
template <class Function>
void TakeFunction(Function& function, const char* getter, const char* name) {
  // If the answer is not a decimal number, stoull throws, which ends InitORRINAgent.
  const uintptr_t address = std::stoull(PhoneSystem::CallStatic(ZundOrrin::GAME_AGENT_CLASS, getter, {}));
  function = reinterpret_cast<Function>(address);
  LogInformation(fmt::format("{}:{:#x}", name, address));
}

// The first failure skips the remaining functions. Pointers taken before it stay usable, and the
// later ones stay null.
void InitORRINAgent(Reporter& to) try {
  PhoneSystem::CallStatic(ZundOrrin::GAME_AGENT_CLASS, "initAll", {});
  TakeFunction(to.addCustomFieldFunc, "get_proc_addCustomField", "addCustomFieldFunc");
  TakeFunction(to.reportCustomMessageFunc, "get_proc_ReportCustomMessage", "reportCustomMessageFunc");
  TakeFunction(to.reportExceptionFunc, "get_proc_ReportException", "reportExceptionFunc");
  TakeFunction(to.eventTrackingFunc, "get_proc_EventTracking", "eventTrackingFunc");
  TakeFunction(to.enableDebugModeFunc, "get_proc_EnableDebugMode", "enableDebugModeFunc");
} catch (const std::exception&) {  // there is no agent; functions without an address are not called
}

void Send(const CrashReport& report, bool uncaught) {
  if (report.name.empty()) return;
  Reporter& reporter = Reporter::Get();
  // An absent stack trace is sent as "Empty".
  const std::string stack = report.stackTrace.empty() ? "Empty" : CrashReport::CleanStackTrace(report.stackTrace);
  LocalDebugLog("ReportException: name = {}\n reason = {}\nstackTrace = {}", report.name, report.reason, stack);
  if (reporter.extras)
    Guard("ORRIN: extras", [&] {
      for (const auto& [key, value] : reporter.extras()) ZundOrrin::AddCustomField(key, value);
    });
  // The flag is set before the agent is called. While it is true, OnLog and OnTerminate send
  // nothing more.
  const bool quits = reporter.hasReportedLast = uncaught && reporter.autoQuit;
  const int type = uncaught ? ZundOrrin::EXCEPTION_TYPE_UNCAUGHT : ZundOrrin::EXCEPTION_TYPE_CAUGHT;
  ZundOrrin::ReportException(report.name, report.reason, stack, type, quits);
}

void OnTerminate() {
  try {
    // Rethrowing is the way to reach the type and text of the exception. If std::terminate was
    // called without one, there is nothing to report.
    if (const auto error = std::current_exception()) std::rethrow_exception(error);
  } catch (const std::exception& error) {
    if (!Reporter::Get().hasReportedLast) Send({ShortTypeName(error), error.what(), ""}, true);
  } catch (...) {  // it has no message to report
  }
  // A terminate handler must not return, so the earlier handler gets the last word. By default
  // that is std::abort.
  Reporter::Get().earlierTerminate();
}

// Information becomes LogDebug and not Log, since OnLog never reports Log. Levels not listed count
// as LogException, the highest severity, and so reach every threshold.
LogSeverity SeverityOf(LogLevel level) {
  switch (level) {
    case LogLevel::Information: return LogSeverity::LogDebug;
    case LogLevel::Warning: return LogSeverity::LogWarning;
    case LogLevel::Error: return LogSeverity::LogError;
    default: return LogSeverity::LogException;
  }
}

void SetField(const char* errorPrefix, const std::string& key, const std::string& value) {
  CallNative(Reporter::Get().addCustomFieldFunc, errorPrefix, key.c_str(), value.c_str());
}

}  // namespace

void ZundOrrin::InitORRIN() {
  Reporter& reporter = Reporter::Get();
  if (reporter.isInitialized) return LocalDebugLog("ZundOrrin has already been initialized.");
  // This returns normally even without an agent. The hooks are then still set, and registered log
  // callbacks still get their messages.
  InitORRINAgent(reporter);
  LocalDebugLog("Initialized ZundOrrin");
  // The log supplies no stack trace, so an empty one is passed.
  reporter.logListener =
      AddLogListener([](LogLevel level, std::string_view text) { OnLog(text, "", SeverityOf(level)); });
  // The handler replaced here is kept for OnTerminate to call and for Unhook to restore.
  reporter.earlierTerminate = std::set_terminate(OnTerminate);
  reporter.isInitialized = true;
  LocalDebugLog("Register the log callback in engine {}", Application::EngineVersion);
}

bool ZundOrrin::IsInitialized() { return Reporter::Get().isInitialized; }

void ZundOrrin::UnregisterExceptionHandler() {
  // isInitialized stays true, so reports made by hand still work, but another InitORRIN returns
  // early and does not set the hooks again.
  Reporter::Get().Unhook();
  LocalDebugLog("Unregister the log callback in engine {}", Application::EngineVersion);
}

void ZundOrrin::ConfigDebugMode(bool enable) {
  // The flag is set first, so that a failure of the agent's call is logged when debug mode is
  // being switched on.
  Reporter::Get().debugMode = enable;
  CallNative(Reporter::Get().enableDebugModeFunc, "EnableDebugMode Error ", enable);
  LocalDebugLog("{} the log message print to console", enable ? "Enable" : "Disable");
}

void ZundOrrin::ConfigAutoReportLogLevel(LogSeverity level) { Reporter::Get().autoReportLogLevel = level; }
void ZundOrrin::ConfigAutoQuitApplication(bool autoQuit) { Reporter::Get().autoQuit = autoQuit; }
bool ZundOrrin::AutoQuitApplicationAfterReport() { return Reporter::Get().autoQuit; }

int ZundOrrin::RegisterLogCallback(LogCallback callback) {
  if (!callback) return 0;
  // The type is read before the callback is moved away.
  LocalDebugLog("Add log callback handler: {}", callback.target_type().name());
  return Reporter::Get().logCallbacks.Add(std::move(callback));
}

void ZundOrrin::UnregisterLogCallback(int id) {
  // Accepts the 0 that RegisterLogCallback returns for an empty callback.
  if (!id) return;
  LocalDebugLog("Remove log callback handler");
  Reporter::Get().logCallbacks.Remove(id);
}

void ZundOrrin::SetLogCallbackExtrasHandler(std::function<Extras()> handler) {
  // A handler passed before InitORRIN is dropped, not kept for later. An empty one leaves the
  // present handler in place.
  if (!handler || !IsInitialized()) return;
  LocalDebugLog("Add log callback extra data handler : {}", handler.target_type().name());
  Reporter::Get().extras = std::move(handler);
}

void ZundOrrin::SetGamePlayer(const std::string& playerId) {
  if (!IsInitialized()) return;
  LocalDebugLog("Set player id: {}", playerId);
  SetField("_SetGamePlayer Error ", "playerinfo", playerId);
}

void ZundOrrin::SetGameScene(int sceneId) {
  if (!IsInitialized()) return;
  LocalDebugLog("Set scene: {}", sceneId);
  // The agent takes custom fields as text, so the number is converted.
  SetField("SetGameCurrentScene Error ", "GameScene", std::to_string(sceneId));
}

void ZundOrrin::AddCustomField(const std::string& key, const std::string& value) {
  // No test for initialization is needed, since the pointer is null until the agent has supplied
  // it.
  if (!key.empty()) SetField("addCustomField Error ", key, value);
}

void ZundOrrin::ReportCustomMessage(const std::string& message) {
  if (!message.empty())
    CallNative(Reporter::Get().reportCustomMessageFunc, "ReportCustomMessage Error ", message.c_str());
}

void ZundOrrin::EventTracking(const std::string& event) {
  if (!event.empty()) CallNative(Reporter::Get().eventTrackingFunc, "EventTracking Error ", event.c_str());
}

void ZundOrrin::ExceptionReport(const std::exception& error, const std::string& message) {
  if (!IsInitialized()) return;
  LocalDebugLog("Report exception: {}\n------------\n{}\n------------", message, error.what());
  // The text of the exception comes first: "bad key" with the message "load" gives "bad
  // key***load". As a caught exception, it does not make the agent quit the game.
  Send({ShortTypeName(error), message.empty() ? error.what() : fmt::format("{}***{}", error.what(), message), ""},
       false);
}

void ZundOrrin::ReportException(const std::string& name, const std::string& reason, const std::string& stackTrace,
                                int type, bool isQuitApp) {
  // The values go to the agent as they are. Cleaning the stack and adding the extra fields happen
  // only in Send.
  CallNative(Reporter::Get().reportExceptionFunc, "ReportException Error ", name.c_str(), reason.c_str(),
             stackTrace.c_str(), type, isQuitApp);
}

void ZundOrrin::OnLog(std::string_view message, std::string_view stackTrace, LogSeverity severity) {
  Reporter& reporter = Reporter::Get();
  if (std::exchange(reporter.isInHook, true)) return;  // else a log message by a callback or the agent would recurse
  // Callbacks come before all the filters below, so they also get messages that are not reported,
  // including the reporter's own.
  reporter.logCallbacks.Notify("ORRIN: log callback", message, stackTrace, severity);
  // Without this test, an error logged by the reporter itself could be sent as an error of the
  // game.
  const bool isOwn = message.find("ORRIN:") != message.npos;
  if (reporter.isInitialized && !isOwn && !reporter.hasReportedLast && severity != LogSeverity::Log) {
    // The order of the enumerators decides: with the threshold LogError, a LogWarning is left out,
    // while LogError and LogException are sent. Those count as uncaught, so they quit the game if
    // autoQuit is set.
    if (severity < reporter.autoReportLogLevel)
      LocalDebugLog("Not report exception for level {}", NameOf(severity));
    else
      Send(CrashReport::FromLog(severity, message, stackTrace), true);
  }
  // Must be reached whenever the exchange above let a message in, or all later messages would be
  // ignored.
  reporter.isInHook = false;
}

void ORRINInit::InitORRIN() {
  // The threshold and the quit setting come before InitORRIN, so they are in force for the first
  // message the listener gets.
  ZundOrrin::ConfigAutoReportLogLevel(LogSeverity::LogError);
  ZundOrrin::ConfigAutoQuitApplication(false);
  // On iOS the settings are stored but nothing is hooked, and IsInitialized stays false.
  if (Application::platform == Platform::IOS) return;
  ZundOrrin::InitORRIN();
  // This comes after InitORRIN because the agent's debug function has no address before it.
  ZundOrrin::ConfigDebugMode(false);
}

ZundOrrin::Extras ORRINInit::GetDeviceFields() {
  const DeviceInfo& device = Application::device;
  // All values are text, such as "1920x1080" for the screen. The last entry has the engine's name
  // as its key and the version as its value.
  return {{"ScreenSolution", fmt::format("{}x{}", Application::screenWidth, Application::screenHeight)},
          {"deviceModel", device.model},
          {"deviceName", device.name},
          {"deviceType", Application::platform == Platform::Desktop ? "Desktop" : "Handheld"},
          {"deviceUId", device.id},
          {"gDName", device.graphicsDevice},
          {"gDVer", device.graphicsVersion},
          {"graphicsMemorySize", std::to_string(device.graphicsMemory)},
          {"systemMemorySize", std::to_string(device.systemMemory)},
          {Application::EngineName, Application::EngineVersion}};
}

void CrashAgent::Start(const std::string& appId, const std::string& uploadUrl) {
  // The native calls take text, so the flag is passed as a word.
  PhoneSystem::CallStatic(NativeClass, "setDebugMode", {"false"});
  PhoneSystem::CallStatic(NativeClass, "setUploadUrl", {uploadUrl});
  PhoneSystem::CallStatic(NativeClass, "start", {appId});
  PhoneSystem::CallStatic(NativeClass, "enableExceptionHandler", {});
}

void CrashAgent::SetUserId(const std::string& userId) { PhoneSystem::CallStatic(NativeClass, "setUserId", {userId}); }
void CrashAgent::UnregisterExceptionHandler() {
  PhoneSystem::CallStatic(NativeClass, "unregisterExceptionHandler", {});
}

}  // namespace Mordane
