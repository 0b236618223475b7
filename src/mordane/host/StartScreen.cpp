#include "mordane/host/StartScreen.h"

#include "mordane/engine/Time.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/foundation/GameStateManager.h"
#include "mordane/start/VersionCheck.h"
#include "mordane/ui/SystemWindows.h"

namespace Mordane {

void StartScreen::Show(const char* place, const std::string& text) {
  if (std::exchange(shown[place], text) != text && !text.empty()) fmt::print(output, "{}\n", text);
}

void StartScreen::AnswerDialog() {
  constexpr float readingSeconds = 0.5f;
  ModalDialogWindow* dialog = ModalDialogWindow::GetOpen();
  if (!dialog) return;
  Show("dialog", fmt::format("{}: {}", dialog->title, dialog->content));
  if ((dialogSeconds += Time::unscaledDelta) < readingSeconds) return;
  fmt::print(output, "  > {}\n", dialog->btnOkName);
  dialogSeconds = 0;
  Show("dialog", "");
  dialog->Choose(true);
}

void StartScreen::EndFrame() {
  const GameMain* start = GameMain::GetInstance();
  if (!start) return;
  Show("connecting", ConnectingNetworkWindow::IsOpend() ? "Connecting to the network..." : "");
  if (IsStartOver()) return;

  Show("background", LoginBackgroundWindow::IsOpend() ? "Login screen" : "Splash");
  AnswerDialog();
  if (start->RemoteVersion != Version())
    Show("version",
         fmt::format("Version {}; the server has {}", start->GetCurVersion(), start->RemoteVersion.ToString()));
  if (const HotfixWindow* hotFix = HotfixWindow::GetOpen())
    Show("hot fix", "Updating " + hotFix->GetSceneObject().GetComponentInChildren<Text>()->GetText());
  if (DecideUpdate(start->LocalVersion, start->RemoteVersion) == UpdateKind::Cold)
    throw std::runtime_error("This version needs a new program: the game has opened its page in the store.");

  if (SceneObject::FindAny<GameStateManager>())
    stage = Stage::Game;
  else if (LoginBackgroundWindow::IsOpend())
    stage = ModalDialogWindow::IsOpend() ? Stage::Agreement : Stage::Servers;
  if (IsStartOver()) Show("scene", "Loading the main scene");
}

}  // namespace Mordane
