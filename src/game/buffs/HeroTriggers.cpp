#include "buffs/BuffFrame.h"
#include "fight/AttrManager.h"
#include "fight/FightMathUtils.h"

// Triggers from how a hero fights: its hits and kills, the hits it takes, its casts, its HP and shield.
namespace Mordane {

struct RestColumn {
  int triggerInterval = 0;  // milliseconds
};
DESCRIBE(RestColumn, triggerInterval)

// Hits

struct BuffTriggerConfHeroSkillHit : BuffTriggerConfOf<700, SkillColumns, RestColumn> {
  bool isShieldFull = false, isHPFull = false;  // of the carrier
  bool isCrit = false, isBackstabDamage = false;
  int hitCount = 0;  // hits for each firing; one that strikes many counts once
};
DESCRIBE(BuffTriggerConfHeroSkillHit, isShieldFull, isHPFull, isCrit, isBackstabDamage, hitCount)
struct BuffTriggerHeroSkillHit final : EventTrigger<BuffTriggerConfHeroSkillHit, FightEventArgsDamage> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData& buff) const override {
    const AttrComponent& attr = *buff.carrier.attrComponent;
    return (!conf.isShieldFull || attr.IsShieldFull()) && (!conf.isHPFull || attr.IsHPFull()) &&
           GetAcceptedSkill(conf, args) &&
           DamageManager::IsCauseActualDamage(args.damageResults, conf.isCrit, conf.isBackstabDamage) &&
           Count(buff.State<int>(this), conf.hitCount);
  }
};

// So many enemies hurt by one and the same cast.
struct BuffTriggerConfHeroSkillHitEnemyCountInLifeTime : BuffTriggerConfOf<708, SkillTypeColumns, RestColumn> {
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

struct BuffTriggerConfHeroBeDamagedSkill : BuffTriggerConfOf<701, SkillTypeColumns, RestColumn> {};
DESCRIBE(BuffTriggerConfHeroBeDamagedSkill)
struct BuffTriggerHeroBeDamagedSkill final : EventTrigger<BuffTriggerConfHeroBeDamagedSkill, FightEventArgsBeDamaged> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData&) const override {
    return GetAcceptedSkill(conf, args) && DamageManager::IsCauseActualDamage(args.damageResult);
  }
};

struct BuffTriggerConfHeroBeDamagedMultiCountSkill : BuffTriggerConfOf<705, RestColumn> {
  int beDamagedCount = 0;  // hits for each firing
};
DESCRIBE(BuffTriggerConfHeroBeDamagedMultiCountSkill, beDamagedCount)
struct BuffTriggerHeroBeDamagedMultiCountSkill final
    : EventTrigger<BuffTriggerConfHeroBeDamagedMultiCountSkill, FightEventArgsBeDamaged> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData& buff) const override {
    return IsStrike(args.damageSourceType) && DamageManager::IsCauseActualDamage(args.damageResult) &&
           Count(buff.State<int>(this), conf.beDamagedCount);
  }
};

struct BuffTriggerConfHeroBeDamagedMultiCountSkillInRangeEnemy : BuffTriggerConfOf<707, RestColumn> {
  float distance = 0;  // from farther away a hit doesn't count
  int beDamagedCount = 0;
};
DESCRIBE(BuffTriggerConfHeroBeDamagedMultiCountSkillInRangeEnemy, distance, beDamagedCount)
struct BuffTriggerHeroBeDamagedMultiCountSkillInRangeEnemy final
    : EventTrigger<BuffTriggerConfHeroBeDamagedMultiCountSkillInRangeEnemy, FightEventArgsBeDamaged> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData& buff) const override {
    const Character* attacker = Battle::GetInstance().GetCharacter(args.casterSnapshot.gid);
    return IsStrike(args.damageSourceType) && DamageManager::IsCauseActualDamage(args.damageResult) && attacker &&
           FightMathUtils::IsDistanceLessThan2D(attacker->GetPosition(), buff.carrier.GetPosition(), conf.distance) &&
           Count(buff.State<int>(this), conf.beDamagedCount);
  }
};

