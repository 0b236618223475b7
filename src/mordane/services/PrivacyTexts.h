#pragma once
#include "mordane/foundation/Language.h"

namespace Mordane {

// The texts of the dialogs at the first start, in one language. They are part of the program, since no table is loaded
// yet when the dialogs open.
struct PrivacyTexts {
  // Returns English for an unknown language.
  static const PrivacyTexts& Of(LanguageType language);

  const char *privacyTitle, *privacy, *agree, *disagree;
  // {0} to {3} are the addresses of the user agreement, the privacy policy, the rules for children, and the list of
  // what is shared with others.
  const char* links;
  const char *refusalTitle, *refusal, *goBack, *exit;
  const char *permissionTitle, *internetWhy, *storageWhy, *allow;
  const char *deniedTitle, *internetDenied, *storageWithout, *goOn, *askAgain, *openSettings;
};

}  // namespace Mordane
