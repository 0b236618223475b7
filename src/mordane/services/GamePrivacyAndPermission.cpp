/*
 * Leads the player through a chain of dialogs in which each button's callback opens the next step.
 * ShowPrivacyAgreement starts a new Flow and shows the agreement; refusing leads to a dialog that
 * offers only the way back or the exit. Agreeing stores the preference and starts the permission
 * questions, which DoRequestPermission takes from the front of the Flow's list until it is empty
 * and `finished` is called. The callbacks are plain functions without captured progress, so
 * Running() is the state they share.
 */
#include "mordane/services/GamePrivacyAndPermission.h"

#include "mordane/engine/Application.h"
#include "mordane/engine/PhoneSystem.h"
#include "mordane/foundation/GameConfig.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/sdk/ServiceSettings.h"
#include "mordane/services/PrivacyTexts.h"
#include "mordane/ui/SystemWindows.h"

namespace Mordane {

namespace {

// The texts are kept as pointers to members, not as strings, so that each dialog can apply them to
// the language of the moment: `texts.*wanted.without` for the storage entry reads `storageWithout`
// of the current set.
struct WantedPermission {
  const char* name;
  const char* PrivacyTexts::* why;
  const char* PrivacyTexts::* without;
};

struct Flow {
  std::function<void()> finished;
  // The permissions still to be asked for. The open dialog is about the first, which is removed once it is settled.
  std::vector<WantedPermission> permissions = {
      {"android.permission.INTERNET", &PrivacyTexts::internetWhy, &PrivacyTexts::internetDenied},
      {"android.permission.WRITE_EXTERNAL_STORAGE", &PrivacyTexts::storageWhy, &PrivacyTexts::storageWithout}};
};
Flow& Running() { return Corvane::KeptState<Flow>(); }

LanguageType Language() { return GameConfig::GetInstance().Language; }
const PrivacyTexts& Texts() { return PrivacyTexts::Of(Language()); }

void DoRequestPermission();
void ShowPrivacyDialog();

void GoOnWithNextPermission() {
  // Needs a list that is not empty, which holds while a permission dialog or request is open.
  Running().permissions.erase(Running().permissions.begin());
  DoRequestPermission();
}

void GoOnAndOpenSettings() {
  GoOnWithNextPermission();
  GamePrivacyAndPermission::OpenPermissionSetting();
}

void OnAcceptPermission() {
  // A copy, because the answer arrives later and the callback must not depend on the list.
  const WantedPermission wanted = Running().permissions.front();
  PhoneSystem::RequestPermission(wanted.name, [wanted](PhoneSystem::Permission answer) {
    if (answer == PhoneSystem::Permission::Granted) return GoOnWithNextPermission();
    const PrivacyTexts& texts = Texts();
    // Only a plain denial lets the system ask again. With another refusal the second button leads
    // to the settings instead.
    const bool mayAskAgain = answer == PhoneSystem::Permission::Denied;
    ModalDialogWindow::Open(texts.deniedTitle, texts.*wanted.without, texts.goOn, GoOnWithNextPermission,
                            mayAskAgain ? texts.askAgain : texts.openSettings,
                            mayAskAgain ? OnAcceptPermission : GoOnAndOpenSettings);
  });
}

void DoRequestPermission() {
  // `finished` is taken out of the Flow before it is called, so it runs once and may itself start
  // a new flow. It must hold a function, as an empty one would throw here.
  if (Running().permissions.empty()) return std::exchange(Running().finished, {})();
  const PrivacyTexts& texts = Texts();
  ModalDialogWindow::Open(texts.permissionTitle, texts.*Running().permissions.front().why, texts.allow,
                          OnAcceptPermission);
}

void OnAcceptPrivacyAgreement() {
  LoginPrivacyWindow::Close();
  // Stored before the permission questions, so a game closed during them does not show the
  // agreement again.
  Preferences::SetInt(GamePrivacyAndPermission::AgreementKey, 1);
  // Permissions that are already granted get no dialog. If none is left, the next call finishes at
  // once.
  std::erase_if(Running().permissions, [](const auto& wanted) { return PhoneSystem::HasPermission(wanted.name); });
  DoRequestPermission();
}

void OnRefusePrivacyAgreement() {
  LoginPrivacyWindow::Close();
  const PrivacyTexts& texts = Texts();
  ModalDialogWindow::Open(texts.refusalTitle, texts.refusal, texts.goBack, ShowPrivacyDialog, texts.exit,
                          [] { GameMain::QuitGame(); });
}

void ShowPrivacyDialog() {
  const PrivacyTexts& texts = Texts();
  ModalDialogWindow* dialog =
      ModalDialogWindow::Open(texts.privacyTitle, texts.privacy, texts.agree, OnAcceptPrivacyAgreement, texts.disagree,
                              OnRefusePrivacyAgreement);
  if (!dialog) throw std::logic_error("the privacy dialog cannot open");
  dialog->SetOnShowCallback([&texts] {
    const PageSettings& pages = ServiceSettings::Get().pages;
    // A page without an address still needs a target for its link.
    const auto target = [](const std::string& page) { return page.empty() ? "about:blank" : page; };
    // The format is chosen at run time, hence fmt::runtime. Four addresses are passed for each
    // language; those that a text does not mention are ignored.
    LoginPrivacyWindow::Open(fmt::format(fmt::runtime(texts.links), target(pages.userAgreement),
                                         target(pages.privacyPolicy), target(pages.childrenRules),
                                         target(pages.sharedInformation)));
  });
}

}  // namespace

void GamePrivacyAndPermission::ShowPrivacyAgreement(std::function<void()> finished) {
  // The assignment also restores the full list of permissions from its default.
  Running() = {std::move(finished)};
  ShowPrivacyDialog();
}

void GamePrivacyAndPermission::OpenPermissionSetting() {
  PhoneSystem::CallStatic("android.net.Uri", "fromParts", {"package", Application::identifier, ""});
  PhoneSystem::CallStatic("currentActivity", "startActivity",
                          {"android.settings.APPLICATION_DETAILS_SETTINGS", "package:" + Application::identifier});
}

}  // namespace Mordane
