#include "mordane/buffs/passives/SkillKey.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/FightUtility.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillManager.h"

// Passives that change how the hero's skills and shots work, and that give them energy.
namespace Mordane {

// Gives energy for attacks that do damage and for strikes taken. If the hero has several such buffs, each gives the sum
// of all.
struct BuffResultConfHeroSkillEnergy : BuffResultConfOf<7103> {
  int damageEnergyValue = 0, beDamagedEnergyValue = 0;
};
DESCRIBE(BuffResultConfHeroSkillEnergy, damageEnergyValue, beDamagedEnergyValue)
struct BuffResultHeroSkillEnergy final : LastingResult<BuffResultConfHeroSkillEnergy> {
  using LastingResult::LastingResult;
  void Apply(BuffData& buff) override {
    buff.On(this, buff.carrier, [&buff](FightEventArgsDamage& args) {
      if (GetUsedAttack(args) && DamageManager::IsCauseActualDamage(args.damageResults))
        Give(buff, AttrType::HeroSkillEnergyDamageAddValue);
    });
    buff.On(this, buff.carrier, [&buff](FightEventArgsBeDamaged& args) {
      if (IsStrike(args.damageSourceType) && DamageManager::IsCauseActualDamage(args.damageResult))
        Give(buff, AttrType::HeroSkillEnergyBeDamagedAddValue);
    });
    buff.HoldAttrs(this, buff.carrier,
                   {{AttrType::HeroSkillEnergyDamageAddValue, conf.damageEnergyValue},
                    {AttrType::HeroSkillEnergyBeDamagedAddValue, conf.beDamagedEnergyValue}});
  }
  static void Give(const BuffData& buff, AttrType sum) {
    if (const int energy = buff.GetAttr(sum); energy > 0) SkillManager::ModifySkillEnergy(buff.carrier, energy);
  }
};

struct EnergyAddColumns {
  int addEnergyValue = 0;
};
DESCRIBE(EnergyAddColumns, addEnergyValue)
// Whenever a trigger fires, gives the carrier energy for each of its skills that has a castEnergy.
struct BuffResultConfHeroSkillEnergyAdd : BuffResultConfOf<7104, EnergyAddColumns> {};
DESCRIBE(BuffResultConfHeroSkillEnergyAdd)
// Whenever a trigger fires, gives the carrier energy for each of its skills that has a castEnergy.
struct MDynamicBuffResultConfHeroSkillEnergyAdd : MDynamicFiringConfOf<7104, EnergyAddColumns> {};
DESCRIBE(MDynamicBuffResultConfHeroSkillEnergyAdd)
template <class C>
struct HeroSkillEnergyAdd final : BuffResultOf<C> {
  using BuffResultOf<C>::BuffResultOf;
  void OnTrigger(BuffData& buff) override { SkillManager::ModifySkillEnergy(buff.carrier, this->conf.addEnergyValue); }
};

// Fires effects from the place of a cast when the skill's timeline comes to a point `SkillState` that marks an event.
struct BuffResultConfHeroSkillEvent : BuffResultConfOf<7032, SkillKeyColumns> {};
DESCRIBE(BuffResultConfHeroSkillEvent)
// Fires effects from the place of a cast when the skill's timeline comes to a point `SkillState` that marks an event.
struct MDynamicBuffResultConfHeroSkillEvent : MDynamicBuffResultConfOf<7032, SkillKeyColumns, OptionalRollColumns> {};
DESCRIBE(MDynamicBuffResultConfHeroSkillEvent)

// Changes combos and cooldowns at each firing. They live in the hero's script.
struct BuffResultConfHeroSkillGroupModify : BuffResultConfOf<7114, RollColumns> {
  bool isSetLastCommonAttack = false;  // the next attack is the last of its combo
  List<int> resetCDSkillTypes;         // SkillTypes whose cooldowns end
};
DESCRIBE(BuffResultConfHeroSkillGroupModify, isSetLastCommonAttack, resetCDSkillTypes)
struct BuffResultHeroSkillGroupModify final : BuffResultOf<BuffResultConfHeroSkillGroupModify> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    if (!conf.PassesRoll()) return;
    if (conf.isSetLastCommonAttack) FightUtility::SetHeroNextAttackIsLastSkill(buff.carrier);
    for (size_t i = 0; i < conf.resetCDSkillTypes.size(); ++i)  // by index: the script may change the row
      FightUtility::ResetHeroSkillGroupCD(buff.carrier, conf.resetCDSkillTypes[i]);
  }
};

