#pragma once
#include <vector>

#include "presentation/TimelineConfig.h"
#include "presentation/TimelineData.h"

namespace Mordane {
class Resource;
}

namespace Mordane::Timeline {

class Timeline;

// One point of a timeline. Points are built once for each pooled timeline and run again in every play.
class TimelinePoint {
 public:
  TimelinePoint(Timeline& owner, const TimelinePointConfig& itsConfig)
      : timeline(owner), config(itsConfig), id(itsConfig.ID), frame(itsConfig.Frame) {}
  virtual ~TimelinePoint() = default;

  virtual void Execute() = 0;
  virtual void OnPreReorder() {}  // before the points of a play are sorted anew
  // The timeline ends: runs the end point that is still due, so that whatever began is ended.
  virtual void OnTimelineDestroy();

  Timeline& timeline;
  const TimelinePointConfig& config;
  const int id;
  int frame;
  bool executed = false;
  TimelinePoint* relatedPoint = nullptr;  // the end of what this one starts, or none

 protected:
  // For the constructor of an end point: binds it to its start point. Nothing for an id that is not there.
  void EndPointOf(int startPointID);
};

// Makes the point classes: each file of points ends in its rows.
struct TimelinePointRow {
  TimelinePointType type;
  std::unique_ptr<TimelinePoint> (*make)(Timeline& timeline, const TimelinePointConfig& config);
};
template <class Point>
TimelinePointRow PointRow(TimelinePointType type) {
  return {type, [](Timeline& timeline, const TimelinePointConfig& config) -> std::unique_ptr<TimelinePoint> {
            return std::make_unique<Point>(timeline, config);
          }};
}

enum class TimelineState { Running, Paused, Destroyed, Replay };

// One play of a config. It is pooled and used again, so keep its id and ask TimelineManager.
class Timeline : public Counted {
 public:
  static constexpr int FrameCountPerSecond = 30;
  static constexpr float SecondPerFrame = 1.0f / 30;

  explicit Timeline(Ref<TimelineConfig> itsConfig);

  const Ref<TimelineConfig> config;
  int id = 0;  // new for every play
  float speed = 1;
  bool isAlwaysRunning = false;
  bool keepWhenUnforcedClear = false;
  int loopFrameIndex = -1;
  int replayFrameIndex = -1;   // to which Replay goes back
  bool reorderPoints = false;  // some point moves its frame: sort at each start
  TimelineState state = TimelineState::Destroyed;
  Ref<TimelineData> data;  // of the present play
  std::vector<std::unique_ptr<TimelinePoint>> points;
  std::vector<Ref<Resource>> effects;

  void Initialize(TimelineData& playData, float playSpeed, float delay);
  bool Tick(float deltaTime);  // true: it is over
  void Pause(bool force);
  void Resume();
  void Replay();
  void SetSpeed(float newSpeed);
  void SetEffectUvOffset(float value);
  void StopLoop() { loopFrameIndex = -1; }
  void End();  // once: calls back, ends what its points began, gives effects and data back

  Character* GetCharacter(int index) const;
  SceneObject* GetSceneObject(int index) const;
  Resource* GetEffect(int index) const;
  bool IsChangeColorEnabled() const;  // the play uses the first block of effects
  const std::string* GetSoundBankName(int index) const;
  TimelinePoint* GetTimelinePoint(int pointID) const;
  // Called in each frame with the scaled seconds until it answers true.
  using PointUpdate = Callable<bool(float)>;
  void AddPointUpdateHandler(PointUpdate handler) { pointUpdateHandlers.push_back(handler); }

 private:
  float delayTime = -1;
  float currentDuration = 0;
  size_t currentPointIndex = 0;
  std::vector<PointUpdate> pointUpdateHandlers;
};

}  // namespace Mordane::Timeline
