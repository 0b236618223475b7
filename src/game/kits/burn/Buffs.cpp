#include "buffs/BuffFrame.h"
#include "fight/AttrManager.h"
#include "fight/FightMathUtils.h"
#include "fight/FightUtility.h"

// The blessing of fire. A burn sits on a burning fighter and hurts it for its stacks; buffs of the leader of its caster
// change it.
namespace Mordane {

struct MDynamicBuffResultConfBlessBurnEffect : MDynamicBuffResultConfOf<51020> {
  int triggerInterval = 0, stackMaxCount = 0, burnExpID = 0, hudColorType = 0, damageValuePerStack = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessBurnEffect, triggerInterval, stackMaxCount, burnExpID, hudColorType,
         damageValuePerStack)
struct MDynamicBuffResultBlessBurnEffect final : LastingResult<MDynamicBuffResultConfBlessBurnEffect> {
  using LastingResult::LastingResult;
  struct Burn {
    FightEventArgsBlessBurnEffectCorrect correct;
    int stackCount = 0, timeRatio = 0;
  };
  Burn& Get(BuffData& buff) const { return buff.State<Burn>(this); }

  void Start(BuffData& buff) override {
    Burn& burn = Get(buff);
    if (Character* leader = GetCasterLeader(buff)) FightEventManager::InvokeEntityEvent(*leader, burn.correct);
    StartTimer(buff, GetTimeRatio(buff));
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsBlessBurnStackCountModify& args) {
      SetStacks(buff, RaisedBy(int64_t{args.addCount} + Get(buff).stackCount, args.addRatio), true);
      FightUtility::NotifyBurnCountDoubled(buff.carrier, buff);
    });
    buff.On(this, buff.carrier, [&buff](FightEventArgsBlessBurnRemove&) { BuffManager::FinishBuff(buff); });
    SetStacks(buff, buff.buffParams.extraStackCount + 1 + GetExtraStacks(burn), false);
    buff.HoldSpecialState(this, buff.carrier, EntitySpecialState::Burn, buff.GetCasterGID());
  }
  void OnStack(BuffData& buff, int stackCount, const BuffParams&) override {
    const Burn& burn = Get(buff);
    SetStacks(buff, std::max(1, burn.stackCount + stackCount + GetExtraStacks(burn)), true);
  }
  void End(BuffData& buff) override {
    AttrManager::SetAttr(buff.carrier, AttrType::BlessBurnEffectStackCount, 0);
    AttrManager::SetAttr(buff.carrier, AttrType::BlessBurnEffectDamageValue, 0);
  }

  static int GetExtraStacks(const Burn& burn) {
    return FightBattleManager::TestPourDixMille(Battle::GetInstance(), burn.correct.extraCountProbability, false)
               ? burn.correct.extraCount
               : 0;
  }
  int GetTimeRatio(BuffData& buff) const {
    return Get(buff).correct.extraTriggerTimeRatio +
           AskCasterLeader(buff, FightEventArgsBlessBurnEffectTriggerTimeCorrect{.target = buff.carrier})
               .extraTriggerTimeRatio;
  }
  void StartTimer(BuffData& buff, int ratio) const {
    Get(buff).timeRatio = ratio;
    const int64_t speed = int64_t{10000} + ratio;
    const int period = speed == 0 ? 1 : std::max(1, Saturated(int64_t{conf.triggerInterval} * 10000 / speed));
    buff.Every(this, period, period, [this, &buff] { OnTick(buff); });
  }
  void SetStacks(BuffData& buff, int count, bool isResetStartTime) const {
    Burn& burn = Get(buff);
    const int old = burn.stackCount;
    burn.stackCount = std::clamp(count, 0, std::max(0, conf.stackMaxCount));
    AttrManager::SetAttr(buff.carrier, AttrType::BlessBurnEffectStackCount, burn.stackCount);
    AttrManager::SetAttr(
        buff.carrier, AttrType::BlessBurnEffectDamageValue,
        std::max(0, RaisedBy(int64_t{burn.stackCount} * (conf.damageValuePerStack + burn.correct.extraDamageValue),
                             burn.correct.extraDamageRatio)));
    BuffManager::ChangeStackCountBuff(buff, burn.stackCount, conf.stackMaxCount, isResetStartTime);
    AskCasterLeader(buff, FightEventArgsBlessBurnStackCountNotifyTarget{
                              .entity = buff.carrier, .burnStackCount = burn.stackCount, .lastBurnStackCount = old});
    FightEventManager::InvokeEntityEvent(
        buff.carrier,
        FightEventArgsBlessBurnStackCountNotifySelf{.burnStackCount = burn.stackCount, .lastBurnStackCount = old});
    if (burn.stackCount <= 0) BuffManager::FinishBuff(buff);
  }
  void OnTick(BuffData& buff) const {
    HurtCarrier(buff);
    if (buff.isStop) return;
    const Burn& burn = Get(buff);
    if (FightBattleManager::TestPourDixMille(Battle::GetInstance(), burn.correct.openNoAutoReduceProbability, false))
      SetStacks(buff, burn.stackCount - 1, false);
    if (buff.isStop) return;
    if (const int ratio = GetTimeRatio(buff); ratio != burn.timeRatio) StartTimer(buff, ratio);
  }
  void HurtCarrier(BuffData& buff) const {
    PlayOnce(buff, conf.burnExpID);
    const auto& correct = Get(buff).correct;
    const RoleSnapshot& caster = buff.casterSnapshot;
    DamageResultType type = DamageResultType::Common;
    int value = buff.GetAttr(AttrType::BlessBurnEffectDamageValue);
    if (correct.isOpenCritDamage &&
        FightBattleManager::RandPourDixMille(Battle::GetInstance()) < caster.GetAttr(AttrType::Cri)) {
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

struct MDynamicBuffResultConfBlessBurnEffectCorrect : MDynamicBuffResultConfOf<51021> {
  CORRECTS(FightEventArgsBlessBurnEffectCorrect, extraCountProbability, extraCount, extraDamageRatio,
           shieldExtraRealDamageRatio, extraTriggerTimeRatio, openNoAutoReduceProbability, isOpenCritDamage)
};
DESCRIBE(MDynamicBuffResultConfBlessBurnEffectCorrect, extraCountProbability, extraCount, extraDamageRatio,
         shieldExtraRealDamageRatio, extraTriggerTimeRatio, openNoAutoReduceProbability, isOpenCritDamage)

struct MDynamicBuffResultConfBlessBurnEffectTriggerTimeCorrectByLostHP : MDynamicBuffResultConfOf<51057> {
  int hpLostRatioGTE = 0, stackPerHPLostRatio = 0, stackMaxCount = 0, extraTriggerTimeRatioPerStack = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessBurnEffectTriggerTimeCorrectByLostHP, hpLostRatioGTE, stackPerHPLostRatio,
         stackMaxCount, extraTriggerTimeRatioPerStack)
struct MDynamicBuffResultBlessBurnEffectTriggerTimeCorrectByLostHP final
    : Answer<MDynamicBuffResultConfBlessBurnEffectTriggerTimeCorrectByLostHP,
             FightEventArgsBlessBurnEffectTriggerTimeCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    const int excess = std::max(0, 10000 - buff.GetAttr(AttrType::HPRatio)) - conf.hpLostRatioGTE;
    if (excess >= 0)
      args.extraTriggerTimeRatio +=
          Limited(int64_t{GetStackCount(excess, conf.stackPerHPLostRatio, 0)} + 1, conf.stackMaxCount) *
          conf.extraTriggerTimeRatioPerStack;
  }
};

