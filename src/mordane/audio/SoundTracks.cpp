#include "mordane/audio/SoundTracks.h"

#include "mordane/audio/KelvAudioManager.h"

namespace Mordane {

namespace {

// Collects the actions of a frame while the frame is prepared, and carries them out when it is processed.
class SoundEventPlayableBehaviour final : public ClipBehaviour {
 public:
  SoundEventPlayableBehaviour(const SoundEventPlayable& asset, SceneObject& emitter)
      : clip(asset), eventObject(&emitter) {}

  void OnBehaviourPlay(const ClipFrame& frame) override {
    if (!ShouldPlay(frame)) return;
    requiredActions |= Playback;
    if (frame.isScrubbing) {
      wasScrubbingAndRequiresRetrigger = true;
      requiredActions |= DelayedStop;
    } else if (GetProportionalTime(frame) > 0.05f) {
      requiredActions |= Seek;
    }
    CheckForFades(frame);
  }

  void PrepareFrame(const ClipFrame& frame) override {
    if (frame.isScrubbing && ShouldPlay(frame)) {
      requiredActions |= Seek;
      if (IsEventPlaying()) return;
      requiredActions |= Playback | DelayedStop;
      CheckForFades(frame);
    } else if (!IsEventPlaying() && !(requiredActions & Playback)) {
      requiredActions |= Retrigger;
      CheckForFades(frame);
    } else {
      CheckForFadeOut(frame);
    }
  }

  void ProcessFrame(const ClipFrame& frame) override {
    const int actions = std::exchange(requiredActions, None);
    if (!eventObject) return;
    if (actions & Playback && PostEvent()) {
      currentDurationProportion = 1;
      previousEventStartTime = 0;
    }
    if (actions & Seek) SeekToTime(frame);
    if (actions & Retrigger && (clip.retriggerEvent || wasScrubbingAndRequiresRetrigger)) {
      wasScrubbingAndRequiresRetrigger = false;
      if (PostEvent()) {
        currentDurationProportion = 1 - SeekToTime(frame);
        previousEventStartTime = frame.time;
      }
    }
    if (actions & DelayedStop) StopEvent(SnippetMilliseconds);
    if (actions & FadeIn && !fadeinTriggered) {
      const float seconds = std::max(clip.owningClip.easeIn, clip.owningClip.blendIn) - frame.time;
      if (seconds > 0) {
        fadeinTriggered = true;
        Execute(SoundAction::Pause, 0, clip.blendOutCurve);
        Execute(SoundAction::Resume, seconds, clip.blendInCurve);
      }
    }
    if (actions & FadeOut && !std::exchange(fadeoutTriggered, true))
      Execute(SoundAction::Stop, frame.duration - frame.time, clip.blendOutCurve);
  }

  void OnBehaviourPause() override {
    wasScrubbingAndRequiresRetrigger = false;
    if (eventObject && clip.StopEventAtClipEnd) StopEvent(0);
  }

 private:
  enum Actions { None = 0, Playback = 1, Retrigger = 2, DelayedStop = 4, Seek = 8, FadeIn = 16, FadeOut = 32 };
  static constexpr float Unknown = SoundEventPlayable::Unknown;
  static constexpr int SnippetMilliseconds = 100;  // how long a sound is heard while scrubbing

  bool IsEventPlaying() const { return playingID != 0; }
  bool HasOneLength() const {
    return clip.eventDurationMax == clip.eventDurationMin && clip.eventDurationMax != Unknown;
  }
  float GetLength(const ClipFrame& frame) const {
    return HasOneLength() ? clip.eventDurationMax : currentDuration == Unknown ? frame.duration : currentDuration;
  }
  float GetEventTime(const ClipFrame& frame) const {
    return frame.time - (HasOneLength() ? 0 : previousEventStartTime);
  }
  float GetProportionalTime(const ClipFrame& frame) const {
    return std::fmod(GetEventTime(frame), GetLength(frame)) / GetLength(frame);
  }

