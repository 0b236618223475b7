#pragma once
#include "mordane/engine/NameHash.h"
#include "mordane/engine/objects/Reusable.h"
#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

class Animator;

// What a state does besides playing its clip. Both callbacks run after the updates of a frame.
struct StateBehaviour : Counted {
  virtual void OnStateEnter(Animator&) {}
  virtual void OnStateExit(Animator&) {}
};
DESCRIBE(StateBehaviour)

// A moment of a clip that is reported to the components of the animated object.
struct AnimationEvent {
  float time = 0;        // in seconds
  std::string function;  // the operation that the receiver should run
  std::string text;
};
DESCRIBE(AnimationEvent, time, function, text)

// Second base class of the components that receive animation events.
struct AnimationEventReceiver {
  virtual void OnAnimationEvent(const AnimationEvent& event) = 0;

 protected:
  ~AnimationEventReceiver() = default;
};

// One animation of a model, or a pose that it holds.
struct AnimatorState {
  std::string name;
  float length = 0;               // of its clip, in seconds; 0 means that it has no clip
  std::optional<int> actionType;  // the parameter "action" gets this value when the state begins
  std::string exit;               // name of the state that follows when the clip is over; if empty, the clip repeats
  int layer = 0;                  // the layer on which a transition starts it
  std::vector<Ref<StateBehaviour>> behaviours = {};
  std::vector<AnimationEvent> events = {};
};
DESCRIBE(AnimatorState, name, length, actionType, exit, layer, behaviours, events)

// When "action" changes from `from` to `to`, the state with the new value starts by itself.
struct AnimatorTransition {
  int from = 0, to = 0;
};
DESCRIBE(AnimatorTransition, from, to)

// The states that a model can play. The first one starts when the model appears.
struct AnimatorController : Counted {
  const AnimatorState* Find(int stateHash) const;  // by the hash of its name; null if unknown

  std::vector<AnimatorState> states;
  std::vector<AnimatorTransition> transitions;  // may be given as pairs: [[1, 2], [2, 1]]
};
DESCRIBE(AnimatorController, states, transitions)

// Plays the animations of a model: the states of its controller, one on each layer. Bones do not move: only the current
// state and its time are known.
//
// It steps after the updates of each frame. States and parameters are identified by the hashes of their names.
class Animator : public Component, public Reusable {
 public:
  static constexpr int Action = NameHash("action");  // the parameter that tells which state plays

  // Starts a state at `offset`, a fraction of its clip. Does nothing if the controller has no such state.
  void Play(int stateHash, int layer = 0, float offset = 0);
  int GetState(int layer = 0) const;   // hash of the current state, or 0
  float GetTime(int layer = 0) const;  // how many seconds of its clip have been played

  int GetInteger(int parameterHash) const;  // 0 until it is set
  void SetInteger(int parameterHash, int value);

  Ref<AnimatorController> controller;
  float speed = 1;              // 1 is the normal speed
  bool alwaysAnimates = false;  // also while no camera sees the model
  bool usesUnscaledTime = false;

  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;  // when enabled again, it goes on from there
  void StartAnew() override;

 private:
  struct Layer {
    AnimatorState state;  // a copy: scripts may replace the controller
    float time = 0;
    bool begins = true;  // its first step is still to come
  };
  static std::vector<Animator*>& Enabled();
  void Begin(int layer, const AnimatorState& state, float time = 0);
  void Enter(Layer& playing);
  void Step();
  void QueueCallbacks(const AnimatorState& state, void (StateBehaviour::*moment)(Animator&));
  void QueueEvents(const AnimatorState& state, float from, float to);

  std::map<int, Layer> layers;
  std::unordered_map<int, int> integers;
  AuthoredFields<bool, bool> authored;
};
DESCRIBE(Animator, controller, speed, alwaysAnimates, usesUnscaledTime)

}  // namespace Mordane::Engine
