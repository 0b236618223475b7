#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/FightUtility.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/kits/burn/Events.h"

// The blessing of fire. A burn is a buff of the burning fighter, and hurts it for its stacks. Buffs of the leader of
// its caster change it.
namespace Mordane {

// On the enemy. Its attributes BlessBurnEffectStackCount and BlessBurnEffectDamageValue tell the state of the burn.

// Sets the carrier on fire. Each tick hurts it for all stacks. Adding the buff again adds stacks and restarts its time.
struct MDynamicBuffResultConfBlessBurnEffect : MDynamicBuffResultConfOf<51020> {
  int triggerInterval = 0;  // milliseconds between two ticks
  int stackMaxCount = 0;    // below 1: it ends at once
  TimelineID burnExpID;     // timeline of each tick
  int hudColorType = 0;     // color of the numbers
  int damageValuePerStack = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessBurnEffect, triggerInterval, stackMaxCount, burnExpID, hudColorType,
         damageValuePerStack)
struct MDynamicBuffResultBlessBurnEffect final : LastingResult<MDynamicBuffResultConfBlessBurnEffect> {
  using LastingResult::LastingResult;
  struct Burn {
    FightEventArgsBlessBurnEffectCorrect correct;
    int stackCount = 0;
    int timeRatio = 0;  // extra speed of the running timer
  };
  Burn& Get(BuffData& buff) const { return buff.State<Burn>(this); }

