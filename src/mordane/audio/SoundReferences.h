#pragma once
#include "mordane/engine/sound/SoundComponents.h"
#include "mordane/foundation/Modules.h"

// References to sounds that designers name in scenes, templates and sequences. One without a name does nothing.
namespace Mordane {

struct SmartEvent : SoundReference {
  // Returns the playing id, or 0 if nothing plays.
  uint32_t Post(SceneObject& emitter) const;
  uint32_t Post(SceneObject& emitter, uint32_t flags, SoundEngine::NoticeCallback onNotice) const;
  void Stop(SceneObject& emitter, int milliseconds = 0, FadeCurve curve = FadeCurve::Linear) const {
    ExecuteAction(emitter, SoundAction::Stop, milliseconds, curve);
  }
  void ExecuteAction(SceneObject& emitter, SoundAction action, int milliseconds, FadeCurve curve) const;
  void PostMIDI(SceneObject& emitter, std::span<const MidiPost> posts, size_t count = SIZE_MAX) const;
  void StopMIDI(SceneObject* emitter = nullptr) const;  // on all emitters if null
};
DESCRIBE(SmartEvent)

struct SmartEventEx : SmartEvent {
  bool StopOnDisable = false;
  float FadeOutTime = 0.2f;  // in seconds, at most 10

  void StopEx(SceneObject& emitter) const;  // fades the sound out if StopOnDisable is set
};
DESCRIBE(SmartEventEx, StopOnDisable, FadeOutTime)

// One value of a switch: {"group": "ground", "name": "grass"}.
struct SmartSwitch : SoundReference {
  std::string group;

  bool IsValid() const { return SoundReference::IsValid() && !group.empty(); }
  void SetValue(SceneObject& emitter) const;
};
DESCRIBE(SmartSwitch, group)

}  // namespace Mordane
