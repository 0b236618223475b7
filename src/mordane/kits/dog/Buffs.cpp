#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/kits/dog/Events.h"

// The Dog fights with rage and throws axes. Its skills ask its buffs whether they may spend and gain rage. The rage
// gauge is a buff too, and answers their requests.
namespace Mordane {

// Rage

// The rage gauge.
struct BuffResultConfHeroDogRage : BuffResultConfOf<10505> {
  int maxRageValue = 0;
  TimelineID rageAddExpID;    // timeline of each gain
  TimelineID rageExpID;       // timeline while there is rage
  TimelineID rageClearExpID;  // timeline when the rage is gone
};
DESCRIBE(BuffResultConfHeroDogRage, maxRageValue, rageAddExpID, rageExpID, rageClearExpID)
struct BuffResultHeroDogRage final : LastingResult<BuffResultConfHeroDogRage> {
  using LastingResult::LastingResult;
  void Apply(BuffData& buff) override {
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsHeroDogRageAddRequest& args) {
      const int rage = buff.GetAttr(AttrType::HeroDogRage), maximum = buff.GetAttr(AttrType::HeroDogMaxRage);
      const int gain = Saturated(int64_t{args.addRageValue} + PartOf(maximum, args.addRageRatio));
      if (rage == maximum || gain <= 0) return;
      PlayOnce(buff, conf.rageAddExpID);
      AttrManager::ModifyAttr(buff.carrier, AttrType::HeroDogRage, gain);
      ShowRage(buff);
    });
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsHeroDogRageCostRequest&) {
      if (buff.GetAttr(AttrType::HeroDogRage) <= 0) return;
      AttrManager::SetAttr(buff.carrier, AttrType::HeroDogRage, 0);
      FightEventManager::InvokeEntityEvent(buff.carrier, FightEventArgsHeroDogRageCost());
      ShowRage(buff);
    });
    buff.HoldAttrs(this, buff.carrier, {{AttrType::HeroDogMaxRage, conf.maxRageValue}});
  }
  void ShowRage(BuffData& buff) const {
    const int rage = buff.GetAttr(AttrType::HeroDogRage);
    if (std::exchange(buff.State<int>(this), rage) == rage) return;
    if (rage <= 0) {
      buff.StopTimeline(this);
      PlayOnce(buff, conf.rageClearExpID);
    } else {
      KeepPlaying(buff, this, conf.rageExpID);
    }
  }
};

// Whenever a trigger fires, gives rage to a Dog with a BuffResultConfHeroDogRage.
struct BuffResultConfHeroDogRageAdd : BuffResultConfOf<10509, RollColumns> {
  TimelineID expID;
  int addRageValue = 0;  // below 0 it drains
  int addRageRatio = 0;  // of the maximum
};
DESCRIBE(BuffResultConfHeroDogRageAdd, expID, addRageValue, addRageRatio)
struct BuffResultHeroDogRageAdd final : BuffResultOf<BuffResultConfHeroDogRageAdd> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    if (!conf.PassesRoll()) return;
    const int change =
        Saturated(int64_t{conf.addRageValue} + PartOf(buff.GetAttr(AttrType::HeroDogMaxRage), conf.addRageRatio));
    if (change == 0) return;
    PlayOnce(buff, conf.expID);
    AttrManager::ModifyAttr(buff.carrier, AttrType::HeroDogRage, change);
  }
};

// More attack for the rage that a skill spends.
struct BuffResultConfHeroDogSkillAtkRatioByUseRageCorrect
    : BuffResultConfOf<10510, SkillTypesColumn, SkillGroupColumn, RollColumns> {
  CORRECTS(FightEventArgsHeroDogSkillAtkRatioByUseRageCorrect, extraAtkRatioByUseRage)
};
DESCRIBE(BuffResultConfHeroDogSkillAtkRatioByUseRageCorrect, extraAtkRatioByUseRage)

