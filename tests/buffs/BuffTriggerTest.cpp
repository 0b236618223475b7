#include "Common.h"
#include "fight/BuffResult.h"
#include "game/FightStage.h"

namespace Mordane {
namespace {

// Marks each firing of its trigger in the course of a test.
struct BuffResultConfMark : BuffResultConfOf<-20> {};
DESCRIBE(BuffResultConfMark)
struct BuffResultMark final : BuffResultBase {
  using Conf = BuffResultConfMark;
  explicit BuffResultMark(Conf& conf) : BuffResultBase(conf) {}
  static inline std::string course;
  void OnTrigger(BuffData&) override { course += '!'; }
};

struct Hits {
  int skill = 1;
  int damage = 10;
  DamageSourceType source = DamageSourceType::Skill;
};

// A hero with a buff, whose result has one trigger, and three enemies. Skills 1, 3 and 4 are a common, a rush and a
// special attack, 2 is no attack.
class Course : FightStage {
 public:
  Course(std::string_view trigger, std::string_view columns) {
    RegisterTypes(BuffResults::Confs());
    Lua(R"(
      rows.table_skill = {[1] = {id = 1, skillType = 2, groupID = 7, blessType = 1}, [2] = {id = 2, skillType = 1},
                          [3] = {id = 3, skillType = 4}, [4] = {id = 4, skillType = 3}})");
    Lua(
        fmt::format("rows.table_buff = {{{{id = 1, addProbability = 10000, resultConfs = {{{{"
                    "type = 'BuffResultConfMark', triggerConfs = {{{{type = 'BuffTriggerConf{}', {}}}}}}}}}}}}}",
                    trigger, columns));
    for (int i = 0; i < 3; ++i) enemies.push_back(&Monster({i == 2 ? 10.0f : 3.0f, 0, 0}));
  }

  // The events and the firings that came with them.
  std::string Run(std::string_view events) {
    BuffResultMark::course.clear();
    for (const char event : events) {
      BuffResultMark::course += event;
      Do(event);
    }
    return BuffResultMark::course;
  }

 private:
  Character& hero = Hero({}, {{AttrType::MaxHP, 10000}});
  std::vector<Character*> enemies;  // the last one stands far away

  void Strike(std::vector<DamageResult> results, Hits hits) {
    for (DamageResult& result : results) result.hpValue = hits.damage;
    FightEventManager::InvokeEntityEvent(hero, FightEventArgsDamage{.casterSnapshot = RoleSnapshot(hero),
                                                                    .damageResults = results,
                                                                    .damageSourceType = hits.source,
                                                                    .skillID = hits.skill,
                                                                    .skillBlessType = 5});
  }
  void Strike(int enemy, Hits hits = {}) { Strike(std::vector{DamageResult{.target = enemies[enemy]}}, hits); }
  void BeStruck(int enemy, DamageSourceType source = DamageSourceType::Skill) {
    const DamageResult result{.target = &hero, .shieldValue = 1};
    FightEventManager::InvokeEntityEvent(hero, FightEventArgsBeDamaged{.casterSnapshot = RoleSnapshot(*enemies[enemy]),
                                                                       .damageResult = result,
                                                                       .damageSourceType = source,
                                                                       .skillID = 1});
  }
  void Kill(int enemy, Hits hits = {}) {
    enemies[enemy]->attrComponent->isDead = true;
    Strike(enemy, hits);
    enemies[enemy]->attrComponent->isDead = false;
  }

  template <class Args>
  void Tell(int skill) {
    FightEventManager::InvokeEntityEvent(
        hero, Args{.skillID = skill, .castPosition = {}, .castForward = {}, .targetPosition = {}});
  }

