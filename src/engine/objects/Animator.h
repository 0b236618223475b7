#pragma once
#include "engine/NameHash.h"
#include "engine/objects/SceneObject.h"

namespace engine {

class Animator;

// What a state does besides playing its clip. Both come after the updates of a frame.
struct StateBehaviour : Counted {
  virtual void OnStateEnter(Animator&) {}
  virtual void OnStateExit(Animator&) {}
};
DESCRIBE(StateBehaviour)

// A moment of a clip, of which the components on the animated object hear.
struct AnimationEvent {
  float time = 0;        // in seconds
  std::string function;  // which of their operations is meant
  std::string text;
};
DESCRIBE(AnimationEvent, time, function, text)

// A second base of the components that want to hear them.
struct AnimationEventReceiver {
  virtual void OnAnimationEvent(const AnimationEvent& event) = 0;

 protected:
  ~AnimationEventReceiver() = default;
};

// One animation of a model, or a pose that it holds.
struct AnimatorState {
  std::string name;
  float length = 0;               // of its clip, in seconds; 0: it has no clip
  std::optional<int> actionType;  // the parameter "action" gets this value when the state begins
  std::string exit;               // the state that follows when the clip is over; none: the clip begins again
  int layer = 0;                  // on which a transition begins it
  std::vector<Ref<StateBehaviour>> behaviours = {};
  std::vector<AnimationEvent> events = {};
};
DESCRIBE(AnimatorState, name, length, actionType, exit, layer, behaviours, events)

// When "action" changes from one value to the other, the state with the new value begins by itself.
struct AnimatorTransition {
  int from = 0, to = 0;
};
DESCRIBE(AnimatorTransition, from, to)

// What a model can play. The first state begins when the model appears.
struct AnimatorController : Counted {
  const AnimatorState* Find(int stateHash) const;  // by the hash of its name

  std::vector<AnimatorState> states;
  std::vector<AnimatorTransition> transitions;  // [[1, 2], [2, 1]]
};
DESCRIBE(AnimatorController, states, transitions)

// Plays the states of a controller, one on each layer, after the updates of each frame. States and parameters are told
// by the hashes of their names. Bones stay where they are: only what plays, and how far it has come, is known.
class Animator : public Component {
 public:
  static constexpr int Action = NameHash("action");  // the parameter that tells which state plays

  // From `offset` on, a share of its clip. Nothing when the controller has no such state.
  void Play(int stateHash, int layer = 0, float offset = 0);
  int GetState(int layer = 0) const;   // its hash, or 0
  float GetTime(int layer = 0) const;  // seconds of its clip that have been played

  int GetInteger(int parameterHash) const;  // 0 until it is set
  void SetInteger(int parameterHash, int value);

  Ref<AnimatorController> controller;
  float speed = 1;
  bool alwaysAnimates = false;  // also while no camera sees the model
  bool usesUnscaledTime = false;

  void Awake() override;
  void OnEnable() override;
  void OnDisable() override;  // goes on from there when it is enabled again

 private:
  struct Layer {
    AnimatorState state;  // a copy: scripts may replace the controller
    float time = 0;
    bool begins = true;  // its first step comes
  };
  static std::vector<Animator*>& Enabled();
  void Begin(int layer, const AnimatorState& state, float time = 0);
  void Step();
  void Tell(const AnimatorState& state, void (StateBehaviour::*moment)(Animator&));
  void TellEvents(const AnimatorState& state, float from, float to);

  std::map<int, Layer> layers;
  std::unordered_map<int, int> integers;
};
DESCRIBE(Animator, controller, speed, alwaysAnimates, usesUnscaledTime)

}  // namespace engine
