#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/kits/tiger/Events.h"
#include "mordane/math/FightMathUtils.h"

// The buffs of enemies that the Tiger hurts. Its hits fill an injury meter, which drains when no more hits come. A full
// meter paralyzes. Plain buffs have one result for the meter and one for the paralysis, dynamic ones have one for both.
namespace Mordane {

namespace {

// Does nothing once the buff has ended, since what its end has cleared must stay so. Scripts hear of these attributes
// at once and may end the buff.
void SetUnlessEnded(BuffData& buff, AttrType type, int value) {
  if (!buff.isStop) AttrManager::SetAttr(buff.carrier, type, value);
}

// Returns the time from the last hit until the meter begins to drain, with what the Tiger's buffs add now.
int GetDownDelayTime(const BuffData& buff, int ofRow) {
  return Saturated(int64_t{ofRow} + AskCaster<FightEventArgsHeroTigerBeInjuredStateCorrect>(buff).extraDownDelayTime);
}

}  // namespace

// The injury meter. Its buff ends when the meter is empty, or full: then the carrier gets the buff of the paralysis.
struct BuffResultConfHeroTigerBeInjuredState : BuffResultConfOf<12504> {
  int paralysisNeedValue = 0;
  BuffID paralysisBuffID;
  int downDelayTime = 0, downIntervalTime = 0, downValue = 0;
};
DESCRIBE(BuffResultConfHeroTigerBeInjuredState, paralysisNeedValue, paralysisBuffID, downDelayTime, downIntervalTime,
         downValue)
struct BuffResultHeroTigerBeInjuredState final : LastingResult<BuffResultConfHeroTigerBeInjuredState> {
  using LastingResult::LastingResult;

  void Apply(BuffData& buff) override {
    const int delay = GetDownDelayTime(buff, conf.downDelayTime);
    buff.On(this, buff.carrier, [this, &buff, delay](FightEventArgsHeroTigerBeInjuredAdd& args) {
      const int maximum = buff.GetAttr(AttrType::HeroTigerBeInjuredMaxValue);
      const int sum = Saturated(int64_t{buff.GetAttr(AttrType::HeroTigerBeInjuredValue)} + args.beInjuredValue);
      const int value = FightMathUtils::Clamp(sum, 0, maximum);
      SetUnlessEnded(buff, AttrType::HeroTigerBeInjuredValue, value);
      ResetDownTimer(buff, delay);
      if (value < maximum || buff.isStop) return;
      BuffManager::FinishBuff(buff);
      BuffManager::AddBuff(buff.carrier, conf.paralysisBuffID, buff.casterSnapshot);
    });
    ResetDownTimer(buff, delay);
    SetUnlessEnded(buff, AttrType::HeroTigerBeInjuredValue, 0);
    SetUnlessEnded(buff, AttrType::HeroTigerBeInjuredMaxValue, conf.paralysisNeedValue);
  }
  void OnClear(BuffData& buff) override {
    AttrManager::SetAttr(buff.carrier, AttrType::HeroTigerBeInjuredValue, 0);
    AttrManager::SetAttr(buff.carrier, AttrType::HeroTigerBeInjuredMaxValue, 0);
  }

  void ResetDownTimer(BuffData& buff, int delay) const {
    buff.Every(this, delay, conf.downIntervalTime, [this, &buff] {
      const int64_t left = int64_t{buff.GetAttr(AttrType::HeroTigerBeInjuredValue)} - conf.downValue;
      if (left > 0)
        SetUnlessEnded(buff, AttrType::HeroTigerBeInjuredValue, Saturated(left));
      else
        BuffManager::FinishBuff(buff);
    });
  }
};

// Only marks its carrier as paralyzed and tells the Tiger. Other results of the same buff do the harm.
struct BuffResultHeroTigerParalysisState final
    : LastingResult<Named<BuffResultConfOf<12506>, "BuffResultConfHeroTigerParalysisState">> {
  using LastingResult::LastingResult;
  struct Mark {
    bool isTold = false;
  };

  void Apply(BuffData& buff) override {
    buff.HoldAttrs(this, buff.carrier, {{AttrType::HeroTigerParalysisStateCount, 1}});
    if (buff.isStop) return;
    buff.State<Mark>(this).isTold = true;
    AskCaster(buff, FightEventArgsHeroTigerParalysisStateEnterTarget{.target = buff.carrier});
  }
  void OnClear(BuffData& buff) override {
    if (buff.State<Mark>(this).isTold)
      AskCaster(buff, FightEventArgsHeroTigerParalysisStateLeaveTarget{.target = buff.carrier});
  }
};

// Each full meter adds a stack of paralysis and restarts the time of all stacks. The buff ends when the meter is empty
// and no stack is left.
struct MDynamicBuffResultConfHeroTigerParalysisState : MDynamicBuffResultConfOf<12506> {
  int beInjuredDownDelayTime = 0, beInjuredDownIntervalTime = 0, beInjuredDownValue = 0;
  int paralysisNeedValue = 0;
  int totalTime = 0;
  int stackMaxCount = 0;  // below 1: it never paralyzes
  AttrPairs extraAttrsByStackCount;
  int stunTime = 0;  // after the first stack, the carrier can't move or cast for this time
};
DESCRIBE(MDynamicBuffResultConfHeroTigerParalysisState, beInjuredDownDelayTime, beInjuredDownIntervalTime,
         beInjuredDownValue, paralysisNeedValue, totalTime, stackMaxCount, extraAttrsByStackCount, stunTime)
struct MDynamicBuffResultHeroTigerParalysisState final : LastingResult<MDynamicBuffResultConfHeroTigerParalysisState> {
  using LastingResult::LastingResult;
  enum Timer { Down, Finish };
  // Added to the count, never set, since other buffs may paralyze the carrier too.
  const List<int> oneStack{static_cast<int>(AttrType::HeroTigerParalysisStateCount), 1};
  // Owns the stun, which may outlast the paralysis.
  struct Injury {
    int downDelayTime = 0, totalTime = 0, stackMaxCount = 0;  // with what the Tiger's buffs add
    int value = 0, stacks = 0;
    bool isParalyzed = false;  // as the Tiger was told
  };

