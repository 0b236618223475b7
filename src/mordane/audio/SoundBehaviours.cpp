#include "mordane/audio/SoundBehaviours.h"

#include "mordane/audio/KelvAudioManager.h"
#include "mordane/engine/Log.h"

namespace Mordane {

void SoundBehaviour::StopEvents(const std::vector<SmartEvent>& events, SceneObject& emitter) {
  for (const SmartEvent& event : events) event.Stop(emitter);
}

void SoundBehaviour::StopEventsEx(const std::vector<SmartEventEx>& events, SceneObject& emitter) {
  for (const SmartEventEx& event : events) event.StopEx(emitter);
}

void FXSound::OnEnable() { delay = StartRoutine(EmitFXSound()); }

Routine FXSound::EmitFXSound() {
  if (TimeDelay > 0) co_await Seconds(TimeDelay);
  PostEvents(EnabledEvents, GetSceneObject());
}

void FXSound::OnDisable() {
  delay.Stop();  // it would go on if only the component is switched off
  StopEventsEx(EnabledEvents, GetSceneObject());
  StopEvents(DisabledEvents, GetSceneObject());
}

void AnimationEventSound::OnAnimationEvent(const AnimationEvent& event) {
  if (event.function == "PlayAnimationSound") PlayAnimationSound(event);
}

void AnimationEventSound::PlayAnimationSound(const AnimationEvent& event) {
  for (size_t begin = 0; begin <= event.text.size();) {
    const std::string name = event.text.substr(begin, event.text.find('|', begin) - begin);
    KelvAudioManager::PostEvent(name, &GetSceneObject());
    LogInformation("PlayAnimationSound:" + name);
    begin += name.size() + 1;
  }
}

void AnimationSoundBehaviour::OnStateEnter(Animator& animator) {
  SoundBehaviour::PostEvents(EnterEvents, animator.GetSceneObject());
  for (const SmartSwitch& value : Switches) value.SetValue(animator.GetSceneObject());
}

void AnimationSoundBehaviour::OnStateExit(Animator& animator) {
  SoundBehaviour::PostEvents(ExitEvents, animator.GetSceneObject());
}

}  // namespace Mordane
