#include "mordane/buffs/Triggers.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/math/FightMathUtils.h"

// Triggers for how a hero fights: its hits and kills, the hits it takes, its casts and rushes, its HP and shield.
namespace Mordane {

// Hits

// Fires once for every hitCount strikes of the carrier that hurt somebody. One that hurts several at once counts once.
struct BuffTriggerConfHeroSkillHit : BuffTriggerConfOf<700, SkillColumns, HitCountColumns, RestColumn> {
  bool isShieldFull = false, isHPFull = false;  // of the carrier
};
DESCRIBE(BuffTriggerConfHeroSkillHit, isShieldFull, isHPFull)
struct BuffTriggerHeroSkillHit final : HitCountTrigger<BuffTriggerConfHeroSkillHit> {
  using HitCountTrigger::HitCountTrigger;
  bool IsCarrierFit(const AttrComponent& carrier) const override {
    return (!conf.isShieldFull || carrier.IsShieldFull()) && (!conf.isHPFull || carrier.IsHPFull());
  }
};

// Fires once for every hitCount strikes of the carrier that hurt somebody. One that hurts several at once counts once.
struct MDynamicBuffTriggerConfHeroSkillHit
    : MDynamicBuffTriggerConfOf<700, DynamicSkillColumns, HitCountColumns, OptionalRollColumns, RestColumn> {
  int shieldRatioGTE = 0, hpRatioGTE = 0;  // of the carrier
  int64_t targetSpecialState = 0;
  bool isResetWhenFightChange = false;  // the hits are counted anew when a fight begins or ends
};
DESCRIBE(MDynamicBuffTriggerConfHeroSkillHit, shieldRatioGTE, hpRatioGTE, targetSpecialState, isResetWhenFightChange)
struct MDynamicBuffTriggerHeroSkillHit final : HitCountTrigger<MDynamicBuffTriggerConfHeroSkillHit> {
  using HitCountTrigger::HitCountTrigger;
  bool OnStart(BuffData& buff) override {
    if (conf.isResetWhenFightChange)
      buff.On(this, buff.carrier, [this, &buff](FightEventArgsFightStateChange&) { ResetCount(buff); });
    return HitCountTrigger::OnStart(buff);
  }
  bool IsCarrierFit(const AttrComponent& carrier) const override {
    return IsWithin(carrier.GetShieldRatio(), conf.shieldRatioGTE, 0) &&
           IsWithin(carrier.GetHPRatio(), conf.hpRatioGTE, 0);
  }
  bool IsTargetFit(const AttrComponent& target) const override {
    return AcceptsMask(conf.targetSpecialState, target.specialState);
  }
};

// Fires when one strike takes at least a given share of its target's maximum HP. Damage to the shield doesn't count.
struct MDynamicBuffTriggerConfSkillDamageGTETargetHPRatio : MDynamicBuffTriggerConfOf<71, RestColumn> {
  int damageGTETargetHPRatio = 0;
};
DESCRIBE(MDynamicBuffTriggerConfSkillDamageGTETargetHPRatio, damageGTETargetHPRatio)
struct MDynamicBuffTriggerSkillDamageGTETargetHPRatio final
    : EventTrigger<MDynamicBuffTriggerConfSkillDamageGTETargetHPRatio, FightEventArgsDamage> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData&) const override {
    return GetUsedSkill(args) && std::ranges::any_of(args.damageResults, [this](const DamageResult& result) {
             const int maximum = result.target->attrComponent->GetAttr(AttrType::FinalMaxHP);
             return result.hpValue >= PartOf(maximum, conf.damageGTETargetHPRatio);
           });
  }
};

// Counts the blows that MDynamicBuffResultConfHeroSkillPursueAndAttack adds to the carrier's own.
struct MDynamicBuffTriggerConfHeroSkillPursueAndAttackHit : MDynamicBuffTriggerConfOf<811, RestColumn> {
  bool isKillTarget = false;
  int hitCount = 0;  // hits for each firing
};
DESCRIBE(MDynamicBuffTriggerConfHeroSkillPursueAndAttackHit, isKillTarget, hitCount)
struct MDynamicBuffTriggerHeroSkillPursueAndAttackHit final
    : CountingTrigger<MDynamicBuffTriggerConfHeroSkillPursueAndAttackHit, FightEventArgsHeroSkillPursueAndAttackDamage,
                      &MDynamicBuffTriggerConfHeroSkillPursueAndAttackHit::hitCount> {
  using CountingTrigger::CountingTrigger;
  bool Counts(const Args& args, const BuffData&) const override {
    return DamageManager::IsCauseActualDamage(args.damageResult) && (!conf.isKillTarget || args.damageResult.isDead);
  }
};

