#pragma once
#include <vector>

#include "presentation/TimelineConfig.h"
#include "presentation/TimelineData.h"
#include "resources/Resource.h"

namespace Mordane::Timeline {

class Timeline;

// A parameter as its point reads it, for those who write and check timelines.
struct PointParameter {
  enum Kind { Int, Float, String, Vector3, Curve };
  static constexpr int AllFurther = 0;
  Kind kind;
  int index;
  int count;  // of places that it takes, or AllFurther
  const char* name;
};

// One point of a timeline. Points are built once for each pooled timeline and run again in every play. An error that
// leaves one of its operations is logged, and the timeline goes on.
class TimelinePoint {
 public:
  TimelinePoint(Timeline& owner, const TimelinePointConfig& itsConfig)
      : timeline(owner), config(itsConfig), id(itsConfig.ID), frame(itsConfig.Frame) {}
  virtual ~TimelinePoint() = default;

  virtual void Execute() = 0;
  virtual void OnPreReorder() {}  // before the points of a play are sorted anew
  // A replay has dropped all update handlers: ends what this point's own was to end.
  virtual void OnTimelineReplay() {}
  virtual void OnTimelineDestroy() { RunEndPoint(); }
  void RunEndPoint();  // if it is still due, so that what this one began is ended

  Timeline& timeline;
  const TimelinePointConfig& config;
  const int id;
  int frame;
  bool executed = false;
  TimelinePoint* relatedPoint = nullptr;      // the end of what this one starts, or none
  const TimelinePoint* startPoint = nullptr;  // whose end this one is, or none

  // What a point of this config reads, in order. Throws for a kind that nobody makes.
  static std::vector<PointParameter> ListParameters(const TimelinePointConfig& config);
  // Names of parameters whose numbers stand for something that can be missing.
  static constexpr const char *EffectName = "effect", *StartPointName = "start point", *AnimationName = "animation";

 protected:
  // For the constructor of an end point: binds it to its start point. Nothing for an id that is not there.
  void EndPointOf(int startPointID);

  // Parameters by their place, with what they mean. One that the config leaves out is 0 or empty. A point reads them
  // while it is constructed, which is how ListParameters learns of them.
  int Int(int index, const char* name) const;
  float Float(int index, const char* name, float missing = 0) const;
  const std::string& String(int index, const char* name) const;
  const Vector3& Vector(int index, const char* name) const;
  bool Flag(int index, const char* name) const { return Int(index, name) == 1; }
  Color ColorFrom(int index, const char* name) const;
  std::vector<int> IntsFrom(int index, const char* name) const;
  const Curve& CurveAt(int number, const char* name) const;  // 1 or 2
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
// For kinds beside those of the game. A second row for a kind is an error.
void AddPoints(const std::vector<TimelinePointRow>& rows);

enum class TimelineState { Running, Paused, Destroyed, Replay };

// All that a step needs of a timeline which only waits for its next point.
struct TimelineClock {
  float duration;  // play time reached, in seconds
  float speed;
  float nextFrame;  // before it a step adds up the time, and nothing else happens
};

// One play of a config. It is pooled and used again, so keep its id and ask TimelineManager.
class Timeline : public Counted {
 public:
  static constexpr int FrameCountPerSecond = 30;
  static constexpr float SecondPerFrame = 1.0f / 30;

  static constexpr int MaxEffectCount = 256;

  // Throws when the config has a kind of point that nobody makes, or too many effects.
  explicit Timeline(Ref<TimelineConfig> itsConfig);

  const Ref<TimelineConfig> config;
  int id = 0;                 // new for every play
  float speed = 1;            // see SetSpeed
  float currentDuration = 0;  // play time reached, in seconds
  bool isAlwaysRunning = false;
  bool keepWhenUnforcedClear = false;
  int loopFrameIndex = -1;
  int replayFrameIndex = -1;   // to which Replay goes back
  bool reorderPoints = false;  // some point moves its frame: sort at each start
  TimelineState state = TimelineState::Destroyed;
  Ref<TimelineData> data;  // of the present play; none once it has ended
  std::vector<std::unique_ptr<TimelinePoint>> points;

  void Initialize(TimelineData& playData, float playSpeed, float delay);
  bool Tick(float deltaTime);  // true: it is over
  void PrefetchStep() const;
  TimelineClock GetClock() const;  // after a step that did not end it
  void Pause(bool force);
  void Resume();
  void Replay();
  void StopLoop() { loopFrameIndex = -1; }
  void SetSpeed(float playSpeed);  // of the play and its effects
  void End();                      // once: calls back, ends what its points began, gives effects and data back

  Character* GetCharacter(int index) const { return data ? data->GetCharacter(index) : nullptr; }
  void CheckCharacter(const TimelinePoint& point, int index) const;  // logs a point for one whom the play never had
  SceneObject* GetSceneObject(int index) const { return data ? data->GetSceneObject(index) : nullptr; }
  TimelinePoint* GetTimelinePoint(int pointID) const;
  // Called in each frame with the scaled seconds until it answers true.
  using PointUpdate = Callable<bool(float)>;
  void AddPointUpdateHandler(PointUpdate handler) { pointUpdateHandlers.push_back(handler); }

  // One of the play's effects, which are loaded hidden at its start. None past the end, and none once it was returned.
  Resource* GetEffect(int index) const;
  void SetEffectUvOffset(float value);
  bool IsChangeColorEnabled() const;  // the play shows the first block of effects
  // The template of an effect in a language (a LanguageType; 0 and less: the first one). Empty past the end.
  std::string GetEffectPath(int index, int language) const;
  // The language of effects with texts; the localisation service sets it.
  static inline int effectLanguage = -1;

 private:
  void LoadEffects();
  void GiveBackEffects();
  int GetEffectBlock() const;
  bool RunUpdateHandlers(float advance);  // false: one of them has ended the timeline
  template <class F>
  void Guarded(F&& operation) const;

  std::vector<ResourceUse> effects;
  float delayTime = -1;
  size_t currentPointIndex = 0;
  std::vector<PointUpdate> pointUpdateHandlers;
};

}  // namespace Mordane::Timeline
