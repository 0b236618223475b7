#pragma once
#include "mordane/ui/input/PointerTriggerSystem.h"

// Widgets that choose between two or more states. Only a click calls their callbacks; setting the state does not.
namespace Mordane {

// A switch that a click turns on and off.
class Toggle : public Component {
 public:
  bool GetIsOpen() const { return isOpen; }  // whether it is on; setting it calls no function
  void SetIsOpen(bool value);
  // Calls the function with the new state after each click.
  void SetClickCallback(std::function<void(bool)> callback) { onClickCallback = std::move(callback); }

  void Start() override;
  void DropCallbacks() override { onClickCallback = {}; }

  Color EnabledBackgroundColor, DisabledBackgroundColor;
  std::vector<Ref<Image>> ButtonImages;
  Ref<UIElement> Handler;  // the knob
  Vector2 HandlerOffset;   // the knob's place when it is on; when it is off, x is negated

 private:
  void Refresh() const;

  bool isOpen = false;
  std::function<void(bool)> onClickCallback;
};
DESCRIBE_CLASS(Toggle)

// Chooses one of its images, of which there may be any number.
class OneOutofThreeButton : public Component {
 public:
  int GetSelectIndex() const { return selectedIndex; }  // the chosen image, from 0; setting it calls no function
  void SetSelectIndex(int index);
  // Calls the function with the index of each image that is clicked.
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
  // Calls the function when this tab is clicked, before the highlight moves. Does nothing if there is no such tab.
  void SetTapBtnClickCallback(int index, PointerTrigger callback);
  // Acts like a click on the tab, but without event data. The callbacks must have been set in the order of the tabs,
  // since `index` counts them, too. Throws if there are not enough of them.
  void ClickTapBtn(int index);

  void Awake() override;
  void DropCallbacks() override { callbackList.clear(); }

  Ref<SceneObject> RootBtns;            // the object whose children are the tabs; null means this one
  std::string SelectName = "uiSelect";  // the name of the highlight inside each tab

 private:
  Ref<SceneObject> GetTab(int index) const;
  void ShowHighlight(const Ref<SceneObject>& tab, bool isShown) const;

  Ref<SceneObject> curSelectTapBtn;
  std::vector<PointerTrigger> callbackList;
};
DESCRIBE_CLASS(UITapBtns)

}  // namespace Mordane
