#include "mordane/buffs/Triggers.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/FightTarget.h"
#include "mordane/math/FightMathUtils.h"

// Triggers for the clock and for the carrier's own situation: its moves, its shield, who is near, fights and special
// states. Times are in milliseconds.
namespace Mordane {

// Fires at regular intervals.
struct MDynamicBuffTriggerConfTime : MDynamicBuffTriggerConfOf<2> {
  int delayTime = 0;  // before the first firing
  int timeInterval = 0;
  int maxCount = 0;  // firings after which the buff is finished; below 1: no limit
};
DESCRIBE(MDynamicBuffTriggerConfTime, delayTime, timeInterval, maxCount)
struct MDynamicBuffTriggerTime final
    : TimerTrigger<MDynamicBuffTriggerConfTime, &MDynamicBuffTriggerConfTime::timeInterval,
                   &MDynamicBuffTriggerConfTime::delayTime> {
  using TimerTrigger::TimerTrigger;
  int GetMaxCount() const override { return conf.maxCount; }
};

// Fires at regular intervals. Each loss of shield restarts the interval.
struct MDynamicBuffTriggerConfShieldNotLostPeriodTime : MDynamicBuffTriggerConfOf<72> {
  int intervalTime = 0;
};
DESCRIBE(MDynamicBuffTriggerConfShieldNotLostPeriodTime, intervalTime)
struct MDynamicBuffTriggerShieldNotLostPeriodTime final
    : TimerTrigger<MDynamicBuffTriggerConfShieldNotLostPeriodTime,
                   &MDynamicBuffTriggerConfShieldNotLostPeriodTime::intervalTime> {
  using TimerTrigger::TimerTrigger;
  bool OnStart(BuffData& buff) override {
    buff.State<int>(this) = buff.GetAttr(AttrType::Shield);
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsShieldChange&) {
      const int shield = buff.GetAttr(AttrType::Shield);
      if (shield < std::exchange(buff.State<int>(this), shield)) TimerTrigger::OnStart(buff);
    });
    return TimerTrigger::OnStart(buff);
  }
};

// Fires if the carrier has moved since the last firing.
struct MDynamicBuffTriggerConfMoveCheck : MDynamicBuffTriggerConfOf<76> {
  int checkInterval = 0;
};
DESCRIBE(MDynamicBuffTriggerConfMoveCheck, checkInterval)
struct MDynamicBuffTriggerMoveCheck final
    : TimerTrigger<MDynamicBuffTriggerConfMoveCheck, &MDynamicBuffTriggerConfMoveCheck::checkInterval> {
  using TimerTrigger::TimerTrigger;
  static constexpr float SqrDistance = 0.1f;
  bool OnStart(BuffData& buff) override {
    buff.State<Vector3>(this) = buff.carrier.GetPosition();
    return TimerTrigger::OnStart(buff);
  }
  bool Passes(BuffData& buff) const override {
    Vector3& last = buff.State<Vector3>(this);
    const Vector3 position = buff.carrier.GetPosition();
    if (FightMathUtils::SqrDistance2D(position, last) < SqrDistance) return false;
    last = position;
    return true;
  }
};

// Fires at regular intervals while at least targetCountGTE fighters are in this area around the carrier.
struct MDynamicBuffTriggerConfDetectTargetInRange : MDynamicBuffTriggerConfOf<74> {
  Ref<FightTargetRangeConf> rangeConf;  // around the carrier
  int targetCountGTE = 0;               // below 1 it always fires
  int detectInterval = 0;
};
DESCRIBE(MDynamicBuffTriggerConfDetectTargetInRange, rangeConf, targetCountGTE, detectInterval)
struct MDynamicBuffTriggerDetectTargetInRange final
    : TimerTrigger<MDynamicBuffTriggerConfDetectTargetInRange,
                   &MDynamicBuffTriggerConfDetectTargetInRange::detectInterval> {
  using TimerTrigger::TimerTrigger;
  bool Passes(BuffData& buff) const override {
    return conf.targetCountGTE <= 0 ||
           static_cast<int>(FindTargets(conf.rangeConf, buff.carrier).size()) >= conf.targetCountGTE;
  }
};

// Fires when a fight begins. Scripts tell so by Battle::OnStartBattle, those of the sample at each wave.
using MDynamicBuffTriggerFightStateEnter =
    EventTrigger<Named<MDynamicBuffTriggerConfOf<56>, "MDynamicBuffTriggerConfFightStateEnter">,
                 FightEventArgsFightStateEnter>;

// Fires some time after a fight has begun; another one that begins meanwhile starts the wait anew.
struct MDynamicBuffTriggerConfFightStateEnterDelay : MDynamicBuffTriggerConfOf<75> {
  int delayTime = 0;
};
DESCRIBE(MDynamicBuffTriggerConfFightStateEnterDelay, delayTime)
struct MDynamicBuffTriggerFightStateEnterDelay final : BuffTriggerOf<MDynamicBuffTriggerConfFightStateEnterDelay> {
  using BuffTriggerOf::BuffTriggerOf;
  bool OnStart(BuffData& buff) override {
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsFightStateEnter&) {
      buff.After(this, conf.delayTime, [this, &buff] { Fire(buff); });
    });
    return true;
  }
};

// Fires whenever one of these special states of the carrier ends.
struct MDynamicBuffTriggerConfSpecialStateLeaveSelf : MDynamicBuffTriggerConfOf<52, SpecialStateColumns> {};
DESCRIBE(MDynamicBuffTriggerConfSpecialStateLeaveSelf)
using MDynamicBuffTriggerSpecialStateLeaveSelf =
    SpecialStateTrigger<MDynamicBuffTriggerConfSpecialStateLeaveSelf, FightEventArgsSpecialStateLeaveSelf>;

// Fires whenever the carrier puts a fighter into one of these special states and at least targetCount enemies are then
// in one.
struct MDynamicBuffTriggerConfSpecialStateTargetCountGTE : MDynamicBuffTriggerConfOf<55, SpecialStateColumns> {
  int targetCount = 0;
};
DESCRIBE(MDynamicBuffTriggerConfSpecialStateTargetCountGTE, targetCount)
using MDynamicBuffTriggerSpecialStateTargetCountGTE =
    SpecialStateCountTrigger<MDynamicBuffTriggerConfSpecialStateTargetCountGTE>;

extern const Rows DynamicBuffTriggers = {
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerTime>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerSpecialStateLeaveSelf>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerSpecialStateTargetCountGTE>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerFightStateEnter>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerShieldNotLostPeriodTime>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerDetectTargetInRange>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerFightStateEnterDelay>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerMoveCheck>(),
};

}  // namespace Mordane
