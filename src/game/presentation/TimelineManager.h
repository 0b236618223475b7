#pragma once
#include "presentation/Timeline.h"

namespace Mordane::Timeline {

// Plays timelines and addresses them by id. Calls for an id that no longer runs do nothing.
class TimelineManager {
 public:
  static void Update();  // steps every timeline by the frame's scaled time; those started meanwhile follow next frame

  // The id of the play. 0 for a config that is missing or broken, which is logged once: then nothing plays and nothing
  // calls back.
  static int PlayTimeline(int configID, TimelineData& data, float speed = 1, float delayTime = -1);
  static void PauseTimeline(int timelineID, bool force);
  static void ResumeTimeline(int timelineID);
  static void ReplayTimeline(int timelineID);
  static void StopTimelineLoop(int timelineID);
  static void SetAutoRunning(int timelineID, bool executeRemainingPoints);  // leaves the loop
  static void SetAlwaysRunning(int timelineID, bool alwaysRunning);
  static void SetTimelineSpeed(int timelineID, float speed);
  static void SetTimelineEffectUvOffset(int timelineID, float value);
  static void SetTimelineKeepWhenUnforcedClear(int timelineID);
  static Resource* GetTimelineEffect(int timelineID, int effectIndex);
  // Moves the first effect of a play to a place in the world, and turns it if a way is given: for a picture that
  // follows a ball, a shot or a mark. Its owner keeps only the id, since the effect goes to others when the play ends.
  static void PlaceTimelineEffect(int timelineID, const Vector3& position, std::optional<Vector3> forward = {});
  static void StopTimeline(int timelineID, bool cancleFinishedCallback = true);
  static void StopTimelineImmediately(int timelineID, bool cancleFinishedCallback = true);
  static void Pause(bool force);
  static void Resume();
  static void Stop();
  static void Clear(bool force);
  // None for an id that does not run. Use it at once: the object plays again under another id.
  static Timeline* GetTimeline(int timelineID);

  // A config made in code, beside those that are loaded on first use. It takes the place of one with the same id.
  static void AddConfig(Ref<TimelineConfig> config);

  static constexpr int TimelinePoolSize = 10;  // idle timelines of one config
};
DESCRIBE_CLASS(TimelineManager)

}  // namespace Mordane::Timeline

namespace Mordane {
using Timeline::TimelineManager;
}