// Fires when one cast has hurt enough enemies.
struct BuffTriggerConfHeroSkillHitEnemyCountInLifeTime : BuffTriggerConfOf<708, TypesAndBlessColumns, RestColumn> {
  int enemyCount = 0;
};
DESCRIBE(BuffTriggerConfHeroSkillHitEnemyCountInLifeTime, enemyCount)
struct BuffTriggerHeroSkillHitEnemyCountInLifeTime final
    : EventTrigger<BuffTriggerConfHeroSkillHitEnemyCountInLifeTime, FightEventArgsDamage> {
  using EventTrigger::EventTrigger;
  struct Cast {
    int skillID = 0;  // 0: none to watch
    std::vector<int> enemies;
  };
  bool OnStart(BuffData& buff) override {
    buff.On(this, buff.carrier, [this, &buff](FightEventArgsSkillStart& args) {
      const SkillConf* skill = SkillManager::GetSkillConf(args.skillID);
      if (skill && Accepts(conf.skillTypes, skill->skillType) && Accepts(conf.skillBlessType, skill->blessType))
        buff.State<Cast>(this) = {args.skillID, {}};
    });
    return EventTrigger::OnStart(buff);
  }
  bool Passes(const Args& args, BuffData& buff) const override {
    Cast& cast = buff.State<Cast>(this);
    if (cast.skillID == 0 || !IsStrike(args.damageSourceType) || args.skillID != cast.skillID) return false;
    for (const DamageResult& result : args.damageResults)
      if (DamageManager::IsCauseActualDamage(result) &&
          std::ranges::count(cast.enemies, result.target->CharacterID) == 0)
        cast.enemies.push_back(result.target->CharacterID);
    if (static_cast<int>(cast.enemies.size()) < conf.enemyCount) return false;
    cast = {};
    return true;
  }
};

// Hits that the carrier takes

// Fires whenever a strike hurts the carrier, even if only its shield.
struct BuffTriggerConfHeroBeDamagedSkill : BuffTriggerConfOf<701, TypesAndBlessColumns, RestColumn> {};
DESCRIBE(BuffTriggerConfHeroBeDamagedSkill)
struct BuffTriggerHeroBeDamagedSkill final : EventTrigger<BuffTriggerConfHeroBeDamagedSkill, FightEventArgsBeDamaged> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData&) const override {
    return GetAcceptedSkill(conf, args) && DamageManager::IsCauseActualDamage(args.damageResult);
  }
};

// Fires once for every hitCount strikes that hurt the carrier, even if only its shield.
struct MDynamicBuffTriggerConfHeroBeDamagedSkill : MDynamicBuffTriggerConfOf<701, OptionalRollColumns, RestColumn> {
  int64_t casterUnitTypes = 0;  // 0: from anybody
  int hitCount = 0;             // hits for each draw
};
DESCRIBE(MDynamicBuffTriggerConfHeroBeDamagedSkill, casterUnitTypes, hitCount)
struct MDynamicBuffTriggerHeroBeDamagedSkill final
    : CountingTrigger<MDynamicBuffTriggerConfHeroBeDamagedSkill, FightEventArgsBeDamaged,
                      &MDynamicBuffTriggerConfHeroBeDamagedSkill::hitCount> {
  using CountingTrigger::CountingTrigger;
  bool Counts(const Args& args, const BuffData&) const override {
    return GetUsedSkill(args) && DamageManager::IsCauseActualDamage(args.damageResult) &&
           AcceptsMask(conf.casterUnitTypes, static_cast<int64_t>(args.casterSnapshot.unitType));
  }
};

// Fires at the second of two hits in quick succession, from any source that names a skill.
struct MDynamicBuffTriggerConfBeDamagedSkillDouble : MDynamicBuffTriggerConfOf<73, RestColumn> {
  int doubleCheckMaxTime = 0;  // milliseconds between the two; 0: both in one tick
};
DESCRIBE(MDynamicBuffTriggerConfBeDamagedSkillDouble, doubleCheckMaxTime)
struct MDynamicBuffTriggerBeDamagedSkillDouble final
    : EventTrigger<MDynamicBuffTriggerConfBeDamagedSkillDouble, FightEventArgsBeDamaged> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData& buff) const override {
    if (!SkillManager::GetSkillConf(args.skillID)) return false;
    int64_t& firstTime = buff.State<int64_t>(this);  // 0: there was no first hit
    const bool isSecond = firstTime > 0 && firstTime + conf.doubleCheckMaxTime >= FightBattleManager::GetTime();
    firstTime = isSecond ? 0 : FightBattleManager::GetTime();
    return isSecond;
  }
};

