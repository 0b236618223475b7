#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/math/FightMathUtils.h"

// Results that answer what happens to the carrier's shots, and to those that it sends back.
namespace Mordane {

// The carrier's own shots

struct ShotEffectColumns : Joined<SkillTypeColumn, SkillBlessColumn> {
  List<Ref<FightEffectConf>> effectConfs;  // fired where the shot is; after a hit, at the fighter that was hit
};
DESCRIBE(ShotEffectColumns, effectConfs)

// Fires effects at each fighter that a shot of the carrier's skills hits. Shots with a BulletFlyConfMonster... don't
// count.
struct BuffResultConfBulletCollide : BuffResultConfOf<25, ShotEffectColumns> {};
DESCRIBE(BuffResultConfBulletCollide)
// Fires effects where a shot of the carrier's skills ends, whether it has hit or not. Shots with a
// BulletFlyConfMonster... don't count.
struct BuffResultConfBulletFlyFinished : BuffResultConfOf<26, ShotEffectColumns> {};
DESCRIBE(BuffResultConfBulletFlyFinished)
// Fires effects where a fighter with the attribute BulletBlock stops a shot of the carrier's skills. Only for shots
// that fly on through those they hit, with isOpenCross: all others end there anyway.
struct BuffResultConfBulletBlocked : BuffResultConfOf<28, ShotEffectColumns> {};
DESCRIBE(BuffResultConfBulletBlocked)
// Fires effects where a shot of the carrier's skills bounces off somebody. Unlike elsewhere, a skillGroupID of 0
// accepts only the skills of group 0.
struct BuffResultConfBulletReflect : BuffResultConfOf<98, SkillColumns> {
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfBulletReflect, effectConfs)

namespace {

// Fires effects where the shot is. After a hit, their target is the fighter that was hit.
template <class C, class Event>
struct ShotEffects final : Answer<C, Event> {
  using Answer<C, Event>::Answer;
  const FightEffectList effects = this->CreateEffects(this->conf.effectConfs);
  void OnEvent(Event& args, BuffData& buff) const override {
    const SkillConf* skill = GetAcceptedSkill(this->conf, args);
    if (!skill) return;
    if (const auto* group = ColumnsOf<SkillGroupColumn>(this->conf); group && skill->groupID != group->skillGroupID)
      return;
    Fighter* target = nullptr;
    if constexpr (requires { args.target; }) target = &args.target;
    buff.Fire(effects, RoleSnapshot(buff.carrier), args.position, args.forward,
              target ? target->GetPosition() : args.position, target);
  }
};

}  // namespace

// Shots that the carrier sends back

// When the carrier sends a shot back, fires effects from the place of the shot at the fighter that shot it.
struct BuffResultConfReboundBullet : BuffResultConfOf<97, RollColumns> {
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfReboundBullet, effectConfs)
struct BuffResultReboundBullet final : Answer<BuffResultConfReboundBullet, FightEventArgsBulletRebound> {
  using Answer::Answer;
  const FightEffectList effects = CreateEffects(conf.effectConfs);
  void OnEvent(Args& args, BuffData& buff) const override {
    if (!conf.PassesRoll()) return;
    const Vector3 there = args.bulletCaster.GetPosition();
    buff.Fire(effects, RoleSnapshot(buff.carrier), args.bulletPosition,
              FightMathUtils::Normalized2D(there - args.bulletPosition, buff.carrier.GetForward()), there,
              &args.bulletCaster);
  }
};

// Fires effects at all fighters that were really hurt by a shot which the carrier sent back, with one roll for them
// all.
struct BuffResultConfReboundDamage : BuffResultConfOf<87, RollColumns> {
  List<Ref<FightEffectConf>> effectConfs;
};
DESCRIBE(BuffResultConfReboundDamage, effectConfs)
struct BuffResultReboundDamage final : Answer<BuffResultConfReboundDamage, FightEventArgsDamage> {
  using Answer::Answer;
  const FightEffectList effects = CreateEffects(conf.effectConfs);
  void OnEvent(Args& args, BuffData& buff) const override {
    if (args.damageSourceType != DamageSourceType::Rebound || effects.empty() || !conf.PassesRoll()) return;
    const RoleSnapshot caster(buff.carrier);
    for (const DamageResult& hit : args.damageResults)
      if (DamageManager::IsCauseActualDamage(hit)) buff.Fire(effects, caster, buff.carrier, *hit.target);
  }
};

// Raises the damage of shots that the carrier has sent back, by chance. An attribute such as BulletReboundDamage lets
// it send back those with a BulletFlyConfMonsterForwardCommon.
struct BuffResultConfCasterOriginReboundDamageCorrect : BuffResultConfOf<86, RollColumns> {
  int damageRatio = 0;  // extra damage of the shots that the carrier sent back
};
DESCRIBE(BuffResultConfCasterOriginReboundDamageCorrect, damageRatio)
struct BuffResultCasterOriginReboundDamageCorrect final
    : Answer<BuffResultConfCasterOriginReboundDamageCorrect, FightEventArgsDamageResultCorrect> {
  using Answer::Answer;
  void OnEvent(Args& args, BuffData&) const override {
    if (args.damageSourceType == DamageSourceType::Rebound && conf.PassesRoll())
      AddColumn(args.extraDamageRatio, conf.damageRatio);
  }
};

extern const Rows ShotBuffs = {
    BuffResults::RowOf<ShotEffects<BuffResultConfBulletCollide, FightEventArgsBulletCollide>>(),
    BuffResults::RowOf<ShotEffects<BuffResultConfBulletFlyFinished, FightEventArgsBulletFlyFinished>>(),
    BuffResults::RowOf<ShotEffects<BuffResultConfBulletBlocked, FightEventArgsBulletBlocked>>(),
    BuffResults::RowOf<ShotEffects<BuffResultConfBulletReflect, FightEventArgsBulletReflect>>(),
    BuffResults::RowOf<BuffResultReboundBullet>(),
    BuffResults::RowOf<BuffResultReboundDamage>(),
    BuffResults::RowOf<BuffResultCasterOriginReboundDamageCorrect>(),
};

}  // namespace Mordane
