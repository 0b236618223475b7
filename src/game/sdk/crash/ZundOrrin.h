#pragma once
#include "Mordane.h"
#include "engine/objects/SceneObject.h"
#include "sdk/crash/CrashReport.h"

namespace Mordane {

// Hands the errors of the log, and an exception that ends the process, to the platform's native crash agent, which
// stores and uploads them. Without the agent, or before InitORRIN, nothing is reported; no failure of it reaches the
// game.
struct ZundOrrin {
  static constexpr const char* GAME_AGENT_CLASS = "com.qir.orrin.Orrin";
  static constexpr const char* PluginVersion = "1.0";
  static constexpr int EXCEPTION_TYPE_UNCAUGHT = 1, EXCEPTION_TYPE_CAUGHT = 2;

  static void InitORRIN();
  static bool IsInitialized();
  // Ends the automatic reports.
  static void UnregisterExceptionHandler();

  // In debug mode it tells the log what it does.
  static void ConfigDebugMode(bool enable);
  static void ConfigAutoReportLogLevel(LogSeverity level);
  // The agent ends the game after the first automatic report, which is then the only one.
  static void ConfigAutoQuitApplication(bool autoQuit);
  static bool AutoQuitApplicationAfterReport();

  // Hears every message of the log before it is reported, until it is unregistered by its id; 0 for no function.
  using LogCallback = std::function<void(std::string_view message, std::string_view stackTrace, LogSeverity)>;
  static int RegisterLogCallback(LogCallback callback);
  static void UnregisterLogCallback(int id);
  // Gives custom fields, which are set anew before each report.
  using Extras = std::map<std::string, std::string>;
  static void SetLogCallbackExtrasHandler(std::function<Extras()> handler);

  static void SetGamePlayer(const std::string& playerId);
  static void SetGameScene(int sceneId);
  static void AddCustomField(const std::string& key, const std::string& value);
  static void ReportCustomMessage(const std::string& message);
  static void EventTracking(const std::string& event);
  // Reports an exception that the game has caught.
  static void ExceptionReport(const std::exception& error, const std::string& message);
  static void ReportException(const std::string& name, const std::string& reason, const std::string& stackTrace,
                              int type, bool isQuitApp);

  // The hook of the log, also for a host whose own messages come with a stack trace.
  static void OnLog(std::string_view message, std::string_view stackTrace, LogSeverity severity);
};

// Starts the crash reports with the game's settings, as a component of a scene or by a call.
class ORRINInit : public Component {
 public:
  static void InitORRIN();
  // Facts of the machine, for SetLogCallbackExtrasHandler.
  static ZundOrrin::Extras GetDeviceFields();
  void Awake() override { InitORRIN(); }
};
DESCRIBE(ORRINInit)

// The agent of the other firm's crash service, which does all its work on the native side.
struct CrashAgent {
  static constexpr const char* NativeClass = "CrashAgent";
  static void Start(const std::string& appId, const std::string& uploadUrl);
  static void SetUserId(const std::string& userId);
  static void UnregisterExceptionHandler();
};

}  // namespace Mordane