// Lets a spin turn all rage into attack, or bring rage.
struct BuffResultConfHeroDogWhirlwindCutCorrect : BuffResultConfOf<10508, SkillGroupColumn> {
  CORRECTS(FightEventArgsHeroDogSkillWhirlwindCutCorrect, isOpenAddRage, isOpenUseRage, extraRangeRatio,
           extraComboCount)
};
DESCRIBE(BuffResultConfHeroDogWhirlwindCutCorrect, isOpenAddRage, isOpenUseRage, extraRangeRatio, extraComboCount)
// Lets a common attack turn all rage into attack, or bring rage.
struct BuffResultConfHeroDogSkillCommonAttackCorrect : BuffResultConfOf<10511> {
  CORRECTS(FightEventArgsHeroDogSkillCommonAttackCorrect, isOpenUseRage, isOpenAddRage)
};
DESCRIBE(BuffResultConfHeroDogSkillCommonAttackCorrect, isOpenUseRage, isOpenAddRage)
// Lets the last blow of a chain turn all rage into attack, or bring rage.
struct BuffResultConfHeroDogSkillCommonAttackLastCorrect : BuffResultConfOf<10512> {
  CORRECTS(FightEventArgsHeroDogSkillCommonAttackLastCorrect, isOpenUseRage, isOpenAddRage, extraRangeRatio,
           extraComboCount)
};
DESCRIBE(BuffResultConfHeroDogSkillCommonAttackLastCorrect, isOpenUseRage, isOpenAddRage, extraRangeRatio,
         extraComboCount)
// Lets the cuts from two sides turn a full gauge of rage into attack, or bring rage.
struct BuffResultConfHeroDogSkillCommonAttackCutCorrect : BuffResultConfOf<10513> {
  CORRECTS(FightEventArgsHeroDogSkillCommonAttackCutCorrect, isOpenUseRageWhenRageFull, isOpenAddRage)
};
DESCRIBE(BuffResultConfHeroDogSkillCommonAttackCutCorrect, isOpenUseRageWhenRageFull, isOpenAddRage)
// Lets the throw of an axe turn all rage into attack.
struct BuffResultConfHeroDogSkillSpecialAttackCorrect : BuffResultConfOf<10514> {
  CORRECTS(FightEventArgsHeroDogSkillSpecialAttackCorrect, isOpenUseRage)
};
DESCRIBE(BuffResultConfHeroDogSkillSpecialAttackCorrect, isOpenUseRage)
// Lets a rush attack turn all rage into attack, or bring rage.
struct BuffResultConfHeroDogSkillRushAttackCorrect : BuffResultConfOf<10515> {
  CORRECTS(FightEventArgsHeroDogSkillRushAttackCorrect, isOpenUseRage, isOpenAddRage)
};
DESCRIBE(BuffResultConfHeroDogSkillRushAttackCorrect, isOpenUseRage, isOpenAddRage)
// Lets a beheading blow turn all rage into attack, or bring rage.
struct BuffResultConfHeroDogSkillBeheadAxeCorrect : BuffResultConfOf<10516> {
  CORRECTS(FightEventArgsHeroDogSkillBeheadAxeCorrect, isOpenUseRage, isOpenAddRage)
};
DESCRIBE(BuffResultConfHeroDogSkillBeheadAxeCorrect, isOpenUseRage, isOpenAddRage)
// Lets a spinning rush turn all rage into attack.
struct BuffResultConfHeroDogSkillWhirlwindRushCorrect : BuffResultConfOf<10517> {
  CORRECTS(FightEventArgsHeroDogSkillWhirlwindRushCorrect, isOpenUseRage)
};
DESCRIBE(BuffResultConfHeroDogSkillWhirlwindRushCorrect, isOpenUseRage)

// Axes

// Adds axes to the Dog's stock while the buff lasts. At its end, the Dog keeps the axes in hand that still fit into the
// stock.
template <class C, int C::* Count>
struct AxeStock final : LastingResult<C> {
  using LastingResult<C>::LastingResult;
  void Apply(BuffData& buff) override {
    const int count = this->conf.*Count;
    buff.HoldAttrs(this, buff.carrier, {{AttrType::HeroDogAxeMaxCount, count}});
    AttrManager::ModifyAttr(buff.carrier, AttrType::HeroDogAxeCount, count);
  }
};

