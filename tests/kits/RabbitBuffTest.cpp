#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/rabbit/Events.h"
#include "shared/RabbitFixture.h"

namespace Mordane {
namespace {

class RabbitGaugeTest : public RabbitFixture {
 protected:
  enum Timelines { Attack = 1, Special, Pause };

  void SetUp() override {
    RabbitFixture::SetUp();
    AddTimeline(Attack, "Empty@29");
    AddTimeline(Special, "Empty@3000");
    AddTimeline(Pause, "Empty@3000");
    NoteEvent<FightEventArgsHeroRabbitSweetResetStart>(hero, "pause");
  }
  int GiveGauge() {
    return Give("Sweet", R"(sweetMaxValue = 100, sweetDecrTime = 500, sweetDecrInterval = 100, sweetDecrValue = 5,
        specialNeedSweetValue = 5000, specialExpID = 2, sweetResetExpID = 3, sweetResetDelayTime = 200,
        sweetResetTotalTime = 150)");
  }
  int Bans() const {
    return AttrOf(hero, AttrType::NoCommonAttack) + AttrOf(hero, AttrType::NoSpecialAttack) +
           AttrOf(hero, AttrType::NoRushAttack);
  }
};

TEST_F(RabbitGaugeTest, FallsUnlessTheRabbitAttacks) {
  GiveGauge();
  SetSweet(55);
  Frame(9);
  EXPECT_EQ(Sweet(), 55);
  Frame();
  EXPECT_TRUE(Sweet() == 50 && Playing(Special));
  Cast(Row("CommonAttack", "specialSkillExpID = 1", SkillType::Common));
  Frame(2);
  EXPECT_TRUE(Sweet() == 45 && !Playing(Special));
  SkillManager::StopNormalHandsOnSkill(hero);
  Frame(2);
  EXPECT_EQ(Sweet(), 40);

  Cast(Row("CommonAttack", "specialSkillExpID = 1"));
  Frame(15);
  SkillManager::StopNormalHandsOnSkill(hero);
  Frame(9);
  EXPECT_EQ(Sweet(), 40);
  Frame();
  EXPECT_EQ(Sweet(), 35);
}

TEST_F(RabbitGaugeTest, OnceFullItCutsTheAttackOffPausesOnceAndIsEmpty) {
  CharacterManager::SetMainPlayer(&hero);
  Lua(R"(told = ''
    Mordane.CharacterManager.MainPlayer:AddLuaComponent(6, {
      updateFillBulletProcessBarInternal = function(_, left, total) told = told .. left .. '/' .. total .. ' ' end}))");
  GiveGauge();
  Cast(Row("CommonAttack", "specialSkillExpID = 1, specialAddSweetValue = 99"));
  SetSweet(100);
  Frame(2);
  SetSweet(10);
  SetSweet(100);
  SetSweet(10);
  Frame(2);
  EXPECT_TRUE(!IsCasting() && Playing(Pause));
  EXPECT_EQ(Bans(), 3);
  EXPECT_EQ(Sweet(), 100) << "by the attack that was cut off";
  Frame(3);
  EXPECT_FALSE(Playing(Pause));
  EXPECT_EQ(Bans(), 0);
  EXPECT_EQ(Sweet(), 0);
  Frame(20);
  EXPECT_EQ(Take(), "pause4");
  Lua("assert(told == '100/150 50/150 0/150 ', told)");
}

TEST_F(RabbitGaugeTest, ALockKeepsItFullUntilAnyLockEnds) {
  const int first = Give("SweetCorrect", "isSweetValueLock = true, addSweetMaxValue = -5");
  GiveGauge();
  EXPECT_EQ(Sweet(), 100);
  const int larger = Give("SweetCorrect", "addSweetMaxValue = 50");
  Give("SweetCorrect", "isSweetValueLock = true");
  Frame(20);
  EXPECT_EQ(Sweet(), 150);
  Remove(larger);
  Frame(20);
  EXPECT_EQ(Sweet(), 100);
  Remove(first);
  Frame(10);
  EXPECT_EQ(Take(), "pause44");
  EXPECT_EQ(Sweet(), 0);
}

TEST_F(RabbitGaugeTest, ALockOrItsEndBreaksThePauseOffAtAnyMoment) {
  enum Moment { Waiting, CuttingOff, Pausing };
  for (const bool isLock : {true, false})
    for (const Moment moment : {Waiting, CuttingOff, Pausing}) {
      SCOPED_TRACE(fmt::format("{} {}", isLock, static_cast<int>(moment)));
      const int gauge = GiveGauge();
      const std::function<void()> act = [&] {
        isLock ? void(Give("SweetCorrect", "isSweetValueLock = true")) : Remove(gauge);
      };
      Cast(Row("CommonAttack", "specialSkillExpID = 1"));
      const auto listener = FightEventManager::RegisterEntityEvent(hero, [&](FightEventArgsSkillEnd&) {
        if (moment == CuttingOff) act();
      });
      SetSweet(100);
      Frame(moment == Waiting ? 3 : 4);
      if (moment != CuttingOff) act();
      FightEventManager::UnregisterEntityEvent(hero, listener);
      EXPECT_EQ(Bans(), 0);
      EXPECT_FALSE(Playing(Pause));
      Frame(25);
      EXPECT_EQ(Take(), moment == Pausing ? "pause4" : "");
      EXPECT_EQ(Sweet(), isLock ? 100 : 0);
      EXPECT_EQ(Playing(Special) != nullptr, isLock);
      Remove(gauge);
      Remove(lastRow);
    }
}

TEST_F(RabbitGaugeTest, AttributesFollowIt) {
  AttrManager::SetAttr(hero, AttrType::HeroRabbitSweetMaxValue, 200);
  const int buffs[] = {Give("SweetValueAttrChange", "sweetValue = 30, maxStackCount = 3, attrs = {A.Atk, 1}"),
                       Give("SweetValueAttrChange", "sweetValue = 30, attrs = {A.Atk, 100}"),
                       Give("SweetValueAttrChange", "maxStackCount = 3, attrs = {A.Atk, 100}"),
                       Give("AttrChangeBySweetValue", "sweetRatioLTE = 5000, extraAttrs = {A.Atk, 10}"),
                       Give("AttrChangeBySweetValue", "extraAttrs = {A.Atk, 100}")};
  for (const auto& [sweet, atk] : {std::pair{59, 1001}, {101, 1013}, {150, 1013}, {100, 1003}}) {
    SetSweet(sweet);
    EXPECT_EQ(AttrOf(hero, AttrType::Atk), atk) << sweet;
  }
  Give("SweetValueChange", "addSweetRatio = -1025");
  EXPECT_EQ(Sweet(), 80);
  AttrManager::SetAttr(hero, AttrType::HeroRabbitSweetMaxValue, 100);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1012);
  for (const int id : buffs) Remove(id);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);
}