  void Apply(BuffData& buff) override {
    if (Fighter* leader = GetCasterLeader(buff)) FightEventManager::InvokeEntityEvent(*leader, Get(buff).correct);
    RestartTriggerTimer(buff, GetExtraTriggerTimeRatio(buff));
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsBlessBurnStackCountModify& args) {
      SetBurnStackCount(buff, RaisedBy(Saturated(int64_t{args.addCount} + Get(buff).stackCount), args.addRatio), true);
      FightUtility::NotifyBurnCountDoubled(buff.carrier, buff);
    });
    buff.On(this, buff.carrier, [&buff](FightEventArgsBlessBurnRemove&) { BuffManager::FinishBuff(buff); });
    SetBurnStackCount(buff, RollStacks(buff, buff.buffParams.GetStackCount()), false);
    buff.HoldSpecialState(this, buff.carrier, EntitySpecialState::Burn, buff.GetCasterGID());
  }
  void OnStack(BuffData& buff, int stackCount, const BuffParams&) override {
    SetBurnStackCount(buff, std::max(1, RollStacks(buff, int64_t{Get(buff).stackCount} + stackCount)), true);
  }
  void OnClear(BuffData& buff) override {
    AttrManager::SetAttr(buff.carrier, AttrType::BlessBurnEffectStackCount, 0);
    AttrManager::SetAttr(buff.carrier, AttrType::BlessBurnEffectDamageValue, 0);
  }

  // Returns `count`, and by chance adds the stacks that the hero's buffs give.
  int RollStacks(BuffData& buff, int64_t count) const {
    const auto& correct = Get(buff).correct;
    return Saturated(count + (Roll(correct.extraCountProbability) ? correct.extraCount : 0));
  }
  void SetBurnStackCount(BuffData& buff, int wanted, bool isResetStartTime) const {
    if (buff.isStop) return;  // nobody would take the attributes back
    Burn& burn = Get(buff);
    const int count = std::clamp(wanted, 0, std::max(0, conf.stackMaxCount));
    const int old = std::exchange(burn.stackCount, count);
    const int damage = Saturated(count * (int64_t{conf.damageValuePerStack} + burn.correct.extraDamageValue));
    AttrManager::SetAttr(buff.carrier, AttrType::BlessBurnEffectStackCount, count);
    AttrManager::SetAttr(buff.carrier, AttrType::BlessBurnEffectDamageValue,
                         std::max(0, RaisedBy(damage, burn.correct.extraDamageRatio)));
    BuffManager::ChangeStackCountBuff(buff, count, conf.stackMaxCount, isResetStartTime);
    AskCasterLeader(buff, FightEventArgsBlessBurnStackCountNotifyTarget{
                              .entity = buff.carrier, .burnStackCount = count, .lastBurnStackCount = old});
    FightEventManager::InvokeEntityEvent(
        buff.carrier, FightEventArgsBlessBurnStackCountNotifySelf{.burnStackCount = count, .lastBurnStackCount = old});
    if (burn.stackCount <= 0) BuffManager::FinishBuff(buff);  // unless a handler has added some meanwhile
  }

  int GetExtraTriggerTimeRatio(BuffData& buff) const {
    const auto answer = AskCasterLeader(buff, FightEventArgsBlessBurnEffectTriggerTimeCorrect{.target = buff.carrier});
    return Saturated(int64_t{Get(buff).correct.extraTriggerTimeRatio} + answer.extraTriggerTimeRatio);
  }
  // The ratio is one of speed: 10000 halves the period.
  void RestartTriggerTimer(BuffData& buff, int ratio) const {
    Get(buff).timeRatio = ratio;
    const int64_t speed = int64_t{10000} + ratio;
    const int period = speed == 0 ? 1 : std::max(1, Saturated(int64_t{conf.triggerInterval} * 10000 / speed));
    buff.Every(this, period, period, [this, &buff] { OnTick(buff); });
  }
  void OnTick(BuffData& buff) const {
    TriggerDamage(buff);
    if (buff.isStop) return;
    const Burn& burn = Get(buff);
    if (Roll(burn.correct.openNoAutoReduceProbability)) SetBurnStackCount(buff, burn.stackCount - 1, false);
    if (buff.isStop) return;
    if (const int ratio = GetExtraTriggerTimeRatio(buff); ratio != burn.timeRatio) RestartTriggerTimer(buff, ratio);
  }
  void TriggerDamage(BuffData& buff) const {
    PlayOnce(buff, conf.burnExpID);
    const auto& correct = Get(buff).correct;
    const RoleSnapshot& caster = buff.casterSnapshot;
    DamageResultType type = DamageResultType::Common;
    int value = buff.GetAttr(AttrType::BlessBurnEffectDamageValue);
    if (correct.isOpenCritDamage && FightBattleManager::RandPourDixMille() < caster.GetAttr(AttrType::Cri)) {
      type = DamageResultType::Crit;
      value = RaisedBy(value, int64_t{10000} + caster.GetAttr(AttrType::CriDam));
    }
    const int real = buff.GetAttr(AttrType::Shield) > 0 ? PartOf(value, correct.shieldExtraRealDamageRatio) : 0;
    DamageResult result;
    if (!Hurt(buff, value, real, conf.hudColorType, type, &result)) return;
    FightEventManager::InvokeEntityEvent(buff.carrier, FightEventArgsBlessBurnDamageNotify{.damageResult = result});
    AskCasterLeader(buff, FightEventArgsBlessBurnDamageNotifyTarget{.target = buff.carrier});
  }
};

// On the hero. A burn asks for these corrections once, at its start. Only the speed of its ticks is asked for again
// after each tick.

// Changes the burns that the hero and its followers cause from now on. Stacks that an effect adds or copies bring no
// extraCount.
struct MDynamicBuffResultConfBlessBurnEffectCorrect : MDynamicBuffResultConfOf<51021> {
  CORRECTS(FightEventArgsBlessBurnEffectCorrect,
           extraCountProbability,  // of extraCount; 0: never
           extraCount,             // stacks, whenever an enemy gets some
           extraDamageRatio,
           shieldExtraRealDamageRatio,   // while the enemy has a shield: further damage that ignores it
           extraTriggerTimeRatio,        // more speed: 10000 halves triggerInterval
           openNoAutoReduceProbability,  // in spite of its name, the chance that a tick uses up a stack
           isOpenCritDamage)
};
DESCRIBE(MDynamicBuffResultConfBlessBurnEffectCorrect, extraCountProbability, extraCount, extraDamageRatio,
         shieldExtraRealDamageRatio, extraTriggerTimeRatio, openNoAutoReduceProbability, isOpenCritDamage)

