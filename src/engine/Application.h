#pragma once
#include <functional>
#include <optional>
#include <string>

#include "engine/Describe.h"

namespace engine {

// Orientation and the engine's own analytics, as the game switched them.
struct ApplicationSwitches {
  bool rotatesAutomatically = false;
  bool landscapeLeft = true, landscapeRight = true, portrait = true, portraitUpsideDown = true;
  bool analytics = true, deviceStatistics = true, analyticsAtLaunch = true, performanceReporting = true;
};

// The machine. What is not known is empty or 0.
struct DeviceInfo {
  std::string id, model, name, operatingSystem, processor, graphicsDevice, graphicsInterface;
  int processorCount = 0, processorFrequency = 0;  // in MHz
  int systemMemory = 0, graphicsMemory = 0;        // in megabytes
};
DESCRIBE(DeviceInfo, id, model, name, operatingSystem, processor, graphicsDevice, graphicsInterface, processorCount,
         processorFrequency, systemMemory, graphicsMemory)

// What the host tells the game of the machine, and what the game asks of it. The host sets the fields before it starts.
struct Application {
  static inline std::string dataFolder;        // the project's assets, for tools
  static inline std::string packagedFolder;    // read-only, shipped with the program
  static inline std::string persistentFolder;  // writable
  static inline std::string resourcesFolder;   // templates that stand in no bundle, as plain files
  static inline std::string systemLanguage = "English";
  static inline DeviceInfo device;
  static inline int screenWidth = 1920;
  static inline int screenHeight = 1080;
  static inline std::string clipboard;

  // Set by Quit: the host ends after this frame.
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

// Small values that outlive the process: "local_language", "privacy_agreement_value". A key holds a number or a text,
// whichever was set last. They lie in "local/" of the persistent folder, which no update of the game empties.
struct Preferences {
  static bool Has(const std::string& key);
  static int GetInt(const std::string& key, int otherwise = 0);
  static void SetInt(const std::string& key, int value);
  static std::string GetString(const std::string& key, const std::string& otherwise = "");
  static void SetString(const std::string& key, const std::string& value);
  static void Remove(const std::string& key);
};
DESCRIBE_CLASS(Preferences)

}  // namespace engine
