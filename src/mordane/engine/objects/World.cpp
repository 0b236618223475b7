/*
 * Runs the frames of the world. Step sets the time, delivers replies, and then calls the component
 * callbacks and the registered steps in a fixed order. A component passes through Enlist twice:
 * first it waits for its Start, then it enters one sorted list for each frame callback that it
 * overrides. Components that stop are only skipped until Tidy removes them, and destroyed things
 * wait in queues for EndDestroyed, so a walk never sees its list change. Clear empties the world
 * and resets the time for another run.
 */
#include "mordane/engine/objects/World.h"

#include "mordane/engine/Application.h"
#include "mordane/engine/Clock.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/net/Http.h"
#include "mordane/engine/objects/Scene.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/tasks/MainThread.h"
#include "mordane/engine/ui/InputDevices.h"

namespace Mordane::Engine {

namespace {

// The components that override one frame callback, in the order of their calls. The list does not change during a walk:
// a component that stops running leaves a gap, and a new one waits in `added`.
struct CallbackList {
  std::vector<Ref<Component>> members, added;
};
enum { Updates, LateUpdates, FixedUpdates, ListCount };  // in the order of the bits of Component::Hook

struct FrameStep {
  World::Stage stage;
  std::function<void()> run;
};

struct State {
  CallbackList lists[ListCount];
  // Set when a component stops running, so that Tidy searches the lists only when there is
  // something to remove.
  bool hasGaps = false;
  std::vector<Ref<Component>> starting;
  std::vector<Ref<SceneObject>> endedObjects;
  std::vector<Ref<Component>> endedComponents;
  std::vector<FrameStep> steps;
  double fixedTime = 0;  // passed, but not stepped yet
};

State& Get() {
  static State& state = *new State;  // never freed, so that nothing in it is destroyed after other statics
  return state;
}

void RunSteps(World::Stage stage) {
  // Goes by index and calls a copy, since a step may add further steps and so move the vector's
  // elements.
  for (size_t i = 0; i < Get().steps.size(); ++i)
    if (Get().steps[i].stage == stage) Guard("engine", std::function(Get().steps[i].run));
}

void TakeReplies() {
  MainThread::RunPosted();
  Http::Pump();
  TaskSteps::EndDelays();
}

void DropReplies() {
  TaskSteps::DropAll();
  Http::DropAll();
  MainThread::DropPosted();
}

}  // namespace

void World::AddStep(Stage stage, std::function<void()> step) { Get().steps.push_back({stage, std::move(step)}); }

void World::Enlist(Component& component) {
  if (!component.started) {
    // The flag keeps a component that is disabled and enabled again before its Start from being
    // queued twice.
    if (!std::exchange(component.waitsForStart, true)) Get().starting.push_back(&component);
    return;
  }
  component.running = true;
  for (int list = 0; list < ListCount; ++list) {
    const uint8_t hook = 1 << list;
    // Passes only a callback that is overridden and not listed yet. With hooks 5 and listedHooks
    // 1, the update list is skipped and the list for fixed updates (4) is taken. A component that
    // resumes before the next Tidy is still listed and keeps its place.
    if (!(component.hooks & ~component.listedHooks & hook)) continue;
    component.listedHooks |= hook;
    Get().lists[list].added.push_back(&component);
  }
}

void World::NoteGap() { Get().hasGaps = true; }
void World::QueueEnd(SceneObject& object) { Get().endedObjects.push_back(&object); }
void World::QueueEnd(Component& component) { Get().endedComponents.push_back(&component); }

// Brings the lists up to date, between two walks.
void World::Tidy() {
  const bool hadGaps = std::exchange(Get().hasGaps, false);
  for (int list = 0; list < ListCount; ++list) {
    auto& [members, added] = Get().lists[list];
    const auto dropGaps = [&](std::vector<Ref<Component>>& from) {
      std::erase_if(from, [&](const Ref<Component>& one) {
        if (one.Raw()->running) return false;
        // Without this, Enlist would take the component for listed and it would never get this
        // callback again.
        one.Raw()->listedHooks &= ~(1 << list);
        return true;
      });
    };
    if (hadGaps) {
      dropGaps(members);
      dropGaps(added);
    }
    if (added.empty()) continue;
    // The update order fills the top 16 bits of the key, shifted to be positive: -10 becomes 32758
    // and comes before 0, which becomes 32768. The creation count below it decides between equal
    // orders.
    const auto isBefore = [](const auto& a, const auto& b) { return a.Raw()->updateKey < b.Raw()->updateKey; };
    std::sort(added.begin(), added.end(), isBefore);
    std::vector<Ref<Component>> merged;
    merged.reserve(members.size() + added.size());
    std::merge(members.begin(), members.end(), added.begin(), added.end(), std::back_inserter(merged), isBefore);
    members = std::move(merged);
    added.clear();
  }
}

template <class F>
void World::Walk(int list, F callback) {
  Tidy();
  for (const Ref<Component>& member : Get().lists[list].members) {
    Component& component = *member.Raw();
    // An earlier callback of this walk may have stopped the component.
    if (component.running) Guard([&] { return component.Label(); }, [&] { callback(component); });
  }
}

void World::RunStarts() {
  auto& starting = Get().starting;
  for (size_t i = 0; i < starting.size(); ++i) {  // a Start may add others
    // Holds its own reference, since the vector may move its elements when a Start adds to it.
    const Ref<Component> held = starting[i];
    Component& component = *held.Raw();
    component.waitsForStart = false;
    if (!component.IsActiveAndEnabled()) continue;  // it is enlisted again once it is active and enabled
    // Set before the call, so that a Start which disables and enables its own component does not
    // queue a second Start.
    component.started = true;
    component.Call(&Component::Start);
    if (component.hasRunOnEnable && component.IsActiveAndEnabled()) Enlist(component);
  }
  starting.clear();
}

// Repeats until nothing is left, since callbacks may destroy and create further objects.
void World::EndDestroyed() {
  State& state = Get();
  for (size_t object = 0, component = 0;;) {
    // Components go first, also those that a callback has just queued; the next object has its
    // turn only when none is left. Both queues are cleared only after the loop, so the indices
    // stay valid while they grow.
    if (component < state.endedComponents.size()) {
      const Ref<Component> ended = state.endedComponents[component++];
      ended.Raw()->RunDestroyCallbacks();
      std::erase_if(ended.Raw()->GetSceneObject().components,
                    [&](const auto& one) { return one.Raw() == ended.Raw(); });
    } else if (object < state.endedObjects.size()) {
      const Ref<SceneObject> ended = state.endedObjects[object++];
      ended.Raw()->RunDestroyCallbacks();
    } else {
      break;
    }
  }
  state.endedComponents.clear();
  state.endedObjects.clear();
  // Makes the lists let go of stopped components before the bin is emptied.
  Tidy();
  Counted::EmptyBin();
}

void World::Step(float realSeconds) {
  State& state = Get();
  ++Time::frame;
  Time::unscaledDelta = realSeconds;
  Time::delta = realSeconds * Time::scale;
  Time::unscaledTime += static_cast<double>(Time::unscaledDelta);
  Time::time += static_cast<double>(Time::delta);
  Clock::Advance(realSeconds);

  // Comes after the time is set, so that replies and input steps already see the values of this
  // frame.
  TakeReplies();
  RunSteps(Stage::Input);
  constexpr double fixedDelta = static_cast<double>(Time::FixedDelta), rounding = 1e-6;
  // Takes as many whole steps as fit and keeps the rest: with a step of 0.02, a total of 0.05
  // gives two steps and leaves 0.01. The tolerance lets a total that rounding left just below a
  // step count as one. At time scale 0 nothing is added.
  for (state.fixedTime += static_cast<double>(Time::delta); state.fixedTime + rounding >= fixedDelta;
       state.fixedTime -= fixedDelta) {
    Walk(FixedUpdates, [](Component& component) { component.FixedUpdate(); });
    RunSteps(Stage::FixedStep);
  }
  RunSteps(Stage::PathAgents);
  // After the fixed steps, so a new component gets its Start and first Update before any
  // FixedUpdate.
  RunStarts();
  Walk(Updates, [](Component& component) { component.Update(); });
  RunSteps(Stage::Animators);
  RoutineSteps::Resume();
  Walk(LateUpdates, [](Component& component) { component.LateUpdate(); });
  RunSteps(Stage::CameraBlend);
  RunSteps(Stage::Render);
  RoutineSteps::ResumeAtEndOfFrame();
  EndDestroyed();
}

void World::Clear() {
  Application::onQuit.Notify("quit");
  isEnding = true;
  DropReplies();
  RoutineSteps::StopAll();
  // Destroy callbacks may create objects, but not for ever.
  for (int round = 0; round < 10; ++round) {
    Scene::UnloadAll();
    for (const Ref<SceneObject>& kept : SceneObject::Roots()) kept->Destroy();
    EndDestroyed();
    if (SceneObject::Roots().empty()) break;
  }
  // Destroy callbacks may have started routines since the first call.
  RoutineSteps::StopAll();
  RunSteps(Stage::Clear);
  DropReplies();  // what the destroy callbacks began
  Clock::Reset();
  // The registered steps are kept, since code such as Tween adds its step only once.
  State& state = Get();
  InputDevices::Clear();
  state.starting.clear();
  state.fixedTime = 0;
  Time::delta = Time::unscaledDelta = 0;
  Time::time = Time::unscaledTime = 0;
  Time::scale = 1;
  Time::frame = 0;
  Application::simulatesPhysics = false;
  Counted::EmptyBin();
  isEnding = false;
}

SCRIPT_CLASS(Time, COMPUTED("delta", [] { return Time::delta; }),
             COMPUTED("unscaledDelta", [] { return Time::unscaledDelta; }), COMPUTED("time", [] { return Time::time; }),
             COMPUTED("unscaledTime", [] { return Time::unscaledTime; }), COMPUTED("scale", [] { return Time::scale; }),
             COMPUTED("frame", [] { return Time::frame; }))

}  // namespace Mordane::Engine
