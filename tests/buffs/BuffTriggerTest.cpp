#include "Common.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/MDynamicBuff.h"
#include "mordane/kits/cow/Events.h"
#include "mordane/kits/leopard/Events.h"
#include "mordane/kits/rabbit/Events.h"
#include "mordane/kits/tiger/Events.h"
#include "shared/FightStage.h"

namespace Mordane {
namespace {

// A result that adds a ! to `marked` each time its trigger fires. Plain and dynamic buffs each have a record for it.
struct BuffResultConfMark : BuffResultConfOf<-20> {};
DESCRIBE(BuffResultConfMark)
struct MDynamicBuffResultConfMark : MDynamicBuffResultConfOf<-20> {};
DESCRIBE(MDynamicBuffResultConfMark)
std::string marked;
template <class C>
struct Mark final : BuffResultBase {
  using Conf = C;
  explicit Mark(Conf& conf) : BuffResultBase(conf) {}
  void OnTrigger(BuffData&) override { marked += '!'; }
};

struct Hits {
  int skill = 1;
  int damage = 10;
  DamageSourceType source = DamageSourceType::Skill;
};

// A hero and three enemies. The hero's buff has one result with one trigger; a * before the trigger's name makes the
// buff dynamic. Skill 1 is a common attack, 3 a rush attack and 4 a special attack; skill 2 is no attack.
class Course : FightStage {
 public:
  Course(std::string_view trigger, std::string_view columns) {
    static const bool isAdded [[maybe_unused]] =
        (AddRows({BuffResults::RowOf<Mark<BuffResultConfMark>>(),
                  MDynamicBuffResults::RowOf<Mark<MDynamicBuffResultConfMark>>()}),
         true);
    RegisterTypes(Types<BuffResultConfMark, MDynamicBuffResultConfMark>());
    Lua(R"(
      skill(1, nil, nil, {groupID = 7, blessType = 1})
      skill(2, nil, nil, {skillType = 1})
      skill(3, nil, nil, {skillType = 4})
      skill(4, nil, nil, {skillType = 3}))");
    const bool isDynamic = trigger.starts_with('*');
    Lua(fmt::format("{}(1, 'Mark', {{triggerConfs = {{{{type = '{}TriggerConf{}', {}}}}}}})",
                    isDynamic ? "dyn" : "buff", isDynamic ? "MDynamicBuff" : "Buff", trigger.substr(isDynamic),
                    columns));
    AddHeroBlackboard(hero);
    for (int i = 0; i < 3; ++i) enemies.push_back(&Monster({i == 2 ? 10.0f : 3.0f, 0, 0}));
  }

  // Plays the events, one letter each (see Do). Returns the letters, with a ! wherever the trigger fired.
  std::string Run(std::string_view events) {
    marked.clear();
    for (const char event : events) {
      marked += event;
      Do(event);
    }
    return marked;
  }

 private:
  Fighter& hero = Hero({}, {{AttrType::MaxHP, 10000}});
  std::vector<Fighter*> enemies;  // the last one stands far away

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
    enemies[enemy]->attrComponent.Get()->isDead = true;
    Strike(enemy, hits);
    enemies[enemy]->attrComponent.Get()->isDead = false;
  }

