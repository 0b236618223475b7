#include "fight/FightTypes.h"
#include "presentation/Timeline.h"

namespace Mordane::Timeline {

using EventType = TimelineData::EventType;

// Tells the one who plays the timeline that it is there.
template <EventType Type>
class RaisePoint : public TimelinePoint {
 public:
  using TimelinePoint::TimelinePoint;
  void Execute() override { timeline.data->RaiseEvent(Type, 0); }
};
using TimelineHudPoint = RaisePoint<EventType::Hud>;
using TimelineComboEndPoint = RaisePoint<EventType::ComboEnd>;  // where a handler may replay the combo

// To here a replay goes back.
class TimelineComboStartPoint final : public RaisePoint<EventType::ComboStart> {
 public:
  using RaisePoint::RaisePoint;
  void Execute() override {
    timeline.replayFrameIndex = frame;
    RaisePoint::Execute();
  }
};

// Only marks a frame: the end of the timeline, or that of another point.
class TimelineEmptyPoint final : public TimelinePoint {
 public:
  TimelineEmptyPoint(Timeline& owner, const TimelinePointConfig& itsConfig) : TimelinePoint(owner, itsConfig) {
    if (!config.IntParams.empty()) EndPointOf(Int(0));
  }
  void Execute() override {}
};

// Moves the cast on that plays the timeline, or raises one of its own events.
class TimelineSkillStatePoint final : public TimelinePoint {
 public:
  using TimelinePoint::TimelinePoint;
  void Execute() override {
    const int skillStateType = Int(0);
    if (skillStateType == static_cast<int>(SkillTimelineEventType::SkillEvent))
      timeline.data->RaiseEvent(EventType::SkillEvent, Int(1));
    else
      timeline.data->RaiseEvent(EventType::SkillTimelineEvent, skillStateType);
  }
};

extern const std::vector<TimelinePointRow> TimelineEventPoints = {
    PointRow<TimelineHudPoint>(TimelinePointType::Hud),
    PointRow<TimelineComboStartPoint>(TimelinePointType::ComboStart),
    PointRow<TimelineComboEndPoint>(TimelinePointType::ComboEnd),
    PointRow<TimelineEmptyPoint>(TimelinePointType::Empty),
    PointRow<TimelineSkillStatePoint>(TimelinePointType::SkillState),
};

}  // namespace Mordane::Timeline
