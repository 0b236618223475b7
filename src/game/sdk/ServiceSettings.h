#pragma once
#include <string>

#include "Mordane.h"

namespace Mordane {

// A text that is read from settings like any other, but is written as stars and has no text form for a log line.
class Secret {
 public:
  Secret(std::string value = {}) : text(std::move(value)) {}
  const std::string& Reveal() const { return text; }

 private:
  std::string text;
};

// The player that the machine's own login answers with, where no phone's account service does.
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

// Which servers the game talks to, and as whom. Nothing of it is built in: with the empty record the services stay off,
// and everything else works.
struct ServiceSettings {
  std::string serverUrl;  // base address of the cloud back end
  std::string appId, clientId;
  Secret clientToken;
  int region = 1;      // 0 is the mainland
  std::string caFile;  // certificates to trust in the place of the system's; from the settings file's folder
  AccountSettings account;
  std::string analyticsClientId, channel;
  TextCheckSettings textCheck;
  CrashAgentSettings crashAgentAndroid, crashAgentIOS;
  PageSettings pages;
  // For the values that desktop machines keep enciphered; 8 characters at least, and the same from run to run.
  Secret storageVector{"00000000"}, storageFallbackKey{"00000000"};

  // For the start as it ships. Paths count from the settings file's folder.
  std::string resourceServer;  // the address of the server with the hot fixes, or a folder
  std::string hotFixKeyFile;   // a public key; with it only archives are installed that its owner has signed
  std::string saveFolder;      // where the host keeps hot fixes and preferences from run to run

  // Those of this run, which the host or a test may change. They end with the singletons.
  static ServiceSettings& Get();
  // Makes a JSON file with these fields the settings of this run. Errors name the file and the field.
  static void Load(const std::string& file);
};

}  // namespace Mordane

template <>
struct engine::ValueOf<Mordane::Secret> {
  static void Read(Input& from, Mordane::Secret& value);
  static void Write(Output& to, const Mordane::Secret& value) { to.Text(value.Reveal().empty() ? "" : "***"); }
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
