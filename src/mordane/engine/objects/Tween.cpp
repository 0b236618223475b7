/*
 * Keeps a list of running tweens and advances them in the Animators stage of each frame, after
 * Update and before LateUpdate. A tween captures its starting value when it is made and works out
 * later values from that and the share of time passed, so errors don't add up. It leaves the list
 * before its callback runs.
 */
#include "mordane/engine/objects/Tween.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/objects/World.h"

namespace Mordane::Engine {

namespace {

struct Running {
  int id;
  Ref<SceneObject> object;
  std::function<void(SceneObject&, float share)> apply;
  float seconds;
  std::function<void()> onDone;
  float passed = 0;
  bool isOver = false;
};

// Never freed, so that nothing the callbacks hold is destroyed after other statics.
std::vector<Running>& All() {
  static auto& all = *new std::vector<Running>;
  return all;
}

void Advance() {
  std::erase_if(All(), [](const Running& tween) { return !tween.object; });
  for (Running& tween : All()) {
    tween.passed += Time::delta;
    // With 2 seconds, 0.5 passed gives 0.25, and 2.1 is capped to 1. A length of zero gives 1 at
    // once, without a division. A move watcher called from here must not start or cancel tweens,
    // since the list is being walked.
    tween.apply(*tween.object, tween.seconds > 0 ? std::min(tween.passed / tween.seconds, 1.0f) : 1.0f);
    tween.isOver = tween.passed >= tween.seconds;
  }
  // One by one, since a callback may start and cancel other tweens, or destroy their objects.
  while (true) {
    const auto over = std::ranges::find(All(), true, &Running::isOver);
    if (over == All().end()) break;
    const Running ended = std::move(*over);
    All().erase(over);
    // An earlier callback in this loop may have destroyed the object.
    if (ended.object && ended.onDone) Guard("tween", ended.onDone);
  }
}

int Start(SceneObject& object, float seconds, std::function<void()> onDone,
          std::function<void(SceneObject&, float)> apply) {
  static int lastId = 0;
  // World keeps its steps even through Clear, so one registration is enough.
  if (lastId == 0) World::AddStep(World::Stage::Animators, Advance);
  All().push_back({++lastId, &object, std::move(apply), seconds, std::move(onDone)});
  return lastId;
}

}  // namespace

int Tween::MoveLocal(SceneObject& object, const Vector3& to, float seconds, std::function<void()> onDone) {
  return Start(object, seconds, std::move(onDone),
               [from = object.GetLocalPosition(), to](SceneObject& moved, float share) {
                 moved.SetLocalPosition(Lerp(from, to, share));
               });
}

int Tween::Move(SceneObject& object, const Vector3& to, float seconds, std::function<void()> onDone) {
  return Start(object, seconds, std::move(onDone), [from = object.GetPosition(), to](SceneObject& moved, float share) {
    moved.SetPosition(Lerp(from, to, share));
  });
}

int Tween::RotateAround(SceneObject& object, const Vector3& axis, float degrees, float seconds,
                        std::function<void()> onDone) {
  return Start(object, seconds, std::move(onDone),
               [from = object.localRotation, axis, degrees](SceneObject& turned, float share) {
                 // Multiplied on the right, so the axis is in the object's own space at the start.
                 // Scaling the angle allows more than one turn: 720 degrees at share 0.25 is 180.
                 turned.localRotation = from * Quaternion::AngleAxis(degrees * share, axis);
               });
}

SceneObject* Tween::GetObject(int id) {
  const auto found = std::ranges::find(All(), id, &Running::id);
  return found == All().end() ? nullptr : found->object.Get();
}

// Leaves the object where the last frame put it; an unknown id is ignored.
void Tween::Cancel(int id, bool callsOnDone) {
  const auto found = std::ranges::find(All(), id, &Running::id);
  if (found == All().end()) return;
  const Running cancelled = std::move(*found);
  All().erase(found);
  if (callsOnDone && cancelled.object && cancelled.onDone) Guard("tween", cancelled.onDone);
}

}  // namespace Mordane::Engine