struct NewBlessColumns {
  using Args = FightEventArgsSkillBlessTypeCorrect;
  int newBlessType = 0;  // what skillBlessType of other buffs then goes by; the last buff to answer decides
  void AddTo(Args& answer) const { answer.newBlessType = newBlessType; }
};
DESCRIBE(NewBlessColumns, newBlessType)
// Gives casts another blessing than their row of table_skill says.
struct BuffResultConfHeroSkillBlessTypeCorrect : BuffResultConfOf<7031, SkillTypesColumn, NewBlessColumns> {};
DESCRIBE(BuffResultConfHeroSkillBlessTypeCorrect)
// Gives casts another blessing than their row of table_skill says.
struct MDynamicBuffResultConfHeroSkillBlessTypeCorrect
    : MDynamicBuffResultConfOf<7031, SkillTypesColumn, NewBlessColumns> {};
DESCRIBE(MDynamicBuffResultConfHeroSkillBlessTypeCorrect)

// Adds leaps to a SkillResultConfHeroArcLightning.
struct BuffResultConfHeroSkillArcLightningCorrect : BuffResultConfOf<7107> {
  CORRECTS(FightEventArgsHeroSkillArcLightningCorrect, extraCount)
};
DESCRIBE(BuffResultConfHeroSkillArcLightningCorrect, extraCount)

// Lets shots with a BulletFlyConfHeroForwardCommon fly on through those they hit, or bounce off fighters with the
// attribute BulletReflectEntityCollide.
struct BuffResultConfHeroBulletForwardCommonCorrect : BuffResultConfOf<7085, SkillColumns> {
  CORRECTS(FightEventArgsHeroBulletForwardCommonCorrect, isOpenCross, isOpenReflect)
};
DESCRIBE(BuffResultConfHeroBulletForwardCommonCorrect, isOpenCross, isOpenReflect)

// Gives balls with a BulletFlyConfHeroLightningBall more hits, or changes how they meet burning and frozen fighters.
struct BuffResultConfHeroBulletLightningBallCorret : BuffResultConfOf<7109> {
  CORRECTS(FightEventArgsHeroBulletLightningBallCorret,
           isOpenBurnEffect,    // it looks as if it burned once it has hit a burning fighter
           isOpenFrozenEffect,  // hits on frozen fighters don't count
           extraBounceCount)
};
DESCRIBE(BuffResultConfHeroBulletLightningBallCorret, isOpenBurnEffect, isOpenFrozenEffect, extraBounceCount)

extern const Rows SkillPassives = {
    BuffResults::RowOf<BuffResultHeroSkillEnergy>(),
    BuffResults::RowOf<HeroSkillEnergyAdd<BuffResultConfHeroSkillEnergyAdd>>(),
    BuffResults::RowOf<SkillKeyEffects<BuffResultConfHeroSkillEvent>>(),
    BuffResults::RowOf<BuffResultHeroSkillGroupModify>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroSkillBlessTypeCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroSkillArcLightningCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroBulletForwardCommonCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroBulletLightningBallCorret>>(),
    MDynamicBuffResults::RowOf<HeroSkillEnergyAdd<MDynamicBuffResultConfHeroSkillEnergyAdd>>(),
    MDynamicBuffResults::RowOf<SkillKeyEffects<MDynamicBuffResultConfHeroSkillEvent>>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfHeroSkillBlessTypeCorrect>>(),
};

}  // namespace Mordane