// Kills

struct BuffTriggerConfHeroKillEntity : BuffTriggerConfOf<704, TargetColumns, RestColumn> {};
DESCRIBE(BuffTriggerConfHeroKillEntity)
struct BuffTriggerHeroKillEntity final : EventTrigger<BuffTriggerConfHeroKillEntity, FightEventArgsDamage> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData&) const override { return FindDeadTarget(conf, args.damageResults); }
};

struct BuffTriggerConfHeroSkillKillEntity : BuffTriggerConfOf<710, SkillColumns, TargetColumns, RestColumn> {};
DESCRIBE(BuffTriggerConfHeroSkillKillEntity)
struct BuffTriggerHeroSkillKillEntity final : EventTrigger<BuffTriggerConfHeroSkillKillEntity, FightEventArgsDamage> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData&) const override {
    return GetAcceptedSkill(conf, args) && FindDeadTarget(conf, args.damageResults);
  }
};

// So many kills within a stretch of time.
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
    const int64_t now = GetBattleTime();
    for (const DamageResult& result : args.damageResults)
      if (FindDeadTarget(conf, {&result, 1})) kills.push_back(now);
    std::erase_if(kills, [&](int64_t time) { return time + conf.timeInterval < now; });
    if (static_cast<int>(kills.size()) < conf.killCount) return false;
    kills.clear();
    return true;
  }
};

// Casts

struct BuffTriggerConfHeroSkillMultiCast : BuffTriggerConfOf<709, SkillColumns, RestColumn> {
  int triggerPerCastCount = 0;  // casts for each firing
  int triggerCount = 0;         // firings in the life of the buff; below 1: no limit
};
DESCRIBE(BuffTriggerConfHeroSkillMultiCast, triggerPerCastCount, triggerCount)
struct BuffTriggerHeroSkillMultiCast final : EventTrigger<BuffTriggerConfHeroSkillMultiCast, FightEventArgsSkillStart> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData& buff) const override {
    return GetAcceptedSkill(conf, args) && Count(buff.State<int>(this), conf.triggerPerCastCount);
  }
  int GetMaxCount() const override { return conf.triggerCount; }
};

// HP and shield

struct BuffTriggerConfHeroShieldDestroy : BuffTriggerConfOf<703, RestColumn> {};
DESCRIBE(BuffTriggerConfHeroShieldDestroy)
using BuffTriggerHeroShieldDestroy = EventTrigger<BuffTriggerConfHeroShieldDestroy, FightEventArgsShieldDestroy>;

struct BuffTriggerConfHeroStateCheckInterval : BuffTriggerConfOf<702> {
  bool isHPFull = false, isShieldFull = false, isShieldEmpty = false;
  int triggerInterval = 0;  // milliseconds between two looks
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

struct BuffTriggerConfHeroHPRatioCheckInterval : BuffTriggerConfOf<706> {
  int hpRatioGTE = 0, hpRatioLTE = 0;  // below 1: no bound
  int triggerInterval = 0;             // milliseconds between two looks
};
DESCRIBE(BuffTriggerConfHeroHPRatioCheckInterval, hpRatioGTE, hpRatioLTE, triggerInterval)
struct BuffTriggerHeroHPRatioCheckInterval final
    : TimerTrigger<BuffTriggerConfHeroHPRatioCheckInterval, &BuffTriggerConfHeroHPRatioCheckInterval::triggerInterval> {
  using TimerTrigger::TimerTrigger;
  bool Passes(BuffData& buff) const override {
    const int ratio = buff.GetAttr(AttrType::HPRatio);
    return (conf.hpRatioGTE <= 0 || ratio >= conf.hpRatioGTE) && (conf.hpRatioLTE <= 0 || ratio <= conf.hpRatioLTE);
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
    BuffTriggers::RowOf<BuffTriggerHeroSkillKillMultiEntitiesTimeInterval>(),
};

}  // namespace Mordane
