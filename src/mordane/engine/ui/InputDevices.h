#pragma once
#include "mordane/engine/Describe.h"
#include "mordane/engine/math/VectorTypes.h"

namespace Mordane::Engine {

// A key that types a character has the code of that character, in lower case.
DESCRIBE_ENUM(KeyCode, int32_t, None = 0, Backspace = 8, Tab = 9, Return = 13, Escape = 27, Space = 32, Digit0 = 48,
              Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, A = 97, B, C, D, E, F, G, H, I, J,
              K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z, UpArrow = 256, DownArrow, LeftArrow, RightArrow, Shift,
              Control, Alt)

// What a finger does in this frame.
DESCRIBE_ENUM(TouchPhase, int32_t, Began, Moved, Stationary, Ended, Cancelled)

// A finger on the screen.
struct Touch {
  int fingerId = 0;  // from 0
  Vector2 position;  // in pixels from the lower left corner
  TouchPhase phase = TouchPhase::Began;
};
DESCRIBE(Touch, fingerId, position, phase)

// Touch screen, mouse and keys. Input that is fed in takes effect at the start of the next frame, when the widgets get
// its events in order. The answers then stay the same for that whole frame.
struct InputDevices {
  // The touches in the order in which they began. One that ends is still listed in that frame.
  static const std::vector<Touch>& GetTouches();
  static const Touch* FindTouch(int fingerId);
  static Vector2 GetMousePosition();  // the first finger moves it too
  static bool IsKeyHeld(KeyCode key);
  static bool WasKeyPressed(KeyCode key);   // in this frame
  static bool WasKeyReleased(KeyCode key);  // in this frame

  // Imitates a finger of the player. Each finger has an id of its own.
  static void FeedTouch(int fingerId, TouchPhase phase, Vector2 position);
  static void FeedMouseMove(Vector2 position);           // in pixels from the lower left corner
  static void FeedMouseButton(int button, bool isDown);  // 0 is the left one, 1 the right, 2 the middle
  static void FeedKey(KeyCode key, bool isDown);         // imitates a key of the player
  static void FeedLostTouches();  // all touches vanish without an event, as when the game loses the screen

  static void Clear();  // called at the end of the world
};
DESCRIBE_CLASS(InputDevices)

}  // namespace Mordane::Engine
