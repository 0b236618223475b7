#include "engine/Log.h"
#include "presentation/TimelinePoints.h"

namespace Mordane::Timeline {

static void ReleaseBanks(const TimelineConfig& config) {
  SoundManager* const sounds = SoundManager::GetInstance();
  if (!sounds) return;
  for (const std::string& bank : config.SoundBankNams) sounds->UnLoadBank(bank);
}

static SceneObject* FindEmitter(const Timeline& timeline, int characterIndex) {
  const Character* character = timeline.GetCharacter(characterIndex);
  return character ? &character->GetSceneObject() : nullptr;
}

// A sound that may be broken off holds its banks until the timeline ends; any other one until it was heard.
class TimelineSoundEffectStartPoint final : public PointOn<SoundManager> {
 public:
  using PointOn::PointOn;
  void OnTimelineDestroy() override {
    RunEndPoint();
    for (; heldBanks > 0; --heldBanks) ReleaseBanks(*timeline.config);
    playingID = 0;
  }

  const int characterIndex = Int(0);
  const bool isBreak = Flag(1);
  const std::string& stopEventName = String(1);
  uint32_t playingID = 0;

 private:
  void Act(SoundManager& sounds) override {
    const std::string& soundEffectName = String(0);
    if (soundEffectName.empty()) return;
    for (const std::string& bank : timeline.config->SoundBankNams) sounds.LoadBank(bank);
    SoundManager::EndCallback onEnded;
    if (isBreak)
      ++heldBanks;
    else
      onEnded = [played = timeline.config](const KelvEndOfEventData&) { ReleaseBanks(*played); };
    playingID = sounds.PlaySFX(soundEffectName, FindEmitter(timeline, characterIndex), onEnded);
    if (playingID != 0) return;
    LogWarning(fmt::format("声音播放失败: {},timeLineID:{}", soundEffectName, timeline.config->ID));
    if (!isBreak) ReleaseBanks(*timeline.config);  // no end will be told
  }

  int heldBanks = 0;  // as often as a replay has taken them
};

class TimelineSoundEffectEndPoint final : public EndPoint<PointOn<SoundManager>, 0> {
 public:
  using EndPoint::EndPoint;

 private:
  void Act(SoundManager& sounds) override {
    const auto* const start = dynamic_cast<TimelineSoundEffectStartPoint*>(timeline.GetTimelinePoint(Int(0)));
    if (!start || !start->isBreak || start->playingID == 0) return;
    if (!start->stopEventName.empty()) {
      sounds.PlaySFX(start->stopEventName, FindEmitter(timeline, start->characterIndex));
      return;
    }
    sounds.StopEvent(start->playingID);
    LogError(fmt::format("stopEventName 为空:{}", timeline.config->ID));
  }
};

extern const std::vector<TimelinePointRow> TimelineSoundPoints = {
    PointRow<TimelineSoundEffectStartPoint>(TimelinePointType::SoundEffectStart),
    PointRow<TimelineSoundEffectEndPoint>(TimelinePointType::SoundEffectEnd),
};

}  // namespace Mordane::Timeline
