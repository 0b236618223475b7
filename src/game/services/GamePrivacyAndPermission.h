#pragma once
#include <functional>

namespace Mordane {

// The dialogs of the first start on a device: the player agrees to the user agreement and the privacy policy, and is
// then asked for each permission that the game lacks. Each dialog speaks the language that the game has when it opens.
struct GamePrivacyAndPermission {
  // The preference that holds 1 once the player has agreed. The start-up skips the dialogs when it exists.
  static constexpr const char* AgreementKey = "privacy_agreement_value";

  // Every way through the dialogs ends in `finished`, whatever is granted, or else quits the game.
  static void ShowPrivacyAgreement(std::function<void()> finished);
  // Opens the game's page in the settings of the system.
  static void OpenPermissionSetting();
};

}  // namespace Mordane
