#include "mordane/characters/CharacterManager.h"
#include "mordane/engine/Time.h"
#include "mordane/engine/script/Script.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/presentation/TimelinePoints.h"
#include "mordane/presentation/UiWindowParameter.h"

namespace Mordane::Timeline {

using EventType = TimelineData::EventType;

// Raises an event for the code that plays the timeline.
template <EventType Type>
class RaisePoint : public TimelinePoint {
 public:
  using TimelinePoint::TimelinePoint;
  void Execute() override { timeline.data->RaiseEvent(Type, 0); }
};
using TimelineHudPoint = RaisePoint<EventType::Hud>;
using TimelineComboEndPoint = RaisePoint<EventType::ComboEnd>;  // where a handler may replay the combo

// The point to which a replay goes back.
class TimelineComboStartPoint final : public RaisePoint<EventType::ComboStart> {
 public:
  using RaisePoint::RaisePoint;
  void Execute() override {
    timeline.replayFrameIndex = frame;
    RaisePoint::Execute();
  }
};

// Marks the end of the timeline, or of another point.
using TimelineEmptyPoint = EndPoint<MarkPoint, 0>;

// Advances the state of the cast that plays the timeline, or raises one of the cast's own events.
class TimelineSkillStatePoint final : public TimelinePoint {
 public:
  using TimelinePoint::TimelinePoint;
  void Execute() override {
    if (skillStateType == static_cast<int>(SkillTimelineEventType::SkillEvent))
      timeline.data->RaiseEvent(EventType::SkillEvent, skillEventID);
    else
      timeline.data->RaiseEvent(EventType::SkillTimelineEvent, skillStateType);
  }

 private:
  const int skillStateType =
      Int(0, "mark (0 cast point, 4 before the backswing, 1 backswing, 3 ends the rush, 2 event)");
  const int skillEventID = Int(1, "number of the event");
};

// Slows the game down, or speeds it up, for a while.
class TimelineTimeScalePoint final : public TimelinePoint {
 public:
  using TimelinePoint::TimelinePoint;
  void Execute() override {
    duration = -1;
    timeline.AddPointUpdateHandler([this](float advance) { return Hold(advance); });
  }
  void OnTimelineReplay() override { Revert(); }
  void OnTimelineDestroy() override {
    RunEndPoint();
    Revert();
  }

 private:
  static constexpr int Priority = 1;  // the fight's own slow motion has a higher one

  bool Hold(float advance) {  // true once it is over
    if (duration < 0) {
      duration = 0;
      GameMain::SetTimeScale(Priority, timeScale);
      return false;
    }
    // While the game stands still, only unscaled time passes.
    duration += timeScale > 0 ? advance : Time::unscaledDelta * timeline.speed;
    if (duration <= timeScaleStayStayDuration) return false;
    Revert();
    return true;
  }
  void Revert() {
    if (duration >= 0) GameMain::RevertTimeScale(Priority);
    duration = -1;
  }

  const float timeScale = Float(0, "speed of the game");
  const float timeScaleStayStayDuration = Float(2, "seconds");
  float duration = -1;  // how long the speed has held so far; negative if it is not set
};

// Windows belong to the scripts, which may lack one of these functions.

class TimelineUIPoint final : public TimelinePoint {
 public:
  TimelineUIPoint(Timeline& owner, const TimelinePointConfig& itsConfig) : TimelinePoint(owner, itsConfig) {
    const float value = Float(0, "value for the window");
    const Vector3& position = Vector(0, "position for the window");
    if (!isNeedWindowParam) return;
    parameter = New<UiWindowParameter>();
    parameter->FloatValue = value;
    parameter->Position = position;
  }
  void Execute() override {
    if (!isNeedWindowParam) return CallScript(SendCommand, windowType, windowCommandType, immediately);
    parameter->Character = timeline.GetCharacter(characterIndex);
    CallScript(SendCommand, windowType, windowCommandType, immediately, parameter);
  }
  void OnTimelineDestroy() override {
    RunEndPoint();
    if (executed && isCloseWindowOnDestroy) CallScript(SendCommand, windowType, CloseCommand, true);
  }

