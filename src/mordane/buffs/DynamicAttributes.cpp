#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Buff.h"

// Buffs that change attributes of their carrier while they last. Attributes stand in lists: type, value, type, value,
// ... Ratios are in ten-thousandths, and times in milliseconds.
namespace Mordane {

// Gives the attributes for as long as the buff lasts. It needs no triggers.
struct MDynamicBuffResultConfAttrChange : MDynamicBuffResultConfOf<2> {
  AttrPairs extraAttrs;
};
DESCRIBE(MDynamicBuffResultConfAttrChange, extraAttrs)
struct MDynamicBuffResultAttrChange final : BuffResultOf<MDynamicBuffResultConfAttrChange> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override { buff.HoldAttrs(this, buff.carrier, conf.extraAttrs); }
};

// Stacks that follow a value

struct StackColumns {
  int stackMaxCount = 0;  // below 1: no limit
  AttrPairs attrsPerStack;
};
DESCRIBE(StackColumns, stackMaxCount, attrsPerStack)

// Holds one stack for each full step of an attribute that changes with the event. The column `Step` holds the step.
template <class C, int C::* Step, AttrType Type, class Event>
struct StacksOfAttr final : Stacking<C, Event> {
  using Stacking<C, Event>::Stacking;
  int CountStacks(const BuffData& buff) const override {
    return GetStackCount(buff.GetAttr(Type), this->conf.*Step, this->conf.stackMaxCount);
  }
};

// Gives the attributes once for every stackPerCrit of the carrier's attribute Cri.
struct MDynamicBuffResultConfAttrChangeByCrit : MDynamicBuffResultConfOf<509, StackColumns> {
  int stackPerCrit = 0;
};
DESCRIBE(MDynamicBuffResultConfAttrChangeByCrit, stackPerCrit)
using MDynamicBuffResultAttrChangeByCrit =
    StacksOfAttr<MDynamicBuffResultConfAttrChangeByCrit, &MDynamicBuffResultConfAttrChangeByCrit::stackPerCrit,
                 AttrType::Cri, FightEventArgsCritChange>;

// Gives the attributes once for every stackPerHP points of HP that the carrier has at the moment.
struct MDynamicBuffResultConfAttrChangeByHP : MDynamicBuffResultConfOf<517, StackColumns> {
  int stackPerHP = 0;
};
DESCRIBE(MDynamicBuffResultConfAttrChangeByHP, stackPerHP)
using MDynamicBuffResultAttrChangeByHP =
    StacksOfAttr<MDynamicBuffResultConfAttrChangeByHP, &MDynamicBuffResultConfAttrChangeByHP::stackPerHP, AttrType::HP,
                 FightEventArgsHPRatioChange>;

// Gives the attributes once for every stackPerMaxShield points of the carrier's maximum shield.
struct MDynamicBuffResultConfAttrChangeByMaxShield : MDynamicBuffResultConfOf<519, StackColumns> {
  int stackPerMaxShield = 0;
};
DESCRIBE(MDynamicBuffResultConfAttrChangeByMaxShield, stackPerMaxShield)
using MDynamicBuffResultAttrChangeByMaxShield =
    StacksOfAttr<MDynamicBuffResultConfAttrChangeByMaxShield,
                 &MDynamicBuffResultConfAttrChangeByMaxShield::stackPerMaxShield, AttrType::FinalMaxShield,
                 FightEventArgsShieldMaxValueChange>;

// Gives the attributes once for every stackPerMaxValue points of the carrier's maximum HP and maximum shield together.
struct MDynamicBuffResultConfAttrChangeByMaxHPMaxShieldSum : MDynamicBuffResultConfOf<529, StackColumns> {
  int stackPerMaxValue = 0;
};
DESCRIBE(MDynamicBuffResultConfAttrChangeByMaxHPMaxShieldSum, stackPerMaxValue)
struct MDynamicBuffResultAttrChangeByMaxHPMaxShieldSum final
    : Stacking<MDynamicBuffResultConfAttrChangeByMaxHPMaxShieldSum, FightEventArgsShieldMaxValueChange,
               FightEventArgsFinalMaxHPChange> {
  using Stacking::Stacking;
  int CountStacks(const BuffData& buff) const override {
    const int64_t sum = int64_t{buff.GetAttr(AttrType::FinalMaxShield)} + buff.GetAttr(AttrType::FinalMaxHP);
    return GetStackCount(sum, conf.stackPerMaxValue, conf.stackMaxCount);
  }
};

