#pragma once
#include "mordane/engine/Handlers.h"
#include "mordane/engine/ui/Text.h"

// The widgets that a player operates.
namespace Mordane::Engine {

// A control that the player operates. A disabled one still takes events, but does nothing.
class Selectable : public Widget {
 public:
  bool interactable = true;  // false disables it
};
DESCRIBE(Selectable, interactable)

// Calls its listeners when it is clicked.
class Button : public Selectable {
 public:
  bool Handles(PointerEvent event) const override {
    return event == PointerEvent::Click || event == PointerEvent::Submit;
  }
  void OnPointer(PointerEvent event, PointerEventData& data) override;
  void DropCallbacks() override { onClick = {}; }

  Handlers<> onClick;
};
DESCRIBE_CLASS(Button)

// A number that the pointer sets, from the left edge of the rectangle to the right.
class Slider : public Selectable {
 public:
  float GetValue() const { return value; }  // clamped to minValue and maxValue when set
  void SetValue(float wanted);

  bool Handles(PointerEvent event) const override { return event == PointerEvent::Down || event == PointerEvent::Drag; }
  void OnPointer(PointerEvent event, PointerEventData& data) override;
  void DropCallbacks() override { onValueChanged = {}; }

  float minValue = 0, maxValue = 1;
  Handlers<float> onValueChanged;

 private:
  float value = 0;
};
DESCRIBE_CLASS(Slider)

// One line of a Dropdown.
struct DropdownOption : Counted {
  std::string text;
};
DESCRIBE(DropdownOption, text)

// A choice from a list. Here no list opens: the host, a test or a script sets the value.
class Dropdown : public Selectable {
 public:
  int GetValue() const { return value; }  // index of the chosen option, from 0; clamped when set
  void SetValue(int index);

  void DropCallbacks() override { onValueChanged = {}; }

  std::vector<Ref<DropdownOption>> options;
  Ref<Text> captionText;  // shows the choice
  Handlers<int> onValueChanged;

 private:
  int value = 0;
};
DESCRIBE_CLASS(Dropdown)

// A text that the player writes. A click opens the device's keyboard, which answers with the whole text.
class InputField : public Selectable {
 public:
  const std::string& GetText() const { return text; }
  void SetText(const std::string& value);
  void SetTextOrNone(const std::optional<std::string>& value) {
    SetText(value.value_or(""));
  }  // for scripts: nil clears
  bool IsEditing() const { return isEditing; }
  void EndEdit(const std::string& written);  // the device's keyboard hands over its text

  bool Handles(PointerEvent event) const override {
    return event == PointerEvent::Click || event == PointerEvent::Submit;
  }
  void OnPointer(PointerEvent, PointerEventData&) override { isEditing = interactable; }
  void OnDisable() override { isEditing = false; }
  void DropCallbacks() override { onEndEdit = {}; }

  Ref<Text> textComponent;  // shows the text
  Handlers<std::string> onEndEdit;

 private:
  std::string text;
  bool isEditing = false;
};
DESCRIBE_CLASS(InputField)

// Lets the player drag a larger child behind its own rectangle, as far as the child's edges.
class ScrollRect : public Widget {
 public:
  bool Handles(PointerEvent event) const override { return IsDragEvent(event); }
  void OnPointer(PointerEvent event, PointerEventData& data) override;

  Ref<UIElement> content;                   // the child that is dragged
  bool horizontal = true, vertical = true;  // whether it can be dragged this way
};
DESCRIBE(ScrollRect, content, horizontal, vertical)

}  // namespace Mordane::Engine
