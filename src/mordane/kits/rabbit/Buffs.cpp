#include "mordane/buffs/passives/Passive.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/kits/rabbit/Events.h"
#include "mordane/kits/rabbit/Sweet.h"

// Buffs that change the Rabbit's skills and shots, and the mark of sugar that it puts on enemies.
namespace Mordane {

// Skills

// Repeats the common attack, or keeps it from filling the gauge, so that no pause follows.
struct BuffResultConfHeroRabbitSkillCommonAttackCorrect : BuffResultConfOf<11010> {
  CORRECTS(FightEventArgsHeroRabbitSkillCommonAttackCorrect,
           isOpenSweetTopLimit,  // the attack never fills the gauge
           extraComboCount)
};
DESCRIBE(BuffResultConfHeroRabbitSkillCommonAttackCorrect, isOpenSweetTopLimit, extraComboCount)
struct BuffResultConfHeroRabbitSkillRushAttackCorrect : BuffResultConfOf<11012> {
  CORRECTS(FightEventArgsHeroRabbitSkillRushAttackCorrect, extraComboCount)
};
DESCRIBE(BuffResultConfHeroRabbitSkillRushAttackCorrect, extraComboCount)
struct BuffResultConfHeroRabbitSkillRushCorrect : BuffResultConfOf<11013> {
  CORRECTS(FightEventArgsHeroRabbitSkillRushCorrect, extraSweetValue)
};
DESCRIBE(BuffResultConfHeroRabbitSkillRushCorrect, extraSweetValue)
struct BuffResultConfHeroRabbitSweetBombCorrect : BuffResultConfOf<11026> {
  CORRECTS(FightEventArgsHeroRabbitSweetBombCorrect, extraComboCount)
};
DESCRIBE(BuffResultConfHeroRabbitSweetBombCorrect, extraComboCount)
// Repeats the stars, keeps them from filling the gauge, or adds some, each for a further enemy in reach.
struct BuffResultConfHeroRabbitSkillStarKillerCorrect : BuffResultConfOf<11027> {
  CORRECTS(FightEventArgsHeroRabbitSkillStarKillerCorrect,
           isOpenSweetTopLimit,  // the attack never fills the gauge
           extraComboCount, extraBulletCount)
};
DESCRIBE(BuffResultConfHeroRabbitSkillStarKillerCorrect, isOpenSweetTopLimit, extraComboCount, extraBulletCount)

// What the Rabbit gains while it holds a skill.
struct HeldSkillAttrColumns {
  bool isCloseSkillOriginAttrs = false;  // drops the attributes of the skill's own row
  AttrPairs skillExtraAttrs;             // further ones, held like those: type, value, type, value, ...
  template <class Args>
  void AddTo(Args& answer) const {
    AddColumn(answer.isCloseSkillOriginAttrs, isCloseSkillOriginAttrs);
    ForEachAttr(skillExtraAttrs, 1, [&](AttrType type, int value) { answer.skillExtraAttrs.Add(type, value); });
  }
};
DESCRIBE(HeldSkillAttrColumns, isCloseSkillOriginAttrs, skillExtraAttrs)

// Widens the held attack, fires the extra effects of its row, or changes the attributes that the Rabbit has meanwhile.
struct BuffResultConfHeroRabbitSkillSpecialAttackCorrect : BuffResultConfOf<11011, HeldSkillAttrColumns> {
  using Args = FightEventArgsHeroRabbitSkillSpecialAttackCorrect;
  float extraRangeRatio = 0;
  bool isOpenExtraEffects = false;
  void AddTo(Args& answer) const {
    HeldSkillAttrColumns::AddTo(answer);
    AddColumn(answer.extraRangeRatio, extraRangeRatio);
    AddColumn(answer.isOpenExtraEffects, isOpenExtraEffects);
  }
};
DESCRIBE(BuffResultConfHeroRabbitSkillSpecialAttackCorrect, extraRangeRatio, isOpenExtraEffects)
// Changes the attributes that the Rabbit has while it sprays sugar.
struct BuffResultConfHeroRabbitSugarSprayCorrect : BuffResultConfOf<11029, HeldSkillAttrColumns> {
  using Args = FightEventArgsHeroRabbitSugarSprayCorrect;
};
DESCRIBE(BuffResultConfHeroRabbitSugarSprayCorrect)

// Shots

struct BuffResultConfHeroRabbitBounceBulletCorrect : BuffResultConfOf<11025> {
  CORRECTS(FightEventArgsHeroRabbitBounceBulletCorrect, extraBounceCount)
};
DESCRIBE(BuffResultConfHeroRabbitBounceBulletCorrect, extraBounceCount)
// Lets stars bounce. Without isOpenBounce, here or in the row of the star, extraBounceCount has no effect.
struct BuffResultConfHeroRabbitBulletStarKillerCorrect : BuffResultConfOf<11028> {
  CORRECTS(FightEventArgsHeroRabbitBulletStarKillerCorrect, isOpenBounce, extraBounceCount)
};
DESCRIBE(BuffResultConfHeroRabbitBulletStarKillerCorrect, isOpenBounce, extraBounceCount)
// Lets bombs land sooner, and burst over a larger area.
struct BuffResultConfHeroRabbitBulletSweetBombCorrect : BuffResultConfOf<11030> {
  CORRECTS(FightEventArgsHeroRabbitBulletSweetBombCorrect, extraRangeRatio,
           extraTimeRatio)  // more speed: 10000 halves the time of the flight
};
DESCRIBE(BuffResultConfHeroRabbitBulletSweetBombCorrect, extraRangeRatio, extraTimeRatio)

// The mark

// Marks the carrier with sugar, which only matters to rows with isTargetSaccharification.
using BuffResultHeroRabbitSaccharification =
    CountedState<Named<BuffResultConfOf<11001>, "BuffResultConfHeroRabbitSaccharification">,
                 AttrType::HeroRabbitSaccharificationState>;

// Which hits a row accepts. It rolls for each target.
struct MarkedHitColumns : Joined<RollColumns, SkillTypeColumn, SkillBlessColumn> {
  bool isTargetSaccharification = false;  // only on marked targets
  bool PassesOn(const Fighter& target) const {
    return (!isTargetSaccharification || IsSaccharified(target)) && PassesRoll();
  }
};
DESCRIBE(MarkedHitColumns, isTargetSaccharification)

// Raises the damage of strikes, at all enemies or only at those marked with sugar.
struct BuffResultConfHeroRabbitDamageResultCorrect : BuffResultConfOf<11020, MarkedHitColumns, DamageGainColumns> {};
DESCRIBE(BuffResultConfHeroRabbitDamageResultCorrect)
struct BuffResultHeroRabbitDamageResultCorrect final
    : Answer<BuffResultConfHeroRabbitDamageResultCorrect, FightEventArgsDamageResultCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData&) const override {
    if (GetAcceptedSkill(conf, args) && conf.PassesOn(args.damageTarget)) conf.AddTo(args);
  }
};

