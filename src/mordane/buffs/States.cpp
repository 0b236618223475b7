#include "mordane/buffs/States.h"

#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/math/FightMathUtils.h"

// Buffs that put their carrier into a special state, or hurt it while they last. Times are milliseconds.
namespace Mordane {

// Freezes the carrier until enough strikes have broken the ice. A carrier with Endure gets other attributes and another
// timeline.
struct BuffResultConfNormalFreeze : BuffResultConfOf<111> {
  int beDamagedMaxCount = 0;  // strikes that break the ice; below 1 means one
  TimelineID freezeExpID;
  AttrPairs freezeAttrs;
  TimelineID endureExpID;
  AttrPairs endureAttrs;
};
DESCRIBE(BuffResultConfNormalFreeze, beDamagedMaxCount, freezeExpID, freezeAttrs, endureExpID, endureAttrs)
struct BuffResultNormalFreeze final : LastingResult<BuffResultConfNormalFreeze> {
  using LastingResult::LastingResult;
  void Apply(BuffData& buff) override {
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsBeDamaged& args) {
      if (GetUsedSkill(args)) CountUseOrFinish(buff, this, std::max(1, conf.beDamagedMaxCount));
    });
    const bool isEndure = buff.GetAttr(AttrType::Endure) > 0;
    buff.HoldSpecialState(this, buff.carrier, EntitySpecialState::Freeze, buff.GetCasterGID());
    buff.HoldAttrs(this, buff.carrier, isEndure ? conf.endureAttrs : conf.freezeAttrs);
    buff.Play(this, isEndure ? conf.endureExpID : conf.freezeExpID, CreateTimelineData(buff));
  }
};

namespace {

// Starts with one stack and those that the adder asked for. Stacks grow when the buff is added again, even before the
// first firing.
template <class C>
struct StackingState : LastingResult<C> {
  using LastingResult<C>::LastingResult;
  int SetStacks(BuffData& buff, int64_t count) const {
    return buff.State<int>(this) = FightMathUtils::Clamp(Saturated(count), 1, this->conf.stackMaxCount);
  }
  int StartStacks(BuffData& buff) const { return SetStacks(buff, buff.buffParams.GetStackCount()); }
  int GrowStacks(BuffData& buff, int64_t more) const { return SetStacks(buff, buff.State<int>(this) + more); }
};

}  // namespace

void GiveWay(BuffData& buff, const void* owner, int nextBuffID) {
  if (buff.IsTimerRunning(owner)) return;
  buff.After(owner, 0, [&buff, nextBuffID] {
    BuffParams params;
    params.targetGID = buff.carrier.CharacterID;
    BuffManager::FinishBuff(buff);
    BuffManager::AddBuff(buff.carrier, nextBuffID, 1, buff.casterSnapshot, params);
  });
}

// At full stacks the cold gives way to another buff, one tick later.
struct BuffResultConfNormalCold : BuffResultConfOf<110> {
  int stackMaxCount = 0;
  BuffID freezeBuffID;
};
DESCRIBE(BuffResultConfNormalCold, stackMaxCount, freezeBuffID)
struct BuffResultNormalCold final : StackingState<BuffResultConfNormalCold> {
  using StackingState::StackingState;
  void Apply(BuffData& buff) override { FreezeIfFull(buff, StartStacks(buff)); }
  void OnStack(BuffData& buff, int stackCount, const BuffParams&) override {
    FreezeIfFull(buff, GrowStacks(buff, stackCount));
  }
  void FreezeIfFull(BuffData& buff, int stacks) const {
    if (stacks >= conf.stackMaxCount) GiveWay(buff, this, conf.freezeBuffID);
  }
};

