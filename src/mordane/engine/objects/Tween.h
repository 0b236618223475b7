#pragma once
#include <functional>

#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

// Moves and turns objects over scaled time. If the object is destroyed, the tween ends without a callback. Ids are
// never 0.
struct Tween {
  static int MoveLocal(SceneObject& object, const Vector3& to, float seconds, std::function<void()> onDone = {});
  static int Move(SceneObject& object, const Vector3& to, float seconds, std::function<void()> onDone = {});
  static int RotateAround(SceneObject& object, const Vector3& axis, float degrees, float seconds,
                          std::function<void()> onDone = {});
  static void Cancel(int id, bool callsOnDone);
  static SceneObject* GetObject(int id);  // null once the tween has ended
};

}  // namespace Mordane::Engine