// Fires once for every beDamagedCount strikes that hurt the carrier, even if only its shield.
struct BuffTriggerConfHeroBeDamagedMultiCountSkill : BuffTriggerConfOf<705, RestColumn> {
  int beDamagedCount = 0;  // hits for each firing
};
DESCRIBE(BuffTriggerConfHeroBeDamagedMultiCountSkill, beDamagedCount)
struct BuffTriggerHeroBeDamagedMultiCountSkill final
    : CountingTrigger<BuffTriggerConfHeroBeDamagedMultiCountSkill, FightEventArgsBeDamaged,
                      &BuffTriggerConfHeroBeDamagedMultiCountSkill::beDamagedCount> {
  using CountingTrigger::CountingTrigger;
  bool Counts(const Args& args, const BuffData&) const override {
    return IsStrike(args.damageSourceType) && DamageManager::IsCauseActualDamage(args.damageResult);
  }
};

// Fires once for every beDamagedCount strikes that hurt the carrier while the attacker stood within this distance.
struct BuffTriggerConfHeroBeDamagedMultiCountSkillInRangeEnemy : BuffTriggerConfOf<707, RestColumn> {
  float distance = 0;  // hits from farther away don't count
  int beDamagedCount = 0;
  const char* FindOwnMistake() const override { return distance > 0 ? nullptr : "has no distance, so it never fires"; }
};
DESCRIBE(BuffTriggerConfHeroBeDamagedMultiCountSkillInRangeEnemy, distance, beDamagedCount)
struct BuffTriggerHeroBeDamagedMultiCountSkillInRangeEnemy final
    : CountingTrigger<BuffTriggerConfHeroBeDamagedMultiCountSkillInRangeEnemy, FightEventArgsBeDamaged,
                      &BuffTriggerConfHeroBeDamagedMultiCountSkillInRangeEnemy::beDamagedCount> {
  using CountingTrigger::CountingTrigger;
  bool Counts(const Args& args, const BuffData& buff) const override {
    const Fighter* attacker = Battle::GetInstance().GetCharacter(args.casterSnapshot.gid);
    return IsStrike(args.damageSourceType) && DamageManager::IsCauseActualDamage(args.damageResult) && attacker &&
           FightMathUtils::IsWithin2D(attacker->GetPosition(), buff.carrier.GetPosition(), conf.distance);
  }
};

// Kills

// Fires whenever damage by the carrier kills, also that of its buffs.
struct BuffTriggerConfHeroKillEntity : BuffTriggerConfOf<704, TargetColumns, RestColumn> {};
DESCRIBE(BuffTriggerConfHeroKillEntity)
struct BuffTriggerHeroKillEntity final : EventTrigger<BuffTriggerConfHeroKillEntity, FightEventArgsDamage> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData&) const override { return FindDeadTarget(conf, args.damageResults); }
};

namespace {

template <class C>
struct SkillKillTrigger final : EventTrigger<C, FightEventArgsDamage> {
  using EventTrigger<C, FightEventArgsDamage>::EventTrigger;
  bool Passes(const FightEventArgsDamage& args, BuffData&) const override {
    return GetAcceptedSkill(this->conf, args) && FindDeadTarget(this->conf, args.damageResults);
  }
};

}  // namespace

// Fires whenever a strike of the carrier kills. Damage of its buffs doesn't count.
struct BuffTriggerConfHeroSkillKillEntity : BuffTriggerConfOf<710, SkillColumns, TargetColumns, RestColumn> {};
DESCRIBE(BuffTriggerConfHeroSkillKillEntity)
using BuffTriggerHeroSkillKillEntity = SkillKillTrigger<BuffTriggerConfHeroSkillKillEntity>;

// Fires whenever a strike of the carrier kills. Damage of its buffs doesn't count.
struct MDynamicBuffTriggerConfHeroSkillKillEntity
    : MDynamicBuffTriggerConfOf<710, DynamicSkillColumns, TargetColumns, RestColumn> {};