// Each burn hurts once for each stack, and uses one up.
struct BuffResultConfNormalBurn : BuffResultConfOf<112> {
  int stackMaxCount = 0;    // below 1: it burns once, for 1 HP
  int triggerInterval = 0;  // between two burns
  int hpCost = 0;           // for each stack
  TimelineID burnExpID;     // timeline of each burn
  int hudColorType = 0;     // color of the numbers
};
DESCRIBE(BuffResultConfNormalBurn, stackMaxCount, triggerInterval, hpCost, burnExpID, hudColorType)
struct BuffResultNormalBurn final : StackingState<BuffResultConfNormalBurn> {
  using StackingState::StackingState;
  void Apply(BuffData& buff) override {
    buff.Every(this, conf.triggerInterval, conf.triggerInterval, [this, &buff] { Burn(buff); });
    BuffManager::InitSetStackCountBuff(buff, StartStacks(buff), conf.stackMaxCount);
  }
  void OnStack(BuffData& buff, int stackCount, const BuffParams&) override {
    BuffManager::ChangeStackCountBuff(buff, GrowStacks(buff, stackCount), conf.stackMaxCount, true);
  }
  void Burn(BuffData& buff) const {
    int& stacks = buff.State<int, StackingState>(this);
    PlayOnce(buff, conf.burnExpID);
    Hurt(buff, std::max(1, Saturated(int64_t{conf.hpCost} * stacks)), 0, conf.hudColorType);
    if (buff.isStop) return;
    stacks = Saturated(stacks - int64_t{1});
    BuffManager::ChangeStackCountBuff(buff, stacks, conf.stackMaxCount, false);
    if (stacks <= 0) BuffManager::StopBuff(buff);
  }
};

struct RuptureColumns {
  int timeInterval = 0;   // between two checks
  int distanceRatio = 0;  // share of the caster's attack that each meter costs
};
DESCRIBE(RuptureColumns, timeInterval, distanceRatio)

namespace {

// Short moves add up until they cost a point.
template <class C>
struct Rupturing final : LastingResult<C> {
  using LastingResult<C>::LastingResult, BuffResultOf<C>::conf;
  void Apply(BuffData& buff) override {
    Vector3& lastPosition = buff.State<Vector3>(this) = buff.carrier.GetPosition();
    buff.Every(this, conf.timeInterval, conf.timeInterval, [this, &buff, &lastPosition] {
      const float distance = FightMathUtils::Distance2D(lastPosition, buff.carrier.GetPosition());
      const int damage = Truncated(distance * static_cast<float>(conf.distanceRatio) * 0.0001f *
                                   static_cast<float>(buff.casterSnapshot.GetAttr(AttrType::FinalAtk)));
      if (distance < FightDefs::CommonEpsilon || damage < 1) return;
      Hurt(buff, damage);
      lastPosition = buff.carrier.GetPosition();
    });
    buff.HoldAttrs(this, buff.carrier, {{AttrType::RuptureState, 1}});
  }
};

}  // namespace

// Hurts the carrier for each meter that it moves or is moved, by a share of the attack of the buff's caster.
struct BuffResultConfRupture : BuffResultConfOf<31, RuptureColumns> {};
DESCRIBE(BuffResultConfRupture)
using BuffResultRupture = Rupturing<BuffResultConfRupture>;

// Hurts the carrier for each meter that it moves or is moved, by a share of the attack of the buff's caster.
struct MDynamicBuffResultConfRupture : MDynamicBuffResultConfOf<31, RuptureColumns> {};
DESCRIBE(MDynamicBuffResultConfRupture)
using MDynamicBuffResultRupture = Rupturing<MDynamicBuffResultConfRupture>;

// A hit of the carrier that costs HP may take all of the target's HP.
struct BuffResultConfBehead : BuffResultConfOf<55, RollColumns> {
  int64_t targetSpecialState = 0;  // 0: any target
};
DESCRIBE(BuffResultConfBehead, targetSpecialState)
struct BuffResultBehead final : Answer<BuffResultConfBehead, FightEventArgsCasterBeheadCheck> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData&) const override {
    if (!args.isBehead && AcceptsMask(conf.targetSpecialState, args.target.attrComponent->specialState))
      args.isBehead = conf.PassesRoll();
  }
};

extern const Rows StateBuffs = {
    BuffResults::RowOf<BuffResultRupture>(),      MDynamicBuffResults::RowOf<MDynamicBuffResultRupture>(),
    BuffResults::RowOf<BuffResultBehead>(),       BuffResults::RowOf<BuffResultNormalCold>(),
    BuffResults::RowOf<BuffResultNormalFreeze>(), BuffResults::RowOf<BuffResultNormalBurn>(),
};

}  // namespace Mordane
