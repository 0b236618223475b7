#pragma once
#include <string>

#include "mordane/foundation/Modules.h"

namespace Mordane {

// A text that is read from settings like any other, but written as stars. It can't be formatted, so no log shows it.
class Secret {
 public:
  Secret(std::string value = {}) : text(std::move(value)) {}
  const std::string& Reveal() const { return text; }

 private:
  std::string text;
};

// The player who logs in on a machine that has no phone's account service.
struct AccountSettings {
  std::string userId, nickName, avatar;
  Secret sessionToken;  // of that user at the cloud back end
};

struct TextCheckSettings {
  std::string url;  // without the path
  std::string clientId;
  Secret serverSecret;
  std::string userId, firstScene, secondScene;
};

struct CrashAgentSettings {
  std::string appId;
  Secret appKey;
  std::string uploadUrl;
};

// Web pages that the game opens or links to.
struct PageSettings {
  std::string shop, game;                       // the game's pages in the store and on the platform's site
  std::string feedMainland, feedInternational;  // base addresses of the feed in a browser
  std::string userAgreement, privacyPolicy, childrenRules, sharedInformation;
};

// Which servers the game talks to, and with which accounts. Nothing is built in: without settings the services stay
// off, and everything else works.
struct ServiceSettings {
  std::string serverUrl;  // base address of the cloud back end
  std::string appId, clientId;
  Secret clientToken;
  int region = 1;      // 0 is the mainland
  std::string caFile;  // certificates to trust instead of the system's; relative to the settings file
  AccountSettings account;
  std::string analyticsClientId, channel;
  TextCheckSettings textCheck;
  CrashAgentSettings crashAgentAndroid, crashAgentIOS;
  PageSettings pages;
  // For the values that desktops store encrypted. At least 8 characters, and the same in every run.
  Secret storageVector{"00000000"}, storageFallbackKey{"00000000"};

  // For the normal start. Paths are relative to the settings file.
  std::string resourceServer;  // the address of the server with the hot fixes, or a folder
  std::string hotFixKeyFile;   // a public key; if set, only archives signed by its owner are installed
  std::string saveFolder;      // where the host keeps hot fixes and preferences from run to run

  // Returns the settings of this run. The host and tests may change them; ResetSingletons clears them.
  static ServiceSettings& Get();
  // Replaces the settings with those in a JSON file. Errors name the file and the field.
  static void Load(const std::string& file);
};

}  // namespace Mordane

template <>
struct Mordane::Engine::ValueOf<Mordane::Secret> {
  static void Read(Input& from, Mordane::Secret& value);
  static void Write(Output& to, const Mordane::Secret& value) { to.Text(value.Reveal().empty() ? "" : "***"); }
  static std::string Name() { return "string"; }
};

namespace Mordane {
DESCRIBE(AccountSettings, userId, nickName, avatar, sessionToken)
DESCRIBE(TextCheckSettings, url, clientId, serverSecret, userId, firstScene, secondScene)
DESCRIBE(CrashAgentSettings, appId, appKey, uploadUrl)
DESCRIBE(PageSettings, shop, game, feedMainland, feedInternational, userAgreement, privacyPolicy, childrenRules,
         sharedInformation)
DESCRIBE(ServiceSettings, serverUrl, appId, clientId, clientToken, region, caFile, account, analyticsClientId, channel,
         textCheck, crashAgentAndroid, crashAgentIOS, pages, storageVector, storageFallbackKey, resourceServer,
         hotFixKeyFile, saveFolder)
}  // namespace Mordane
