/*
 * Checks when buff triggers fire, plain and dynamic, by giving a buff one trigger and a result
 * that does nothing but report. A case holds a trigger, its columns and a story of steps; the
 * steps change the fight or raise events, and a firing is written behind the step that caused it.
 * Comparing the played story with the written one therefore checks the silent steps as much as the
 * firing ones. A second test plays many hits to see how chance and counted hits work together, and
 * the last asks both trigger factories for a list of numbers without playing any story.
 */
#include "Common.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/MDynamicBuff.h"
#include "mordane/kits/cow/Events.h"
#include "mordane/kits/leopard/Events.h"
#include "mordane/kits/rabbit/Events.h"
#include "mordane/kits/tiger/Events.h"
#include "shared/FightStory.h"

namespace Mordane {
namespace {

// A result that tells each firing of its trigger. Plain and dynamic buffs each have a record for it.
struct BuffResultConfMark : BuffResultConfOf<-20> {};
// The number -20 can be used by both records because plain and dynamic results are added to
// separate tables.
DESCRIBE(BuffResultConfMark)
struct MDynamicBuffResultConfMark : MDynamicBuffResultConfOf<-20> {};
// No columns are named for either record, since neither adds any to its base. The triggerConfs
// that a story writes are therefore a column of the base.
DESCRIBE(MDynamicBuffResultConfMark)
template <class C>
struct Mark final : BuffResultBase {
  using Conf = C;
  explicit Mark(Conf& conf) : BuffResultBase(conf) {}
  // The buff data is ignored, so a firing has no effect that could change a later step. Two
  // firings within one step are told twice: with detectInterval = 50, a wait of 100 expects "fires
  // fires".
  void OnTrigger(BuffData&) override { FightStory::Tell("fires"); }
};

// The buff of this story has one trigger; a * before its name makes the buff dynamic. Skill 2 has the element 1.
struct TriggerStory : FightStory {
  // The base class receives the finished buff text first; the rows, types and verbs that the story
  // relies on are added afterwards in this body. All of them have to be in place before the first
  // Play.
  TriggerStory(std::string_view trigger, std::string_view columns) : FightStory(MakeBuff(trigger, columns)) {
    // A static local is initialised once per process, so the rows are added by the first story
    // only, however many are built. The comma expression merely supplies the value that the
    // variable needs.
    static const bool isAdded [[maybe_unused]] =
        (AddRows({BuffResults::RowOf<Mark<BuffResultConfMark>>(),
                  MDynamicBuffResults::RowOf<Mark<MDynamicBuffResultConfMark>>()}),
         true);
    // Unlike the rows above, the types and the change to the skill table are set up again for
    // every story.
    RegisterTypes(Types<BuffResultConfMark, MDynamicBuffResultConfMark>());
    Lua("rows.table_skill[2].blessType = 1");
    verbs["nextLevel"] = [](const Step&) { FightBattleManager::OnLevelStart(); };
    // The verbs that capture this read a, b and hero through it when a step is played, so a story
    // must stay at the address where it was built. This verb differs from a cast in its isHandsOff
    // flag: with two different types needed, "cast skill 4, castHandsOff skill 3, cast" fires only
    // at the last step, so the hands-off cast is not counted.
    verbs["castHandsOff"] = [this](const Step& step) {
      Raise(step, FightEventArgsSkillStart{.castPosition{}, .castForward{}, .targetPosition{}, .isHandsOff = true});
    };
    // Only the event is raised here; the verb itself leaves the Shield attribute as it is.
    verbs["breakShield"] = [this](const Step&) { Raise(FightEventArgsShieldDestroy()); };
    verbs["splitHit"] = [this](const Step&) {  // one blow: critical on a, and on b from behind
      // Neither result carries both flags, so a trigger that asks for a critical backstab has to
      // stay silent: the two conditions must hold for the same target. The hpValue of 1 is needed
      // for that silence to mean something, because a hit of 0 is not counted anyway.
      const DamageResult hits[] = {{.target = &a, .type = DamageResultType::Crit, .hpValue = 1},
                                   {.target = &b, .isBackstab = true, .hpValue = 1}};
      // The caster, source and skill are those of an ordinary skill hit by the hero, which leaves
      // the split flags as the only reason for a HeroSkillHit trigger not to fire.
      Raise(FightEventArgsDamage{.casterSnapshot = RoleSnapshot(hero),
                                 .damageResults = hits,
                                 .damageSourceType = DamageSourceType::Skill,
                                 .skillID = 2});
    };

    // What happens only in kits
    verbs["sweetReset"] = [this](const Step&) { Raise(FightEventArgsHeroRabbitSweetResetStart()); };
    // The two stories with this verb differ only in probability: without the column the trigger
    // stays silent, and with 10000 it fires.
    verbs["shellCost"] = [this](const Step&) { Raise(FightEventArgsHeroCowToughShellCostNotify()); };
    verbs["paralyze"] = [this](const Step& step) {
      // The count goes up before the event is raised, so whoever handles the event already sees
      // the new value. If the order were turned round, a trigger that looks at all targets would
      // still find the newest one unparalysed. The at(0) also covers the unchecked who[0] below,
      // since it throws when the step names nobody.
      AttrManager::ModifyAttr(*step.who.at(0), AttrType::HeroTigerParalysisStateCount, 1);
      Raise(FightEventArgsHeroTigerParalysisStateEnterTarget{.target = *step.who[0]});
    };
    // The flag is captured by value because the verbs outlive the loop variable. Both verbs hit a
    // for 1 and differ only in isDead.
    for (const bool kills : {false, true})  // a pursuing hit and a piercing arrow
      verbs[kills ? "pursueToDeath" : "pursue"] = [this, kills](const Step&) {
        const DamageResult result{.target = &a, .hpValue = 1, .isDead = kills};
        // One step raises both events with the same result, which shows that a trigger listens to
        // its own event alone. With hitCount = 2, the first "pursue" must stay silent; a trigger
        // that counted both events would fire there already.
        Raise(FightEventArgsHeroSkillPursueAndAttackDamage{.damageResult = result});
        Raise(FightEventArgsHeroLeopardArrowKebabCollide{
            .position = {}, .forward = {}, .target = a, .damageResult = result});
      };
  }
  // This is static because the constructor calls it for the base class, before there is a story to
  // call it on.
  static std::string MakeBuff(std::string_view trigger, std::string_view columns) {
    // The bool also serves as a number below: substr(1) drops the star of a dynamic trigger, and
    // substr(0) keeps a plain name whole.
    const bool isDynamic = trigger.starts_with('*');
    // Doubled braces come out as single ones, so "*Time" with "delayTime = 100" gives ~Mark
    // {triggerConfs = {{type = 'MDynamicBuffTriggerConfTime', delayTime = 100}}}. Empty columns
    // leave a trailing comma, which a Lua table allows. The columns are pasted in unchecked by
    // this function, so a case can close the first record and open another, as the one with the
    // retired trigger does to get two triggers into one buff.
    return fmt::format("{}Mark {{triggerConfs = {{{{type = '{}TriggerConf{}', {}}}}}}}", isDynamic ? "~" : "",
                       isDynamic ? "MDynamicBuff" : "Buff", trigger.substr(isDynamic), columns);
  }
};

// Many stories place steps that must not count between those that do. For HeroSkillHit with
// hitCount = 3 and triggerInterval = 1000, "hit buff" and "hit 0" are passed over and the third
// real hit fires. The next three hits fall into the interval and are lost: after "wait 1000" it
// takes three new hits, not one, to fire again. Ratio triggers fire on reaching their limit: at
// hpRatio = 3000, going from 3000 to 2000 is silent, and HP has to rise above the limit before
// 3000 fires again.
TEST(BuffTriggerTest, FiresWhenItsRowSays) {
  // In timed stories the waits add up to the columns. ShieldNotLostPeriodTime with intervalTime =
  // 200 starts again when Shield falls to 400 but not when it rises to 500, so the waits of 150
  // and 50 after the loss make up its 200. FightStateEnterDelay with delayTime = 1000 counts from
  // the latest "fight": 950 + 50 after the second one, although 1300 have passed since the first.
  // Time with time = 30 fires once per wait of 50, so a remainder of 20 does not lead to an extra
  // firing within these three waits.
  const struct {
    const char *trigger, *columns, *story;
  } cases[] = {
      {"Add", "", "add: fires, wait 50, wait 1000"},
      {"Time", "time = 200, count = 2",
       "add, wait 50, wait 50, wait 50, wait 50: fires, wait 50, wait 50, wait 50, wait 50: fires, wait 1000, "
       "wait 1000"},
      {"Time", "time = 30", "add, wait 50: fires, wait 50: fires, wait 50: fires"},
      {"HPRatioLessEqualThen", "hpRatio = 3000",
       "add, set HP 5000, set HP 3000: fires, set HP 2000, set HP 4000, set HP 10000, set HP 4000, "
       "set HP 3000: fires"},
      {"HPRatioLessEqualThen", "hpRatio = 3000",
       "set HP 2000, add: fires, set HP 1000, set HP 3000, set HP 5000, set HP 4000, set HP 3000: fires"},
      {"HPRatioGreaterEqualThen", "hpRatio = 10000",
       "add: fires, set HP 9000, set HP 8000, set HP 10000: fires, set HP 10000"},
      {"LevelEnter", "", "add, nextLevel: fires, nextLevel: fires"},
      {"SkillStart", "", "add, cast: fires, cast skill 1: fires"},
      {"SkillStart", "skillTypes = {}", "add, cast, cast skill 1"},
      {"SkillStart", "skillTypes = {1, 3}", "add, cast, cast skill 1: fires"},
      {"SkillStart", "skillGroupID = 20", "add, cast: fires, cast skill 1"},
      {"SkillEvent", "skillType = 2", "add, key: fires, key skill 4, set CommonAttackComboProtect 1, key skill 4"},
      {"SkillEvent", "skillType = 2, isCheckSkillTypeChange = true",
       "add, key: fires, key skill 4, set CommonAttackComboProtect 1, key skill 4: fires"},
      {"SkillContinuousHit", "triggerCount = 3",
       "add, hit, hit skill 4, hit skill 3: fires, hit, hit, hit 0, hit, hit, hit: fires, hit, hit, hit skill 1, "
       "hit buff, hit: fires"},
      {"SkillContinuousHit", "triggerCount = 2, skillTypes = {2}",
       "add, hit, hit skill 3, hit, hit: fires, hit, hit skill 4, set CommonAttackComboProtect 1, hit, "
       "hit skill 4: fires"},
      {"SkillContinuousHit", "", "add, hit: fires, hit: fires, hit 0"},
      {"SpecialStateTargetCountGTE", "specialState = 1, targetCount = 3",
       "add, begin Freeze a, begin Freeze b, begin Freeze c: fires"},
      {"SpecialStateTargetCountGTE", "specialState = 2", "add, begin Freeze a, begin Freeze b, begin Freeze c"},
      {"SpecialStateEnterTarget", "specialState = 9", "add, begin Freeze a: fires"},
      {"SpecialStateLeaveSelf", "specialState = 2",
       "add, begin Conductor hero, end Conductor hero, begin Conductor Burn hero, end Conductor Burn hero: fires"},
      {"BlessLightningConductorLeaveSelf", "",
       "add, begin Conductor hero, end Conductor hero: fires, begin Conductor Burn hero, end Conductor Burn hero"},
      {"HeroSkillHit", "hitCount = 3, triggerInterval = 1000",
       "add, hit, hit buff, hit, hit 0, hit: fires, hit, hit, hit, wait 1000, hit, hit, hit: fires"},
      {"HeroSkillHit", "isCrit = true, isBackstabDamage = true", "add, hit, splitHit, hit crit back: fires"},
      {"HeroSkillHit", "isHPFull = true, isShieldFull = true, skillBlessType = 1",
       "add, hit fire: fires, set HP 9000, hit fire, set HP 10000, hit fire: fires"},
      {"HeroSkillHit", "skillBlessType = 1", "add, hit"},
      {"HeroSkillHitEnemyCountInLifeTime", "enemyCount = 2",
       "add, hit, hit b, cast, hit, hit, hit b: fires, hit, hit b, cast, hit, cast, hit b, hit c: fires"},
      {"HeroBeDamagedSkill", "triggerInterval = 1000",
       "add, a hits rebound, a hits: fires, a hits, wait 1000, a hits: fires"},
      {"HeroBeDamagedMultiCountSkill", "beDamagedCount = 2", "add, a hits, a hits rebound, c hits: fires"},
      {"HeroBeDamagedMultiCountSkillInRangeEnemy", "beDamagedCount = 2, distance = 3",
       "add, a hits, c hits, a hits: fires"},
      {"HeroKillEntity", "targetUnitTypes = 2^33", "add, hit, kill: fires, kill buff: fires"},
      {"HeroKillEntity", "targetUnitTypes = 1", "add, kill"},
      {"HeroSkillKillEntity", "skillTypes = {2}", "add, hit, kill: fires, kill buff"},
      {"HeroSkillKillMultiEntitiesTimeInterval", "killCount = 3, timeInterval = 2000",
       "add, kill, wait 1000, kill, wait 1000, kill: fires, kill, wait 1000, kill, wait 1000, wait 50, kill, "
       "kill: fires"},
      {"HeroSkillMultiCast", "triggerPerCastCount = 2, triggerCount = 3",
       "add, cast, cast: fires, cast, cast: fires, cast, cast: fires, cast, cast"},
      {"HeroShieldDestroy", "triggerInterval = 1000",
       "add, breakShield: fires, breakShield, wait 1000, breakShield: fires"},
      {"HeroStateCheckInterval", "isHPFull = true, isShieldFull = true, triggerInterval = 100",
       "add, wait 50, wait 50: fires, set HP 9000, wait 50, wait 50, set HP 10000, wait 50, wait 50: fires"},
      {"HeroHPRatioCheckInterval", "hpRatioLTE = 3000, triggerInterval = 50",
       "add, wait 50, set HP 3000, wait 50: fires, set HP 4000, wait 50"},
      {"HeroRushStateEnter", "", "add, rush: fires, halt"},
      {"*HeroRushStateLeave", "", "add, rush, halt: fires"},
      {"*HeroRushStateEnter", "rushCount = 2, triggerInterval = 1000",
       "add, rush, halt, rush: fires, rush, rush, wait 1000, rush, rush: fires"},
      {"*SkillStart", "castCount = 2, triggerInterval = 1000, skillGroupIDs = {20}",
       "add, cast, cast skill 1, cast: fires, cast, wait 1000, cast, cast: fires"},
      {"*ThunderDash", "castCount = 2", "add, trigger, trigger: fires, trigger, trigger: fires"},
      {"*HeroCastDifferentSkillType", "castcount = 2",
       "add, cast, cast, cast skill 3, cast skill 1, cast skill 4: fires, cast skill 4, castHandsOff skill 3, "
       "cast: fires"},
      {"*HeroShieldDestroy", "triggerInterval = 1000",
       "add, breakShield: fires, breakShield, wait 1000, breakShield: fires"},
      {"*SkillDamageGTETargetHPRatio", "damageGTETargetHPRatio = 2000", "add, hit 1999, hit 2000: fires"},
      {"*BeDamagedSkillDouble", "doubleCheckMaxTime = 1000",
       "add, wait 50, a hits, wait 1000, a hits rebound: fires, a hits, wait 1000, wait 50, a hits, a hits: fires"},
      {"*HeroSkillHit", "hitCount = 2, isResetWhenFightChange = true",
       "add, hit, fight, hit, hit 0, hit buff, hit: fires"},
      {"*HeroSkillHit", "hpRatioGTE = 5000, targetSpecialState = 1",
       "add, hit, begin Freeze a, hit: fires, hit b, set HP 5000, hit: fires, set HP 4000, hit"},
      {"*HeroSkillHit", "shieldRatioGTE = 1", "add, hit"},
      {"*HeroBeDamagedSkill", "hitCount = 2, casterUnitTypes = 2^33", "add, a hits, a hits rebound, a hits: fires"},
      {"*HeroBeDamagedSkill", "casterUnitTypes = 1", "add, a hits"},
      {"*HeroSkillKillEntity", "skillGroupIDs = {20}", "add, hit, kill: fires, kill buff"},
      {"*HeroSkillPursueAndAttackHit", "hitCount = 2", "add, pursue, pursueToDeath: fires"},
      {"*HeroSkillPursueAndAttackHit", "isKillTarget = true", "add, pursue, pursueToDeath: fires"},

      {"*Time", "timeInterval = 1000, maxCount = 3",
       "add, wait 50: fires, wait 950, wait 50: fires, wait 950, wait 50: fires, buffs: 0"},
      {"*Time", "delayTime = 100, timeInterval = 50", "add, wait 50, wait 50: fires, wait 50: fires, remove, wait 50"},
      {"*ShieldNotLostPeriodTime", "intervalTime = 200",
       "set MaxShield 1000, set Shield 500, add, wait 200: fires, wait 150, set Shield 400, wait 150, set Shield 500, "
       "wait 50: fires, wait 200: fires"},
      {"*MoveCheck", "checkInterval = 50",
       "add, wait 50, move hero 0.2, wait 50, move hero 0.4, wait 50: fires, wait 50"},
      {"*DetectTargetInRange",
       "detectInterval = 50, targetCountGTE = 2, rangeConf = {targetType = 4, "
       "param = {type = 'FightTargetRangeParamCircle', radius = 3}}",
       "add, wait 100"},
      {"*DetectTargetInRange",
       "detectInterval = 50, targetCountGTE = 2, rangeConf = {targetType = 4, "
       "param = {type = 'FightTargetRangeParamCircle', radius = 5}}",
       "add, wait 100: fires fires, move hero 20, wait 100"},
      {"*DetectTargetInRange", "detectInterval = 50", "add, wait 100: fires fires"},
      {"*FightStateEnter", "", "add, fight: fires, peace, fight: fires, remove, fight"},
      {"*FightStateEnterDelay", "delayTime = 1000",
       "add, fight, wait 300, fight, wait 950, wait 50: fires, "
       "wait 2000"},
      {"*SpecialStateLeaveSelf", "specialState = 2", "add, end Freeze hero, end Freeze Burn hero: fires"},
      {"*SpecialStateLeaveSelf", "", "add, end Freeze hero: fires"},
      {"*SpecialStateTargetCountGTE", "specialState = 1, targetCount = 2",
       "add, begin Freeze a, begin Freeze b: fires"},
      // Triggers of the kits
      {"HeroRabbitSweetResetStart", "isFighting = true", "add, sweetReset, fight, sweetReset: fires"},
      {"HeroRabbitSweetResetStart", "", "add, sweetReset: fires"},
      {"HeroWolfSkillHit", "isTargetDimensionSlash = true, hitCount = 2",
       "add, hit, hit, set a HeroWolfDimensionSlashState 1, hit, hit b, hit 0, hit: fires"},
      {"HeroCowToughShellCost", "", "add, shellCost"},
      {"HeroCowToughShellCost", "probability = 10000", "add, shellCost: fires"},
      {"HeroTigerParalysisStateAllTarget", "targetUnitTypes = 2^33+1",
       "add, paralyze a, paralyze b, hit c 10000, paralyze a: fires"},
      {"HeroTigerParalysisStateAllTarget", "", "add, paralyze a: fires"},
      {"*HeroTigerParalysisStateAllTarget", "targetUnitTypes = 2^33, triggerInterval = 1000",
       "add, hit c 10000, paralyze a, paralyze b: fires, paralyze a, wait 1000, paralyze a: fires"},
      {"*HeroTigerParalysisStateEnterTarget", "triggerInterval = 1000",
       "add, paralyze a: fires, paralyze b, wait 1000, paralyze b: fires"},
      {"*HeroTigerSkillHitEntity", "targetParalysisGTE = 2",
       "add, paralyze a, hit, paralyze a, hit: fires, hit 0: fires, hit b, hit buff"},
      {"*HeroTigerSkillKillEntity", "targetParalysisGTE = 1", "add, kill, paralyze a, hit, kill: fires"},
      {"Add", "}, {type = 'BuffTriggerConfHeroLeopardBulletRecycleFinish'",
       "add"},  // a retired trigger disables Add too
      {"*HeroLeopardArrowKebabKillEntity", "", "add, pursue, pursueToDeath: fires"},
      {"*BlessBurnSkillHitPropByBurnStack",
       "InitProbability = -10000, incrProbPerStack = 10000, maxProbability = 10000",
       "add, set a BlessBurnEffectStackCount 1, hit, set a BlessBurnEffectStackCount 2, hit: fires, hit 0, hit b, "
       "hit buff"},
      {"*BlessBurnSkillHitPropByBurnStack", "InitProbability = 10000, maxProbability = 10000",
       "add, hit, set a BlessBurnEffectStackCount 1, hit: fires"},
      {"*BlessBurnSkillHitPropByBurnStack", "InitProbability = 10000", "add, set a BlessBurnEffectStackCount 1, hit"},
  };
  // A new story is built for each case, so counters, intervals and attributes start afresh. The
  // trigger and its columns are printed on failure because several cases share a trigger name.
  for (const auto& [trigger, columns, story] : cases)
    EXPECT_EQ(TriggerStory(trigger, columns).Play(story), story) << trigger << " " << columns;
}

// Here every third hit leads to one draw at 5000 of 10000. If a failed draw kept its three hits,
// the very next hit could draw again and a firing could come at hit 4.
TEST(BuffTriggerTest, AFailedDrawSpendsTheHitsThatWereCounted) {
  TriggerStory fight("*HeroSkillHit", "hitCount = 3, probability = 5000");
  fight.Play("add");
  int firings = 0;
  // Counting from 1 makes i the number of hits played so far, which the check of i % 3 depends on.
  for (int i = 1; i <= 300; ++i) {
    // A step without a firing comes back exactly as it was written, so any other text means that
    // the trigger fired.
    if (fight.Play("hit") == "hit") continue;
    ++firings;
    EXPECT_EQ(i % 3, 0);
  }
  // The 300 hits give 100 draws, of which 50 should succeed, with a standard deviation of 5. The
  // margin of 20 is four deviations wide, so chance alone will hardly ever break the test.
  EXPECT_NEAR(firings, 50, 20);
}

// Tables name the kinds of triggers by these numbers.
TEST(BuffTriggerTest, EveryKindHasItsTrigger) {
  // Being declared first, the stage is destroyed last, after the records and the result that are
  // used with it.
  const FightStage stage;
  BuffResultConfMark mark;
  Mark<BuffResultConfMark> result(mark);
  // One record of the base type is reused for all numbers, with only triggerType changed. The loop
  // thus checks that a number is known to the factory, not that the columns of its kind are read.
  BuffTriggerConf plain;
  for (const int kind :
       {1,    2,    3,    4,    7,    8,    11,   35,   50,   52,   55,   56,   57,   58,   59,   60,  61,
        62,   63,   700,  701,  702,  703,  704,  705,  706,  707,  708,  709,  710,  711,  712,  713, 1050,
        1051, 1052, 1100, 1150, 1151, 1152, 1153, 1201, 1202, 1203, 1204, 1205, 1206, 1207, 1251, 5000}) {
    plain.triggerType = kind;
    EXPECT_TRUE(BuffTriggers::Make(result, plain)) << kind;
  }
  // Dynamic triggers are made for the same plain result, as both factories accept it. Numbers such
  // as 2 and 52 stand in both lists because each factory has to know them for itself.
  MDynamicBuffTriggerConf dynamic;
  for (const int kind : {2,   52,  55,  56,  62,  63,   71,   72,   73,   74,   75,   76,   700,  701, 703,
                         710, 711, 712, 811, 812, 1000, 1001, 1211, 1212, 1251, 1252, 1253, 1254, 5101}) {
    dynamic.triggerType = kind;
    EXPECT_TRUE(MDynamicBuffTriggers::Make(result, dynamic)) << kind;
  }
}

}  // namespace
}  // namespace Mordane