// Gives the Dog axes. Without any, no BulletFlyConfHeroDogSpecialAttack flies.
struct BuffResultConfHeroDogSpecialWeapon : BuffResultConfOf<10500> {
  int weaponCount = 0;
};
DESCRIBE(BuffResultConfHeroDogSpecialWeapon, weaponCount)
using BuffResultHeroDogSpecialWeapon =
    AxeStock<BuffResultConfHeroDogSpecialWeapon, &BuffResultConfHeroDogSpecialWeapon::weaponCount>;

// Gives the Dog further axes.
struct BuffResultConfHeroDogSpecialWeaponCorrect : BuffResultConfOf<10501> {
  int extraWeaponCount = 0;
};
DESCRIBE(BuffResultConfHeroDogSpecialWeaponCorrect, extraWeaponCount)
using BuffResultHeroDogSpecialWeaponCorrect =
    AxeStock<BuffResultConfHeroDogSpecialWeaponCorrect, &BuffResultConfHeroDogSpecialWeaponCorrect::extraWeaponCount>;

// Lets the Dog's axes fly faster or longer, swing back to where they were thrown, or come back after a kill.
struct BuffResultConfHeroDogBulletSpecialAttackCorrect : BuffResultConfOf<10502> {
  CORRECTS(FightEventArgsHeroDogBulletSpecialAttackCorrect,
           isOpenReturnWhenEntityDead,  // an axe that kills flies back
           isOpenSwing, extraSpeedRatio, extraTimeRatio)
};
DESCRIBE(BuffResultConfHeroDogBulletSpecialAttackCorrect, isOpenReturnWhenEntityDead, isOpenSwing, extraSpeedRatio,
         extraTimeRatio)

// Each firing calls all flying axes back.
struct BuffResultHeroDogBulletSpecialAttackReturn final
    : BuffResultOf<Named<BuffResultConfOf<10503>, "BuffResultConfHeroDogBulletSpecialAttackReturn">> {
  using BuffResultOf::BuffResultOf;
  void Apply(BuffData& buff) override {
    FightEventManager::InvokeEntityEvent(buff.carrier, FightEventArgsHeroDogBulletSpecialAttackReturn());
  }
};

// Fires effects where an axe ends its way out.
struct BuffResultConfHeroDogAxeFlyToEnd : BuffResultConfOf<10507> {
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfHeroDogAxeFlyToEnd, effectConfs)
struct BuffResultHeroDogAxeFlyToEnd final : Answer<BuffResultConfHeroDogAxeFlyToEnd, FightEventArgsHeroDogAxeFlyToEnd> {
  using Answer::Answer;
  const FightEffectList effects = FightEffectManager::CreateEffects(conf.effectConfs);
  void OnEvent(Args& args, BuffData& buff) const override {
    buff.Fire(effects, RoleSnapshot(buff.carrier), args.position, args.forward, args.position);
  }
};

extern const Rows DogBuffs = {
    BuffResults::RowOf<BuffResultHeroDogRage>(),
    BuffResults::RowOf<BuffResultHeroDogRageAdd>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroDogSkillAtkRatioByUseRageCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroDogWhirlwindCutCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroDogSkillCommonAttackCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroDogSkillCommonAttackLastCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroDogSkillCommonAttackCutCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroDogSkillSpecialAttackCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroDogSkillRushAttackCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroDogSkillBeheadAxeCorrect>>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroDogSkillWhirlwindRushCorrect>>(),
    BuffResults::RowOf<BuffResultHeroDogSpecialWeapon>(),
    BuffResults::RowOf<BuffResultHeroDogSpecialWeaponCorrect>(),
    BuffResults::RowOf<Correction<BuffResultConfHeroDogBulletSpecialAttackCorrect>>(),
    BuffResults::RowOf<BuffResultHeroDogBulletSpecialAttackReturn>(),
    BuffResults::RowOf<BuffResultHeroDogAxeFlyToEnd>(),
};

}  // namespace Mordane
