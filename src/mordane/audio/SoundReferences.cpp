#include "mordane/audio/SoundReferences.h"

#include "mordane/audio/KelvAudioManager.h"

namespace Mordane {

uint32_t SmartEvent::Post(SceneObject& emitter) const {
  return IsValid() ? KelvAudioManager::PostEvent(GetId(), &emitter) : 0;
}

uint32_t SmartEvent::Post(SceneObject& emitter, uint32_t flags, SoundEngine::NoticeCallback onNotice) const {
  return IsValid() ? KelvAudioManager::PostEvent(GetId(), &emitter, flags, std::move(onNotice)) : 0;
}

void SmartEvent::ExecuteAction(SceneObject& emitter, SoundAction action, int milliseconds, FadeCurve curve) const {
  if (IsValid()) Verify(KelvAudioManager::ExecuteActionOnEvent(GetId(), action, &emitter, milliseconds, curve));
}

void SmartEvent::PostMIDI(SceneObject& emitter, std::span<const MidiPost> posts, size_t count) const {
  if (IsValid()) SoundEngine::PostMidi(GetId(), &emitter, posts.first(std::min(count, posts.size())));
}

void SmartEvent::StopMIDI(SceneObject* emitter) const {
  if (IsValid()) SoundEngine::StopMidi(GetId(), emitter);
}

void SmartEventEx::StopEx(SceneObject& emitter) const {
  if (StopOnDisable) Stop(emitter, static_cast<int>(std::min(std::max(0.0f, FadeOutTime * 1000), 10000.0f)));
}

void SmartSwitch::SetValue(SceneObject& emitter) const {
  if (IsValid()) Verify(KelvAudioManager::SetSwitch(SoundEngine::IdOf(group), GetId(), &emitter));
}

}  // namespace Mordane
