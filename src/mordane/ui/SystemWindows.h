#pragma once
#include "mordane/engine/ui/Text.h"
#include "mordane/foundation/Modules.h"

// The windows that the start-up opens itself, before bundles and scripts are loaded. Their templates ship in
// resources/prefabs. They open on the start canvas. Once that is gone, ConnectingNetworkWindow and ModalDialogWindow
// open on "Canvas/Dialog".
namespace Mordane {

// There is at most one window of each class. Opening an open one, or closing a closed one, does nothing. Open throws if
// the template is missing.
template <class T>
class SystemWindow : public Component {
 public:
  static bool IsOpend() { return GetOpen() != nullptr; }
  static void Close() {
    if (T* open = GetOpen()) open->GetSceneObject().Destroy();
  }
  static T* GetOpen();  // null if closed

 protected:
  // Returns the new window, or null if one is already open.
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
  // Lights a share of the icons, from 0 to 1, and shows their number as the percentage. Does nothing while the window
  // is closed.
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

// A question with one or two buttons. Escape chooses the last one. The callback of the chosen button runs once the
// dialog is gone, so it may open the next dialog. Close runs no callback.
class ModalDialogWindow : public SystemWindow<ModalDialogWindow> {
 public:
  using Action = std::function<void()>;
  static constexpr const char* Name = "modal_dialog";
  // Without `cancelName` there is only the OK button. Returns null and changes nothing while another dialog is open.
  static ModalDialogWindow* Open(std::string title, std::string content, std::string okName, Action okCallback,
                                 std::string cancelName = "", Action cancelCallback = {});
  // Runs once, when the dialog has been shown for a quarter of a second.
  void SetOnShowCallback(Action action) { onShowCallback = std::move(action); }
  // Does the same as a click on the OK or the cancel button.
  void Choose(bool isOk);

  void Start() override;
  void Update() override;
  void OnDestroy() override;

  std::string title, content, btnOkName, btnCancelName;

 private:
  void SetUpButton(SceneObject& button, const std::string& name, bool isOk);

  Action btnOkCallback, btnCancelCallback, onShowCallback;
  Action callback;     // that of the chosen button
  float duration = 0;  // real seconds for which it has been shown
};
DESCRIBE(ModalDialogWindow)

}  // namespace Mordane