 private:
  static constexpr const char* SendCommand = "WindowManager_SendCommand_Timeline";
  static constexpr int CloseCommand = 2;

  const int windowType = Int(0, "window");
  const int windowCommandType = Int(1, "command");
  const bool immediately = Flag(2, "at once?");
  const bool isNeedWindowParam = Flag(3, "with parameters?");
  const int characterIndex = Int(4, "character for the window");
  const bool isCloseWindowOnDestroy = Flag(5, "closes with the timeline?");
  Ref<UiWindowParameter> parameter;
};

struct TimelineUIWindowLayerPoint final : TimelinePoint {
  using TimelinePoint::TimelinePoint;
  void Execute() override {
    std::vector<int> layers;  // the scripts count them from 1
    for (const int index : layerIndices) layers.push_back(index + 1);
    CallScript("WindowManager_SetWindowLayerVisible_Timeline", isVisible, layers);
  }

  const bool isVisible = Flag(0, "visible?");
  const std::vector<int> layerIndices = IntsFrom(1, "layers of the canvas (0 Hud to 7 Effect)");
};

template <const char* Function>
struct ScriptCallPoint : TimelinePoint {
  using TimelinePoint::TimelinePoint;
  void Execute() override { CallScript(Function); }
};
static constexpr char CloseAllHud[] = "WindowManager_CloseAllHud_Timeline";
static constexpr char OpenShieldingMask[] = "WindowManager_OpenShieldingMask_Timeline";
static constexpr char CloseShieldingMask[] = "WindowManager_CloseShieldingMask_Timeline";
using TimelineUICloseAllHudPoint = ScriptCallPoint<CloseAllHud>;
using TimelineCommonProhibitOperationStartPoint = ScriptCallPoint<OpenShieldingMask>;
using TimelineCommonProhibitOperationEndPoint = EndPoint<ScriptCallPoint<CloseShieldingMask>, 0>;

struct TimelineCommonHideCharacterPoint final : TimelinePoint {
  using TimelinePoint::TimelinePoint;
  void Execute() override {
    uint64_t mask = 0;
    for (const int bit : bits)
      if (bit >= 0) mask |= uint64_t{1} << (bit % 64);
    CharacterManager::HideCharactersByType(static_cast<int64_t>(mask));
  }

  const std::vector<int> bits = IntsFrom(0, "numbers of the bits of character types (0 hero, 33 monster)");
};

extern const std::vector<TimelinePointRow> TimelineEventPoints = {
    PointRow<TimelineHudPoint>(TimelinePointType::Hud),
    PointRow<TimelineComboStartPoint>(TimelinePointType::ComboStart),
    PointRow<TimelineComboEndPoint>(TimelinePointType::ComboEnd),
    PointRow<TimelineEmptyPoint>(TimelinePointType::Empty),
    PointRow<TimelineSkillStatePoint>(TimelinePointType::SkillState),
    PointRow<TimelineTimeScalePoint>(TimelinePointType::TimeScale),
    PointRow<TimelineUIPoint>(TimelinePointType::UI),
    PointRow<TimelineUIWindowLayerPoint>(TimelinePointType::UIWindowLayer),
    PointRow<TimelineUICloseAllHudPoint>(TimelinePointType::UICloseAllHud),
    PointRow<TimelineCommonHideCharacterPoint>(TimelinePointType::CommonHideCharacter),
    PointRow<TimelineCommonProhibitOperationStartPoint>(TimelinePointType::CommonProhibitOperationStart),
    PointRow<TimelineCommonProhibitOperationEndPoint>(TimelinePointType::CommonProhibitOperationEnd),
};

}  // namespace Mordane::Timeline
