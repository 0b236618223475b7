#include "mordane/buffs/Triggers.h"

#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightEvents.h"

// Triggers for the life of the buff, of its carrier and of the battle, for skills and for special states.
namespace Mordane {
namespace {

template <class C, class Compare>
struct HPRatioTrigger final : BuffTriggerOf<C> {
  using BuffTriggerOf<C>::BuffTriggerOf;
  void OnAfterStart(BuffData& buff) override {
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsHPRatioChange&) { Update(buff); });
    Update(buff);
  }
  void Update(BuffData& buff) const {
    const bool isThere = Compare()(buff.GetAttr(AttrType::HPRatio), this->conf.hpRatio);
    if (!std::exchange(buff.State<bool>(this), isThere) && isThere) this->Fire(buff);
  }
};

}  // namespace

// Fires once, when the buff begins. A further stack doesn't fire it.
struct BuffTriggerAdd final : BuffTriggerOf<Named<BuffTriggerConfOf<1>, "BuffTriggerConfAdd">> {
  using BuffTriggerOf::BuffTriggerOf;
  void OnAfterStart(BuffData& buff) override { Fire(buff); }
};

// Fires at regular intervals, but not yet when the buff begins.
struct BuffTriggerConfTime : BuffTriggerConfOf<2> {
  int time = 0;   // milliseconds
  int count = 0;  // firings after which the buff is finished; below 1: no limit
};
DESCRIBE(BuffTriggerConfTime, time, count)
struct BuffTriggerTime final : TimerTrigger<BuffTriggerConfTime, &BuffTriggerConfTime::time> {
  using TimerTrigger::TimerTrigger;
  int GetMaxCount() const override { return conf.count; }
};

// Fires when the carrier is about to die and nothing has saved it yet.
struct BuffTriggerBeforeDead final
    : EventTrigger<Named<BuffTriggerConfOf<3>, "BuffTriggerConfBeforeDead">, FightEventArgsBeforeDead> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args&, BuffData& buff) const override { return buff.GetAttr(AttrType::HP) <= 0; }
};

// Fires when the carrier has died, just before its buffs with isDeadRemove end.
using BuffTriggerAfterDead =
    EventTrigger<Named<BuffTriggerConfOf<4>, "BuffTriggerConfAfterDead">, FightEventArgsAfterDead>;

// Fires whenever the carrier's share of HP falls to hpRatio, and at the start if it is that low already.
struct BuffTriggerConfHPRatioLessEqualThen : BuffTriggerConfOf<7> {
  int hpRatio = 0;
};
DESCRIBE(BuffTriggerConfHPRatioLessEqualThen, hpRatio)
using BuffTriggerHPRatioEqualLessThen = HPRatioTrigger<BuffTriggerConfHPRatioLessEqualThen, std::less_equal<>>;

// Fires whenever the carrier's share of HP rises to hpRatio, and at the start if it is that high already.
struct BuffTriggerConfHPRatioGreaterEqualThen : BuffTriggerConfOf<8> {
  int hpRatio = 0;
};
DESCRIBE(BuffTriggerConfHPRatioGreaterEqualThen, hpRatio)
using BuffTriggerHPRatioGreaterEqualThen = HPRatioTrigger<BuffTriggerConfHPRatioGreaterEqualThen, std::greater_equal<>>;

// Fires when the carrier's shield begins to restore itself: that of a BuffResultConfHeroShieldInborn, or of a dynamic
// buff.
using BuffTriggerShieldRestoreStateEnter =
    EventTrigger<Named<BuffTriggerConfOf<60>, "BuffTriggerConfShieldRestoreStateEnter">,
                 FightEventArgsShieldRestoreStateEnter>;
// Fires when the carrier's shield stops restoring itself, as after damage, but not once it is full.
using BuffTriggerShieldRestoreStateLeave =
    EventTrigger<Named<BuffTriggerConfOf<61>, "BuffTriggerConfShieldRestoreStateLeave">,
                 FightEventArgsShieldRestoreStateLeave>;

// Fights

// Fires when a fight begins. Scripts tell so by Battle::OnStartBattle, those of the sample at each wave.
using BuffTriggerFightStateEnter =
    EventTrigger<Named<BuffTriggerConfOf<56>, "BuffTriggerConfFightStateEnter">, FightEventArgsFightStateEnter>;
// Fires when a fight ends. Scripts tell so by Battle::OnBattleEnd, those of the sample after each wave.
using BuffTriggerFightStateLeave =
    EventTrigger<Named<BuffTriggerConfOf<57>, "BuffTriggerConfFightStateLeave">, FightEventArgsFightStateLeave>;

// Skills

// Fires whenever a skill of the carrier starts, after the charge if it has one. Skills that its buffs and effects cast
// count, too.
struct BuffTriggerConfSkillStart : BuffTriggerConfOf<62, SkillColumns> {};
DESCRIBE(BuffTriggerConfSkillStart)
struct BuffTriggerSkillStart final : EventTrigger<BuffTriggerConfSkillStart, FightEventArgsSkillStart> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData&) const override { return GetAcceptedSkill(conf, args); }
};

// Fires once for every castCount skills that the carrier has cast, also those that its buffs and effects cast.
struct MDynamicBuffTriggerConfSkillStart : MDynamicBuffTriggerConfOf<62, DynamicSkillColumns, RestColumn> {
  int castCount = 0;  // casts for each firing
};
DESCRIBE(MDynamicBuffTriggerConfSkillStart, castCount)
using MDynamicBuffTriggerSkillStart =
    CastCountTrigger<MDynamicBuffTriggerConfSkillStart, &MDynamicBuffTriggerConfSkillStart::castCount>;

