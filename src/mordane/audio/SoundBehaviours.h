#pragma once
#include "mordane/audio/SoundReferences.h"
#include "mordane/engine/objects/Animator.h"

// Sounds that effects and animations make by themselves. Those of widgets are in UISounds.h.
namespace Mordane {

// Base of the components that play sounds on their own object.
class SoundBehaviour : public Component {
 public:
  template <class Events>
  static void PostEvents(const Events& events, SceneObject& emitter) {
    for (const SmartEvent& event : events) event.Post(emitter);
  }
  static void StopEvents(const std::vector<SmartEvent>& events, SceneObject& emitter);
  static void StopEventsEx(const std::vector<SmartEventEx>& events, SceneObject& emitter);
};
DESCRIBE(SoundBehaviour)

// Plays sounds while an effect is shown.
class FXSound : public SoundBehaviour {
 public:
  std::vector<SmartEventEx> EnabledEvents;
  std::vector<SmartEvent> DisabledEvents;  // stopped, not posted, when the effect is hidden
  float TimeDelay = 0;                     // seconds of game time before EnabledEvents are posted

  void OnEnable() override;
  void OnDisable() override;

 private:
  Routine EmitFXSound();

  RoutineHandle delay;
};
DESCRIBE(FXSound, EnabledEvents, DisabledEvents, TimeDelay)

// Plays the sounds that a "PlayAnimationSound" animation event names in its text, such as "step|pant".
class AnimationEventSound : public SoundBehaviour, public AnimationEventReceiver {
 public:
  void OnAnimationEvent(const AnimationEvent& event) override;
  void PlayAnimationSound(const AnimationEvent& event);
};
DESCRIBE(AnimationEventSound)

// A behaviour of an animator state. Plays sounds on the animated object when the state is entered and left.
struct AnimationSoundBehaviour : StateBehaviour {
  std::vector<SmartEvent> EnterEvents, ExitEvents;
  std::vector<SmartSwitch> Switches;  // set on entering, after EnterEvents are posted

  void OnStateEnter(Animator& animator) override;
  void OnStateExit(Animator& animator) override;
};
DESCRIBE(AnimationSoundBehaviour, EnterEvents, ExitEvents, Switches)

}  // namespace Mordane
