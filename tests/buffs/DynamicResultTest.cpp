#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Buff.h"
#include "mordane/fight/records/BuffManager.h"
#include "shared/BuffFixture.h"

namespace Mordane {
namespace {

// An enemy, and a hero with 5000 HP, room for 1000 shield and one dynamic buff.
class Duel : BuffFixture {
 public:
  Duel(std::string_view kind, std::string_view columns) {
    SetUpTestSuite();
    SetUp();
    AddHeroBlackboard(hero);
    NoteSkills(hero);
    AddTimeline(1, "Empty@99");
    hero.SetPosition({0, 0, 3});  // in front of the enemy
    AttrManager::SetAttr(hero, AttrType::MaxShield, 1000);
    AttrManager::SetAttr(hero, AttrType::BackstabDamageRatio, 3000);
    AttrManager::SetAttr(hero, AttrType::CriDam, 5000);
    Lua(fmt::format(R"(
      skill(1)
      skill(2, 'HeroCommonHandsOff', {{skillExpID = 1}})
      rows.table_buff[2] = {{id = 2, addProbability = 10000, isDebuff = true}}
      dyn(1, '{}', {{triggerConfs = {{{{type = 'MDynamicBuffTriggerConfThunderDash'}}}}, {}}}))",
                    kind, columns));
    BuffManager::AddBuff(hero, 1, RoleSnapshot(enemy));
  }

  // Plays words like "hit taken300". Returns "HP+shield" of the hero and of the enemy, and the effects that were fired.
  std::string Run(const std::string& course) {
    std::istringstream words(course);
    for (std::string word; words >> word;) {
      const size_t digits = std::min(word.size(), word.find_first_of("0123456789"));
      Do(word.substr(0, digits), std::atoi(word.c_str() + digits));
    }
    const std::string effects = Take();
    return fmt::format("{}+{} {}+{}{}{}", HPOf(hero), AttrOf(hero, AttrType::Shield), HPOf(enemy),
                       AttrOf(enemy, AttrType::Shield), effects.empty() ? "" : " ", effects);
  }

 private:
  void TestBody() override {}
  Fighter& enemy = Monster();

