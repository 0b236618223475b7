/*
 * Plays and stops the sounds of a timeline. When a start point acts, it loads the banks that the
 * timeline's config lists, plays its sound at the character and remembers the playing id. An end
 * point looks that start point up and, if its sound may be broken off, plays the stop event or
 * stops the id directly. Loads and unloads of banks have to balance, so each load is matched by a
 * counted hold, an end callback or, after a failed start, a direct release.
 */
#include "mordane/characters/Character.h"
#include "mordane/engine/Log.h"
#include "mordane/presentation/TimelinePoints.h"

namespace Mordane::Timeline {

static void ReleaseBanks(const TimelineConfig& config) {
  SoundManager* const sounds = SoundManager::FindStarted();
  if (!sounds) return;
  for (const std::string& bank : config.SoundBankNams) sounds->UnLoadBank(bank);
}

static SceneObject* FindEmitter(const Timeline& timeline, int characterIndex) {
  const Character* character = timeline.GetCharacter(characterIndex);
  return character ? &character->GetSceneObject() : nullptr;
}

// A sound that may be broken off stops with the timeline and keeps its banks until then. Any other sound plays to its
// end and keeps its banks that long, but an endless one also stops with the timeline.
class TimelineSoundEffectStartPoint final : public PointOn<SoundManager> {
 public:
  using PointOn::PointOn;
  void OnTimelineDestroy() override {
    RunEndPoint();
    // Taking the list out first leaves `begun` empty, so a second call stops nothing twice.
    for (const uint32_t id : std::exchange(begun, {})) {
      const auto sound = SoundEngine::Find(id);
      if (sound && !sound->isStopping && (isBreak || sound->loops)) KelvAudioManager::StopPlayingID(id);
    }
    for (; heldBanks > 0; --heldBanks) ReleaseBanks(*timeline.config);
    playingID = 0;
  }

  const int characterIndex = Int(0, "character");
  const bool isBreak = Flag(1, "can be broken off?");
  const std::string &soundEffectName = String(0, SoundName), &stopEventName = String(1, "event that stops it");
  uint32_t playingID = 0;

 private:
  void Act(SoundManager& sounds) override {
    if (soundEffectName.empty()) return;
    for (const std::string& bank : timeline.config->SoundBankNams) sounds.LoadBank(bank);
    // The callback captures the config and not this point, because such a sound may outlast the
    // timeline and its points.
    SoundManager::EndCallback onEnded;
    if (isBreak)
      ++heldBanks;
    else
      onEnded = [played = timeline.config](const KelvEndOfEventData&) { ReleaseBanks(*played); };
    playingID = sounds.PlaySFX(soundEffectName, FindEmitter(timeline, characterIndex), onEnded);
    // Ids that the engine no longer finds are dropped here, so a timeline that is replayed often
    // does not pile them up.
    std::erase_if(begun, [](uint32_t id) { return !SoundEngine::Find(id); });
    if (playingID != 0) return begun.push_back(playingID);
    LogWarning(fmt::format("声音播放失败: {},timeLineID:{}", soundEffectName, timeline.config->ID));
    if (!isBreak) ReleaseBanks(*timeline.config);  // no end callback will come
  }

  int heldBanks = 0;  // how often the banks are held: each replay loads them again
  std::vector<uint32_t> begun;
};

class TimelineSoundEffectEndPoint final : public EndPoint<PointOn<SoundManager>, 0> {
 public:
  using EndPoint::EndPoint;

 private:
  void Act(SoundManager& sounds) override {
    const auto* const start = dynamic_cast<TimelineSoundEffectStartPoint*>(timeline.GetTimelinePoint(startPointID));
    if (!start || !start->isBreak || start->playingID == 0) return;
    if (!start->stopEventName.empty()) {
      sounds.PlaySFX(start->stopEventName, FindEmitter(timeline, start->characterIndex));
      return;
    }
    // playingID names the latest start only. Sounds of earlier replays go on until they end or
    // OnTimelineDestroy stops them.
    sounds.StopEvent(start->playingID);
    LogError(
        fmt::format("stopEventName 为空:{0} (timeline {0} names no event that stops its sound)", timeline.config->ID));
  }
};

extern const std::vector<TimelinePointRow> TimelineSoundPoints = {
    PointRow<TimelineSoundEffectStartPoint>(TimelinePointType::SoundEffectStart),
    PointRow<TimelineSoundEffectEndPoint>(TimelinePointType::SoundEffectEnd),
};

}  // namespace Mordane::Timeline
