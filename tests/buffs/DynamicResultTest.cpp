/*
 * Plays short duels for buff kinds that act at each firing or each blow. A case pairs a buff row
 * with a story that is both input and expectation: its steps are run, what happened is written
 * after the colons, and the whole text has to come back unchanged. Two tests at the end use the
 * fixture directly, for suction against a shield and for a buff that ends itself.
 */
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffComponent.h"
#include "shared/BuffFixture.h"
#include "shared/FightStory.h"

namespace Mordane {
namespace {

// The hero and a have 5000 HP here, and the steps show what happens to their HP and shield.
TEST(DynamicResultTest, ChangesTheCourseOfADuel) {
  // With equal HP the comparison fails and a blow of 1000 becomes 1050 through the ratio of 500,
  // so a drops to 3950. At 4000 against 5000 HP it succeeds and the blow is 1100.
  const std::string compare =
      "~DamageResultCorrectByHPCompare {isHPRatioLT = true, succExtraDamageRatio = 1000, "
      "failExtraRealDamageRatio = 500}";
  // Ratios count in ten-thousandths. ShieldAdd gives 5 plus a tenth of the MaxShield of 1000,
  // hence 105 per trigger. Suction checks its limit before it takes: twice 7 passes the limit of
  // 10, so the third attack takes nothing, until a new fight clears the sum. Shield feedback grows
  // with all shield lost in the fight: 200 returns 20, and after two more losses of 100 the total
  // of 400 returns 40. Regaining shield does not lower that total.
  const std::pair<std::string, std::string_view> cases[] = {
      // What happens each time the trigger fires
      {"~CommonEffect {effectConf = tell 'own', casterEffectConf = tell 'its'}",
       "add, "
       "trigger: own>hero c's its>hero"},
      {"~MultiEffects {casterEffectConfs = {tell 'x', tell 'y'}}", "add, wait 50, trigger: c's x>hero c's y>hero"},
      {"~ShieldAdd {shieldValue = 5, shieldRatio = 1000}", "add, trigger: Shield 105, trigger: Shield 210"},
      {"~HPAdd {hpRatio = 4000, hpRatioTopLimit = 5000}", "add, set HP 2000, trigger: HP 2500"},
      {"~HPAndShieldCombineAdd {hpAddRatio = 1000, shieldAddRatio = 500}",
       "add, set HP 4500, trigger: HP 5000 and Shield 50, trigger: Shield 200"},
      {"~HPShieldAddBySpecialStateEnemyExists {majorSpecialState = 1, majorHPAddValue = 100, "
       "majorShieldAddValue = 200, minorSpecialState = 2, minorHPAddValue = 1, minorShieldAddValue = 2}",
       "add, set HP 1000, trigger, begin Burn a, trigger: HP 1001 and Shield 2, begin Freeze a, "
       "trigger: HP 1101 and Shield 202"},
      {"~SkillCast {probability = 10000, skillID = 6, triggerInterval = 200}",
       "add, trigger: cast, wait 150, trigger, wait 50, trigger: cast, wait 50"},
      {"~SkillCast {skillID = 6}", "add, trigger, wait 50"},

      // What the hero does to the enemy
      {"~DamageBackstabCorrect {targetSpecialState = 2}", "add, attack: a HP 4000, begin Burn a, attack: a HP 2500"},
      {"~DamageExtraAttrByTargetDebuffs {stackMaxCount = 2, extraAttrsPerStack = {A.Atk, 10}}",
       "add, attack: a HP 4000, debuff a, attack: a HP 2990, debuff a, debuff a, attack: a HP 1970, "
       "attack buff: a HP 970"},
      {"~DamageResultCorrectByCritDamage {extraDamageRatioByCritDamage = 2000}",
       "add, attack: a HP 3900, attack buff: a HP 2800, attack buff skill 9: a HP 1800"},
      {"~DamageResultCorrectByCritDamage {extraDamageRatioByCritDamage = 2000, skillTypes = {3}}",
       "add, attack: a HP 4000"},
      {compare, "add, attack: a HP 3950"},
      {compare, "add, set HP 4000, attack: a HP 3900, attack buff skill 9: a HP 2900"},
      {"~DamageResultCorrectManyTimes {useMaxCount = 1, extraDamageRatio = 100}",
       "add, attack: a HP 4000, trigger, trigger, attack buff skill 9: a HP 3000, attack buff: a HP 1990, "
       "attack: a HP 990"},
      {"~DamageSkillManyTimes {useMaxCount = 1, damageTargetEffectConfs = {tell 'at'}}",
       "add, attack buff: a HP 4000, wait 50, attack: at>a and a HP 3000, wait 50, attack: a HP 2000, trigger, "
       "wait 50, attack: at>a and a HP 1000"},
      {"~SpecialStateEnterTarget {specialState = 2, effectConf = {type = 'FightEffectConfHeroDamageSingle', "
       "damageConf = {damageType = 1, ratio = 100}}}",
       "add, begin Freeze a, begin Burn a: a HP 4990"},
      {"~BloodAndShieldSuckInFight {shieldSuckValue = 80, shieldSuckTopLimit = 100, hpSuckValue = 7, "
       "hpSuckTopLimit = 10}",
       "add, set HP 1000, attack: HP 1007 and a HP 3993, attack: HP 1014 and a HP 2986, attack: a HP 1986, fight, "
       "attack: HP 1021 and a HP 979"},

      // What the enemy does to the hero
      {"~ShieldImmunityCommon {hpRatioLTE = 3000}",
       "add, set HP 1600, a hits 100: HP 1500, a hits 100, a hits 10 real buff: HP 1490"},
      {"~ShieldImmunityAndFeedbackManyTimes {useMaxCount = 2, damageFeedBackRatio = 500}",
       "add, a hits 1: HP 4999, trigger, a hits 100 real buff: a HP 4990, a hits 10: a HP 4989, a hits 20: HP 4979"},
      {"~DamageFeedbackByShieldLostInFight {feedbackRatioByShieldLost = 1000}",
       "add, set Shield 1000, a hits 100: a HP 4999 and Shield 900, fight, a hits 200: a HP 4979 and Shield 700, "
       "set Shield 900, a hits 100 real buff: HP 4900 and Shield 800, a hits 100: a HP 4939 and Shield 700, peace, "
       "a hits 100: a HP 4938 and Shield 600"},
      {"~HPAddByLostHPInFight {hpAddRatio = 5000}",
       "add, a hits 1000: HP 4000, fight, a hits 400: HP 3600, set HP 3800, a hits 200: HP 3600, peace: HP 3900"},
  };
  for (const auto& [buff, story] : cases) {
    FightStory fight(buff);
    fight.Lua("skill(6, 'HeroCommonHandsOff', {skillExpID = 1})");  // one that can really be cast
    // The handler only reports the event, which is how a cast shows up in the transcript as the
    // result of a step.
    FightEventManager::RegisterEntityEvent(fight.hero, [](FightEventArgsSkillStart&) { FightStory::Tell("cast"); });
    fight.Play(
        "set hero a MaxHP 5000, set hero a HP 5000, set MaxShield 1000, set BackstabDamageRatio 3000, set CriDam 5000, "
        "watch hero a HP, watch hero a Shield");
    EXPECT_EQ(fight.Play(story), story) << buff;
  }
}

using DynamicResultFight = BuffFixture;

TEST_F(DynamicResultFight, WhoHasShieldLosesNoHPToSuctionEvenAtTheLimit) {
  Lua("skill(1) dyn(1, 'BloodAndShieldSuckInFight', {shieldSuckValue = 80, shieldSuckTopLimit = 100, hpSuckValue = "
      "7})");
  AttrManager::SetAttr(hero, AttrType::MaxShield, 1000);
  Fighter& enemy = Monster({}, {{AttrType::MaxShield, 1000}, {AttrType::Shield, 1000}});
  Add(hero, 1);
  // Each blow is worth 10. The first two also suck 80 each, and that sum of 160 is past the limit
  // of 100, so the third sucks nothing. The enemy's shield pays for it all: 1000 - 30 - 160 = 810.
  for (int i = 0; i < 3; ++i)
    DamageManager::OnSingleDamage(RoleSnapshot(hero), enemy, DamageResultType::Common, false, 10, 0,
                                  {.damageSourceType = DamageSourceType::Skill, .skillID = 1}, false);
  EXPECT_EQ(AttrOf(hero, AttrType::Shield), 160);
  EXPECT_EQ(AttrOf(enemy, AttrType::Shield), 810);
  EXPECT_EQ(HPOf(enemy), 5000);
}

TEST_F(DynamicResultFight, ABuffRemovesItselfAtItsFiring) {
  Lua("dyn(1, 'RemoveSelf', {isFinish = true, triggerConfs = {{type = 'MDynamicBuffTriggerConfTime', delayTime = "
      "100}}})");
  Add(hero, 1);
  // Held separately, so that the record can still be read once the buff has fired and may have
  // left the list.
  const Ref<BuffData> buff = hero.buffComponent->dynamicBuffDatas.at(0);
  // A frame is 50 ms, so the delay of 100 is not over after the first frame and is over after the
  // second.
  Frame();
  EXPECT_FALSE(buff->isStop);
  Frame();
  EXPECT_TRUE(buff->isFinish);
}

}  // namespace
}  // namespace Mordane
