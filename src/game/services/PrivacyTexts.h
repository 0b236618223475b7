#pragma once
#include "foundation/Language.h"

namespace Mordane {

// The wording of the first start's dialogs in one language. It stands in the program, since these dialogs come before
// any table is loaded.
struct PrivacyTexts {
  // English for a number that is no language.
  static const PrivacyTexts& Of(LanguageType language);

  const char *privacyTitle, *privacy, *agree, *disagree;
  // {0} to {3} are the addresses of the user agreement, the privacy policy, the rules for children, and the list of
  // what is shared with others.
  const char* links;
  const char *refusalTitle, *refusal, *goBack, *exit;
  const char *permissionTitle, *internetWhy, *storageWhy, *allow;
  const char *deniedTitle, *internetWithout, *storageWithout, *goOn, *askAgain, *openSettings;
};

}  // namespace Mordane