// Fires effects at those that a strike has hurt.
struct BuffResultConfHeroRabbitSkillDamage : BuffResultConfOf<11021, SkillSpecialColumn, MarkedHitColumns> {
  List<Ref<FightEffectConf>> realDamageTargetEffectConfs;
};
DESCRIBE(BuffResultConfHeroRabbitSkillDamage, realDamageTargetEffectConfs)
struct BuffResultHeroRabbitSkillDamage final : Answer<BuffResultConfHeroRabbitSkillDamage, FightEventArgsDamage> {
  using Answer::Answer;
  const FightEffectList effects = CreateEffects(conf.realDamageTargetEffectConfs);
  void OnEvent(Args& args, BuffData& buff) const override {
    if (effects.empty() || !GetAcceptedSkill(conf, args)) return;
    for (const DamageResult& hit : args.damageResults)
      if (DamageManager::IsCauseActualDamage(hit) && conf.PassesOn(*hit.target)) FireAt(buff, effects, *hit.target);
  }
};

extern const Rows RabbitBuffs = {
    BuffResults::RowOf<Correction<BuffResultConfHeroRabbitSkillCommonAttackCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroRabbitSkillRushAttackCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroRabbitSkillRushCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroRabbitSweetBombCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroRabbitSkillStarKillerCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroRabbitSkillSpecialAttackCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroRabbitSugarSprayCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroRabbitBounceBulletCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroRabbitBulletStarKillerCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroRabbitBulletSweetBombCorrect>>(),
    BuffResults::RowOf<BuffResultHeroRabbitSaccharification>(),
    BuffResults::RowOf<BuffResultHeroRabbitDamageResultCorrect>(),
    BuffResults::RowOf<BuffResultHeroRabbitSkillDamage>(),
};

}  // namespace Mordane
