#include "mordane/buffs/passives/Passive.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEvents.h"

// Passives that hold attributes on the hero while a condition is met, or in stacks that follow a count.
namespace Mordane {

// While a condition is met

// Gives the attributes while the carrier's share of HP is between hpRatioGTE and hpRatioLTE.
struct BuffResultConfHeroAttrChangeByHPRatio : BuffResultConfOf<7022, ExtraAttrColumns> {
  int hpRatioGTE = 0;  // only with at least this share of HP; below 1: no limit
  int hpRatioLTE = 0;  // only with at most this share of HP; below 1: no limit
};
DESCRIBE(BuffResultConfHeroAttrChangeByHPRatio, hpRatioGTE, hpRatioLTE)
struct BuffResultHeroAttrChangeByHPRatio final
    : Stacking<BuffResultConfHeroAttrChangeByHPRatio, FightEventArgsHPRatioChange> {
  using Stacking::Stacking;
  int CountStacks(const BuffData& buff) const override {
    return IsWithin(buff.GetAttr(AttrType::HPRatio), conf.hpRatioGTE, conf.hpRatioLTE);
  }
};

// With isShieldNotExists, gives the attributes while the carrier has no shield.
struct BuffResultConfHeroAttrChangeByShield : BuffResultConfOf<7023, ExtraAttrColumns> {
  bool isShieldNotExists = false;  // only without a shield; otherwise always
};
DESCRIBE(BuffResultConfHeroAttrChangeByShield, isShieldNotExists)
struct BuffResultHeroAttrChangeByShield final
    : Stacking<BuffResultConfHeroAttrChangeByShield, FightEventArgsShieldChange> {
  using Stacking::Stacking;
  int CountStacks(const BuffData& buff) const override {
    return !conf.isShieldNotExists || !buff.carrier.attrComponent->IsShieldExists();
  }
};

// Holds the attributes during rushes, but not in one that runs already.
struct BuffResultConfHeroAttrChangeByRushState : BuffResultConfOf<7024, ExtraAttrColumns> {};
DESCRIBE(BuffResultConfHeroAttrChangeByRushState)
struct BuffResultHeroAttrChangeByRushState final : BuffResultOf<BuffResultConfHeroAttrChangeByRushState> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    buff.On(this, buff.carrier,
            [this, &buff](FightEventArgsHeroRushStateEnter&) { HoldStacks(buff, this, conf.extraAttrs, 1); });
    buff.On(this, buff.carrier,
            [this, &buff](FightEventArgsHeroRushStateLeave&) { HoldStacks(buff, this, conf.extraAttrs, 0); });
  }
};

// Stacks

// Adds a stack for each strike that does damage. A pause ends them all.
struct BuffResultConfHeroAttrChangeByContinousHit : BuffResultConfOf<7054, TypesAndBlessColumns, ExtraAttrColumns> {
  int64_t targetSpecialState = 0;
  int stackInterval = 0;  // the length of that pause
  int stackMaxCount = 0;  // below 1: no stack at all
};
DESCRIBE(BuffResultConfHeroAttrChangeByContinousHit, targetSpecialState, stackInterval, stackMaxCount)
struct BuffResultHeroAttrChangeByContinousHit final
    : Answer<BuffResultConfHeroAttrChangeByContinousHit, FightEventArgsDamage> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData& buff) const override {
    if (!GetAcceptedSkill(conf, args) ||
        !DamageManager::GetFirstActualDamageResultTarget(args.damageResults, 0, conf.targetSpecialState))
      return;
    const int64_t held = GetHeldStacks(buff, this, conf.extraAttrs);
    HoldStacks(buff, this, conf.extraAttrs, LimitedOrNone(held + 1, conf.stackMaxCount));
    buff.After(this, conf.stackInterval, [this, &buff] { HoldStacks(buff, this, conf.extraAttrs, 0); });
  }
};