  void Apply(BuffData& buff) override {
    Injury& injury = buff.State<Injury>(this);
    injury.downDelayTime = GetDownDelayTime(buff, conf.beInjuredDownDelayTime);
    const auto answer = AskCaster<FightEventArgsHeroTigerParalysisStateCorrect>(buff);
    injury.totalTime = std::max(1, RaisedBy(conf.totalTime, answer.extraTimeRatio));
    injury.stackMaxCount = Saturated(int64_t{conf.stackMaxCount} + answer.extraStackMaxCount);

    buff.On(this, buff.carrier, [this, &buff, &injury](FightEventArgsHeroTigerBeInjuredAdd& args) {
      AddBeInjuredValue(buff, injury, args.isAddToTopLimit ? conf.paralysisNeedValue : args.beInjuredValue);
    });
    ResetDownTimer(buff, injury);
    SetUnlessEnded(buff, AttrType::HeroTigerBeInjuredMaxValue, conf.paralysisNeedValue);
    SetUnlessEnded(buff, AttrType::HeroTigerBeInjuredValue, 0);
  }
  void OnClear(BuffData& buff) override {
    Injury& injury = buff.State<Injury>(this);
    AttrManager::SetAttr(buff.carrier, AttrType::HeroTigerBeInjuredMaxValue, 0);
    AttrManager::SetAttr(buff.carrier, AttrType::HeroTigerBeInjuredValue, 0);
    buff.Release(&injury);
    EndParalysis(buff, injury);
  }

  // The meter

  void AddBeInjuredValue(BuffData& buff, Injury& injury, int more) const {
    if (more <= 0) return;
    ResetDownTimer(buff, injury);
    const int sum = Saturated(int64_t{injury.value} + more);
    const bool isFull = sum >= conf.paralysisNeedValue;
    SetUnlessEnded(buff, AttrType::HeroTigerBeInjuredValue, injury.value = isFull ? 0 : sum);
    if (isFull) AddParalysisStack(buff, injury);
  }
  void ResetDownTimer(BuffData& buff, Injury& injury) const {
    const auto drain = [this, &buff, &injury] {
      injury.value = std::max(0, Saturated(int64_t{injury.value} - conf.beInjuredDownValue));
      if (injury.value == 0) buff.StopTimer(this, Down);
      SetUnlessEnded(buff, AttrType::HeroTigerBeInjuredValue, injury.value);
      FinishIfHealed(buff, injury);
    };
    buff.Every(this, injury.downDelayTime, conf.beInjuredDownIntervalTime, drain, Down);
  }
  static void FinishIfHealed(BuffData& buff, const Injury& injury) {
    if (injury.value == 0 && injury.stacks == 0) BuffManager::FinishBuff(buff);
  }

  // The paralysis

  void AddParalysisStack(BuffData& buff, Injury& injury) const {
    const auto finish = [this, &buff, &injury] {
      EndParalysis(buff, injury);
      FinishIfHealed(buff, injury);
    };
    buff.After(this, injury.totalTime, finish, Finish);
    if (buff.isStop || injury.stacks >= injury.stackMaxCount) return;
    BuffManager::ChangeStackCountBuff(buff, ++injury.stacks, injury.stackMaxCount, false);
    HoldParalysis(buff, injury);
    if (injury.isParalyzed) return;

    if (conf.stunTime > 0 && !buff.IsTimerRunning(&injury)) {
      buff.After(&injury, conf.stunTime, [&buff, &injury] { buff.Release(&injury); });
      buff.HoldAttrs(&injury, buff.carrier, {{AttrType::NoMove, 1}, {AttrType::NoTurn, 1}, {AttrType::NoSkill, 1}});
    }
    if (!buff.isStop && !std::exchange(injury.isParalyzed, true))
      AskCasterLeader(buff, FightEventArgsHeroTigerParalysisStateEnterTarget{.target = buff.carrier});
  }
  // Scripts hear of the count at once, and may add a stack meanwhile.
  void HoldParalysis(BuffData& buff, const Injury& injury) const {
    HoldStacks(buff, this, oneStack, injury.stacks);
    HoldStacks(buff, this, conf.extraAttrsByStackCount, injury.stacks);
  }
  void EndParalysis(BuffData& buff, Injury& injury) const {
    if (std::exchange(injury.stacks, 0) == 0) return;
    HoldParalysis(buff, injury);
    if (injury.stacks == 0 && std::exchange(injury.isParalyzed, false))
      AskCasterLeader(buff, FightEventArgsHeroTigerParalysisStateLeaveTarget{.target = buff.carrier});
  }
};

extern const Rows TigerParalysis = {
    BuffResults::RowOf<BuffResultHeroTigerBeInjuredState>(),
    BuffResults::RowOf<BuffResultHeroTigerParalysisState>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroTigerParalysisState>(),
};

}  // namespace Mordane
