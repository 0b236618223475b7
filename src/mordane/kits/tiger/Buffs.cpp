#include "mordane/buffs/passives/EnemyStates.h"
#include "mordane/buffs/passives/Passive.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/kits/tiger/Events.h"

// The buffs that the Tiger itself carries. A probability of 0 means never in a plain row, and always in a dynamic one.
namespace Mordane {

// Does nothing: the Tiger has no gauge of its own.
using BuffResultHeroTigerBase = BuffResultOf<Named<BuffResultConfOf<12501>, "BuffResultConfHeroTigerBase">>;
// Does nothing: there is no gauge to correct.
using BuffResultHeroTigerBaseCorrect =
    BuffResultOf<Named<BuffResultConfOf<12502>, "BuffResultConfHeroTigerBaseCorrect">>;

// The injury meter and the paralysis of enemies

struct InjuryBonusColumns {
  CORRECTS(FightEventArgsHeroTigerBeInjuredValueCorrect, extraBeInjuredValue, extraBeInjuredRatio)
};
DESCRIBE(InjuryBonusColumns, extraBeInjuredValue, extraBeInjuredRatio)
// Lets the hits of a cast add more to the injury meter. Each cast rolls once.
struct BuffResultConfHeroTigerBeInjuredValueCorrect
    : BuffResultConfOf<12503, SkillColumns, RollColumns, InjuryBonusColumns> {};
DESCRIBE(BuffResultConfHeroTigerBeInjuredValueCorrect)
// Lets the hits of a cast add more to the injury meter. Each cast rolls once, and is one use.
struct MDynamicBuffResultConfHeroTigerBeInjuredValueCorrect
    : MDynamicBuffResultConfOf<12503, DynamicSkillColumns, OptionalRollColumns, MaxUsesColumn, InjuryBonusColumns> {};
DESCRIBE(MDynamicBuffResultConfHeroTigerBeInjuredValueCorrect)

// Lets the injury meter drain later: that of a BuffResultConfHeroTigerBeInjuredState, or of a dynamic buff.
struct BuffResultConfHeroTigerBeInjuredStateCorrect : BuffResultConfOf<12505> {
  CORRECTS(FightEventArgsHeroTigerBeInjuredStateCorrect, extraDownDelayTime)
};
DESCRIBE(BuffResultConfHeroTigerBeInjuredStateCorrect, extraDownDelayTime)

// Enemies that the Tiger injures from now on can be paralyzed longer, and with more stacks.
struct MDynamicBuffResultConfHeroTigerParalysisStateCorrect : MDynamicBuffResultConfOf<12552> {
  CORRECTS(FightEventArgsHeroTigerParalysisStateCorrect, extraTimeRatio, extraStackMaxCount)
};
DESCRIBE(MDynamicBuffResultConfHeroTigerParalysisStateCorrect, extraTimeRatio, extraStackMaxCount)

// The Tiger's skills

struct BuffResultConfHeroTigerBoxingCorrect : BuffResultConfOf<12511> {
  CORRECTS(FightEventArgsHeroTigerBoxingCorrect, extraRangeRatio)
};
DESCRIBE(BuffResultConfHeroTigerBoxingCorrect, extraRangeRatio)
// Widens the boxing, or adds phantoms. For those its row needs a phantomSkillExpID, or it is not cast at all.
struct MDynamicBuffResultConfHeroTigerBoxingCorrect
    : MDynamicBuffResultConfOf<12511, OptionalRollColumns, MaxUsesColumn> {
  CORRECTS(FightEventArgsHeroTigerBoxingCorrect, extraRangeRatio, extraPhantomBoxingCount)
};
DESCRIBE(MDynamicBuffResultConfHeroTigerBoxingCorrect, extraRangeRatio, extraPhantomBoxingCount)

struct BuffResultConfHeroTigerWhirlwindBoxingCorrect : BuffResultConfOf<12512> {
  CORRECTS(FightEventArgsHeroTigerWhirlwindBoxingCorrect, extraRangeRatio)
};
DESCRIBE(BuffResultConfHeroTigerWhirlwindBoxingCorrect, extraRangeRatio)

struct BuffResultConfHeroTigerKickDownCorrect : BuffResultConfOf<12513> {
  CORRECTS(FightEventArgsHeroTigerKickDownCorrect, extraRangeRatio)
};
DESCRIBE(BuffResultConfHeroTigerKickDownCorrect, extraRangeRatio)
// Widens the kick, or adds phantoms. For those its row needs a phantomSkillExpID, or it is not cast at all.
struct MDynamicBuffResultConfHeroTigerKickDownCorrect
    : MDynamicBuffResultConfOf<12513, OptionalRollColumns, MaxUsesColumn> {
  CORRECTS(FightEventArgsHeroTigerKickDownCorrect, extraRangeRatio, extraPhantomHitCount)
};
DESCRIBE(MDynamicBuffResultConfHeroTigerKickDownCorrect, extraRangeRatio, extraPhantomHitCount)

// Adds phantoms to the kick, widens them, or lets them injure. Those of other attacks stay as they are. A kick that
// calls no phantoms gets none from this.
struct BuffResultConfHeroTigerPhantomHitCorrect : BuffResultConfOf<12514, RollColumns> {
  CORRECTS(FightEventArgsHeroTigerPhantomHitCorrect, isOpenBeInjured, extraHitCount, extraRangeRatio)
};
DESCRIBE(BuffResultConfHeroTigerPhantomHitCorrect, isOpenBeInjured, extraHitCount, extraRangeRatio)

// Against paralyzed enemies

// Fires effects at each enemy that the Tiger paralyzes.
struct BuffResultConfHeroTigerParalysisStateEnterTarget : BuffResultConfOf<12507, RollColumns, StateEffectColumns> {};
DESCRIBE(BuffResultConfHeroTigerParalysisStateEnterTarget)
// Fires effects at each enemy that the Tiger paralyzes.
struct MDynamicBuffResultConfHeroTigerParalysisStateEnterTarget
    : MDynamicBuffResultConfOf<12507, OptionalRollColumns, StateEffectColumns> {};
DESCRIBE(MDynamicBuffResultConfHeroTigerParalysisStateEnterTarget)
template <class C>
using HeroTigerParalysisStateEnterTarget = EffectsOnEnter<C, FightEventArgsHeroTigerParalysisStateEnterTarget>;

// Gives attributes for single strikes, at all enemies or only at paralyzed ones.
struct BuffResultConfHeroTigerDamageExtraAttr
    : BuffResultConfOf<12508, TypesAndBlessColumns, RollColumns, ExtraAttrColumns> {
  bool isTargetParalysisState = false;
};
DESCRIBE(BuffResultConfHeroTigerDamageExtraAttr, isTargetParalysisState)
using BuffResultHeroTigerDamageExtraAttr =
    AttrsAgainstState<BuffResultConfHeroTigerDamageExtraAttr, AttrType::HeroTigerParalysisStateCount,
                      &BuffResultConfHeroTigerDamageExtraAttr::isTargetParalysisState>;

// Raises the damage of strikes at enemies with enough stacks of paralysis.
struct MDynamicBuffResultConfHeroTigerDamageResultCorrect
    : MDynamicBuffResultConfOf<12551, DynamicSkillColumns, OptionalRollColumns, DamageRatioColumns> {
  int targetParalysisGTE = 0;            // least stacks of paralysis
  bool isMultiByParalysisCount = false;  // the ratios count once for each stack
};
DESCRIBE(MDynamicBuffResultConfHeroTigerDamageResultCorrect, targetParalysisGTE, isMultiByParalysisCount)
struct MDynamicBuffResultHeroTigerDamageResultCorrect final
    : Answer<MDynamicBuffResultConfHeroTigerDamageResultCorrect, FightEventArgsDamageResultCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData&) const override {
    const int stacks = args.damageTarget.attrComponent->GetAttr(AttrType::HeroTigerParalysisStateCount);
    if (!GetAcceptedSkill(conf, args) || stacks < conf.targetParalysisGTE || !conf.PassesRoll()) return;
    const int64_t times = conf.isMultiByParalysisCount ? stacks : 1;
    AddColumn(args.extraDamageRatio, Saturated(times * conf.extraDamageRatio));
    AddColumn(args.extraRealDamageRatio, Saturated(times * conf.extraRealDamageRatio));
    AddColumn(args.extraDamageMultiRatio, Saturated(times * conf.extraDamageMultiRatio));
  }
};

extern const Rows TigerBuffs = {
    BuffResults::RowOf<BuffResultHeroTigerBase>(),
    BuffResults::RowOf<BuffResultHeroTigerBaseCorrect>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroTigerBeInjuredValueCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroTigerBeInjuredStateCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroTigerBoxingCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroTigerWhirlwindBoxingCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroTigerKickDownCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroTigerPhantomHitCorrect>>(),
    BuffResults::RowOf<HeroTigerParalysisStateEnterTarget<BuffResultConfHeroTigerParalysisStateEnterTarget>>(),
    BuffResults::RowOf<BuffResultHeroTigerDamageExtraAttr>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroTigerBeInjuredValueCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroTigerParalysisStateCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroTigerBoxingCorrect>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroTigerKickDownCorrect>>(),
    MDynamicBuffResults::RowOf<
        HeroTigerParalysisStateEnterTarget<MDynamicBuffResultConfHeroTigerParalysisStateEnterTarget>>(),
    MDynamicBuffResults::RowOf<MDynamicBuffResultHeroTigerDamageResultCorrect>(),
};

}  // namespace Mordane
