#pragma once
#include "mordane/audio/SoundReferences.h"
#include "mordane/engine/sound/Sequencer.h"

// Sound in authored sequences. A clip without an emitter sounds on the object of its sequencer.
namespace Mordane {

// A clip that plays an event while it lasts, and fades the event as the clip eases or blends.
struct SoundEventPlayable : ClipAsset {
  static constexpr float Unknown = -1;

  SmartEvent soundEvent;
  FadeCurve blendInCurve = FadeCurve::Linear, blendOutCurve = FadeCurve::Linear;
  Ref<SceneObject> emitterObjectRef;
  float eventDurationMax = Unknown, eventDurationMin = Unknown;  // seconds; equal if the event's length is fixed
  bool retriggerEvent = false;                                   // posts the event again if it ends before the clip
  bool StopEventAtClipEnd = true;
  ClipPlace owningClip;  // set by its track

  Ref<ClipBehaviour> CreatePlayable(SceneObject& owner) const override;
};
DESCRIBE(SoundEventPlayable, soundEvent, blendInCurve, blendOutCurve, emitterObjectRef, eventDurationMax,
         eventDurationMin, retriggerEvent, StopEventAtClipEnd)

struct SoundEventTrack : SequenceTrack {
  void CreateTrackMixer() override;
};
DESCRIBE(SoundEventTrack)

// A clip that sets a switch, once each time it begins.
struct SoundSwitchPlayable : ClipAsset {
  SmartSwitch soundSwitch;
  Ref<SceneObject> emitterObjectRef;

  Ref<ClipBehaviour> CreatePlayable(SceneObject& owner) const override;
};
DESCRIBE(SoundSwitchPlayable, soundSwitch, emitterObjectRef)

struct SoundSwitchTrack : SequenceTrack {};
DESCRIBE(SoundSwitchTrack)

}  // namespace Mordane