// Burning enemies that stand close catch each other's stacks.
struct MDynamicBuffResultConfBlessBurnEffectStackSyncTarget : MDynamicBuffResultConfOf<51053> {
  int checkInterval = 0;
  float distance = 0;
  int beSyncCDTime = 0;
};
DESCRIBE(MDynamicBuffResultConfBlessBurnEffectStackSyncTarget, checkInterval, distance, beSyncCDTime)
struct MDynamicBuffResultBlessBurnEffectStackSyncTarget final
    : BuffResultOf<MDynamicBuffResultConfBlessBurnEffectStackSyncTarget> {
  using BuffResultOf::BuffResultOf;
  using Times = std::vector<std::pair<int, int64_t>>;  // who burns, and when it may catch stacks again
  void Begin(BuffData& buff) override {
    Times& times = buff.State<Times>(this);
    buff.On(this, buff.carrier, [this, &buff, &times](FightEventArgsSpecialStateEnterTarget& args) {
      const int id = args.target.CharacterID;
      if (args.specialState != EntitySpecialState::Burn ||
          std::ranges::count(times, id, &std::pair<int, int64_t>::first) > 0)
        return;
      times.emplace_back(id, 0);
      if (!buff.IsWaiting(this))
        buff.Every(this, conf.checkInterval, conf.checkInterval, [this, &buff] { Sync(buff); });
    });
    buff.On(this, buff.carrier, [&times](FightEventArgsSpecialStateLeaveTarget& args) {
      if (args.specialState == EntitySpecialState::Burn)
        std::erase_if(times, [&](const auto& one) { return one.first == args.target.CharacterID; });
    });
    buff.On(this, buff.carrier, [&times](FightEventArgsFightStateChange&) { times.clear(); });
  }
  void Sync(BuffData& buff) const {
    Battle& battle = Battle::GetInstance();
    Times& times = buff.State<Times>(this);
    const auto stacks = [](const Character& one) {
      return one.attrComponent->GetAttr(AttrType::BlessBurnEffectStackCount);
    };
    for (const auto& [id, next] : Times(times)) {
      Character* target = battle.GetCharacter(id);
      if (!target || GetBattleTime() < next) continue;
      int most = stacks(*target);
      for (const auto& [other, unused] : times)
        if (const Character* near = battle.GetCharacter(other);
            near && FightMathUtils::IsDistanceLessThan2D(near->GetPosition(), target->GetPosition(), conf.distance))
          most = std::max(most, stacks(*near));
      if (most <= stacks(*target)) continue;
      const auto entry = std::ranges::find(times, id, &std::pair<int, int64_t>::first);
      if (entry != times.end()) entry->second = GetBattleTime() + conf.beSyncCDTime;
      FightEventManager::InvokeEntityEvent(*target,
                                           FightEventArgsBlessBurnStackCountModify{.addCount = most - stacks(*target)});
    }
    if (times.empty()) buff.StopTimer(this);
  }
};

extern const Rows BurnBuffs = {
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessBurnEffect>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessBurnEffectCorrect>>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessBurnEffectTriggerTimeCorrectByLostHP>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessBurnEffectStackSyncTarget>(),
};

}  // namespace Mordane
