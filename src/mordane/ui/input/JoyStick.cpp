/*
 * Turns the drag of one finger into steering events. OnPointerDown claims the finger in touchID
 * and places the ring, Update follows that finger and sends MovePlayer, and OnPointerUp, a lost
 * touch or the hiding of the stick ends in ReleaseJoyStick, which sends StopPlayer. An empty
 * touchID means that the stick is free, and the other methods rely on it.
 */
#include "mordane/ui/input/JoyStick.h"

#include "mordane/characters/EventSystem.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

namespace {
// A type of its own for KeptState, which looks its value up by type. All sticks share this one
// switch.
struct KeyboardSwitch {
  bool isOn = true;
};
}  // namespace

bool JoyStick::GetKeyboardEnabled() { return Corvane::KeptState<KeyboardSwitch>().isOn; }
void JoyStick::SetKeyboardEnabled(bool value) { Corvane::KeptState<KeyboardSwitch>().isOn = value; }

void JoyStick::Awake() {
  if (autoHide && joyStickOuterCircle) joyStickOuterCircle->GetSceneObject().SetActive(false);
}

void JoyStick::OnPointerDown(PointerEventData& data) {
  // Turns away pointers whose id lies below the left mouse button's, and a second finger while one
  // holds the stick.
  if (data.pointerId < PointerEventData::LeftMouseButton || touchID || !IsWhole()) return;
  SceneObject& ring = joyStickOuterCircle->GetSceneObject();
  // The ring's position is relative to its parent, so the press is converted into the parent's
  // space.
  const UIElement* area = ring.GetParent() ? ring.GetParent()->GetComponent<UIElement>() : nullptr;
  const auto point = area ? area->ScreenToLocal(data.position, data.pressEventCamera.Get()) : std::nullopt;
  // Nothing has changed up to here, so a failed conversion leaves the stick free for the next
  // press.
  if (!point) return;

  pressEventCamera = data.pressEventCamera;
  touchID = data.pointerId;
  if (!isFixed) joyStickOuterCircle->SetAnchoredPosition(*point);
  joyStickInnerCircle->SetAnchoredPosition({});
  TurnUpright();
  if (autoHide) ring.SetActive(true);
}

void JoyStick::Update() {
  if (!touchID) return;
  // Releases the stick even if no Up arrives for the finger.
  if (InputDevices::GetTouches().empty() || !IsWhole()) return ReleaseJoyStick();
  // In the ring's own space, so the point is already the offset of the knob.
  const auto point =
      joyStickOuterCircle->ScreenToLocal(InputSystem::GetMousePosition(*touchID), pressEventCamera.Get());
  if (!point) return;

  constexpr float trace = 0.01f;  // rounding may put a finger on the center this far beside it
  const bool isAtCenter = Dot(*point, *point) <= trace * trace;
  // A point on the center has no direction and cannot be normalized, so it stays zero.
  const Vector3 unit = isAtCenter ? Vector3() : Normalized({point->x, point->y, 0});
  const Vector2 direction{unit.x, unit.y};
  const bool isInside = Dot(*point, *point) <= joyStickOuterRadius * joyStickOuterRadius;
  // With a radius of 100, a finger at (30, 40) puts the knob right there, since 2500 is at most
  // 10000. At (90, 120) the knob stops at (60, 80). The direction is (0.6, 0.8) both times.
  joyStickInnerCircle->SetAnchoredPosition(isInside ? *point : direction * joyStickOuterRadius);
  PointUp(joyStickInnerCircle->GetSceneObject(), direction);
  if (joyStickBg) {
    constexpr float ornamentDegrees = 50;
    SceneObject& ornament = joyStickBg->GetSceneObject();
    PointUp(ornament, direction);
    ornament.SetEulerAngles({0, 0, ornament.GetEulerAngles().z + ornamentDegrees});
  }

  EventParameter& parameter = EventSystem::GetDefaultParameter();
  // Carries only the direction, not how far the knob is pushed. On the center it is zero, and the
  // event is still sent.
  parameter.Position = unit;
  EventSystem::SendEvent(EventType::MovePlayer, parameter);
}

void JoyStick::OnPointerUp(PointerEventData& data) {
  // An empty touchID equals no id, so an Up after the release is ignored.
  if (data.pointerId != touchID) return;
  if (!autoHide && IsWhole()) TurnUpright();
  ReleaseJoyStick();
}

void JoyStick::ReleaseJoyStick() {
  // Cleared first: if hiding the ring disables this component, OnDisable must not release the
  // stick a second time.
  touchID.reset();
  if (IsWhole() && autoHide) {
    joyStickOuterCircle->GetSceneObject().SetActive(false);
  } else if (IsWhole()) {
    joyStickOuterCircle->SetAnchoredPosition(originalPosition);
    joyStickInnerCircle->SetAnchoredPosition({});
  }
  EventSystem::SendEvent(EventType::StopPlayer);
}

void JoyStick::SetFixed(bool isFixedJoystick) {
  if (std::exchange(isFixed, isFixedJoystick) == isFixedJoystick) return;
  // Takes effect even while the stick is held. Switching back to a loose ring leaves it where it
  // is until the next press.
  if (isFixed && joyStickOuterCircle) joyStickOuterCircle->SetAnchoredPosition(originalPosition);
}

// Callers must have checked IsWhole, since the knob is used here without a test.
void JoyStick::TurnUpright() const {
  PointUp(joyStickInnerCircle->GetSceneObject(), {0, 1});
  if (joyStickBg) PointUp(joyStickBg->GetSceneObject(), {0, 1});
}

SCRIPT_CLASS(JoyStick, FIELD(autoHide), FIELD(isFixed), FIELD(originalPosition), FIELD(joyStickOuterCircle),
             FIELD(joyStickInnerCircle), FIELD(joyStickBg), FIELD(joyStickOuterRadius), PROPERTY(KeyboardEnabled),
             OPERATION(OnPointerDown), OPERATION(OnPointerUp), OPERATION(SetFixed), OPERATION(ReleaseJoyStick),
             STATIC_ON_INSTANCE(CheckoutKeyCode))

}  // namespace Mordane