// Gives the attributes once for every finalMaxHP points of the carrier's maximum HP.
struct BuffResultConfHeroAttrChangeByFinalMaxHP : BuffResultConfOf<7020> {
  int finalMaxHP = 0;  // for each stack
  int maxCount = 0;    // below 1: no limit
  AttrPairs attrs;
  int GetStacks(int maxHP) const { return finalMaxHP > 0 ? GetStackCount(maxHP, finalMaxHP, maxCount) : 0; }
};
DESCRIBE(BuffResultConfHeroAttrChangeByFinalMaxHP, finalMaxHP, maxCount, attrs)
// Gives the attributes once for every stackPerMaxHP points of the carrier's maximum HP.
struct MDynamicBuffResultConfHeroAttrChangeByFinalMaxHP : MDynamicBuffResultConfOf<7020> {
  int stackPerMaxHP = 0;
  int stackMaxCount = 0;  // below 1: no limit
  AttrPairs attrsPerStack;
  int GetStacks(int maxHP) const { return GetStackCount(maxHP, stackPerMaxHP, stackMaxCount); }
};
DESCRIBE(MDynamicBuffResultConfHeroAttrChangeByFinalMaxHP, stackPerMaxHP, stackMaxCount, attrsPerStack)
template <class C>
struct HeroAttrChangeByFinalMaxHP final : Stacking<C, FightEventArgsFinalMaxHPChange> {
  using Stacking<C, FightEventArgsFinalMaxHPChange>::Stacking;
  int CountStacks(const BuffData& buff) const override {
    return this->conf.GetStacks(buff.GetAttr(AttrType::FinalMaxHP));
  }
};

struct EnemiesInStateColumns : ExtraAttrColumns {
  int64_t targetSpecialState = 0;  // 0: none
  int targetCountGTE = 0;
};
DESCRIBE(EnemiesInStateColumns, targetSpecialState, targetCountGTE)
// Gives the attributes once for each enemy in one of these special states, if there are at least targetCountGTE. They
// are counted whenever a state that the carrier has caused begins or ends.
struct BuffResultConfHeroAttrChangeBySpecialStateTargetCount : BuffResultConfOf<7021, EnemiesInStateColumns> {
  int attrStackCount = 0;  // most stacks; below 1: no limit
  int GetMaxStacks() const { return attrStackCount; }
};
DESCRIBE(BuffResultConfHeroAttrChangeBySpecialStateTargetCount, attrStackCount)
// Gives the attributes once for each enemy in one of these special states, if there are at least targetCountGTE. They
// are counted whenever a state that the carrier has caused begins or ends.
struct MDynamicBuffResultConfHeroAttrChangeBySpecialStateTargetCount
    : MDynamicBuffResultConfOf<7021, EnemiesInStateColumns> {
  int attrStackMaxCount = 0;
  int GetMaxStacks() const { return attrStackMaxCount; }
};
DESCRIBE(MDynamicBuffResultConfHeroAttrChangeBySpecialStateTargetCount, attrStackMaxCount)
template <class C>
struct HeroAttrChangeBySpecialStateTargetCount final : BuffResultOf<C> {
  using BuffResultOf<C>::BuffResultOf;
  void Apply(BuffData& buff) override {
    buff.On(this, buff.carrier,
            [this, &buff](FightEventArgsSpecialStateEnterTarget& args) { Recount(buff, args.specialState, true); });
    buff.On(this, buff.carrier,
            [this, &buff](FightEventArgsSpecialStateLeaveTarget& args) { Recount(buff, args.specialState, false); });
  }
  void Recount(BuffData& buff, EntitySpecialState state, bool isEnter) const {
    const C& row = this->conf;
    if (!Has(state, row.targetSpecialState)) return;
    const int enemies = FightBattleManager::GetSpecialStateEnemyCount(buff.carrier.attrComponent->GetCampType(),
                                                                      row.targetSpecialState);
    const bool isEnough = enemies >= row.targetCountGTE;
    if (isEnter ? isEnough : GetHeldStacks(buff, this, row.extraAttrs) > 0)
      HoldStacks(buff, this, row.extraAttrs, isEnough ? Limited(enemies, row.GetMaxStacks()) : 0);
  }
};