// Fires whenever a strike would have hurt the carrier but for its rush.
using BuffTriggerThunderDash =
    EventTrigger<Named<BuffTriggerConfOf<63>, "BuffTriggerConfThunderDash">, FightEventArgsThunderDash>;

// Fires once for every castCount strikes that would have hurt the carrier but for its rush.
struct MDynamicBuffTriggerConfThunderDash : MDynamicBuffTriggerConfOf<63, RestColumn> {
  int castCount = 0;  // hits for each firing
};
DESCRIBE(MDynamicBuffTriggerConfThunderDash, castCount)
using MDynamicBuffTriggerThunderDash = CountingTrigger<MDynamicBuffTriggerConfThunderDash, FightEventArgsThunderDash,
                                                       &MDynamicBuffTriggerConfThunderDash::castCount>;

// Fires at a key in the timeline of a skill.
struct BuffTriggerConfSkillEvent : BuffTriggerConfOf<11, SkillTypeColumn, SkillBlessColumn> {
  int skillEventID = 0;                 // which event of the timeline's points `SkillState`; 0 for all
  bool isCheckSkillTypeChange = false;  // a rush attack may pass as a common one
};
DESCRIBE(BuffTriggerConfSkillEvent, skillEventID, isCheckSkillTypeChange)
struct BuffTriggerSkillEvent final : EventTrigger<BuffTriggerConfSkillEvent, FightEventArgsSkillEvent> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData& buff) const override {
    return GetAcceptedSkill(conf, args, conf.isCheckSkillTypeChange ? &buff.carrier : nullptr) &&
           Accepts(conf.skillEventID, args.skillEventID);
  }
};

// Counts attacks in a row that hurt. After an attack of another kind, or one that does no damage, it starts anew.
struct BuffTriggerConfSkillContinuousHit : BuffTriggerConfOf<35, TypesAndBlessColumns, SkillSpecialColumn> {
  int triggerCount = 0;
};
DESCRIBE(BuffTriggerConfSkillContinuousHit, triggerCount)
struct BuffTriggerSkillContinuousHit final : EventTrigger<BuffTriggerConfSkillContinuousHit, FightEventArgsDamage> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData& buff) const override {
    if (!GetUsedAttack(args)) return false;
    int& count = buff.State<int>(this);
    if (GetAcceptedSkill(conf, args, &buff.carrier) && DamageManager::IsCauseActualDamage(args.damageResults))
      return ReachesCount(count, conf.triggerCount);
    count = 0;
    return false;
  }
};

// Special states

// Fires whenever the carrier puts a fighter into one of these special states.
struct BuffTriggerConfSpecialStateEnterTarget : BuffTriggerConfOf<50, SpecialStateColumns> {};
DESCRIBE(BuffTriggerConfSpecialStateEnterTarget)
using BuffTriggerSpecialStateEnterTarget =
    SpecialStateTrigger<BuffTriggerConfSpecialStateEnterTarget, FightEventArgsSpecialStateEnterTarget>;

// Fires whenever one of these special states of the carrier ends.
struct BuffTriggerConfSpecialStateLeaveSelf : BuffTriggerConfOf<52, SpecialStateColumns> {};
DESCRIBE(BuffTriggerConfSpecialStateLeaveSelf)
using BuffTriggerSpecialStateLeaveSelf =
    SpecialStateTrigger<BuffTriggerConfSpecialStateLeaveSelf, FightEventArgsSpecialStateLeaveSelf>;

// Fires whenever the carrier puts a fighter into one of these special states and at least targetCount enemies are then
// in one.
struct BuffTriggerConfSpecialStateTargetCountGTE : BuffTriggerConfOf<55, SpecialStateColumns> {
  int targetCount = 0;
};
DESCRIBE(BuffTriggerConfSpecialStateTargetCountGTE, targetCount)
using BuffTriggerSpecialStateTargetCountGTE = SpecialStateCountTrigger<BuffTriggerConfSpecialStateTargetCountGTE>;

extern const Rows CommonBuffTriggers = {
    BuffTriggers::RowOf<BuffTriggerAdd>(),
    BuffTriggers::RowOf<BuffTriggerTime>(),
    BuffTriggers::RowOf<BuffTriggerBeforeDead>(),
    BuffTriggers::RowOf<BuffTriggerAfterDead>(),
    BuffTriggers::RowOf<BuffTriggerHPRatioEqualLessThen>(),
    BuffTriggers::RowOf<BuffTriggerHPRatioGreaterEqualThen>(),
    BuffTriggers::RowOf<BuffTriggerSkillEvent>(),
    BuffTriggers::RowOf<BuffTriggerSkillContinuousHit>(),
    BuffTriggers::RowOf<BuffTriggerSpecialStateEnterTarget>(),
    BuffTriggers::RowOf<BuffTriggerSpecialStateLeaveSelf>(),
    BuffTriggers::RowOf<BuffTriggerSpecialStateTargetCountGTE>(),
    BuffTriggers::RowOf<BuffTriggerFightStateEnter>(),
    BuffTriggers::RowOf<BuffTriggerFightStateLeave>(),
    Always<58, "BuffTriggerConfLevelEnter", FightEventArgsLevelEnter>(),
    Always<59, "BuffTriggerConfLevelLeave", FightEventArgsLevelLeave>(),
    BuffTriggers::RowOf<BuffTriggerShieldRestoreStateEnter>(),
    BuffTriggers::RowOf<BuffTriggerShieldRestoreStateLeave>(),
    BuffTriggers::RowOf<BuffTriggerSkillStart>(),
    BuffTriggers::RowOf<BuffTriggerThunderDash>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerSkillStart>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerThunderDash>(),
};

}  // namespace Mordane