// Holds stacks for the share of HP lost since the fight began. Heals don't reduce them.
struct MDynamicBuffResultConfAttrChangeByHPLostInFight : MDynamicBuffResultConfOf<533, StackColumns> {
  int stackPerHPLost = 0;  // a share of the maximum HP
};
DESCRIBE(MDynamicBuffResultConfAttrChangeByHPLostInFight, stackPerHPLost)
struct MDynamicBuffResultAttrChangeByHPLostInFight final
    : Following<MDynamicBuffResultConfAttrChangeByHPLostInFight, FightEventArgsHPRatioChange> {
  using Following::Following;
  void Apply(BuffData& buff) override {
    const auto restart = [this, &buff] { buff.State<Losses>(this) = {buff.GetAttr(AttrType::HPRatio)}; };
    buff.On(this, buff.carrier, [this, &buff, restart](FightEventArgsFightStateChange&) {
      restart();
      Update(buff);
    });
    restart();
    Following::Apply(buff);
  }
  void Update(BuffData& buff) const override {
    Losses& hpRatio = buff.State<Losses>(this);
    hpRatio.See(buff.GetAttr(AttrType::HPRatio));
    HoldStacks(buff, this, conf.attrsPerStack, GetStackCount(hpRatio.total, conf.stackPerHPLost, conf.stackMaxCount));
  }
};

// One of two sets of attributes

struct ToggleColumns {
  AttrPairs succExtraAttrs, failExtraAttrs;
};
DESCRIBE(ToggleColumns, succExtraAttrs, failExtraAttrs)

namespace {

// Holds one set while the carrier passes, and the other while it doesn't.
template <class C, class... Events>
struct Toggle : Following<C, Events...> {
  using Following<C, Events...>::Following;
  virtual bool Passes(const BuffData& buff) const = 0;
  void Update(BuffData& buff) const override {
    // The exchange may change the value that decides between the sets, so the carrier is checked again after it. Sets
    // that undo each other's condition are exchanged only a few times.
    bool& isSwitching = buff.State<bool>(this);
    if (std::exchange(isSwitching, true)) return;
    for (int exchanges = 0; exchanges < 4 && Hold(buff, Passes(buff)); ++exchanges) {
    }
    isSwitching = false;
  }

 private:
  // Returns false if the carrier holds the right set already.
  bool Hold(BuffData& buff, bool passes) const {
    const ToggleColumns& sets = this->conf;
    HoldStacks(buff, this, passes ? sets.failExtraAttrs : sets.succExtraAttrs, 0);
    return HoldStacks(buff, this, passes ? sets.succExtraAttrs : sets.failExtraAttrs, 1);
  }
};

}  // namespace

// Gives succExtraAttrs while the carrier's share of HP is at most hpRatioLTE, and failExtraAttrs while it is higher.
struct MDynamicBuffResultConfAttrToggleByHP : MDynamicBuffResultConfOf<511, ToggleColumns> {
  int hpRatioLTE = 0;  // passes up to this share of HP; below 1: always
};
DESCRIBE(MDynamicBuffResultConfAttrToggleByHP, hpRatioLTE)
struct MDynamicBuffResultAttrToggleByHP final
    : Toggle<MDynamicBuffResultConfAttrToggleByHP, FightEventArgsHPRatioChange> {
  using Toggle::Toggle;
  bool Passes(const BuffData& buff) const override {
    return conf.hpRatioLTE <= 0 || buff.GetAttr(AttrType::HPRatio) <= conf.hpRatioLTE;
  }
};

