/*
 * Changes the values of the controls in answer to pointer events and tells their listeners.
 * Pointer input and scripts go through the same setters, which store the new state before they
 * notify, so a listener that reads the control back finds the new value. Slider and Dropdown stay
 * silent if the value is unchanged; a drag in a ScrollRect moves the content without any notice.
 */
#include "mordane/engine/ui/Controls.h"

#include "mordane/engine/script/ScriptClass.h"

namespace Mordane::Engine {

void Button::OnPointer(PointerEvent, PointerEventData& data) {
  // FeedMouseButton counts the ids of the other mouse buttons down from LeftMouseButton, so this
  // comparison drops their clicks.
  if (interactable && data.pointerId >= PointerEventData::LeftMouseButton) onClick.Notify("click");
}

void Slider::SetValue(float wanted) {
  // Unlike std::clamp, this order is defined even if minValue is above maxValue: minValue wins. It
  // also wins over NaN.
  const float cut = std::max(minValue, std::min(wanted, maxValue));
  if (std::exchange(value, cut) != cut) onValueChanged.Notify("value changed", cut);
}

void Slider::OnPointer(PointerEvent, PointerEventData& data) {
  const auto point = GetElement().ScreenToLocal(data.position, data.pressEventCamera.Get());
  const Rect& rect = GetElement().GetRect();
  // The width is tested because it is the divisor. With a left edge at -100 and a width of 200, a
  // point at 50 gives 150 / 200 = 0.75, thus 7.5 in a range of 0 to 10.
  if (interactable && point && rect.size.x > 0)
    SetValue(Lerp(minValue, maxValue, (point->x - rect.corner.x) / rect.size.x));
}

void Dropdown::SetValue(int index) {
  // The cast makes the size signed: without options the upper limit is -1, and std::max lifts the
  // index to 0.
  index = std::max(0, std::min(index, static_cast<int>(options.size()) - 1));
  // Written even if the index stays the same, so setting the old index again shows an option whose
  // text has changed.
  if (const auto& option = ElementAt(options, index); option && captionText) captionText->SetText(option->text);
  if (std::exchange(value, index) != index) onValueChanged.Notify("value changed", index);
}

void InputField::SetText(const std::string& value) {
  text = value;
  if (textComponent) textComponent->SetText(text);
}

void InputField::EndEdit(const std::string& written) {
  isEditing = false;
  SetText(written);
  // Hands over a copy, so a listener that calls SetText does not alter the string it was given.
  onEndEdit.Notify("end of edit", std::string(text));
}

void ScrollRect::OnPointer(PointerEvent event, PointerEventData& data) {
  if (event != PointerEvent::Drag || !content) return;
  const UIElement& view = GetElement();
  // Both ends of the step are converted, so the distance is in units of the view and not in
  // pixels.
  const auto from = view.ScreenToLocal(data.position - data.delta, data.pressEventCamera.Get());
  const auto to = view.ScreenToLocal(data.position, data.pressEventCamera.Get());
  if (!from || !to) return;

  // How far the content may move until its lower left corner, or its upper right one, meets that of the view.
  const auto corners = content->GetWorldCorners();
  const auto wayTo = [&](Vector2 fraction, const Vector3& corner) {
    const Vector3 inView = GetSceneObject().ToLocal(corner);
    return view.GetRect().At(fraction) - Vector2{inView.x, inView.y};
  };
  // If the view spans 0 to 100 and the content -50 to 150, `most` is 50 and `least` is -50.
  const Vector2 most = wayTo({0, 0}, corners[0]), least = wayTo({1, 1}, corners[2]), wanted = *to - *from;
  const auto move = [&](bool isFree, float Vector2::* axis) {
    // Content smaller than the view has `least` above `most`, for which std::clamp is undefined;
    // it does not move on that axis.
    return isFree && least.*axis <= most.*axis ? std::clamp(wanted.*axis, least.*axis, most.*axis) : 0;
  };
  content->SetAnchoredPosition(content->GetAnchoredPosition() +
                               Vector2{move(horizontal, &Vector2::x), move(vertical, &Vector2::y)});
}

SCRIPT_CLASS(Button,
             // Returns the id for RemoveClickListener.
             FUNCTION("AddClickListener",
                      [](Button& self, std::function<void()> hear) { return self.onClick.Add(hear); }),
             FUNCTION("RemoveClickListener", [](Button& self, int id) { self.onClick.Remove(id); }))

SCRIPT_CLASS(Slider, FIELD(minValue), FIELD(maxValue), PROPERTY_AS(value, GetValue, SetValue),
             // Calls `hear` with each new value, also if a script sets it. Returns the id for RemoveValueListener.
             FUNCTION("AddValueListener",
                      [](Slider& self, std::function<void(float)> hear) { return self.onValueChanged.Add(hear); }),
             FUNCTION("RemoveValueListener", [](Slider& self, int id) { self.onValueChanged.Remove(id); }))

SCRIPT_CLASS(Dropdown, FIELD(options), FIELD(captionText), PROPERTY_AS(value, GetValue, SetValue))

SCRIPT_CLASS(InputField, FIELD(textComponent), PROPERTY_AS(text, GetText, SetTextOrNone),
             READ_ONLY_AS(isEditing, IsEditing), OPERATION(EndEdit))

}  // namespace Mordane::Engine