  template <class Args>
  void Raise() {
    FightEventManager::InvokeEntityEvent(hero, Args());
  }
  void Pursue(bool kills) {
    const DamageResult result{.target = enemies[0], .hpValue = 1, .isDead = kills};
    FightEventManager::InvokeEntityEvent(hero, FightEventArgsHeroSkillPursueAndAttackDamage{.damageResult = result});
    FightEventManager::InvokeEntityEvent(
        hero, FightEventArgsHeroLeopardArrowKebabCollide{
                  .position = {}, .forward = {}, .target = *enemies[0], .damageResult = result});
  }
  void Paralyse(int enemy) {
    AttrManager::ModifyAttr(*enemies[enemy], AttrType::HeroTigerParalysisStateCount, 1);
    FightEventManager::InvokeEntityEvent(hero,
                                         FightEventArgsHeroTigerParalysisStateEnterTarget{.target = *enemies[enemy]});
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
      case '0' ... '9':            // sets the hero's HP to so many tenths; 0 is full
        AttrManager::SetHP(hero, (event == '0' ? 10 : event - '0') * 1000, 0);
        break;
      case 'a': Strike(0); break;  // a, b and c: an attack on one of the enemies
      case 'b': Strike(1); break;
      case 'c': Strike(2); break;
      case 'n': Strike(0, {.damage = 0}); break;  // an attack without damage
      case 'o': Strike(0, {.skill = 2}); break;   // a skill that is no attack
      case 'r': Strike(0, {.skill = 3}); break;   // a rush attack
      case 'p': Strike(0, {.skill = 4}); break;   // a special attack
      case 'u': Strike(0, {.source = DamageSourceType::Buff}); break;
      case 'h':  // h: a critical hit on one enemy, a backstab on another; H: one hit that is both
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
      case 'X': Tell<FightEventArgsSkillStart>(4); break;
      case 'Y': Tell<FightEventArgsSkillStart>(3); break;
      case 'W':  // a special attack, hands-off
        FightEventManager::InvokeEntityEvent(
            hero, FightEventArgsSkillStart{
                      .skillID = 4, .castPosition = {}, .castForward = {}, .targetPosition = {}, .isHandsOff = true});
        break;
      case 'x': Strike(0, {.damage = 1000}); break;  // x: a fifth of the enemy's HP; y: just less
      case 'y': Strike(0, {.damage = 999}); break;
      case 'j': Pursue(false); break;  // j: a pursuing hit and a piercing arrow; J: both kill
      case 'J': Pursue(true); break;
      case 'z': Paralyse(0); break;
      case 'Z': Paralyse(1); break;
      case 'm': enemies[2]->attrComponent.Get()->isDead = true; break;
      case 'd': AttrManager::ModifyAttr(*enemies[0], AttrType::HeroWolfDimensionSlashState, 1); break;
      case 'B': AttrManager::ModifyAttr(*enemies[0], AttrType::BlessBurnEffectStackCount, 1); break;
      case 'F':  // a fight begins
        hero.blackboard->IsTriggerBattle = true;
        Raise<FightEventArgsFightStateChange>();
        break;
      case 'T': Raise<FightEventArgsThunderDash>(); break;
      case 'Q': Raise<FightEventArgsHeroRushStateEnter>(); break;
      case 'q': Raise<FightEventArgsHeroRushStateLeave>(); break;
      case 'w': Raise<FightEventArgsHeroRabbitSweetResetStart>(); break;
      case 't': Raise<FightEventArgsHeroCowToughShellCostNotify>(); break;
      case 'V': Tell<FightEventArgsSkillEvent>(1); break;
      case 'R': Tell<FightEventArgsSkillEvent>(3); break;
      case 'P': AttrManager::ModifyAttr(hero, AttrType::CommonAttackComboProtect, 1); break;
      case 'D': Raise<FightEventArgsShieldDestroy>(); break;
      case 'L': FightBattleManager::OnLevelStart(); break;
      case 'f':  // freezes one more enemy
        for (Fighter* enemy : enemies)
          if (enemy->attrComponent->specialState == 0)
            return AttrManager::EnableSpecialState(*enemy, static_cast<int64_t>(EntitySpecialState::Freeze), true,
                                                   hero.CharacterID);
        break;
      case 'g': SetOwnState(16); break;  // g: the hero becomes a conductor and stops being one; G: burns as well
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
  const struct {
    const char *trigger, *columns, *course;  // the events, with a ! wherever the trigger fires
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
      {"HeroRushStateEnter", "", "+Q!q"},
      {"*HeroRushStateLeave", "", "+Qq!"},
      {"*HeroRushStateEnter", "rushCount = 2, triggerInterval = 1000", "+QqQ!QQsQQ!"},
      {"*SkillStart", "castCount = 2, triggerInterval = 1000, skillGroupIDs = {7}", "+COC!CsCC!"},
      {"*ThunderDash", "castCount = 2", "+TT!TT!"},
      {"*HeroCastDifferentSkillType", "castcount = 2", "+CCXOY!YWC!"},
      {"*HeroShieldDestroy", "triggerInterval = 1000", "+D!DsD!"},
      {"*SkillDamageGTETargetHPRatio", "damageGTETargetHPRatio = 2000", "+yx!"},
      {"*BeDamagedSkillDouble", "doubleCheckMaxTime = 1000", "+_esU!es_ee!"},
      {"*HeroSkillHit", "hitCount = 2, isResetWhenFightChange = true", "+aFanua!"},
      {"*HeroSkillHit", "hpRatioGTE = 5000, targetSpecialState = 1", "+afa!b5a!4a"},
      {"*HeroSkillHit", "shieldRatioGTE = 1", "+a"},
      {"*HeroBeDamagedSkill", "hitCount = 2, casterUnitTypes = 2^33", "+eUe!"},
      {"*HeroBeDamagedSkill", "casterUnitTypes = 1", "+e"},
      {"*HeroSkillKillEntity", "skillGroupIDs = {7}", "+ak!K"},
      {"*HeroSkillPursueAndAttackHit", "hitCount = 2", "+jJ!"},
      {"*HeroSkillPursueAndAttackHit", "isKillTarget = true", "+jJ!"},

      // Triggers of the kits
      {"HeroRabbitSweetResetStart", "isFighting = true", "+wFw!"},
      {"HeroRabbitSweetResetStart", "", "+w!"},
      {"HeroWolfSkillHit", "isTargetDimensionSlash = true, hitCount = 2", "+aadabna!"},
      {"HeroCowToughShellCost", "", "+t"},
      {"HeroCowToughShellCost", "probability = 10000", "+t!"},
      {"HeroTigerParalysisStateAllTarget", "targetUnitTypes = 2^33 + 1", "+zZmz!"},
      {"HeroTigerParalysisStateAllTarget", "", "+z!"},
      {"*HeroTigerParalysisStateAllTarget", "targetUnitTypes = 2^33, triggerInterval = 1000", "+mzZ!zsz!"},
      {"*HeroTigerParalysisStateEnterTarget", "triggerInterval = 1000", "+z!ZsZ!"},
      {"*HeroTigerSkillHitEntity", "targetParalysisGTE = 2", "+zaza!n!bu"},
      {"*HeroTigerSkillKillEntity", "targetParalysisGTE = 1", "+kzak!"},
      {"Add", "}, {type = 'BuffTriggerConfHeroLeopardBulletRecycleFinish'", "+"},  // a retired trigger disables Add too
      {"*HeroLeopardArrowKebabKillEntity", "", "+jJ!"},
      {"*BlessBurnSkillHitPropByBurnStack",
       "InitProbability = -10000, incrProbPerStack = 10000, maxProbability = 10000", "+BaBa!nbu"},
      {"*BlessBurnSkillHitPropByBurnStack", "InitProbability = 10000, maxProbability = 10000", "+aBa!"},
      {"*BlessBurnSkillHitPropByBurnStack", "InitProbability = 10000", "+Ba"},
  };
  for (const auto& [trigger, columns, course] : cases) {
    std::string events = course;
    std::erase(events, '!');
    EXPECT_EQ(Course(trigger, columns).Run(events), course) << trigger << " " << columns;
  }
}

TEST(BuffTriggerTest, AFailedDrawSpendsTheHitsThatWereCounted) {
  const std::string course =
      Course("*HeroSkillHit", "hitCount = 3, probability = 5000").Run("+" + std::string(300, 'a'));
  int hits = 0, firings = 0;
  for (const char sign : course) {
    hits += sign == 'a';
    if (sign != '!') continue;
    ++firings;
    EXPECT_EQ(hits % 3, 0) << course;
  }
  EXPECT_NEAR(firings, 50, 20);
}

// Tables name the kinds of triggers by these numbers.
TEST(BuffTriggerTest, EveryKindHasItsTrigger) {
  const FightStage stage;
  BuffResultConfMark mark;
  Mark<BuffResultConfMark> result(mark);
  BuffTriggerConf plain;
  for (const int kind :
       {1,    2,    3,    4,    7,    8,    11,   35,   50,   52,   55,   56,   57,   58,   59,   60,  61,
        62,   63,   700,  701,  702,  703,  704,  705,  706,  707,  708,  709,  710,  711,  712,  713, 1050,
        1051, 1052, 1100, 1150, 1151, 1152, 1153, 1201, 1202, 1203, 1204, 1205, 1206, 1207, 1251, 5000}) {
    plain.triggerType = kind;
    EXPECT_TRUE(BuffTriggers::Make(result, plain)) << kind;
  }
  MDynamicBuffTriggerConf dynamic;
  for (const int kind : {2,   52,  55,  56,  62,  63,   71,   72,   73,   74,   75,   76,   700,  701, 703,
                         710, 711, 712, 811, 812, 1000, 1001, 1211, 1212, 1251, 1252, 1253, 1254, 5101}) {
    dynamic.triggerType = kind;
    EXPECT_TRUE(MDynamicBuffTriggers::Make(result, dynamic)) << kind;
  }
}

}  // namespace
}  // namespace Mordane
