#pragma once
#include <vector>

#include "mordane/presentation/TimelineConfig.h"
#include "mordane/presentation/TimelineData.h"
#include "mordane/resources/Resource.h"

namespace Mordane::Timeline {

class Timeline;

// A parameter that a point reads, for those who write and check timelines.
struct PointParameter {
  enum Kind { Int, Float, String, Vector3, Curve };
  static constexpr int AllFurther = 0;
  Kind kind;
  int index;
  int count;  // number of values that it takes, or AllFurther
  const char* name;
};

// One point of a timeline. Points are built once for each pooled timeline and used again in every play. An error that
// one of its functions throws is logged, and the timeline goes on.
class TimelinePoint {
 public:
  TimelinePoint(Timeline& owner, const TimelinePointConfig& itsConfig)
      : timeline(owner), config(itsConfig), id(itsConfig.ID), frame(itsConfig.Frame) {}
  virtual ~TimelinePoint() = default;

  virtual void Execute() = 0;
  virtual void OnPreReorder() {}  // before the points of a play are sorted again
  // Called after a replay has dropped all update handlers. Must end whatever the handler of this point would have
  // ended.
  virtual void OnTimelineReplay() {}
  virtual void OnTimelineDestroy() { RunEndPoint(); }
  void RunEndPoint();  // ends what this point began, unless that has ended

  Timeline& timeline;
  const TimelinePointConfig& config;
  const int id;
  int frame;
  bool executed = false;
  TimelinePoint* endPoint = nullptr;          // the point that ends what this one starts, or null
  const TimelinePoint* startPoint = nullptr;  // the point that this one ends, or null

  // Returns the parameters that a point of this config reads, in order. Throws for an unknown kind.
  static std::vector<PointParameter> ListParameters(const TimelinePointConfig& config);
  // Names of the parameters that refer to something which may be missing.
  static constexpr const char *EffectName = "effect", *StartPointName = "start point", *AnimationName = "animation",
                              *MountPointName = "mount point", *SoundName = "event";

 protected:
  // For the constructor of an end point: binds it to its start point. Does nothing if there is no point with this id.
  void EndPointOf(int startPointID);

  // Parameters by index; `name` says what they mean. A parameter that the config leaves out is 0 or empty. Points read
  // them only in their constructors, so that ListParameters can record them.
  int Int(int index, const char* name) const;
  float Float(int index, const char* name, float missing = 0) const;
  const std::string& String(int index, const char* name) const;
  const Vector3& Vector(int index, const char* name) const;
  bool Flag(int index, const char* name) const { return Int(index, name) == 1; }
  Color ColorFrom(int index, const char* name) const;
  std::vector<int> IntsFrom(int index, const char* name) const;
  const Curve& CurveAt(int number, const char* name) const;  // 1 or 2
};

// Makes the points of one kind. Each file of points ends with its rows.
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
// For additional kinds. Throws if a kind exists already.
void AddPoints(const std::vector<TimelinePointRow>& rows);

enum class TimelineState { Running, Paused, Destroyed, Replay };

// Everything that a step needs of a timeline which only waits for its next point.
struct TimelineClock {
  float duration;  // play time reached, in seconds
  float speed;
  float nextFrame;  // before this frame, a step only adds up the time
};

// One play of a config. Timelines are pooled and used again, so keep only the id and ask TimelineManager.
class Timeline : public Counted {
 public:
  static constexpr int FrameCountPerSecond = 30;
  static constexpr float SecondPerFrame = 1.0f / 30;

  static constexpr int MaxEffectCount = 256;

  // Throws if the config has an unknown kind of point, or too many effects.
  explicit Timeline(Ref<TimelineConfig> itsConfig);

  const Ref<TimelineConfig> config;
  int id = 0;                 // new for every play
  float speed = 1;            // see SetSpeed
  float currentDuration = 0;  // play time reached, in seconds
  bool isAlwaysRunning = false;
  bool keepWhenUnforcedClear = false;
  int loopFrameIndex = -1;
  int replayFrameIndex = -1;   // the frame to which Replay goes back
  bool reorderPoints = false;  // a point may change its frame: sort at each start
  TimelineState state = TimelineState::Destroyed;
  Ref<TimelineData> data;  // of the present play; null once it has ended
  std::vector<std::unique_ptr<TimelinePoint>> points;

  void Initialize(TimelineData& playData, float playSpeed, float delay);
  bool Tick(float deltaTime);  // true if it is over
  void PrefetchStep() const;
  TimelineClock GetClock() const;  // call after a step that did not end it
  void Pause(bool force);
  void Resume();
  void Replay();
  void StopLoop() { loopFrameIndex = -1; }
  void SetSpeed(float playSpeed);  // of the play and its effects
  void End();                      // calls the finished callback, ends what its points began, returns effects and data

  Character* GetCharacter(int index) const { return data ? data->GetCharacter(index) : nullptr; }
  void CheckCharacter(const TimelinePoint& point, int index) const;  // warns if the play never had this character
  SceneObject* GetSceneObject(int index) const { return data ? data->GetSceneObject(index) : nullptr; }
  TimelinePoint* GetTimelinePoint(int pointID) const;
  // Called in each frame with the seconds of play time since the last one, until it returns true.
  using PointUpdate = Callable<bool(float)>;
  void AddPointUpdateHandler(PointUpdate handler) { pointUpdateHandlers.push_back(handler); }

  // Returns one of the play's effects, which are loaded hidden at its start. Null past the end, and once the effect was
  // returned.
  Resource* GetEffect(int index) const;
  void SetEffectUvOffset(float value);
  bool IsChangeColorEnabled() const;  // true if the play shows the first block of effects
  // Returns the path of an effect's template in a language (a LanguageType; 0 or less means the first one). Empty past
  // the end.
  std::string GetEffectPath(int index, int language) const;
  // The language of effects with texts; the localization service sets it.
  static inline int effectLanguage = -1;

 private:
  void LoadEffects();
  void GiveBackEffects();
  int GetEffectBlock() const;
  float AdvanceTo(float duration);  // returns the frame up to which points are due
  // Run the points up to a frame, and the handlers that points have added. Return false if that has ended the timeline.
  bool RunPoints(float frame);
  bool RunUpdateHandlers(float advance);
  template <class F>
  void Guarded(F&& operation) const;

  std::vector<ResourceUse> effects;
  float delayTime = -1;
  size_t currentPointIndex = 0;
  unsigned replayCount = 0;  // tells of a replay that was paused at once
  std::vector<PointUpdate> pointUpdateHandlers;
};

}  // namespace Mordane::Timeline
