#include "mordane/buffs/Triggers.h"

#include "mordane/fight/DamageManager.h"
#include "mordane/fight/FightUtility.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillManager.h"

// Triggers for the life of the buff, of its carrier and of the battle, for skills and for special states.
namespace Mordane {
namespace {

// Fires when the carrier's share of HP reaches the threshold, or at the start if it is already there.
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

struct BuffTriggerAdd final : BuffTriggerOf<Named<BuffTriggerConfOf<1>, "BuffTriggerConfAdd">> {
  using BuffTriggerOf::BuffTriggerOf;
  void OnAfterStart(BuffData& buff) override { Fire(buff); }
};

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

struct BuffTriggerConfHPRatioLessEqualThen : BuffTriggerConfOf<7> {
  int hpRatio = 0;  // fires when this is reached, and at the start if it is already
};
DESCRIBE(BuffTriggerConfHPRatioLessEqualThen, hpRatio)
using BuffTriggerHPRatioEqualLessThen = HPRatioTrigger<BuffTriggerConfHPRatioLessEqualThen, std::less_equal<>>;

struct BuffTriggerConfHPRatioGreaterEqualThen : BuffTriggerConfOf<8> {
  int hpRatio = 0;  // fires when this is reached, and at the start if it is already
};
DESCRIBE(BuffTriggerConfHPRatioGreaterEqualThen, hpRatio)
using BuffTriggerHPRatioGreaterEqualThen = HPRatioTrigger<BuffTriggerConfHPRatioGreaterEqualThen, std::greater_equal<>>;

// Skills

struct BuffTriggerConfSkillStart : BuffTriggerConfOf<62, SkillColumns> {};
DESCRIBE(BuffTriggerConfSkillStart)
struct BuffTriggerSkillStart final : EventTrigger<BuffTriggerConfSkillStart, FightEventArgsSkillStart> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData&) const override { return GetAcceptedSkill(conf, args); }
};

struct MDynamicBuffTriggerConfSkillStart : MDynamicBuffTriggerConfOf<62, DynamicSkillColumns, RestColumn> {
  int castCount = 0;  // casts for each firing
};
DESCRIBE(MDynamicBuffTriggerConfSkillStart, castCount)
using MDynamicBuffTriggerSkillStart =
    CastCountTrigger<MDynamicBuffTriggerConfSkillStart, &MDynamicBuffTriggerConfSkillStart::castCount>;

// Counts rushes that go through a hit unharmed.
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
    const SkillConf* skill = SkillManager::GetSkillConf(args.skillID);
    if (!IsStrike(args.damageSourceType) || !skill ||
        !FightUtility::IsSkillContinuousCountType(SkillManager::GetSkillType(buff.carrier, *skill)))
      return false;
    int& count = buff.State<int>(this);
    if (GetAcceptedSkill(conf, args, &buff.carrier) && DamageManager::IsCauseActualDamage(args.damageResults))
      return ReachesCount(count, conf.triggerCount);
    count = 0;
    return false;
  }
};

// Special states

struct BuffTriggerConfSpecialStateEnterTarget : BuffTriggerConfOf<50, SpecialStateColumns> {};
DESCRIBE(BuffTriggerConfSpecialStateEnterTarget)
using BuffTriggerSpecialStateEnterTarget =
    SpecialStateTrigger<BuffTriggerConfSpecialStateEnterTarget, FightEventArgsSpecialStateEnterTarget>;

struct BuffTriggerConfSpecialStateLeaveSelf : BuffTriggerConfOf<52, SpecialStateColumns> {};
DESCRIBE(BuffTriggerConfSpecialStateLeaveSelf)
using BuffTriggerSpecialStateLeaveSelf =
    SpecialStateTrigger<BuffTriggerConfSpecialStateLeaveSelf, FightEventArgsSpecialStateLeaveSelf>;

struct BuffTriggerConfSpecialStateTargetCountGTE : BuffTriggerConfOf<55, SpecialStateColumns> {
  int targetCount = 0;
};
DESCRIBE(BuffTriggerConfSpecialStateTargetCountGTE, targetCount)
using BuffTriggerSpecialStateTargetCountGTE = SpecialStateCountTrigger<BuffTriggerConfSpecialStateTargetCountGTE>;

extern const Rows CommonBuffTriggers = {
    BuffTriggers::RowOf<BuffTriggerAdd>(),
    BuffTriggers::RowOf<BuffTriggerTime>(),
    BuffTriggers::RowOf<BuffTriggerBeforeDead>(),
    Always<4, "BuffTriggerConfAfterDead", FightEventArgsAfterDead>(),
    BuffTriggers::RowOf<BuffTriggerHPRatioEqualLessThen>(),
    BuffTriggers::RowOf<BuffTriggerHPRatioGreaterEqualThen>(),
    BuffTriggers::RowOf<BuffTriggerSkillEvent>(),
    BuffTriggers::RowOf<BuffTriggerSkillContinuousHit>(),
    BuffTriggers::RowOf<BuffTriggerSpecialStateEnterTarget>(),
    BuffTriggers::RowOf<BuffTriggerSpecialStateLeaveSelf>(),
    BuffTriggers::RowOf<BuffTriggerSpecialStateTargetCountGTE>(),
    Always<56, "BuffTriggerConfFightStateEnter", FightEventArgsFightStateEnter>(),
    Always<57, "BuffTriggerConfFightStateLeave", FightEventArgsFightStateLeave>(),
    Always<58, "BuffTriggerConfLevelEnter", FightEventArgsLevelEnter>(),
    Always<59, "BuffTriggerConfLevelLeave", FightEventArgsLevelLeave>(),
    Always<60, "BuffTriggerConfShieldRestoreStateEnter", FightEventArgsShieldRestoreStateEnter>(),
    Always<61, "BuffTriggerConfShieldRestoreStateLeave", FightEventArgsShieldRestoreStateLeave>(),
    BuffTriggers::RowOf<BuffTriggerSkillStart>(),
    Always<63, "BuffTriggerConfThunderDash", FightEventArgsThunderDash>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerSkillStart>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerThunderDash>(),
};

}  // namespace Mordane