TEST_F(RabbitGaugeTest, CastsThatBeginWithEnoughSweetAreStronger) {
  AttrManager::SetAttr(hero, AttrType::HeroRabbitSweetMaxValue, 100);
  Give("SkillCasterSnapshotCorrect", "skillTypes = {2}, sweetRatioGTE = 5000, extraAttrs = {A.Atk, 7}");
  const auto attackOf = [&](SkillType type, int sweet) {
    SetSweet(sweet);
    Cast(Row("CommonAttack", "specialSkillExpID = 1", type));
    const int attack = hero.skillComponent->normalSkillData->casterSnapshot.GetAttr(AttrType::Atk);
    SkillManager::StopNormalHandsOnSkill(hero);
    return attack;
  };
  EXPECT_EQ(attackOf(SkillType::CommonAttack, 49), 1000);
  EXPECT_EQ(attackOf(SkillType::CommonAttack, 50), 1007);
  EXPECT_EQ(attackOf(SkillType::RushAttack, 50), 1000);
  AttrManager::SetAttr(hero, AttrType::CommonAttackComboProtect, 1);
  EXPECT_EQ(attackOf(SkillType::RushAttack, 50), 1007);
}

// The mark of sugar

using RabbitMarkTest = RabbitFixture;

TEST_F(RabbitMarkTest, TheMarkedTakeMoreDamageAndSetEffectsOffUntilTheirLastMarkEnds) {
  AddTimeline(1, "Hud@1 Empty@2");
  const Fighter& plain = Monster({0, 0, 1});
  Fighter &marked = Monster({0, 0, 2}), &immune = Monster({0, 0, 3}, {{AttrType::NoEnemyDamage, 1}});
  const int marks[] = {Give(marked, "Saccharification"), Give(marked, "Saccharification")};
  Give(immune, "Saccharification");
  const std::string onMarked = "isTargetSaccharification = true, probability = 10000, ";
  Give("DamageResultCorrect", onMarked + "damageRatio = 2000");
  Give("DamageResultCorrect", onMarked + "damageRatio = 9000, skillType = 3");
  Give("DamageResultCorrect", "damageRatio = 9000");
  Give("DamageResultCorrect", "probability = 10000, realDamageRatio = 1000, skillType = 2");
  Give("SkillDamage", onMarked + "realDamageTargetEffectConfs = {effect('sugar')}");
  Give("SkillDamage", onMarked + "skillSpecialType = 4, realDamageTargetEffectConfs = {effect('other')}");
  const int id = Row("RushAttack", R"(specialSkillExpID = 1, specialEffectGroupConfs = {
      {{type = 'FightEffectConfMonsterDamageCommon', rangeConf = circle(5), damageConf = strike}}})");
  const auto extraDamage = [&] {
    const int before = LostHP(marked) - LostHP(plain);
    Cast(id);
    Frame(3);
    return LostHP(marked) - LostHP(plain) - before;
  };
  BuffManager::RemoveBuffByID(marked, marks[0], false);
  EXPECT_GE(extraDamage(), 200);
  EXPECT_EQ(LostHP(plain), 1100);
  EXPECT_EQ(Take(), "sugar1");
  ExpectNear(lastTargetPosition, marked.GetPosition());
  BuffManager::RemoveBuffByID(marked, marks[1], false);
  EXPECT_EQ(extraDamage(), 0);
  EXPECT_EQ(Take(), "");
}

TEST_F(RabbitMarkTest, AnEffectCastsAtTheNearestOneWhoIsMarked) {
  AddTimeline(1, "Hud@1 Empty@2");
  const int bomb = Row("SweetBombHandsOff", "specialSkillExpID = 1, specialBulletID = 1");
  const int id = Row("RushAttack", fmt::format(R"(specialSkillExpID = 1, specialEffectGroupConfs = {{{{
      {{type = 'FightEffectConfHeroRabbitSkillSaccharificationTarget', rangeConf = circle(5), skillID = {}}}}}}})",
                                               bomb));
  Monster({0, 0, 1});
  Give(Monster({0, 0, 9}), "Saccharification");
  Cast(id);
  Frame(5);
  EXPECT_TRUE(shots.empty());
  for (const float x : {4.0f, 3.0f, -3.0f}) Give(Monster({x, 0, 0}), "Saccharification");
  Cast(id);
  Frame(5);
  ASSERT_EQ(shots.size(), 1u);
  ExpectNear(lastShot.targetPosition, {3, 0, 0});
}

}  // namespace
}  // namespace Mordane