// With isHPGTShield, gives succExtraAttrs while the carrier has more HP than shield, and failExtraAttrs otherwise.
struct MDynamicBuffResultConfAttrToggleByHPShieldCompare : MDynamicBuffResultConfOf<518, ToggleColumns> {
  bool isHPGTShield = false;  // passes with more HP than shield; false: always
};
DESCRIBE(MDynamicBuffResultConfAttrToggleByHPShieldCompare, isHPGTShield)
struct MDynamicBuffResultAttrToggleByHPShieldCompare final
    : Toggle<MDynamicBuffResultConfAttrToggleByHPShieldCompare, FightEventArgsHPRatioChange,
             FightEventArgsShieldChange> {
  using Toggle::Toggle;
  bool Passes(const BuffData& buff) const override {
    return !conf.isHPGTShield || buff.GetAttr(AttrType::HP) > buff.GetAttr(AttrType::Shield);
  }
};

// With isNoShield, gives succExtraAttrs while the carrier has no shield, and failExtraAttrs while it has some.
struct MDynamicBuffResultConfAttrToggleByShield : MDynamicBuffResultConfOf<521, ToggleColumns> {
  bool isNoShield = false;  // passes without shield; false: always
};
DESCRIBE(MDynamicBuffResultConfAttrToggleByShield, isNoShield)
struct MDynamicBuffResultAttrToggleByShield final
    : Toggle<MDynamicBuffResultConfAttrToggleByShield, FightEventArgsShieldChange> {
  using Toggle::Toggle;
  bool Passes(const BuffData& buff) const override {
    return !conf.isNoShield || !buff.carrier.attrComponent->IsShieldExists();
  }
};

// Stacks that are gathered one by one

// Adds a stack each time the buff is added again, which also restarts its time.
struct MDynamicBuffResultConfAttrChangeStack : MDynamicBuffResultConfOf<532, StackColumns> {};
DESCRIBE(MDynamicBuffResultConfAttrChangeStack)
struct MDynamicBuffResultAttrChangeStack final : BuffResultOf<MDynamicBuffResultConfAttrChangeStack> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    AddStacks(buff, this, conf.attrsPerStack, buff.buffParams.GetStackCount(), conf.stackMaxCount);
  }
  void OnStack(BuffData& buff, int stackCount, const BuffParams&) override {
    AddStacks(buff, this, conf.attrsPerStack, stackCount, conf.stackMaxCount);
    buff.behaviour.ResetTimer(buff);
  }
};

// Holds the attributes for some time after a firing, and then rests.
struct MDynamicBuffResultConfAttrChangePeriodTime : MDynamicFiringConfOf<501> {
  AttrPairs extraAttrs;
  TimelineID expID;  // timeline while the attributes are held
  int totalTime = 0;
  int cdTime = 0;
};
DESCRIBE(MDynamicBuffResultConfAttrChangePeriodTime, extraAttrs, expID, totalTime, cdTime)
struct MDynamicBuffResultAttrChangePeriodTime final : BuffResultOf<MDynamicBuffResultConfAttrChangePeriodTime> {
  using BuffResultOf::BuffResultOf;
  void OnTrigger(BuffData& buff) override {
    if (buff.IsTimerRunning(this) || FightBattleManager::GetTime() < buff.State<int64_t>(this)) return;
    KeepPlaying(buff, this, conf.expID);
    buff.After(this, conf.totalTime, [this, &buff] {
      buff.StopTimeline(this);
      buff.State<int64_t>(this) = FightBattleManager::GetTime() + conf.cdTime;
      HoldStacks(buff, this, conf.extraAttrs, 0);
    });
    HoldStacks(buff, this, conf.extraAttrs, 1);
  }
};

struct FightResetColumn {
  bool isResetWhenFightLeave = false;  // the stacks are lost whenever a fight begins or ends
};
DESCRIBE(FightResetColumn, isResetWhenFightLeave)

namespace {

// Gathers stacks while the buff lasts.
template <class C>
struct Gathering : BuffResultOf<C> {
  using BuffResultOf<C>::BuffResultOf;
  virtual void Reset(BuffData& buff) const = 0;
  void Apply(BuffData& buff) override {
    if (this->conf.isResetWhenFightLeave)
      buff.On(this, buff.carrier, [this, &buff](FightEventArgsFightStateChange&) { Reset(buff); });
  }
};

}  // namespace