  void Strike(DamageSourceType source, int skillID) {
    DamageConf damage;
    damage.damageType = static_cast<int>(DamageType::Physical);
    damage.ratio = 10000;
    const DamageParams hit{.isSupportBackstab = true,
                           .damagePosition = hero.GetPosition(),
                           .damageSourceType = source,
                           .skillID = skillID};
    DamageResult result;
    DamageManager::TakeSingleDamage(RoleSnapshot(hero), enemy, damage, nullptr, hit, result);
    DamageManager::TriggerDamageEvent(RoleSnapshot(hero), {&result, 1}, hit);
  }
  void Suffer(int common, int real, DamageSourceType source) {
    DamageManager::OnSingleDamage(RoleSnapshot(enemy), hero, DamageResultType::Common, false, common, real,
                                  {.damageSourceType = source, .skillID = 1}, false);
  }
  void Do(std::string_view event, int number) {
    if (event == "fire") {
      FightEventManager::InvokeEntityEvent(hero, FightEventArgsThunderDash());
    } else if (event == "hit") {  // the hero deals 1000 damage
      Strike(DamageSourceType::Skill, 1);
    } else if (event == "sting") {  // the same damage, by a buff that names skill `number`
      Strike(DamageSourceType::Buff, number);
    } else if (event == "taken") {
      Suffer(number, 0, DamageSourceType::Skill);
    } else if (event == "pierced") {
      Suffer(number, number, DamageSourceType::Buff);
    } else if (event == "hp") {
      AttrManager::SetHP(hero, number, 0);
    } else if (event == "shield") {
      AttrManager::SetShield(hero, number);
    } else if (event == "state") {
      AttrManager::EnableSpecialState(enemy, number, true, hero.CharacterID);
    } else if (event == "debuff") {
      BuffManager::AddBuff(enemy, 2);
    } else if (event == "fight" || event == "peace") {
      hero.blackboard->IsTriggerBattle = event == "fight";
      event == "fight" ? FightBattleManager::OnFightStart() : FightBattleManager::OnFightEnd();
    } else if (event == "wait") {
      Frame(number);
    } else {
      ADD_FAILURE() << event;
    }
  }
};

TEST(DynamicResultTest, ChangesTheCourseOfADuel) {
  constexpr const char *compare = "isHPRatioLT = true, succExtraDamageRatio = 1000, failExtraRealDamageRatio = 500",
                       *suck = "shieldSuckValue = 80, shieldSuckTopLimit = 100, hpSuckValue = 7, hpSuckTopLimit = 10",
                       *states =
                           "majorSpecialState = 1, majorHPAddValue = 100, majorShieldAddValue = 200,"
                           "minorSpecialState = 2, minorHPAddValue = 1, minorShieldAddValue = 2";
  const struct {
    const char *kind, *columns, *course, *end;
  } cases[] = {
      // What happens each time the trigger fires
      {"CommonEffect", "effectConf = effect('own'), casterEffectConf = effect('its')", "fire",
       "5000+0 5000+0 own0 its0"},
      {"MultiEffects", "casterEffectConfs = {effect('a'), effect('b')}", "wait1 fire", "5000+0 5000+0 a1 b1"},
      {"ShieldAdd", "shieldValue = 5, shieldRatio = 1000", "fire fire", "5000+210 5000+0"},
      {"HPAdd", "hpRatio = 4000, hpRatioTopLimit = 5000", "hp2000 fire", "2500+0 5000+0"},
      {"HPAndShieldCombineAdd", "hpAddRatio = 1000, shieldAddRatio = 500", "hp4500 fire fire", "5000+200 5000+0"},
      {"HPShieldAddBySpecialStateEnemyExists", states, "hp1000 fire state2 fire state1 fire", "1101+202 5000+0"},
      {"SkillCast", "probability = 10000, skillID = 2, triggerInterval = 200", "fire wait3 fire wait1 fire wait1",
       "5000+0 5000+0 start0 start4"},
      {"SkillCast", "skillID = 2", "fire wait1", "5000+0 5000+0"},

      // What the hero does to the enemy
      {"DamageBackstabCorrect", "targetSpecialState = 2", "hit state2 hit", "5000+0 2500+0"},
      {"DamageExtraAttrByTargetDebuffs", "stackMaxCount = 2, extraAttrsPerStack = {A.Atk, 10}",
       "hit debuff hit debuff debuff hit sting1", "5000+0 970+0"},
      {"DamageResultCorrectByCritDamage", "extraDamageRatioByCritDamage = 2000", "hit sting1 sting9", "5000+0 1800+0"},
      {"DamageResultCorrectByCritDamage", "extraDamageRatioByCritDamage = 2000, skillTypes = {3}", "hit",
       "5000+0 4000+0"},
      {"DamageResultCorrectByHPCompare", compare, "hit", "5000+0 3950+0"},
      {"DamageResultCorrectByHPCompare", compare, "hp4000 hit sting9", "4000+0 2900+0"},
      {"DamageResultCorrectManyTimes", "useMaxCount = 1, extraDamageRatio = 100", "hit fire fire sting9 sting1 hit",
       "5000+0 990+0"},
      {"DamageSkillManyTimes", "useMaxCount = 1, damageTargetEffectConfs = {effect('at')}",
       "sting1 wait1 hit wait1 hit fire wait1 hit", "5000+0 1000+0 at1 at3"},
      {"SpecialStateEnterTarget", "specialState = 2, effectConf = effect('at', 100)", "state1 state2",
       "5000+0 4990+0 at0"},
      {"BloodAndShieldSuckInFight", suck, "hp1000 hit hit hit fight hit", "1021+0 979+0"},

      // What the enemy does to the hero
      {"ShieldImmunityCommon", "hpRatioLTE = 3000", "hp1600 taken100 taken100 pierced10", "1490+0 5000+0"},
      {"ShieldImmunityAndFeedbackManyTimes", "useMaxCount = 2, damageFeedBackRatio = 500",
       "taken1 fire pierced100 taken10 taken20", "4979+0 4989+0"},
      {"DamageFeedbackByShieldLostInFight", "feedbackRatioByShieldLost = 1000",
       "shield1000 taken100 fight taken200 shield900 pierced100 taken100 peace taken100", "4900+600 4938+0"},
      {"HPAddByLostHPInFight", "hpAddRatio = 5000", "taken1000 fight taken400 hp3800 taken200 peace", "3900+0 5000+0"},
  };
  for (const auto& [kind, columns, course, end] : cases)
    EXPECT_EQ(Duel(kind, columns).Run(course), end) << kind << ": " << course;
}

using DynamicResultFight = BuffFixture;

TEST_F(DynamicResultFight, WhoHasShieldLosesNoHPToSuctionEvenAtTheLimit) {
  Lua("skill(1) dyn(1, 'BloodAndShieldSuckInFight', {shieldSuckValue = 80, shieldSuckTopLimit = 100, hpSuckValue = "
      "7})");
  AttrManager::SetAttr(hero, AttrType::MaxShield, 1000);
  Fighter& enemy = Monster({}, {{AttrType::MaxShield, 1000}, {AttrType::Shield, 1000}});
  Add(hero, 1);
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
  const Ref<BuffData> buff = hero.buffComponent->dynamicBuffDatas.at(0);
  Frame();
  EXPECT_FALSE(buff->isStop);
  Frame();
  EXPECT_TRUE(buff->isFinish);
}

}  // namespace
}  // namespace Mordane
