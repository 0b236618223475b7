#pragma once
#include "Mordane.h"
#include "engine/ui/Text.h"

// The windows that the start-up opens itself, before bundles and scripts are there. Their templates ship in
// resources/prefabs. They stand on the start canvas; once that is gone, the overlay and the dialog go to
// "Canvas/Dialog".
namespace Mordane {

// There is at most one window of each class. Opening an open one, or closing a closed one, does nothing. Open throws
// when the template is missing.
template <class T>
class SystemWindow : public Component {
 public:
  static bool IsOpend() { return GetOpen() != nullptr; }
  static void Close() {
    if (T* open = GetOpen()) open->GetSceneObject().Destroy();
  }
  static T* GetOpen();  // or none

 protected:
  // The new window; none when one is open.
  static T* OpenBelow(SceneObject* parent);

 private:
  static inline Ref<T> window;
};

// Covers the screen while the game waits for the network.
class ConnectingNetworkWindow : public SystemWindow<ConnectingNetworkWindow> {
 public:
  static constexpr const char* Name = "login_connecting_network";
  static void Open();
};
DESCRIBE(ConnectingNetworkWindow)

class HotfixWindow : public SystemWindow<HotfixWindow> {
 public:
  static constexpr const char* Name = "hotfix";
  static void Open();
  // 0 to 1: lights that share of the icons and shows their number as the percentage. Nothing while it is closed.
  static void SetProgressValue(float value);

  void Awake() override;

 private:
  Ref<Text> uiTxtProgressValue;
  std::vector<Ref<SceneObject>> progressIcons;
};
DESCRIBE(HotfixWindow)

class LoginBackgroundWindow : public SystemWindow<LoginBackgroundWindow> {
 public:
  static constexpr const char* Name = "login_background";
  static void Open(SceneObject* parent) { OpenBelow(parent); }
  static void SetParent(SceneObject* parent);
};
DESCRIBE(LoginBackgroundWindow)

// A text whose links open in the browser.
class LoginPrivacyWindow : public SystemWindow<LoginPrivacyWindow> {
 public:
  static constexpr const char* Name = "login_privacy";
  static void Open(std::string content);

  void Start() override;

  std::string content;
};
DESCRIBE(LoginPrivacyWindow)

// A question with one or two buttons; Escape is the last of them. The callback of the chosen one runs when the dialog
// has gone, so it may open the next. A dialog that is closed from outside runs none.
class ModalDialogWindow : public SystemWindow<ModalDialogWindow> {
 public:
  using Action = std::function<void()>;
  static constexpr const char* Name = "modal_dialog";
  // Without `cancleName` there is one button. None, and nothing changes, while another dialog is open.
  static ModalDialogWindow* Open(std::string title, std::string content, std::string okName, Action okCallback,
                                 std::string cancleName = "", Action cancleCallback = {});
  // Runs once, when the dialog has been shown for a quarter of a second.
  void SetOnShowCallback(Action action) { onShowCallback = std::move(action); }
  // What a click on one of the buttons does.
  void Choose(bool isOk);

  void Start() override;
  void Update() override;
  void OnDestroy() override;

  std::string title, content, btnOkName, btnCancleName;

 private:
  void SetUpButton(SceneObject& button, const std::string& name, bool isOk);

  Action btnOkCallback, btnCancleCallback, onShowCallback;
  Action callback;     // the chosen one
  float duration = 0;  // real seconds for which it has been shown
};
DESCRIBE(ModalDialogWindow)

}  // namespace Mordane
