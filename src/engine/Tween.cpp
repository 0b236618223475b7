#include "engine/Tween.h"

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/World.h"

namespace engine {

namespace {

struct Running {
  int id;
  Ref<SceneObject> object;
  std::function<void(SceneObject&, float share)> apply;
  float seconds;
  std::function<void()> onDone;
  float passed = 0;
};

// Never freed: it holds callbacks, whose captures must not outlive the other statics.
std::vector<Running>& All() {
  static auto& all = *new std::vector<Running>;
  return all;
}

void Advance() {
  std::vector<Running> ended;
  std::erase_if(All(), [](const Running& tween) { return !tween.object; });
  for (Running& tween : All()) {
    tween.passed += Time::delta;
    tween.apply(*tween.object, tween.seconds > 0 ? std::min(tween.passed / tween.seconds, 1.0f) : 1.0f);
    if (tween.passed >= tween.seconds) ended.push_back(tween);
  }
  std::erase_if(All(), [](const Running& tween) { return tween.passed >= tween.seconds; });
  for (const Running& tween : ended)  // callbacks may start and cancel others
    if (tween.onDone) Guard("tween", tween.onDone);
}

int Start(SceneObject& object, float seconds, std::function<void()> onDone,
          std::function<void(SceneObject&, float)> apply) {
  static int lastId = 0;
  if (lastId == 0) World::AddStep(World::Stage::Animators, Advance);
  All().push_back({++lastId, &object, std::move(apply), seconds, std::move(onDone)});
  return lastId;
}

}  // namespace

int Tween::MoveLocal(SceneObject& object, const Vector3& to, float seconds, std::function<void()> onDone) {
  return Start(object, seconds, std::move(onDone), [from = object.localPosition, to](SceneObject& moved, float share) {
    moved.localPosition = Lerp(from, to, share);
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
                 turned.localRotation = from * Quaternion::AngleAxis(degrees * share, axis);
               });
}

SceneObject* Tween::GetObject(int id) {
  const auto found = std::ranges::find(All(), id, &Running::id);
  return found == All().end() ? nullptr : found->object.Get();
}

void Tween::Cancel(int id, bool callsOnDone) {
  const auto found = std::ranges::find(All(), id, &Running::id);
  if (found == All().end()) return;
  const Running cancelled = std::move(*found);
  All().erase(found);
  if (callsOnDone && cancelled.object && cancelled.onDone) Guard("tween", cancelled.onDone);
}

}  // namespace engine
