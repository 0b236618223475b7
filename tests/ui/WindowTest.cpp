/*
 * Drives the modal, hotfix, login and network windows through a fake scene, feeding taps, key
 * events and frame steps and then checking the scene tree and recorded callbacks. The fixture
 * supplies two canvases, the inherited one and a start-up one, and its dialog callbacks append to
 * one string, so order and absence of calls both show. The last test reaches window widgets and
 * stored assets from Lua instead.
 */
#include "mordane/foundation/GameMain.h"
#include "mordane/ui/SystemWindows.h"
#include "mordane/ui/texts/HyperlinkText.h"
#include "shared/UIFixture.h"

namespace Mordane {
namespace {

class UIWindowTest : public UIFixture {
 protected:
  // The start object needs one round of steps before it is deactivated, and the Dialog layer must
  // exist before a test opens windows on the inherited canvas.
  UIWindowTest() {
    UIElement::Of(SceneObject::Create("Dialog", &canvas)).Stretch();
    startCanvas->AddComponent<Canvas>();
    SceneObject& start = SceneObject::Create("Start");
    start.AddComponent<GameMain>().IsDevelopmentMode = false;
    Steps();
    start.SetActive(false);  // stops the start-up at its splash screen
  }

  // Both callbacks write to the fixture's string. An empty cancelName gives a dialog without a
  // cancel button, and the result is null while another dialog is open.
  ModalDialogWindow* Ask(const char* cancelName) {
    return ModalDialogWindow::Open("Title", "Sure?", "Yes", [&] { told += "ok "; }, cancelName, [&] { told += "no "; });
  }
  static void Escape() {
    for (const bool isDown : {true, false}) InputDevices::FeedKey(KeyCode::Escape, isDown);
    Steps();
  }

