#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "mordane/engine/Describe.h"
#include "mordane/engine/Handlers.h"

namespace Mordane::Engine {

enum class Platform { Android, IOS, Desktop };

struct NetworkInterface {
  std::string name, hardwareAddress;
};

// How the game has set screen orientation and the engine's own analytics.
struct ApplicationSwitches {
  bool rotatesAutomatically = false;
  bool landscapeLeft = true, landscapeRight = true, portrait = true, portraitUpsideDown = true;
  bool analytics = true, deviceStatistics = true, analyticsAtLaunch = true, performanceReporting = true;
};

// Facts about the machine. Unknown ones are empty or 0.
struct DeviceInfo {
  std::string id, model, name, operatingSystem, processor, graphicsDevice, graphicsInterface, graphicsVersion;
  int processorCount = 0;
  int processorFrequency = 0;                // in MHz
  int systemMemory = 0, graphicsMemory = 0;  // in megabytes
  bool rendersMultiThreaded = true, supportsComputeShaders = true, supportsInstancing = true;
  int renderingThreadingMode = 2;  // 0: no thread of its own, 1: one thread, more: several
};
DESCRIBE(DeviceInfo, id, model, name, operatingSystem, processor, graphicsDevice, graphicsInterface, graphicsVersion,
         processorCount, processorFrequency, systemMemory, graphicsMemory)

// What the game knows about the machine.
//
// The host sets the fields before the game starts. What the game asks of the host stands here, too.
struct Application {
  static inline std::string dataFolder;                  // the project's assets, for tools
  static inline std::string packagedFolder;              // read-only, shipped with the program
  static inline std::string persistentFolder;            // writable
  static inline std::string resourcesFolder;             // plain template files that are in no bundle
  static inline std::string systemLanguage = "English";  // a name of LanguageType, or "Chinese"
  static inline DeviceInfo device;
  static inline int screenWidth = 1920;   // in pixels
  static inline int screenHeight = 1080;  // in pixels
  static inline std::string clipboard;
  static inline Platform platform = Platform::Android;  // the one that PhoneSystem imitates
  static inline std::string identifier = "com.corvane.mordane";
  static constexpr const char *EngineName = "MordaneEngine", *EngineVersion = "1.0";
  static inline bool isNetworkReachable = true;
  static inline std::vector<NetworkInterface> networkInterfaces;

  // Opens a web page in the player's browser. Here the address is only recorded.
  static void OpenUrl(const std::string& url) { openedUrls.push_back(url); }
  static inline std::vector<std::string> openedUrls;

  // Called with true when the game comes to the front, and with false when it leaves. The host reports both by
  // SetFocus.
  static inline Handlers<bool> onFocus;
  static void SetFocus(bool hasFocus) { onFocus.Notify("focus", hasFocus); }
  // Called when the world is about to end. All objects and tasks still exist.
  static inline Handlers<> onQuit;

  // Set by Quit. The host ends the program after this frame.
  static inline std::optional<int> exitCode;
  static void Quit(int code = 0) { exitCode = code; }

  static inline ApplicationSwitches switches;
  static inline bool simulatesPhysics = false;  // automatic 3D physics in the fixed steps

  // The handler runs on each low-memory notice until it is removed by its id.
  static int AddLowMemoryHandler(std::function<void()> handler);
  static void RemoveLowMemoryHandler(int id);
  static void NotifyLowMemory();
};
DESCRIBE_CLASS(Application)

// Small values that survive a restart: "local_language", "privacy_agreement_value". A key holds a number or a text,
// whichever was set last. The file is in "local/" of the persistent folder, which no update of the game empties.
// Changes that it can't take now, such as on a full disk, are tried again with the next change and when the game ends.
struct Preferences {
  static bool Has(const std::string& key);
  static int GetInt(const std::string& key, int otherwise = 0);  // `otherwise` if the key holds no number
  static void SetInt(const std::string& key, int value);
  // Returns `otherwise` if the key holds no text.
  static std::string GetString(const std::string& key, const std::string& otherwise = "");
  static void SetString(const std::string& key, const std::string& value);
  static void Remove(const std::string& key);
};
DESCRIBE_CLASS(Preferences)

}  // namespace Mordane::Engine