DESCRIBE(MDynamicBuffTriggerConfHeroSkillKillEntity)
using MDynamicBuffTriggerHeroSkillKillEntity = SkillKillTrigger<MDynamicBuffTriggerConfHeroSkillKillEntity>;

// Fires after enough kills within an interval.
struct BuffTriggerConfHeroSkillKillMultiEntitiesTimeInterval
    : BuffTriggerConfOf<713, SkillColumns, TargetColumns, RestColumn> {
  int timeInterval = 0;  // milliseconds
  int killCount = 0;
};
DESCRIBE(BuffTriggerConfHeroSkillKillMultiEntitiesTimeInterval, timeInterval, killCount)
struct BuffTriggerHeroSkillKillMultiEntitiesTimeInterval final
    : EventTrigger<BuffTriggerConfHeroSkillKillMultiEntitiesTimeInterval, FightEventArgsDamage> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData& buff) const override {
    if (!GetAcceptedSkill(conf, args)) return false;
    std::vector<int64_t>& kills = buff.State<std::vector<int64_t>>(this);  // when each happened
    const int64_t now = FightBattleManager::GetTime();
    for (const DamageResult& result : args.damageResults)
      if (FindDeadTarget(conf, {&result, 1})) kills.push_back(now);
    std::erase_if(kills, [&](int64_t time) { return time + conf.timeInterval < now; });
    if (static_cast<int>(kills.size()) < conf.killCount) return false;
    kills.clear();
    return true;
  }
};

// Casts

// Fires once for every triggerPerCastCount skills that the carrier has cast, also those that its buffs and effects
// cast.
struct BuffTriggerConfHeroSkillMultiCast : BuffTriggerConfOf<709, SkillColumns, RestColumn> {
  int triggerPerCastCount = 0;  // casts for each firing
  int triggerCount = 0;         // firings after which the buff finishes; below 1: no limit
};
DESCRIBE(BuffTriggerConfHeroSkillMultiCast, triggerPerCastCount, triggerCount)
struct BuffTriggerHeroSkillMultiCast final
    : CastCountTrigger<BuffTriggerConfHeroSkillMultiCast, &BuffTriggerConfHeroSkillMultiCast::triggerPerCastCount> {
  using CastCountTrigger::CastCountTrigger;
  int GetMaxCount() const override { return conf.triggerCount; }
};

// Counts attacks in a row that are each of another SkillType than the one before. Other casts neither count nor break
// the series.
struct MDynamicBuffTriggerConfHeroCastDifferentSkillType : MDynamicBuffTriggerConfOf<812, RestColumn> {
  int castcount = 0;
};
DESCRIBE(MDynamicBuffTriggerConfHeroCastDifferentSkillType, castcount)
struct MDynamicBuffTriggerHeroCastDifferentSkillType final
    : EventTrigger<MDynamicBuffTriggerConfHeroCastDifferentSkillType, FightEventArgsSkillStart> {
  using EventTrigger::EventTrigger;
  struct Attacks {
    int lastType = 0, count = 0;
  };
  bool Passes(const Args& args, BuffData& buff) const override {
    const SkillConf* attack = GetUsedAttack(args);
    if (args.isHandsOff || !attack) return false;
    Attacks& attacks = buff.State<Attacks>(this);
    if (std::exchange(attacks.lastType, attack->skillType) == attack->skillType) {
      attacks.count = 0;
      return false;
    }
    if (!ReachesCount(attacks.count, conf.castcount)) return false;
    attacks = {};
    return true;
  }
};

struct MDynamicBuffTriggerConfHeroRushStateEnter : MDynamicBuffTriggerConfOf<711, RestColumn> {
  int rushCount = 0;  // rushes for each firing
};
DESCRIBE(MDynamicBuffTriggerConfHeroRushStateEnter, rushCount)
using MDynamicBuffTriggerHeroRushStateEnter =
    CountingTrigger<MDynamicBuffTriggerConfHeroRushStateEnter, FightEventArgsHeroRushStateEnter,
                    &MDynamicBuffTriggerConfHeroRushStateEnter::rushCount>;

// HP and shield

// Fires when damage has used up the carrier's shield.
struct BuffTriggerConfHeroShieldDestroy : BuffTriggerConfOf<703, RestColumn> {};
DESCRIBE(BuffTriggerConfHeroShieldDestroy)
using BuffTriggerHeroShieldDestroy = EventTrigger<BuffTriggerConfHeroShieldDestroy, FightEventArgsShieldDestroy>;

