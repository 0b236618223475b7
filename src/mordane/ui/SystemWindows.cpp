#include "mordane/ui/SystemWindows.h"

#include "mordane/engine/Time.h"
#include "mordane/engine/ui/InputDevices.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/resources/GameUtility.h"
#include "mordane/ui/UIWindow.h"
#include "mordane/ui/input/PointerTriggerSystem.h"
#include "mordane/ui/texts/HyperlinkText.h"

namespace Mordane {

namespace {

SceneObject* StartCanvas() { return GameMain::GetInstance() ? GameMain::GetInstance()->GetGameStartCanvas() : nullptr; }

SceneObject* DialogLayer() {
  SceneObject* startCanvas = StartCanvas();
  return startCanvas ? startCanvas : SceneObject::Find("Canvas/Dialog");
}

// Returns the part, or throws if the window's template lacks it.
template <class T>
T& RequirePart(T* part, std::string_view what) {
  if (!part) throw ValueError(fmt::format("the template has no {}", what));
  return *part;
}
template <class T>
T& NeededAt(const SceneObject& window, std::string_view path) {
  return RequirePart(RequirePart(window.FindChild(path), path).GetComponent<T>(), TypeOf<T>().name);
}

}  // namespace

template <class T>
T* SystemWindow<T>::GetOpen() {
  if (!window) return nullptr;
  for (const SceneObject* above = &window->GetSceneObject(); above; above = above->GetParent())
    if (above->IsDestroyed()) return nullptr;  // it will be destroyed with its canvas at the end of the frame
  return window.Get();
}

template <class T>
T* SystemWindow<T>::OpenBelow(SceneObject* parent) {
  if (IsOpend()) return nullptr;
  const std::string path = std::string("prefabs/") + T::Name;
  const Ref<Template> asset = GameUtility::LoadTemplateAtResources(path);
  if (!asset) throw std::runtime_error("the built-in resources lack the template " + path);
  SceneObject& instance = asset->Instantiate();
  instance.SetName(T::Name);
  window = &instance.AddComponent<T>();
  instance.SetParent(parent, false);
  return window.Get();
}

template class SystemWindow<ConnectingNetworkWindow>;
template class SystemWindow<HotfixWindow>;
template class SystemWindow<LoginBackgroundWindow>;
template class SystemWindow<LoginPrivacyWindow>;
template class SystemWindow<ModalDialogWindow>;

void ConnectingNetworkWindow::Open() { OpenBelow(DialogLayer()); }

void HotfixWindow::Open() { OpenBelow(StartCanvas()); }

void HotfixWindow::Awake() {
  uiTxtProgressValue = &NeededAt<Text>(GetSceneObject(), "uiImgProgressBg/uiTxtProgressValue");
  uiTxtProgressValue->SetText("0%");
  progressIcons = RequirePart(GetSceneObject().FindChild("uiImgProgress"), "uiImgProgress").GetChildren();
}

void HotfixWindow::SetProgressValue(float value) {
  const HotfixWindow* open = GetOpen();
  if (!open) return;
  const float share = value > 0 ? std::min(value, 1.0f) : 0;
  const auto lit = static_cast<size_t>(static_cast<float>(open->progressIcons.size()) * share);
  if (open->uiTxtProgressValue) open->uiTxtProgressValue->SetText(fmt::format("{}%", lit));
  for (size_t i = 0; i < open->progressIcons.size(); ++i)
    if (open->progressIcons[i]) open->progressIcons[i]->SetActive(i < lit);
}

void LoginBackgroundWindow::SetParent(SceneObject* parent) {
  if (const auto* open = GetOpen()) open->GetSceneObject().SetParent(parent, false);
}

void LoginPrivacyWindow::Open(std::string content) {
  if (auto* opened = OpenBelow(StartCanvas())) opened->content = std::move(content);
}

void LoginPrivacyWindow::Start() { NeededAt<HyperlinkText>(GetSceneObject(), "uiTxtHyperlink").SetText(content); }

ModalDialogWindow* ModalDialogWindow::Open(std::string title, std::string content, std::string okName,
                                           Action okCallback, std::string cancelName, Action cancelCallback) {
  ModalDialogWindow* dialog = OpenBelow(DialogLayer());
  if (!dialog) return nullptr;
  dialog->title = std::move(title);
  dialog->content = std::move(content);
  dialog->btnOkName = std::move(okName);
  dialog->btnOkCallback = std::move(okCallback);
  dialog->btnCancelName = std::move(cancelName);
  dialog->btnCancelCallback = std::move(cancelCallback);
  return dialog;
}

void ModalDialogWindow::Start() {
  const UIWindow& parts = NeededAt<UIWindow>(GetSceneObject(), ".");
  RequirePart(UIWindow::At(parts.Texts, 0), "title").SetText(title);
  RequirePart(UIWindow::At(parts.Texts, 1), "content").SetText(content);
  SceneObject& ok = RequirePart(UIWindow::At(parts.Objects, 1), "OK button");
  SceneObject& cancel = RequirePart(UIWindow::At(parts.Objects, 2), "cancel button");
  SetUpButton(ok, btnOkName, true);
  if (!btnCancelName.empty()) return SetUpButton(cancel, btnCancelName, false);
  cancel.SetActive(false);
  UIElement& place = UIElement::Of(ok);
  place.SetAnchoredPosition({0, place.GetAnchoredPosition().y});
}

void ModalDialogWindow::SetUpButton(SceneObject& button, const std::string& name, bool isOk) {
  button.SetActive(true);
  NeededAt<Text>(button, "uiTxtName").SetText(name);
  AddClickTrigger(button, *this, [isOk](ModalDialogWindow& dialog) { dialog.Choose(isOk); });
}

void ModalDialogWindow::Choose(bool isOk) {
  if (IsDestroyed()) return;
  callback = isOk ? btnOkCallback : btnCancelCallback;
  GetSceneObject().Destroy();
}

void ModalDialogWindow::Update() {
  constexpr float showSeconds = 0.25f;
  duration += Time::unscaledDelta;
  if (duration >= showSeconds && onShowCallback) std::exchange(onShowCallback, {})();
  if (InputDevices::WasKeyReleased(KeyCode::Escape)) Choose(btnCancelName.empty());
}

void ModalDialogWindow::OnDestroy() {
  if (callback) std::exchange(callback, {})();
}

}  // namespace Mordane