  void Do(char event) {
    switch (event) {
      case '+': BuffManager::AddBuff(hero, 1); break;
      case '_': Tick(50); break;
      case 's': Ticks(20); break;  // a second
      case '0' ... '9':            // tenths of its HP
        AttrManager::SetHP(hero, (event == '0' ? 10 : event - '0') * 1000, 0);
        break;
      case 'a': Strike(0); break;  // attacks on the three enemies
      case 'b': Strike(1); break;
      case 'c': Strike(2); break;
      case 'n': Strike(0, {.damage = 0}); break;  // no damage
      case 'o': Strike(0, {.skill = 2}); break;   // no attack
      case 'r': Strike(0, {.skill = 3}); break;   // a rush attack
      case 'p': Strike(0, {.skill = 4}); break;   // a special attack
      case 'u': Strike(0, {.source = DamageSourceType::Buff}); break;
      case 'h':  // a critical hit beside one from behind; then one that is both
        Strike({{.target = enemies[0], .type = DamageResultType::Crit}, {.target = enemies[1], .isBackstab = true}},
               {});
        break;
      case 'H': Strike({{.target = enemies[0], .type = DamageResultType::Crit, .isBackstab = true}}, {}); break;
      case 'k': Kill(0); break;
      case 'K': Kill(0, {.source = DamageSourceType::Buff}); break;
      case 'e': BeStruck(0); break;
      case 'E': BeStruck(2); break;
      case 'U': BeStruck(0, DamageSourceType::Rebound); break;
      case 'C': Tell<FightEventArgsSkillStart>(1); break;
      case 'O': Tell<FightEventArgsSkillStart>(2); break;
      case 'V': Tell<FightEventArgsSkillEvent>(1); break;
      case 'R': Tell<FightEventArgsSkillEvent>(3); break;
      case 'P': AttrManager::ModifyAttr(hero, AttrType::CommonAttackComboProtect, 1); break;
      case 'D': FightEventManager::InvokeEntityEvent(hero, FightEventArgsShieldDestroy()); break;
      case 'L': FightBattleManager::OnLevelStart(battle()); break;
      case 'f':  // freezes the next enemy
        for (Character* enemy : enemies)
          if (enemy->attrComponent->specialState == 0)
            return AttrManager::EnableSpecialState(*enemy, static_cast<int64_t>(EntitySpecialState::Freeze), true,
                                                   hero.CharacterID);
        break;
      case 'g': SetOwnState(16); break;  // becomes a conductor and stops being one; the same with a burn
      case 'G': SetOwnState(16 | 2); break;
      default: FAIL() << event;
    }
  }
  void SetOwnState(int64_t state) {
    AttrManager::EnableSpecialState(hero, state, true, 0);
    AttrManager::EnableSpecialState(hero, state, false, 0);
  }
};

TEST(BuffTriggerTest, FiresInTheCourseOfEvents) {
  AddRows({BuffResults::RowOf<BuffResultMark>()});
  const struct {
    const char *trigger, *columns, *course;  // a ! where it fires
  } cases[] = {
      {"Add", "", "+!_s"},
      {"Time", "time = 200, count = 2", "+____!____!ss"},
      {"Time", "time = 30", "+_!_!_!"},
      {"HPRatioLessEqualThen", "hpRatio = 3000", "+53!24043!"},
      {"HPRatioLessEqualThen", "hpRatio = 3000", "2+!13543!"},
      {"HPRatioGreaterEqualThen", "hpRatio = 10000", "+!980!0"},
      {"LevelEnter", "", "+L!L!"},
      {"SkillStart", "", "+C!O!"},
      {"SkillStart", "skillTypes = {}", "+CO"},
      {"SkillStart", "skillTypes = {1, 3}", "+CO!"},
      {"SkillStart", "skillGroupID = 7", "+C!O"},
      {"SkillEvent", "skillType = 2", "+V!RPR"},
      {"SkillEvent", "skillType = 2, isCheckSkillTypeChange = true", "+V!RPR!"},
      {"SkillContinuousHit", "triggerCount = 3", "+arp!aanaaa!aaoua!"},
      {"SkillContinuousHit", "triggerCount = 2, skillTypes = {2}", "+apaa!arPar!"},
      {"SkillContinuousHit", "", "+a!a!n"},
      {"SpecialStateTargetCountGTE", "specialState = 1, targetCount = 3", "+fff!"},
      {"SpecialStateTargetCountGTE", "specialState = 2", "+fff"},
      {"SpecialStateEnterTarget", "specialState = 9", "+f!"},
      {"SpecialStateLeaveSelf", "specialState = 2", "+gG!"},
      {"BlessLightningConductorLeaveSelf", "", "+g!G"},
      {"HeroSkillHit", "hitCount = 3, triggerInterval = 1000", "+auana!aaasaaa!"},
      {"HeroSkillHit", "isCrit = true, isBackstabDamage = true", "+ahH!"},
      {"HeroSkillHit", "isHPFull = true, isShieldFull = true, skillBlessType = 5", "+a!9a0a!"},
      {"HeroSkillHit", "skillBlessType = 1", "+a"},
      {"HeroSkillHitEnemyCountInLifeTime", "enemyCount = 2", "+abCaab!abCaCbc!"},
      {"HeroBeDamagedSkill", "triggerInterval = 1000", "+Ue!ese!"},
      {"HeroBeDamagedMultiCountSkill", "beDamagedCount = 2", "+eUE!"},
      {"HeroBeDamagedMultiCountSkillInRangeEnemy", "beDamagedCount = 2, distance = 3", "+eEe!"},
      {"HeroKillEntity", "targetUnitTypes = 2^33", "+ak!K!"},
      {"HeroKillEntity", "targetUnitTypes = 1", "+k"},
      {"HeroSkillKillEntity", "skillTypes = {2}", "+ak!K"},
      {"HeroSkillKillMultiEntitiesTimeInterval", "killCount = 3, timeInterval = 2000", "+ksksk!ksks_kk!"},
      {"HeroSkillMultiCast", "triggerPerCastCount = 2, triggerCount = 3", "+CC!CC!CC!CC"},
      {"HeroShieldDestroy", "triggerInterval = 1000", "+D!DsD!"},
      {"HeroStateCheckInterval", "isHPFull = true, isShieldFull = true, triggerInterval = 100", "+__!9__0__!"},
      {"HeroHPRatioCheckInterval", "hpRatioLTE = 3000, triggerInterval = 50", "+_3_!4_"},
  };
  for (const auto& [trigger, columns, course] : cases) {
    std::string events = course;
    std::erase(events, '!');
    EXPECT_EQ(Course(trigger, columns).Run(events), course) << trigger << " " << columns;
  }
}

}  // namespace
}  // namespace Mordane