// Stacks hurt more for each full step of the hero's own maximum HP.
struct MDynamicBuffResultConfBlessBurnEffectDamageCorrectByMaxHP : MDynamicBuffResultConfOf<51055> {
  int stackPerMaxHP = 0;
  int stackMaxCount = 0;  // of steps; 0: no limit
  int extraDamageValuePerStack = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessBurnEffectDamageCorrectByMaxHP, stackPerMaxHP, stackMaxCount,
         extraDamageValuePerStack)
struct MDynamicBuffResultBlessBurnEffectDamageCorrectByMaxHP final
    : Answer<MDynamicBuffResultConfBlessBurnEffectDamageCorrectByMaxHP, FightEventArgsBlessBurnEffectCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    const int64_t steps = GetStackCount(buff.GetAttr(AttrType::FinalMaxHP), conf.stackPerMaxHP, conf.stackMaxCount);
    AddColumn(args.extraDamageValue, Saturated(steps * conf.extraDamageValuePerStack));
  }
};

// Burns tick faster once the hero has lost a given share of its HP, and faster again for each further step.
struct MDynamicBuffResultConfBlessBurnEffectTriggerTimeCorrectByLostHP : MDynamicBuffResultConfOf<51057> {
  int hpLostRatioGTE = 0, stackPerHPLostRatio = 0;
  int stackMaxCount = 0;  // of steps; 0: no limit
  int extraTriggerTimeRatioPerStack = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessBurnEffectTriggerTimeCorrectByLostHP, hpLostRatioGTE, stackPerHPLostRatio,
         stackMaxCount, extraTriggerTimeRatioPerStack)
struct MDynamicBuffResultBlessBurnEffectTriggerTimeCorrectByLostHP final
    : Answer<MDynamicBuffResultConfBlessBurnEffectTriggerTimeCorrectByLostHP,
             FightEventArgsBlessBurnEffectTriggerTimeCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    const int64_t excess = std::max(0, 10000 - buff.GetAttr(AttrType::HPRatio)) - int64_t{conf.hpLostRatioGTE};
    if (excess < 0) return;
    const int64_t steps = Limited(int64_t{GetStackCount(excess, conf.stackPerHPLostRatio, 0)} + 1, conf.stackMaxCount);
    AddColumn(args.extraTriggerTimeRatio, Saturated(steps * conf.extraTriggerTimeRatioPerStack));
  }
};

// Burns tick faster on those who are in one of these states.
struct MDynamicBuffResultConfBlessBurnEffectTriggerTimeCorrectByTargetSpecialState
    : MDynamicBuffResultConfOf<51056, TargetStateColumn> {
  int extraTriggerTimeRatio = 0;

  using Args = FightEventArgsBlessBurnEffectTriggerTimeCorrect;
  void AddTo(Args& answer) const {
    if (AcceptsTarget(*this, answer.target)) AddColumn(answer.extraTriggerTimeRatio, extraTriggerTimeRatio);
  }
};
DESCRIBE(MDynamicBuffResultConfBlessBurnEffectTriggerTimeCorrectByTargetSpecialState, extraTriggerTimeRatio)

extern const Rows BurnBuffs = {
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessBurnEffect>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessBurnEffectCorrect>>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessBurnEffectDamageCorrectByMaxHP>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessBurnEffectTriggerTimeCorrectByLostHP>(),
    MDynamicBuffResults::RowOf<
        Correction<MDynamicBuffResultConfBlessBurnEffectTriggerTimeCorrectByTargetSpecialState>>(),
};

}  // namespace Mordane