// Adds a stack at each firing. All stacks end when there is no firing for some time.
struct MDynamicBuffResultConfAttrChangeStackPeriodTime
    : MDynamicFiringConfOf<508, FightResetColumn, ExtraStackColumns> {
  TimelineID expID;   // timeline while there are stacks
  int totalTime = 0;  // below 0 they stay
};
DESCRIBE(MDynamicBuffResultConfAttrChangeStackPeriodTime, expID, totalTime)
struct MDynamicBuffResultAttrChangeStackPeriodTime final : Gathering<MDynamicBuffResultConfAttrChangeStackPeriodTime> {
  using Gathering::Gathering;
  void OnTrigger(BuffData& buff) override {
    KeepPlaying(buff, this, conf.expID);
    if (conf.totalTime >= 0) buff.After(this, conf.totalTime, [this, &buff] { Reset(buff); });
    AddStacks(buff, this, conf.extraAttrsPerStack, 1, conf.stackMaxCount);
  }
  void Reset(BuffData& buff) const override {
    buff.StopTimeline(this);
    buff.StopTimer(this);
    HoldStacks(buff, this, conf.extraAttrsPerStack, 0);
  }
};

// Adds a stack at each firing that the carrier can pay for with HP.
struct MDynamicBuffResultConfAttrChangeStackByCostHP : MDynamicFiringConfOf<514, FightResetColumn, ExtraStackColumns> {
  int hpRatioLowerLimit = 0;  // at or below this share of HP it pays no more
  int stackPerHPRatio = 0;    // price as a share of the maximum HP
};
DESCRIBE(MDynamicBuffResultConfAttrChangeStackByCostHP, hpRatioLowerLimit, stackPerHPRatio)
struct MDynamicBuffResultAttrChangeStackByCostHP final : Gathering<MDynamicBuffResultConfAttrChangeStackByCostHP> {
  using Gathering::Gathering;
  void OnTrigger(BuffData& buff) override {
    const bool isFull =
        conf.stackMaxCount > 0 && GetHeldStacks(buff, this, conf.extraAttrsPerStack) >= conf.stackMaxCount;
    if (!isFull && PayHP(buff.carrier, conf.stackPerHPRatio, conf.hpRatioLowerLimit, false))
      AddStacks(buff, this, conf.extraAttrsPerStack, 1);
  }
  void Reset(BuffData& buff) const override { HoldStacks(buff, this, conf.extraAttrsPerStack, 0); }
};

// Raises attack for the HP that hits take from the carrier.
struct MDynamicBuffResultConfAtkChangeByBeDamagedHP : MDynamicBuffResultConfOf<512, FightResetColumn> {
  int atkChangeRatioByHP = 0;
};
DESCRIBE(MDynamicBuffResultConfAtkChangeByBeDamagedHP, atkChangeRatioByHP)
struct MDynamicBuffResultAtkChangeByBeDamagedHP final : Gathering<MDynamicBuffResultConfAtkChangeByBeDamagedHP> {
  using Gathering::Gathering;
  const List<int> onePoint{static_cast<int>(AttrType::Atk), 1};
  void Apply(BuffData& buff) override {
    Gathering::Apply(buff);
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsBeDamaged& args) {
      const int gain = PartOf(args.damageResult.hpValue, conf.atkChangeRatioByHP);
      if (gain > 0) AddStacks(buff, this, onePoint, gain);
    });
  }
  void Reset(BuffData& buff) const override { HoldStacks(buff, this, onePoint, 0); }
};

extern const Rows DynamicAttributeBuffs = {
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrChange>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrChangePeriodTime>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrChangeStackPeriodTime>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrChangeByCrit>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrToggleByHP>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAtkChangeByBeDamagedHP>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrChangeStackByCostHP>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrChangeByHP>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrToggleByHPShieldCompare>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrChangeByMaxShield>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrToggleByShield>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrChangeByMaxHPMaxShieldSum>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrChangeStack>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultAttrChangeByHPLostInFight>(),
};

}  // namespace Mordane
