#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffData.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/kits/cow/Events.h"
#include "shared/KitFixture.h"

// The Cow's tough shell, the buffs that depend on it, and broken armor.
namespace Mordane {
namespace {

class CowBuffTest : public KitFixture {
 protected:
  void SetUp() override {
    KitFixture::SetUp();
    Lua(R"(function gauge(add, id, ratio)
             add(id, 'HeroCowBase', {toughShellExchangeRatio = 5000, toughShellDamageFeedbackRatio = ratio or 3000,
                                     toughShellDamageFeedbackRangeConf = circle(3)})
           end
           gauge(buff, 1) gauge(dyn, 2))");
  }
  Fighter& Cow(int gauge = 1, const Vector3& position = {}) {
    Fighter& cow = Hero(position, {{AttrType::MaxHP, 2000}, {AttrType::MaxShield, 1000}, {AttrType::Shield, 1000}});
    BuffManager::AddBuff(cow, gauge);
    return cow;
  }
  static void Pay(Fighter& cow, int shield) {
    FightEventManager::InvokeEntityEvent(cow, FightEventArgsHeroCowShieldCost{.shieldCostValue = shield});
  }
  static int ShellOf(const Fighter& cow) { return AttrOf(cow, AttrType::HeroCowToughShellValue); }
  static void SetShell(Fighter& cow, int value) { AttrManager::SetAttr(cow, AttrType::HeroCowToughShellValue, value); }
  DamageResult Hit(Fighter& by, Fighter& target, int common, int real = 0,
                   DamageSourceType source = DamageSourceType::Skill, int skillID = 0) {
    DamageResult result;
    DamageManager::CauseDamage(RoleSnapshot(by), target, DamageResultType::Common, false, common, real,
                               {.damageSourceType = source, .skillID = skillID}, result);
    return result;
  }
};

TEST_F(CowBuffTest, PaidShieldHardensIntoAShellThatTakesHitsAndStrikesBack) {
  for (const int gauge : {1, 2}) {
    SCOPED_TRACE(gauge);
    const float x = 50 * static_cast<float>(gauge);
    Fighter &cow = Cow(gauge, {x, 0, 0}), &near = Monster({x, 0, 2}), &far = Monster({x, 0, 9});
    NoteEvent<FightEventArgsHeroCowToughShellValueChange>(cow, "change");
    NoteEvent<FightEventArgsHeroCowToughShellCostNotify>(cow, "absorb");
    NoteEvent<FightEventArgsHeroCowToughShellDamageFeedback>(cow, "back");
    AttrManager::SetAttr(cow, AttrType::HeroCowToughShellExtraExchangeRatio, 1000);
    Pay(cow, 1);
    Pay(cow, 1000);
    EXPECT_EQ(ShellOf(cow), 600);

    const DamageResult result = Hit(far, cow, 300, 50);
    EXPECT_EQ(std::tuple(result.shieldValue, result.hpValue), std::tuple(300, 50));
    EXPECT_EQ(std::tuple(ShellOf(cow), AttrOf(cow, AttrType::Shield), HPOf(cow)), std::tuple(300, 1000, 1950));
    EXPECT_EQ(Take(), "change0 change0 absorb0 back0");
    Hit(far, cow, 100, 0, DamageSourceType::Buff);
    Hit(far, cow, 300);
    EXPECT_EQ(Take(), "change0 absorb0 change0 absorb0") << "neither a buff nor the hit that breaks it is answered";
    EXPECT_EQ(std::tuple(ShellOf(cow), AttrOf(cow, AttrType::Shield)), std::tuple(0, 900));
    EXPECT_EQ(std::tuple(HPOf(near), HPOf(far)), std::tuple(5000 - 105, 5000));
  }
}

TEST_F(CowBuffTest, TheStrikeBackIsAtLeastOneAndDoesNotOverflow) {
  Lua("gauge(dyn, 3, 0)");
  Fighter &cow = Cow(3), &enemy = Monster({0, 0, 2}, {{AttrType::MaxHP, 1'000'000}});
  AttrManager::SetAttr(cow, AttrType::MaxShield, 500'000);
  Pay(cow, 800'000);
  Hit(enemy, cow, 100);
  AttrManager::SetAttr(cow, AttrType::HeroCowToughShellDamageExtraFeedbackRatio, 10000);
  Hit(enemy, cow, 300'000);
  EXPECT_EQ(HPOf(enemy), 1'000'000 - 1 - 300'000);
}

TEST_F(CowBuffTest, TheShellHoldsAsMuchAsTheShieldAndGoesWithItsBuff) {
  Fighter& cow = Cow();
  const auto gauge = [&cow] { return std::pair(ShellOf(cow), AttrOf(cow, AttrType::HeroCowToughShellMaxValue)); };
  Pay(cow, 5000);
  EXPECT_EQ(gauge(), std::pair(1000, 1000));
  AttrManager::SetAttr(cow, AttrType::MaxShield, 400);
  EXPECT_EQ(gauge(), std::pair(400, 400));
  AttrManager::SetAttr(cow, AttrType::MaxShield, 700);
  EXPECT_EQ(gauge(), std::pair(400, 700));
  cow.attrComponent.Get()->AddAttrChangedFunction(static_cast<int>(AttrType::HeroCowToughShellValue),
                                                  [&cow] { BuffManager::RemoveBuffByID(cow, 1, false); });
  AttrManager::SetAttr(cow, AttrType::MaxShield, 300);
  EXPECT_EQ(gauge(), std::pair(0, 0)) << "a script ended the buff while the shell was cut";
}

TEST_F(CowBuffTest, TheShellIsShownWhileItStandsAndBreaksOnlyByAHit) {
  AddTimeline(5, "Empty@9", 2);
  AddTimeline(6, "Empty@90");
  Lua("buff(3, 'HeroCowBase', {toughShellExpID = 5, toughShellDestroyExpID = 6})");
  Fighter& cow = Cow(3);
  // Timelines are numbered in the order of their start.
  const int before = TimelineManager::PlayTimeline(6, TimelineData::Create(0, {}, Forward));
  const auto playing = [&] {
    Frame();
    std::string ids;
    for (int play = 1; play < 9; ++play)
      if (TimelineManager::GetTimeline(before + play)) ids += std::to_string(play);
    return ids;
  };
  SetShell(cow, 10);
  SetShell(cow, 20);
  EXPECT_EQ(playing(), "1");
  Hit(Monster(), cow, 20);
  EXPECT_EQ(playing(), "2");
  SetShell(cow, 10);
  EXPECT_EQ(playing(), "23");
  BuffManager::RemoveBuffByID(cow, 3, false);
  EXPECT_EQ(playing(), "2");
}

TEST_F(CowBuffTest, EffectsFollowTheStrikeBackAtTheFirstWhomItHurt) {
  Lua(R"(buff(3, 'HeroCowToughShellFirstHitEntity', {probability = 10000, effectConfs = {effect('plain')}})
         buff(4, 'HeroCowToughShellFirstHitEntity', {effectConfs = {effect('never')}})
         dyn(5, 'HeroCowToughShellFirstHitEntity', {effectConfs = {effect('dynamic')}}))");
  Fighter &cow = Cow(), &far = Monster({0, 0, 9});
  BuffManager::AddBuffs(cow, {3, 4, 5});
  SetShell(cow, 500);
  Hit(far, cow, 100);
  EXPECT_EQ(Take(), "");
  Monster({0, 0, 1}, {{AttrType::NoEnemyDamage, 1}});
  for (const float z : {2.0f, 3.0f}) Monster({0, 0, z});
  Hit(far, cow, 100);
  EXPECT_EQ(Take(), "plain0 dynamic0");
  ExpectNear(lastTargetPosition, {0, 0, 2});
}

TEST_F(CowBuffTest, AStandingShellHurtsAllAroundInItsOwnRhythm) {
  Lua("buff(3, 'HeroCowToughShellDamageTimeInterval', {timeInterval = 200, damageRangeConf = circle(3), "
      "damageRatioByToughShell = 1000})");
  Fighter &cow = Cow(), &enemy = Monster({0, 0, 2});
  FightEventManager::RegisterEntityEvent(
      enemy, [](FightEventArgsBeDamaged& args) { Note(fmt::format("{}@", args.damageResult.hpValue)); });
  BuffManager::AddBuff(cow, 3);
  for (const auto& [shell, frames] : {std::pair(0, 5), {300, 2}, {500, 3}, {5, 4}, {0, 9}}) {
    SetShell(cow, shell);
    Frame(frames);
  }
  EXPECT_EQ(Take(), "50@9 1@13");
}

TEST_F(CowBuffTest, AttributesFollowTheShell) {
  Lua(R"(buff(3, 'HeroCowAttrChangeByToughShell', {attrChangePerToughShell = 100, stackMaxCount = 2, extraAttrs = {A.Cri, 10}})
         buff(4, 'HeroCowAttrChangeByToughShell', {extraAttrs = {A.Cri, 1}}))");
  Fighter& cow = Cow();
  BuffManager::AddBuffs(cow, {3, 4});
  for (const auto& [shell, bonus] : {std::pair(0, 1), {90, 1}, {350, 21}, {100, 11}}) {
    SetShell(cow, shell);
    EXPECT_EQ(AttrOf(cow, AttrType::Cri), bonus) << shell;
  }
  BuffManager::RemoveBuffByIDs(cow, {3, 4}, false);
  EXPECT_EQ(AttrOf(cow, AttrType::Cri), 0);
}

TEST_F(CowBuffTest, ArmorBreaksATickAfterItsLastCrack) {
  Lua(R"(buff(3, 'HeroCowArmorBreakPrepare', {extraAttrs = {A.DamRes, -1000}, stackMaxCount = 3, armorBreakBuffID = 4})
         buff(4, 'HeroCowArmorBreak', {})
         buff(5, 'HeroCowArmorBreakPrepare', {armorBreakBuffID = 4})
         rows.table_buff[3].replaceType, rows.table_buff[3].totalTime, rows.table_buff[4].totalTime = 4, 1200, 2000)");
  Fighter &cow = Cow(), &enemy = Monster();
  const auto crack = [&](int id, int extraStacks) {
    BuffParams params;
    params.extraStackCount = extraStacks;
    BuffManager::AddBuff(enemy, id, 1, RoleSnapshot(cow), params);
    return enemy.buffComponent->buffDatas.back()->stackCount;
  };
  const auto armor = [&] {
    return std::pair(AttrOf(enemy, AttrType::DamRes), AttrOf(enemy, AttrType::HeroCowArmorBreakState));
  };
  EXPECT_EQ(crack(3, 0), 1);
  Frame(20);
  EXPECT_EQ(crack(3, 0), 2);
  Frame(10);
  EXPECT_EQ(crack(3, 4), 3);
  EXPECT_EQ(armor(), std::pair(-1000, 0));
  Frame(1);
  EXPECT_EQ(armor(), std::pair(0, 1));
  EXPECT_EQ(enemy.buffComponent->buffDatas.back()->GetCasterGID(), cow.CharacterID);

  crack(5, 0);
  BuffManager::RemoveBuffByID(enemy, 5, false);
  crack(5, 0);
  Frame(39);
  EXPECT_EQ(armor(), std::pair(0, 2)) << "a single stack breaks it at once, unless it is removed first";
  Frame(1);
  EXPECT_EQ(armor(), std::pair(0, 1));
}

TEST_F(CowBuffTest, MoreDamageFromBehindAShellOrOnBrokenArmor) {
  const struct {
    const char* columns;
    int shell, armorBreak, damage;
  } cases[] = {
      {"", 0, 0, 160},
      {"probability = 0", 0, 0, 100},
      {"skillTypes = {3}", 0, 0, 100},
      {"toughShellGTE = 50", 49, 0, 100},
      {"toughShellGTE = 50", 50, 0, 160},
      {"isTargetArmorBreakState = true", 0, 0, 100},
      {"isTargetArmorBreakState = true", 0, 1, 160},
  };
  Lua("skill(1, 'HeroCommon', {})");
  int id = 10;
  for (const auto& [columns, shell, armorBreak, damage] : cases) {
    Lua(
        fmt::format("buff({}, 'HeroCowDamageResultCorrect', {{probability = 10000, damageRatio = 5000, "
                    "realDamageRatio = 1000, {}}})",
                    ++id, columns));
    Fighter &cow = Cow(), &enemy = Monster({}, {{AttrType::HeroCowArmorBreakState, armorBreak}});
    BuffManager::AddBuff(cow, id);
    SetShell(cow, shell);
    const auto answer = Ask(cow, FightEventArgsDamageResultCorrect{
                                     .damageTarget = enemy, .damageSourceType = DamageSourceType::Skill, .skillID = 1});
    EXPECT_EQ(100 + (answer.extraDamageRatio + answer.extraRealDamageRatio) / 100, damage) << columns;
  }
}

TEST_F(CowBuffTest, StompsAreChangedByHowFullTheShieldIs) {
  Lua(R"(buff(3, 'HeroCowSkillWarStompCorrect', {probability = 10000, isShieldFull = true, extraComboCount = 1})
         buff(4, 'HeroCowSkillWarStompCorrect', {probability = 10000, shieldRatioLTE = 3000, extraComboCount = 2})
         buff(5, 'HeroCowSkillWarStompCorrect', {extraComboCount = 4}))");
  Fighter& cow = Cow();
  BuffManager::AddBuffs(cow, {3, 4, 5});
  for (const auto& [shield, combos] : {std::pair(1000, 1), {301, 0}, {300, 2}}) {
    AttrManager::SetShield(cow, shield);
    EXPECT_EQ(Ask<FightEventArgsHeroCowSkillWarStompCorrect>(cow).extraComboCount, combos) << shield;
  }
}

}  // namespace
}  // namespace Mordane
