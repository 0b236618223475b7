/*
 * Steps the enabled sequences and tells the behaviours of their clips when they begin, go on and
 * are left. Build makes the behaviours when they are first needed, Show compares the time with the
 * place of each clip, and Stop drops the behaviours, so that the next Build makes new ones. A
 * behaviour may call back into its sequence, so `running` can become empty during any call to one.
 */
#include "mordane/engine/sound/Sequencer.h"

#include "mordane/engine/Log.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/objects/World.h"

namespace Mordane::Engine {

static std::vector<Ref<Sequencer>>& Enabled() {
  static auto& sequencers = *new std::vector<Ref<Sequencer>>;  // never freed: they may outlive other statics
  return sequencers;
}

void Sequencer::OnEnable() {
  static const auto stepAll = [] {
    // Goes through a copy, since a step may enable or disable sequencers. The check skips one that
    // was disabled earlier in the same pass.
    for (const Ref<Sequencer>& one : std::vector(Enabled()))
      if (one && one->IsActiveAndEnabled()) Guard([&] { return one.Raw()->Label(); }, [&] { one->Step(); });
  };
  [[maybe_unused]] static const bool joined = (World::AddStep(World::Stage::Animators, stepAll), true);
  Enabled().push_back(this);
  if (playsOnEnable) Play();
}

void Sequencer::OnDisable() {
  std::erase_if(Enabled(), [&](const Ref<Sequencer>& one) { return one.Raw() == this; });
  Stop();
}

// If it is already playing, `begins` stays as it was, so no frame loses its time step.
void Sequencer::Play() { begins |= !std::exchange(isPlaying, true); }

void Sequencer::Pause() {
  isPlaying = false;
  LeaveAll();
}

void Sequencer::Stop() {
  // Pause comes first, while `running` still has the behaviours that must be told.
  Pause();
  running.clear();
  time = 0;
}

void Sequencer::Evaluate(float at) {
  time = at;
  Build();
  Show();
}

void Sequencer::Build() {
  if (!running.empty()) return;
  for (const Ref<SequenceTrack>& track : tracks) {
    if (!track) continue;
    track->CreateTrackMixer();
    for (const SequenceClip& clip : track->clips)
      if (clip.asset) running.push_back({clip, clip.asset->CreatePlayable(GetSceneObject())});
  }
}

void Sequencer::Step() {
  if (!isPlaying) return;
  Build();
  if (!std::exchange(begins, false)) time += Time::delta;
  float length = 0;
  for (const RunningClip& clip : running) length = std::max(length, clip.place.start + clip.place.duration);
  if (time >= length) {
    if (!loops || length <= 0) return Stop();
    // With a length of 4, a time of 4.1 becomes 0.1. LeaveAll then makes the clips there begin
    // anew, even one that was current until now.
    time = std::fmod(time, length);
    LeaveAll();
  }
  Show();
}

// The loops use indices, since a behaviour may stop the sequence.
void Sequencer::Show() {
  struct Shown {
    size_t index;
    // Keeps the behaviour alive if a call clears `running`.
    Ref<ClipBehaviour> behaviour;
    ClipFrame frame;
    bool isEntered;
  };
  std::vector<Shown> shown;
  for (size_t i = 0; i < running.size(); ++i) {
    RunningClip& clip = running[i];
    const float local = time - clip.place.start;
    // The end is exclusive: a clip from 2 to 5 is left at 5, where the next one may begin.
    const bool wasInside = std::exchange(clip.isInside, local >= 0 && local < clip.place.duration);
    const float previous = std::exchange(clip.time, local);
    if (clip.isInside)
      shown.push_back(
          {i, clip.behaviour, {local, wasInside ? previous : 0, clip.place.duration, !isPlaying}, !wasInside});
    else if (wasInside)
      clip.behaviour->OnBehaviourPause();
  }
  const auto isStillShown = [&](const Shown& one) { return one.index < running.size() && running[one.index].isInside; };
  for (const Shown& one : shown)
    if (one.isEntered && isStillShown(one)) one.behaviour->OnBehaviourPlay(one.frame);
  for (const auto pass : {&ClipBehaviour::PrepareFrame, &ClipBehaviour::ProcessFrame})
    for (const Shown& one : shown)
      if (isStillShown(one)) (*one.behaviour.*pass)(one.frame);
}

void Sequencer::LeaveAll() {
  // The flag is cleared before the call, so a behaviour that stops the sequence here is not paused
  // twice.
  for (size_t i = 0; i < running.size(); ++i)
    if (std::exchange(running[i].isInside, false)) running[i].behaviour->OnBehaviourPause();
}

}  // namespace Mordane::Engine
