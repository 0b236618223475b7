#include "mordane/engine/objects/Animator.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/objects/World.h"

namespace Mordane::Engine {

const AnimatorState* AnimatorController::Find(int stateHash) const {
  const auto found = std::ranges::find(states, stateHash, [](const auto& state) { return NameHash(state.name); });
  return found == states.end() ? nullptr : &*found;
}

// The callbacks may play, hide or destroy animators, so they run after all animators have stepped.
static std::vector<std::function<void()>>& DueCalls() {
  static auto& calls = *new std::vector<std::function<void()>>;
  return calls;
}

std::vector<Animator*>& Animator::Enabled() {
  static auto& animators = []() -> auto& {
    World::AddStep(World::Stage::Animators, [] {
      for (Animator* animator : Enabled())
        if (animator->IsActiveAndEnabled()) animator->Step();
      for (const auto& call : std::exchange(DueCalls(), {})) Guard("animation", call);
    });
    return *new std::vector<Animator*>;  // never freed: animators may outlive other statics
  }();
  return animators;
}

void Animator::Awake() {
  if (layers.empty() && controller && !controller->states.empty()) layers[0] = {controller->states.front()};
}
void Animator::OnEnable() { Enabled().push_back(this); }
void Animator::OnDisable() { std::erase(Enabled(), this); }
void Animator::StartAnew() {
  authored.Restore(alwaysAnimates, usesUnscaledTime);
  layers.clear();
  integers.clear();
  Awake();
}

void Animator::Play(int stateHash, int layer, float offset) {
  const AnimatorState* state = controller ? controller->Find(stateHash) : nullptr;
  if (state) Begin(layer, *state, offset * state->length);
}

void Animator::Begin(int layer, const AnimatorState& state, float time) {
  Layer& playing = layers[layer];
  if (!playing.begins) QueueCallbacks(playing.state, &StateBehaviour::OnStateExit);
  playing = {state, time};
}

void Animator::QueueCallbacks(const AnimatorState& state, void (StateBehaviour::*moment)(Animator&)) {
  for (const Ref<StateBehaviour>& behaviour : state.behaviours)
    DueCalls().push_back([self = Ref(this), behaviour, moment] {
      if (self && behaviour) (*behaviour.*moment)(*self);
    });
}

void Animator::QueueEvents(const AnimatorState& state, float from, float to) {
  for (const AnimationEvent& event : state.events) {
    if (event.time < from || event.time >= to) continue;
    DueCalls().push_back([self = Ref(this), event] {
      if (!self) return;
      for (const Ref<Component>& component : self->GetSceneObject().GetComponents())
        if (auto* receiver = dynamic_cast<AnimationEventReceiver*>(component.Get())) receiver->OnAnimationEvent(event);
    });
  }
}

int Animator::GetState(int layer) const {
  const auto found = layers.find(layer);
  return found == layers.end() ? 0 : NameHash(found->second.state.name);
}
float Animator::GetTime(int layer) const {
  const auto found = layers.find(layer);
  return found == layers.end() ? 0 : found->second.time;
}

int Animator::GetInteger(int parameterHash) const {
  const auto found = integers.find(parameterHash);
  return found == integers.end() ? 0 : found->second;
}

void Animator::SetInteger(int parameterHash, int value) {
  const int old = std::exchange(integers[parameterHash], value);
  if (parameterHash != Action || old == value || !controller) return;
  const bool leads =
      std::ranges::any_of(controller->transitions, [&](const auto& one) { return one.from == old && one.to == value; });
  const auto state = std::ranges::find(controller->states, value, &AnimatorState::actionType);
  if (leads && state != controller->states.end()) Begin(state->layer, *state);
}

void Animator::Enter(Layer& playing) {
  playing.begins = false;
  if (playing.state.actionType) integers[Action] = *playing.state.actionType;
  QueueCallbacks(playing.state, &StateBehaviour::OnStateEnter);
}

void Animator::Step() {
  const float delta = speed * (usesUnscaledTime ? Time::unscaledDelta : Time::delta);
  for (auto& [layer, playing] : layers) {
    const AnimatorState& state = playing.state;
    if (playing.begins) {
      Enter(playing);
      continue;
    }
    const float before = std::exchange(playing.time, playing.time + delta);
    const bool isOver = state.length > 0 && playing.time >= state.length;
    QueueEvents(state, before, isOver ? std::numeric_limits<float>::infinity() : playing.time);
    if (!isOver) continue;
    playing.time = std::fmod(playing.time, state.length);
    if (const AnimatorState* next = controller ? controller->Find(NameHash(state.exit)) : nullptr) {
      Begin(layer, *next, playing.time);
      Enter(playing);  // it plays on in the next frame
    }
    QueueEvents(playing.state, 0, playing.time);
  }
}

}  // namespace Mordane::Engine