namespace {

// Holds a stack for each full step of a tally that changes with an event. There are none before the first event.
template <class C, class A, int C::* Step>
struct TallyStacks : Answer<C, A> {
  using Answer<C, A>::Answer;
  void Apply(BuffData& buff) override {
    Answer<C, A>::Apply(buff);
    if (this->conf.isResetWhenFightLeave)
      buff.On(this, buff.carrier, [this, &buff](FightEventArgsFightStateChange&) { SetTally(buff, 0); });
  }
  int64_t GetTally(BuffData& buff) const { return buff.State<int64_t>(this); }
  void SetTally(BuffData& buff, int64_t tally) const {
    buff.State<int64_t>(this) = tally;
    HoldStacks(buff, this, this->conf.extraAttrsPerStack,
               GetStackCount(tally, this->conf.*Step, this->conf.stackMaxCount));
  }
};

}  // namespace

// Holds stacks for the shield that damage has taken.
struct MDynamicBuffResultConfHeroAttrChangeByShieldCost : MDynamicBuffResultConfOf<8018, FightStackColumns> {
  int stackPerShieldCost = 0;
};
DESCRIBE(MDynamicBuffResultConfHeroAttrChangeByShieldCost, stackPerShieldCost)
struct MDynamicBuffResultHeroAttrChangeByShieldCost final
    : TallyStacks<MDynamicBuffResultConfHeroAttrChangeByShieldCost, FightEventArgsShieldCostNotify,
                  &MDynamicBuffResultConfHeroAttrChangeByShieldCost::stackPerShieldCost> {
  using TallyStacks::TallyStacks;
  void OnEvent(Args& args, BuffData& buff) const override {
    if (args.isBeDamaged) SetTally(buff, GetTally(buff) + args.costValue);
  }
};

// Holds stacks for hits in a row, as MDynamicBuffResultConfHeroSkillHitComboCountInborn counts them.
struct MDynamicBuffResultConfHeroAttrChangeBySkillHitComboChange : MDynamicBuffResultConfOf<8022, FightStackColumns> {
  int stackPerComboCount = 0;
};
DESCRIBE(MDynamicBuffResultConfHeroAttrChangeBySkillHitComboChange, stackPerComboCount)
struct MDynamicBuffResultHeroAttrChangeBySkillHitComboChange final
    : TallyStacks<MDynamicBuffResultConfHeroAttrChangeBySkillHitComboChange, FightEventArgsHeroSkillHitComboCount,
                  &MDynamicBuffResultConfHeroAttrChangeBySkillHitComboChange::stackPerComboCount> {
  using TallyStacks::TallyStacks;
  void OnEvent(Args&, BuffData& buff) const override { SetTally(buff, buff.GetAttr(AttrType::HeroSkillHitComboCount)); }
};

extern const Rows AttributePassives = {
    BuffResults::RowOf<BuffResultHeroAttrChangeByHPRatio>(),
    BuffResults::RowOf<BuffResultHeroAttrChangeByShield>(),
    BuffResults::RowOf<BuffResultHeroAttrChangeByRushState>(),
    BuffResults::RowOf<BuffResultHeroAttrChangeByContinousHit>(),
    BuffResults::RowOf<HeroAttrChangeByFinalMaxHP<BuffResultConfHeroAttrChangeByFinalMaxHP>>(),
    BuffResults::RowOf<
        HeroAttrChangeBySpecialStateTargetCount<BuffResultConfHeroAttrChangeBySpecialStateTargetCount>>(),
    MDynamicBuffResults::RowOf<HeroAttrChangeByFinalMaxHP<MDynamicBuffResultConfHeroAttrChangeByFinalMaxHP>>(),
    MDynamicBuffResults::RowOf<
        HeroAttrChangeBySpecialStateTargetCount<MDynamicBuffResultConfHeroAttrChangeBySpecialStateTargetCount>>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroAttrChangeByShieldCost>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroAttrChangeBySkillHitComboChange>(),
};

}  // namespace Mordane
