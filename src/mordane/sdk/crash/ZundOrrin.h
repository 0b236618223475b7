#pragma once
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/foundation/Modules.h"
#include "mordane/sdk/crash/CrashReport.h"

namespace Mordane {

// Reports logged errors, and an exception that ends the process, to the platform's native crash agent, which stores and
// uploads them. Without the agent, or before InitORRIN, nothing is reported. Failures of the agent never reach the
// game.
struct ZundOrrin {
  static constexpr const char* GAME_AGENT_CLASS = "com.qir.orrin.Orrin";
  static constexpr const char* PluginVersion = "1.0";
  static constexpr int EXCEPTION_TYPE_UNCAUGHT = 1, EXCEPTION_TYPE_CAUGHT = 2;

  static void InitORRIN();
  static bool IsInitialized();
  // Stops the automatic reports.
  static void UnregisterExceptionHandler();

  // In debug mode, the reporter logs what it does.
  static void ConfigDebugMode(bool enable);
  static void ConfigAutoReportLogLevel(LogSeverity level);
  // If set, the agent ends the game after the first automatic report, and no other is sent.
  static void ConfigAutoQuitApplication(bool autoQuit);
  static bool AutoQuitApplicationAfterReport();

  // The callback gets every log message before it is reported. Returns its id, or 0 if the callback is empty.
  using LogCallback = std::function<void(std::string_view message, std::string_view stackTrace, LogSeverity)>;
  static int RegisterLogCallback(LogCallback callback);
  static void UnregisterLogCallback(int id);
  // The handler returns custom fields. It is called before each report.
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

  // Called for each log message. Hosts may also call it themselves, to pass a stack trace.
  static void OnLog(std::string_view message, std::string_view stackTrace, LogSeverity severity);
};

// Starts the crash reports with the game's settings, as a component of a scene or by a call.
class ORRINInit : public Component {
 public:
  static void InitORRIN();
  // Facts about the device, for SetLogCallbackExtrasHandler.
  static ZundOrrin::Extras GetDeviceFields();
  void Awake() override { InitORRIN(); }
};
DESCRIBE(ORRINInit)

// The agent of a second crash service, by another company. It does all its work on the native side.
struct CrashAgent {
  static constexpr const char* NativeClass = "CrashAgent";
  static void Start(const std::string& appId, const std::string& uploadUrl);
  static void SetUserId(const std::string& userId);
  static void UnregisterExceptionHandler();
};

}  // namespace Mordane