// Fires when damage has used up the carrier's shield.
struct MDynamicBuffTriggerConfHeroShieldDestroy : MDynamicBuffTriggerConfOf<703, RestColumn> {};
DESCRIBE(MDynamicBuffTriggerConfHeroShieldDestroy)
using MDynamicBuffTriggerHeroShieldDestroy =
    EventTrigger<MDynamicBuffTriggerConfHeroShieldDestroy, FightEventArgsShieldDestroy>;

// Looks at the carrier at regular intervals, and fires each time that all these conditions hold.
struct BuffTriggerConfHeroStateCheckInterval : BuffTriggerConfOf<702> {
  bool isHPFull = false, isShieldFull = false, isShieldEmpty = false;
  int triggerInterval = 0;  // milliseconds between two checks
};
DESCRIBE(BuffTriggerConfHeroStateCheckInterval, isHPFull, isShieldFull, isShieldEmpty, triggerInterval)
struct BuffTriggerHeroStateCheckInterval final
    : TimerTrigger<BuffTriggerConfHeroStateCheckInterval, &BuffTriggerConfHeroStateCheckInterval::triggerInterval> {
  using TimerTrigger::TimerTrigger;
  bool Passes(BuffData& buff) const override {
    const AttrComponent& attr = *buff.carrier.attrComponent;
    return (!conf.isHPFull || attr.IsHPFull()) && (!conf.isShieldFull || attr.IsShieldFull()) &&
           (!conf.isShieldEmpty || !attr.IsShieldExists());
  }
};

// Looks at the carrier at regular intervals, and fires each time that its share of HP is between hpRatioGTE and
// hpRatioLTE.
struct BuffTriggerConfHeroHPRatioCheckInterval : BuffTriggerConfOf<706> {
  int hpRatioGTE = 0, hpRatioLTE = 0;  // below 1: no bound
  int triggerInterval = 0;             // milliseconds between two checks
};
DESCRIBE(BuffTriggerConfHeroHPRatioCheckInterval, hpRatioGTE, hpRatioLTE, triggerInterval)
struct BuffTriggerHeroHPRatioCheckInterval final
    : TimerTrigger<BuffTriggerConfHeroHPRatioCheckInterval, &BuffTriggerConfHeroHPRatioCheckInterval::triggerInterval> {
  using TimerTrigger::TimerTrigger;
  bool Passes(BuffData& buff) const override {
    return IsWithin(buff.GetAttr(AttrType::HPRatio), conf.hpRatioGTE, conf.hpRatioLTE);
  }
};

extern const Rows HeroBuffTriggers = {
    BuffTriggers::RowOf<BuffTriggerHeroSkillHit>(),
    BuffTriggers::RowOf<BuffTriggerHeroBeDamagedSkill>(),
    BuffTriggers::RowOf<BuffTriggerHeroStateCheckInterval>(),
    BuffTriggers::RowOf<BuffTriggerHeroShieldDestroy>(),
    BuffTriggers::RowOf<BuffTriggerHeroKillEntity>(),
    BuffTriggers::RowOf<BuffTriggerHeroBeDamagedMultiCountSkill>(),
    BuffTriggers::RowOf<BuffTriggerHeroHPRatioCheckInterval>(),
    BuffTriggers::RowOf<BuffTriggerHeroBeDamagedMultiCountSkillInRangeEnemy>(),
    BuffTriggers::RowOf<BuffTriggerHeroSkillHitEnemyCountInLifeTime>(),
    BuffTriggers::RowOf<BuffTriggerHeroSkillMultiCast>(),
    BuffTriggers::RowOf<BuffTriggerHeroSkillKillEntity>(),
    Always<711, "BuffTriggerConfHeroRushStateEnter", FightEventArgsHeroRushStateEnter>(),
    Always<712, "BuffTriggerConfHeroRushStateLeave", FightEventArgsHeroRushStateLeave>(),
    BuffTriggers::RowOf<BuffTriggerHeroSkillKillMultiEntitiesTimeInterval>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerSkillDamageGTETargetHPRatio>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerBeDamagedSkillDouble>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroSkillHit>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroBeDamagedSkill>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroShieldDestroy>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroSkillKillEntity>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroRushStateEnter>(),
    DynamicAlways<712, "MDynamicBuffTriggerConfHeroRushStateLeave", FightEventArgsHeroRushStateLeave>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroSkillPursueAndAttackHit>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroCastDifferentSkillType>(),
};

}  // namespace Mordane