  Ref<SceneObject> startCanvas = &SceneObject::Create("GameStartCanvas");
  std::string told;
};

TEST_F(UIWindowTest, EachWindowOpensOnceOnTheCurrentCanvas) {
  ConnectingNetworkWindow::Open();
  ConnectingNetworkWindow::Open();
  LoginBackgroundWindow::Open(startCanvas.Get());
  EXPECT_EQ(startCanvas->GetChildren().size(), 2u);

  // Moving the background first lets it outlive the start canvas, while the network window left
  // there is destroyed with it.
  LoginBackgroundWindow::SetParent(&canvas);
  startCanvas->Destroy();
  EXPECT_FALSE(ConnectingNetworkWindow::IsOpend());
  ConnectingNetworkWindow::Open();
  Steps();
  EXPECT_TRUE(LoginBackgroundWindow::IsOpend());
  const SceneObject* overlay = SceneObject::Find("Canvas/Dialog/login_connecting_network");
  ASSERT_TRUE(overlay);
  ExpectNear(overlay->GetComponent<UIElement>()->GetWorldCorners()[2], {1920, 1080, 0});
  // The second pass closes a window that is already closed, which must do no harm.
  for (int twice = 0; twice < 2; ++twice) ConnectingNetworkWindow::Close();
  EXPECT_FALSE(ConnectingNetworkWindow::IsOpend());

  // A failed load must throw and still leave the window reported as closed.
  Application::resourcesFolder = folder / "nothing";
  EXPECT_THROW(ConnectingNetworkWindow::Open(), std::runtime_error);
  EXPECT_FALSE(ConnectingNetworkWindow::IsOpend());
}

TEST_F(UIWindowTest, TheHotFixLightsItsShareOfTheIcons) {
  HotfixWindow::SetProgressValue(1);
  HotfixWindow::Open();
  const SceneObject& window = *startCanvas->FindChild("hotfix");
  const Text& text = *window.FindChild("uiImgProgressBg/uiTxtProgressValue")->GetComponent<Text>();
  // The value 1 set before opening is not carried over.
  EXPECT_EQ(text.GetText(), "0%");
  // Shares are cut, not rounded, so 0.379 lights 37 icons. Going from 100 to 25 checks that icons
  // also go out, and NaN counts as 0.
  for (const auto& [value, lit] : {std::pair{0.379f, 37u}, {1, 100}, {0.25f, 25}, {NAN, 0}}) {
    HotfixWindow::SetProgressValue(value);
    EXPECT_EQ(text.GetText(), fmt::format("{}%", lit));
    EXPECT_EQ(window.FindChild("uiImgProgress")->GetComponentsInChildren<Image>().size(), lit);
  }
}

TEST_F(UIWindowTest, ADialogRunsTheChosenCallbackWhenItHasGone) {
  // The button is looked up when the action runs, because no dialog exists yet when the table is
  // built.
  const auto tap = [](const char* button) { return [=] { Tap(*SceneObject::Find(button)); }; };
  struct Case {
    const char* cancelName;
    std::function<void()> act;
    const char* told;
  };
  // Escape acts as cancel if there is such a button, otherwise as confirm; Close runs neither
  // callback.
  for (const Case& c : std::vector<Case>{{"No", tap("uiBtnOk"), "ok "},
                                         {"No", tap("uiBtnCancel"), "no "},
                                         {"No", Escape, "no "},
                                         {"", Escape, "ok "},
                                         {"", ModalDialogWindow::Close, ""}}) {
    told.clear();
    // No expected string contains "shown ", since each dialog is dismissed before this callback is
    // due.
    Ask(c.cancelName)->SetOnShowCallback([&] { told += "shown "; });
    // The refused request must not alter the open dialog: with an empty cancelName, "Other" must
    // not add a button.
    EXPECT_EQ(Ask("Other"), nullptr);
    Steps();
    EXPECT_EQ(SceneObject::Find("uiTxtContent")->GetComponent<Text>()->GetText(), "Sure?");
    // The confirm button sits at 960, half of the 1920 width, exactly when it stands alone.
    EXPECT_EQ(SceneObject::Find("uiBtnOk")->GetPosition().x == 960, !SceneObject::Find("uiBtnCancel"));
    EXPECT_EQ(!SceneObject::Find("uiBtnCancel"), !*c.cancelName);
    c.act();
    Steps(3);
    EXPECT_EQ(told, c.told);
    EXPECT_FALSE(ModalDialogWindow::IsOpend());
  }
}

TEST_F(UIWindowTest, ADialogOpensThePrivacyTextAndTheNextDialog) {
  // The confirm callback opens another dialog, which works only if the first has already gone when
  // it runs.
  ModalDialogWindow::Open("Privacy", "", "Agree", [&] { Ask(""); })->SetOnShowCallback([] {
    LoginPrivacyWindow::Open("<a href=https://example.com/terms>Terms</a>");
  });
  Steps(2);
  EXPECT_FALSE(LoginPrivacyWindow::IsOpend());
  Steps(2);
  const Vector3 corner = SceneObject::Find("uiTxtHyperlink")->GetComponent<UIElement>()->GetWorldCorners()[1];
  Application::openedUrls.clear();
  // Corner 1 is the top left and y grows upwards, so this lands just inside the link.
  Tap({corner.x + 5, corner.y - 5});
  EXPECT_EQ(Application::openedUrls, std::vector<std::string>{"https://example.com/terms"});
  Escape();
  EXPECT_EQ(ModalDialogWindow::GetOpen()->title, "Title");
}

TEST_F(UIWindowTest, ScriptsFindTheWidgetsAndAssetsOfAWindow) {
  // Two texts share the name "price" to show that a name finds the first while an index reaches
  // either; the path "." means the window itself.
  Make(R"({"name": "shop", "components": [
      {"type": "UIWindow", "Texts": [["price", "a"], ["price", "b"]], "Transforms": [["root", "."]]},
      {"type": "UIResourceStorage", "Prefabs": [{"name": "row"}], "Materials": [{"shader": "Grey"}]}],
    "children": [{"name": "a", "components": [{"type": "Text", "text": "1"}]},
                 {"name": "b", "components": [{"type": "EmojiText", "text": "2"}]}]})");
  // Indexes start at 0. A bad index raises an error from the window but gives nil from the
  // storage, and a released texture counts as null though Lua still holds it.
  Lua(R"(
    local window, storage = Part("shop", "UIWindow"), Part("shop", "UIResourceStorage")
    assert(window:GetText("price").text == "1" and window:GetText(1).text == "2" and window:GetText("other") == nil)
    assert(window:GetTransform(0).name == "shop")
    assert(not pcall(window.GetText, window, 2) and not pcall(window.GetText, window, -1))
    assert(storage:GetPrefabCopy(0) == Engine.SceneObject.Find "row" and storage:GetMaterial(0).shader == "Grey")
    assert(storage:GetPrefabCopy(1) == nil and storage:GetPrefab(-1) == nil and storage:GetSprite(0) == nil)
    local target = storage:CreateRenderTexture(4, 2)
    assert(not Mordane.RectTransformUtilityEx.IsNull(target))
    storage:ReleaseRenderTexture(target)
    assert(Mordane.RectTransformUtilityEx.IsNull(target) and Mordane.RectTransformUtilityEx.IsNull(nil)))");
}

}  // namespace
}  // namespace Mordane