  bool ShouldPlay(const ClipFrame& frame) const {
    if (frame.previousTime == 0 && std::abs(frame.time) > 1) return false;  // a jump far into the clip
    return clip.retriggerEvent || GetEventTime(frame) < GetLength(frame);
  }

  void CheckForFades(const ClipFrame& frame) {
    if (frame.time < std::max(clip.owningClip.blendIn, clip.owningClip.easeIn)) requiredActions |= FadeIn;
    CheckForFadeOut(frame);
  }
  void CheckForFadeOut(const ClipFrame& frame) {
    if (frame.duration - frame.time <= std::max(clip.owningClip.blendOut, clip.owningClip.easeOut))
      requiredActions |= FadeOut;
  }

  bool PostEvent() {
    fadeinTriggered = fadeoutTriggered = false;
    constexpr uint32_t notices = KelvAudioEventCallbackType::EndOfEvent | KelvAudioEventCallbackType::Duration;
    playingID = clip.soundEvent.Post(*eventObject, notices,
                                     [self = Ref(this)](const SoundNotice& notice) { self->OnNotice(notice); });
    return IsEventPlaying();
  }

  void OnNotice(const SoundNotice& notice) {
    if (notice.playingId != playingID) return;  // from the previous round of a looping sequence
    if (notice.kind == SoundNotice::Duration) {
      currentDuration = notice.milliseconds * currentDurationProportion / 1000;
    } else {
      playingID = 0;
      fadeinTriggered = fadeoutTriggered = false;
    }
  }

  // Returns the share of the event that was skipped.
  float SeekToTime(const ClipFrame& frame) {
    const float share = GetProportionalTime(frame);
    if (!(share < 1) || !IsEventPlaying()) return 0;
    SoundEngine::Seek(clip.soundEvent.GetId(), eventObject.Get(), share);
    return share;
  }

  void StopEvent(int milliseconds) {
    if (IsEventPlaying()) clip.soundEvent.Stop(*eventObject, milliseconds);
  }
  void Execute(SoundAction action, float seconds, FadeCurve curve) {
    clip.soundEvent.ExecuteAction(*eventObject, action, static_cast<int>(std::min(seconds, 1e6f) * 1000), curve);
  }

  const SoundEventPlayable clip;
  const Ref<SceneObject> eventObject;
  uint32_t playingID = 0;
  float currentDuration = Unknown;      // seconds of the event that remained after its seek
  float currentDurationProportion = 1;  // that remainder as a share of the event
  float previousEventStartTime = 0;     // clip time of the last retrigger
  int requiredActions = None;
  bool fadeinTriggered = false, fadeoutTriggered = false;
  bool wasScrubbingAndRequiresRetrigger = false;
};

class SoundSwitchPlayableBehaviour final : public ClipBehaviour {
 public:
  SoundSwitchPlayableBehaviour(const SmartSwitch& value, SceneObject& emitter)
      : soundSwitch(value), eventObject(&emitter) {}

  void OnBehaviourPlay(const ClipFrame&) override { isDue = true; }
  void ProcessFrame(const ClipFrame&) override {
    if (std::exchange(isDue, false) && eventObject) soundSwitch.SetValue(*eventObject);
  }

 private:
  const SmartSwitch soundSwitch;
  const Ref<SceneObject> eventObject;
  bool isDue = false;
};

}  // namespace

Ref<ClipBehaviour> SoundEventPlayable::CreatePlayable(SceneObject& owner) const {
  return New<SoundEventPlayableBehaviour>(*this, emitterObjectRef ? *emitterObjectRef : owner);
}

Ref<ClipBehaviour> SoundSwitchPlayable::CreatePlayable(SceneObject& owner) const {
  return New<SoundSwitchPlayableBehaviour>(soundSwitch, emitterObjectRef ? *emitterObjectRef : owner);
}

void SoundEventTrack::CreateTrackMixer() {
  for (const SequenceClip& clip : clips)
    if (auto* asset = dynamic_cast<SoundEventPlayable*>(clip.asset.Get())) asset->owningClip = clip;
}

}  // namespace Mordane
