#pragma once
#include "ui/input/PointerTriggerSystem.h"

// Widgets that choose between two or more states. Only a click calls their callbacks; setting the state does not.
namespace Mordane {

class Toggle : public Component {
 public:
  bool GetIsOpen() const { return isOpen; }
  void SetIsOpen(bool value);
  void SetClickCallback(std::function<void(bool)> callback) { onClickCallback = std::move(callback); }

  void Start() override;
  void DropCallbacks() override { onClickCallback = {}; }

  Color EnabledBackgroundColor, DisabledBackgroundColor;
  std::vector<Ref<Image>> ButtonImages;
  Ref<UIElement> Handler;  // the knob
  Vector2 HandlerOffset;   // the knob's place when on; x is negated when off

 private:
  void Refresh() const;

  bool isOpen = false;
  std::function<void(bool)> onClickCallback;
};
DESCRIBE_CLASS(Toggle)

// Chooses one of its images, of which there may be any number.
class OneOutofThreeButton : public Component {
 public:
  int GetSelectIndex() const { return selectedIndex; }
  void SetSelectIndex(int index);
  void SetClickCallback(std::function<void(int)> callback) { onClickCallback = std::move(callback); }

  void Start() override;
  void DropCallbacks() override { onClickCallback = {}; }

  Color EnabledBackgroundColor, EnabledTextColor, DisabledBackgroundColor, DisabledTextColor;
  std::vector<Ref<Image>> ButtonImages;
  std::vector<Ref<Text>> ButtonTexts;  // may be fewer than the images

 private:
  void Refresh() const;

  int selectedIndex = 0;
  std::function<void(int)> onClickCallback;
};
DESCRIBE_CLASS(OneOutofThreeButton)

// A strip of tabs. The tab that was clicked last is highlighted.
class UITapBtns : public Component {
 public:
  // The callback runs before the highlight moves. Does nothing if there is no such tab.
  void SetTapBtnClickCallback(int index, PointerTrigger callback);
  // Acts like a click on the tab, but without event data. The callbacks must have been set in the order of the tabs,
  // since `index` counts them, too. Throws if there are not enough of them.
  void ClickTapBtn(int index);

  void Awake() override;
  void DropCallbacks() override { callbackList.clear(); }

  Ref<SceneObject> RootBtns;            // its children are the tabs; this object if null
  std::string SelectName = "uiSelect";  // the name of the highlight inside each tab

 private:
  Ref<SceneObject> GetTab(int index) const;
  void ShowHighlight(const Ref<SceneObject>& tab, bool isShown) const;

  Ref<SceneObject> curSelectTapBtn;
  std::vector<PointerTrigger> callbackList;
};
DESCRIBE_CLASS(UITapBtns)

}  // namespace Mordane
