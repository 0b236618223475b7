#pragma once
#include "engine/ui/Widget.h"
#include "ui/input/InputSystem.h"

namespace Mordane {

// The stick on the screen that steers the hero. One finger at a time holds it. In each frame of the hold it sends
// MovePlayer with the unit direction in `Position`, and at its end StopPlayer; the scripts do the moving.
class JoyStick : public Widget {
 public:
  void OnPointerDown(PointerEventData& data);
  void OnPointerUp(PointerEventData& data);
  void ReleaseJoyStick();  // sends StopPlayer, held or not
  void SetFixed(bool isFixedJoystick);
  static bool CheckoutKeyCode(KeyCode key) { return GuideManager::GetInstance().CheckoutKeyCode(key); }

  // Whether keys steer, too. Only the scripts ask.
  static bool GetKeyboardEnabled() { return keyboardEnabled; }
  static void SetKeyboardEnabled(bool value) { keyboardEnabled = value; }

  bool Handles(PointerEvent event) const override { return event == PointerEvent::Down || event == PointerEvent::Up; }
  void OnPointer(PointerEvent event, PointerEventData& data) override {
    event == PointerEvent::Down ? OnPointerDown(data) : OnPointerUp(data);
  }
  void Awake() override;
  void Update() override;

  bool autoHide = false;               // the ring shows only while it is held
  bool isFixed = false;                // the ring stays at rest, and does not jump under the finger
  Vector2 originalPosition;            // of the ring at rest
  Ref<UIElement> joyStickOuterCircle;  // the ring, inside another rectangle
  Ref<UIElement> joyStickInnerCircle;  // the knob, a child of the ring
  Ref<UIElement> joyStickBg;           // an ornament that turns with the direction, or none
  float joyStickOuterRadius = 0;       // how far the knob may go

 private:
  bool IsWhole() const { return joyStickOuterCircle && joyStickInnerCircle; }
  void TurnUpright() const;

  static inline bool keyboardEnabled = true;
  std::optional<int> touchID;  // of the pointer that holds it
  Ref<Camera> pressEventCamera;
};
DESCRIBE_CLASS(JoyStick)

}  // namespace Mordane
