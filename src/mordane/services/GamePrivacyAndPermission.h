#pragma once
#include <functional>

namespace Mordane {

// The dialogs of the first start on a device: the player agrees to the user agreement and the privacy policy, and is
// then asked for each permission that the game lacks. Each dialog uses the game's language at the time when it opens.
struct GamePrivacyAndPermission {
  // The preference that holds 1 once the player has agreed. The start-up skips the dialogs if it exists.
  static constexpr const char* AgreementKey = "privacy_agreement_value";

  // Shows the dialogs and then calls `finished`, whatever is granted. A player who does not agree can only quit.
  static void ShowPrivacyAgreement(std::function<void()> finished);
  // Opens the game's page in the settings of the system.
  static void OpenPermissionSetting();
};

}  // namespace Mordane
