#pragma once
#include "mordane/engine/ui/Widget.h"
#include "mordane/ui/input/InputSystem.h"

namespace Mordane {

// The stick on the screen that steers the hero. Only one finger at a time can hold it. While it is held, it sends
// MovePlayer in each frame, with the unit direction in `Position`; when it is released or hidden, it sends StopPlayer.
// The scripts move the hero.
class JoyStick : public Widget {
 public:
  void OnPointerDown(PointerEventData& data);
  void OnPointerUp(PointerEventData& data);
  void ReleaseJoyStick();  // sends StopPlayer even if nobody holds the stick
  void SetFixed(bool isFixedJoystick);
  static bool CheckoutKeyCode(KeyCode key) { return GuideManager::GetInstance().CheckoutKeyCode(key); }

  // Whether the keyboard steers, too. Only the scripts read this.
  static bool GetKeyboardEnabled();
  static void SetKeyboardEnabled(bool value);

  bool Handles(PointerEvent event) const override { return event == PointerEvent::Down || event == PointerEvent::Up; }
  void OnPointer(PointerEvent event, PointerEventData& data) override {
    event == PointerEvent::Down ? OnPointerDown(data) : OnPointerUp(data);
  }
  void Awake() override;
  void Update() override;
  void OnDisable() override {
    if (touchID) ReleaseJoyStick();  // it would not hear of the finger's end
  }

  bool autoHide = false;               // the ring is shown only while the stick is held
  bool isFixed = false;                // the ring stays in its place instead of jumping under the finger
  Vector2 originalPosition;            // the ring's place while the stick is not held
  Ref<UIElement> joyStickOuterCircle;  // the ring; its parent must have a UIElement
  Ref<UIElement> joyStickInnerCircle;  // the knob, a child of the ring
  Ref<UIElement> joyStickBg;           // an ornament that turns with the direction; may be null
  float joyStickOuterRadius = 0;       // how far the knob can move from the ring's center

 private:
  bool IsWhole() const { return joyStickOuterCircle && joyStickInnerCircle; }
  void TurnUpright() const;

  std::optional<int> touchID;  // the pointer that holds the stick
  Ref<Camera> pressEventCamera;
};
DESCRIBE_CLASS(JoyStick)

}  // namespace Mordane
