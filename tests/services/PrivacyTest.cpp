#include "mordane/engine/PhoneSystem.h"
#include "mordane/foundation/GameConfig.h"
#include "mordane/sdk/ServiceSettings.h"
#include "mordane/services/GamePrivacyAndPermission.h"
#include "mordane/ui/SystemWindows.h"
#include "shared/UIFixture.h"

namespace Mordane {
namespace {

using enum PhoneSystem::Permission;

class PrivacyFlow : public UIFixture {
 protected:
  PrivacyFlow() {
    SceneObject::Create("GameStartCanvas").AddComponent<Canvas>();
    PhoneSystem::calls.clear();
    PhoneSystem::permissions = {{"android.permission.INTERNET", Granted}};
  }
  ~PrivacyFlow() override {
    PhoneSystem::permissions.clear();
    PhoneSystem::answerToRequests = Granted;
    Application::exitCode.reset();
  }
  void Begin() {
    GamePrivacyAndPermission::ShowPrivacyAgreement([this] { ++endings; });
    Steps(5);
  }
  static void Press(const std::string& button) {
    ModalDialogWindow* dialog = ModalDialogWindow::GetOpen();
    ASSERT_TRUE(dialog && (dialog->btnOkName == button || dialog->btnCancelName == button)) << button;
    dialog->Choose(dialog->btnOkName == button);
    Steps(6);
  }

  int endings = 0;
};

TEST_F(PrivacyFlow, RefusingStoresNothingAndQuits) {
  ServiceSettings::Get().pages.privacyPolicy = "https://example.com/privacy";
  Begin();
  EXPECT_NE(LoginPrivacyWindow::GetOpen()->content.find("<a href=https://example.com/privacy>"), std::string::npos);
  Press("Disagree");
  EXPECT_FALSE(LoginPrivacyWindow::IsOpend());
  GameConfig::GetInstance().Language = LanguageType::Spanish;
  Press("View the agreement");
  Press("Rechazar");
  Press("Rechazar y salir");
  EXPECT_EQ(Application::exitCode, 0);
  EXPECT_FALSE(Preferences::Has("privacy_agreement_value") || endings);
}

TEST_F(PrivacyFlow, EveryWayThroughThePermissionsEndsOnce) {
  // The buttons to press, each with the answer that the player gives if the system then asks for a permission.
  using Way = std::vector<std::pair<const char*, PhoneSystem::Permission>>;
  const std::pair<Way, bool> ways[] = {
      {{{"Allow", Denied}, {"Continue the game", Denied}}, false},
      {{{"Allow", DeniedForGood}, {"Continue the game", Denied}}, false},
      {{{"Allow", DeniedForGood}, {"Open settings", Denied}}, true},
      {{{"Allow", Denied}, {"Ask again", Denied}, {"Ask again", Granted}}, false},
      {{}, false},  // the way above has granted all permissions
  };
  for (const auto& [way, opensSettings] : ways) {
    Begin();
    Press("Agree and continue");
    EXPECT_EQ(Preferences::GetInt("privacy_agreement_value"), 1);
    for (const auto& [button, answer] : way) {
      EXPECT_EQ(endings, 0);
      PhoneSystem::answerToRequests = answer;
      Press(button);
    }
    EXPECT_EQ(std::exchange(endings, 0), 1);
    EXPECT_FALSE(ModalDialogWindow::IsOpend() || LoginPrivacyWindow::IsOpend());
    EXPECT_EQ(!std::exchange(PhoneSystem::calls, {}).empty(), opensSettings);
  }
}

}  // namespace
}  // namespace Mordane
