#pragma once
#include "mordane/engine/tasks/Task.h"
#include "mordane/sdk/bridge/EngineBridge.h"

// The platform on which the publisher's SDK is built: its configuration, its common module, and the start of all its
// modules.
namespace Mordane {

enum class RegionType { CN, IO };
enum class ZundLanguage { AUTO, ZH_HANS, EN, ZH_HANT, JA, KO, TH, ID };

struct ZundDBConfig {
  bool Enable = false;
  std::string Channel, GameVersion;
  bool AdvertiserIDCollectionEnabled = false;
  std::optional<std::map<std::string, std::string>> DeviceLoginProperties;
};

struct ZundBillboardConfig {
  std::vector<std::pair<std::string, std::string>> DimensionSet;
  std::string Template, ServerUrl;
};

struct ZundConfig {
  std::string ClientID, ClientToken, ServerURL, AppID;
  Mordane::RegionType RegionType = RegionType::CN;
  std::optional<ZundDBConfig> DBConfig;
  std::optional<ZundBillboardConfig> BillboardConfig;

  bool IsCN() const { return RegionType == RegionType::CN; }
  std::string ToJson() const;  // contains the client token
};

struct ZundCommon {
  static void Init(const ZundConfig& config);
  static const ZundConfig& GetConfig();  // empty before Init
  // Tells the native side the name and the version of the engine.
  static void SetXua();
  static void SetLanguage(ZundLanguage language);
  static ZundLanguage GetLanguage();
  // The native side asks `provider` for this value whenever it needs it, on the main thread.
  static void RegisterProperties(const std::string& key, std::function<std::string()> provider);
};

struct ZundBootstrap {
  // Starts the common module, login, feed, cloud storage, analytics, achievements and billboard before the call
  // returns. An error ends the task; the modules before it stay started.
  static Task<> Init(ZundConfig config);
};

}  // namespace Mordane
