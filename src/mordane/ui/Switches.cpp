#include "mordane/ui/Switches.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

void Toggle::Start() {
  Refresh();
  AddClickTrigger(GetSceneObject(), *this, [](Toggle& self) {
    self.SetIsOpen(!self.isOpen);
    if (const auto callback = self.onClickCallback) callback(self.isOpen);
  });
}

void Toggle::SetIsOpen(bool value) {
  if (std::exchange(isOpen, value) != value) Refresh();
}

void Toggle::Refresh() const {
  if (Handler) Handler->SetAnchoredPosition({isOpen ? HandlerOffset.x : -HandlerOffset.x, HandlerOffset.y});
  for (const Ref<Image>& image : ButtonImages)
    if (image) image->color = isOpen ? EnabledBackgroundColor : DisabledBackgroundColor;
}

void OneOutofThreeButton::Start() {
  Refresh();
  for (int index = 0; index < std::ssize(ButtonImages); ++index)
    if (const Ref<Image>& image = ElementAt(ButtonImages, index))
      AddClickTrigger(image->GetSceneObject(), *this, [index](OneOutofThreeButton& self) {
        if (index == self.selectedIndex) return;
        self.SetSelectIndex(index);
        if (const auto callback = self.onClickCallback) callback(index);
      });
}

void OneOutofThreeButton::SetSelectIndex(int index) {
  if (std::exchange(selectedIndex, index) != index) Refresh();
}

void OneOutofThreeButton::Refresh() const {
  for (int index = 0; index < std::ssize(ButtonImages); ++index) {
    const bool isSelected = index == selectedIndex;
    if (const auto& image = ElementAt(ButtonImages, index))
      image->color = isSelected ? EnabledBackgroundColor : DisabledBackgroundColor;
    if (const auto& text = ElementAt(ButtonTexts, index))
      text->color = isSelected ? EnabledTextColor : DisabledTextColor;
  }
}

void UITapBtns::Awake() {
  if (!RootBtns) RootBtns = &GetSceneObject();
  if (SelectName.empty()) SelectName = "uiSelect";
  for (const Ref<SceneObject>& tab : RootBtns->GetChildren()) ShowHighlight(tab, tab == curSelectTapBtn);
}

Ref<SceneObject> UITapBtns::GetTab(int index) const {
  return ElementAt((RootBtns ? *RootBtns : GetSceneObject()).GetChildren(), index);
}

void UITapBtns::ShowHighlight(const Ref<SceneObject>& tab, bool isShown) const {
  if (SceneObject* highlight = tab ? tab->FindChild(SelectName) : nullptr) highlight->SetActive(isShown);
}

void UITapBtns::SetTapBtnClickCallback(int index, PointerTrigger callback) {
  const Ref<SceneObject> tab = GetTab(index);
  if (!tab) return;
  // A plain `this` is safe: ClickTapBtn calls the handler on a live strip, and the tab's copy first checks that the
  // strip still exists.
  const PointerTrigger handler = [this, callback](SceneObject& clicked, PointerEventData* data) {
    if (callback) callback(clicked, data);
    ShowHighlight(std::exchange(curSelectTapBtn, &clicked), false);
    ShowHighlight(curSelectTapBtn, true);
  };
  PointerTriggerSystem::AddTriggerListener(*tab, PointerTriggerType::Click,
                                           [self = Ref(this), handler](SceneObject& clicked, PointerEventData* data) {
                                             if (self) handler(clicked, data);
                                           });
  callbackList.push_back(handler);
}

void UITapBtns::ClickTapBtn(int index) {
  const Ref<SceneObject> tab = GetTab(index);
  if (!tab) return;
  const PointerTrigger handler = ElementAt(callbackList, index);
  if (!handler) throw std::out_of_range(fmt::format("index {} is out of range: no callback was set for it", index));
  handler(*tab, nullptr);
}

SCRIPT_CLASS(Toggle, FIELD(EnabledBackgroundColor), FIELD(DisabledBackgroundColor), FIELD(ButtonImages), FIELD(Handler),
             FIELD(HandlerOffset), PROPERTY(IsOpen), OPERATION(SetClickCallback))

SCRIPT_CLASS(OneOutofThreeButton, FIELD(EnabledBackgroundColor), FIELD(EnabledTextColor),
             FIELD(DisabledBackgroundColor), FIELD(DisabledTextColor), FIELD(ButtonImages), FIELD(ButtonTexts),
             PROPERTY(SelectIndex), OPERATION(SetClickCallback))

SCRIPT_CLASS(UITapBtns, FIELD(RootBtns), FIELD(SelectName), OPERATION(SetTapBtnClickCallback), OPERATION(ClickTapBtn))

}  // namespace Mordane
