#pragma once
#include "ui/input/PointerTriggerSystem.h"

// Widgets that choose between two states or several. Only a click calls their callbacks; setting the state does not.
namespace Mordane {

class Toggle : public Component {
 public:
  bool GetIsOpen() const { return isOpen; }
  void SetIsOpen(bool value);
  void SetClickCallback(std::function<void(bool)> callback) { onClickCallbak = std::move(callback); }

  void Start() override;
  void OnDestroy() override { onClickCallbak = {}; }

  Color EnabledBackgroundColor, DisabledBackgroundColor;
  std::vector<Ref<Image>> ButtonImages;
  Ref<UIElement> Handler;  // the knob
  Vector2 HandlerOffset;   // its place when on; mirrored when off

 private:
  void Refresh() const;

  bool isOpen = false;
  std::function<void(bool)> onClickCallbak;
};
DESCRIBE_CLASS(Toggle)

// One choice for each image, however many there are.
class OneOutofThreeButton : public Component {
 public:
  int GetSelectIndex() const { return selectedIndex; }
  void SetSelectIndex(int index);
  void SetClickCallback(std::function<void(int)> callback) { onClickCallbak = std::move(callback); }

  void Start() override;
  void OnDestroy() override { onClickCallbak = {}; }

  Color EnabledBackgroundColor, EnabledTextColor, DisabledBackgroundColor, DisabledTextColor;
  std::vector<Ref<Image>> ButtonImages;
  std::vector<Ref<Text>> ButtonTexts;  // there may be fewer

 private:
  void Refresh() const;

  int selectedIndex = 0;
  std::function<void(int)> onClickCallbak;
};
DESCRIBE_CLASS(OneOutofThreeButton)

// A strip of tabs, of which the one that was clicked last is highlighted.
class UITapBtns : public Component {
 public:
  // The callback runs before the highlight moves. Nothing for a tab that does not exist.
  void SetTapBtnClickCallback(int index, PointerTrigger callback);
  // As a click, without event data. Callbacks count in the order in which they were set; throws beyond the last.
  void ClickTapBtn(int index);

  void Awake() override;
  void OnDestroy() override { callbackList.clear(); }

  Ref<SceneObject> RootBtns;            // its children are the tabs; none: the own object
  std::string SelectName = "uiSelect";  // of the highlight inside each tab

 private:
  Ref<SceneObject> GetTab(int index) const;
  void ShowHighlight(const Ref<SceneObject>& tab, bool isShown) const;

  Ref<SceneObject> curSelectTapBtn;
  std::vector<PointerTrigger> callbackList;
};
DESCRIBE_CLASS(UITapBtns)

}  // namespace Mordane
