#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/battle/RoleSnapshot.h"
#include "shared/FightFixture.h"

namespace Mordane {
namespace {

class AttrTest : public FightFixture {};

TEST_F(AttrTest, SlowsStopAtAFloorAndAreTakenBackWhole) {
  Fighter& monster = Monster({}, {{AttrType::MoveSpeed, 100}});
  int told = 0;
  FightEventManager::RegisterEntityEvent(monster, [&told](FightEventArgsMoveSpeedChange&) { ++told; });
  std::vector<int> speeds;
  for (const int change : {-7000, -2000, 2000, 7000}) {
    AttrManager::ModifyAttr(monster, AttrType::MoveSpeedRatio, change);
    speeds.push_back(AttrOf(monster, AttrType::FinalMoveSpeed));
  }
  EXPECT_EQ(speeds, (std::vector{30, 30, 30, 100}));
  EXPECT_EQ(told, 3);
}

TEST_F(AttrTest, EachSnapshotKeepsItsOwnAttributes) {
  Fighter& hero = Hero({}, {{AttrType::Atk, 100}});
  RoleSnapshot first(hero), changed(hero), copy = first;
  changed.ModifyAttr(AttrType::Atk, 1);
  copy.SetAttr(AttrType::Atk, 7);
  const RoleSnapshot afterTheirChanges(hero);
  AttrManager::ModifyAttr(hero, AttrType::Atk, 50);
  const RoleSnapshot afterItsOwn(hero);

  std::vector<int> attacks;
  for (const RoleSnapshot& snapshot : {first, changed, copy, afterTheirChanges, afterItsOwn, RoleSnapshot()})
    attacks.push_back(snapshot.GetAttr(AttrType::Atk));
  EXPECT_EQ(attacks, (std::vector{100, 101, 7, 100, 150, 0}));
}

TEST_F(AttrTest, AChangeInsideTheNoticeOfAChangeIsKept) {
  Fighter& monster = Monster({}, {{AttrType::MoveSpeed, 100}});
  bool done = false;
  FightEventManager::RegisterEntityEvent(monster, [&](FightEventArgsMoveSpeedChange&) {
    if (!std::exchange(done, true)) AttrManager::ModifyAttr(monster, AttrType::MoveSpeedRatio, 500);
  });
  AttrManager::ModifyAttr(monster, AttrType::MoveSpeedRatio, 1000);
  EXPECT_EQ(AttrOf(monster, AttrType::MoveSpeedRatio), 1500);
}

TEST_F(AttrTest, HugeAttributeChangesSaturate) {
  Fighter& hero = Hero({}, {{AttrType::Atk, 0}});
  RoleSnapshot snapshot(hero);
  const List<int> pairs{static_cast<int>(AttrType::Atk), 50000};
  AttrManager::ModifyAttrs(hero, pairs, 50000);
  snapshot.ModifyAttrs(pairs, 50000);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), std::numeric_limits<int>::max());
  EXPECT_EQ(snapshot.GetAttr(AttrType::Atk), std::numeric_limits<int>::max());
  AttrManager::ModifyAttrs(hero, pairs, -50000);
  EXPECT_LE(std::abs(AttrOf(hero, AttrType::Atk)), 1);
}

TEST_F(AttrTest, ARaisedMaximumDoesNotSaveWhoLostTheLastHP) {
  for (const int heal : {0, 500}) {
    Fighter& monster = Monster({}, {{AttrType::MaxHP, 1000}});
    bool done = false;
    FightEventManager::RegisterEntityEvent(monster, [&monster, &done, heal](FightEventArgsHPRatioChange&) {
      if (std::exchange(done, true)) return;
      AttrManager::AddHP(monster, heal, 0, false, false);
      AttrManager::ModifyAttr(monster, AttrType::MaxHPRatio, 5000);
    });
    AttrManager::CostHP(monster, 1000, 0, 0, false);
    EXPECT_EQ(monster.attrComponent->isDead, heal == 0);
    EXPECT_EQ(AttrOf(monster, AttrType::HP), heal * 3 / 2);
    EXPECT_EQ(AttrOf(monster, AttrType::FinalMaxHP), 1500);
  }
}

TEST_F(AttrTest, HPAndShieldKeepTheirRatioToTheMaximum) {
  Fighter& monster =
      Monster({}, {{AttrType::MaxHP, 1000}, {AttrType::HP, 300}, {AttrType::MaxShield, 100}, {AttrType::Shield, 40}});
  const AttrComponent& attr = *monster.attrComponent;
  AttrManager::SetAttr(monster, AttrType::MaxHP, 2000);
  EXPECT_EQ(attr.GetAttr(AttrType::HP), 600);
  AttrManager::ModifyAttr(monster, AttrType::ShieldDisabled, 1);
  EXPECT_EQ(attr.GetAttr(AttrType::Shield), 0);
  AttrManager::ModifyAttr(monster, AttrType::ShieldDisabled, -1);
  EXPECT_EQ(attr.GetAttr(AttrType::FinalMaxShield), 100);
  EXPECT_EQ(attr.GetAttr(AttrType::Shield), 0) << "what was lost stays lost";

  AttrManager::SetAttr(monster, AttrType::MaxHPRatio, 5000);
  AttrManager::SetAttr(monster, AttrType::MaxHPMultiRatio, -5000);
  EXPECT_EQ(attr.GetAttr(AttrType::FinalMaxHP), 1500);
  AttrManager::SetAttr(monster, AttrType::MaxHPFixedValue, 200);
  EXPECT_EQ(attr.GetAttr(AttrType::FinalMaxHP), 200);
}

TEST_F(AttrTest, NumbersAreShownOnceTheHPHasChanged) {
  Fighter& monster = Monster({}, {{AttrType::MaxHP, 1000}});
  Lua("shown = '' function HudManager_showHud(who, _, value) "
      "shown = shown .. value .. ' at ' .. who.AttrComponent:GetAttr(1) .. ', ' end");
  AttrManager::CostHP(monster, 300, 0, 0, true);
  AttrManager::AddHP(monster, 100, 0, false, true);
  Lua("assert(shown == '300 at 700, -100 at 800, ', shown)");
}

TEST_F(AttrTest, CountersStayWithinTheirMaximum) {
  Fighter& hero = Hero();
  const AttrComponent& attr = *hero.attrComponent;
  AttrManager::SetAttr(hero, AttrType::HeroLeopardArrowMaxCount, 5);
  AttrManager::SetAttr(hero, AttrType::HeroLeopardArrowCount, 9);
  EXPECT_EQ(attr.GetAttr(AttrType::HeroLeopardArrowCount), 5);
  AttrManager::SetAttr(hero, AttrType::HeroLeopardArrowMaxCount, 2);
  EXPECT_EQ(attr.GetAttr(AttrType::HeroLeopardArrowCount), 2);
  AttrManager::ModifyAttr(hero, AttrType::HeroLeopardArrowCount, -7);
  EXPECT_EQ(attr.GetAttr(AttrType::HeroLeopardArrowCount), 0);
}

TEST_F(AttrTest, DeathHasTwoStagesAndCanBeTurnedAway) {
  Fighter& monster = Monster({}, {{AttrType::MaxHP, 100}});
  const AttrComponent& attr = *monster.attrComponent;
  int after = 0;
  FightEventManager::RegisterEntityEvent(monster, [&after](FightEventArgsAfterDead&) { ++after; });
  const auto undying = FightEventManager::RegisterEntityEvent(
      monster, [&monster](FightEventArgsUndyingCheck&) { AttrManager::SetHP(monster, 1, 0); });
  AttrManager::KillEntity(monster, false, 0);
  EXPECT_FALSE(attr.isDead);
  EXPECT_EQ(attr.GetAttr(AttrType::HP), 1);
  FightEventManager::UnregisterEntityEvent(monster, undying);

  AttrManager::KillEntity(monster, false, 0);
  EXPECT_TRUE(attr.isDead && !attr.isAfterDead);
  AttrManager::ResurrectEntity(monster, 0, 5000);
  EXPECT_EQ(after, 1) << "the work after a death comes before the new life";
  EXPECT_EQ(attr.GetAttr(AttrType::HP), 50);
  Tick(50);
  EXPECT_EQ(after, 1);
  EXPECT_FALSE(attr.isDead);
}

TEST_F(AttrTest, WhoIsRevivedAtTheNewsOfItsDeathStaysAlive) {
  Fighter& monster = Monster();
  FightEventManager::RegisterEntityEvent(monster, [&monster](FightEventArgsAfterDead&) {
    AttrManager::ResurrectEntity(monster, 0, 5000);
    monster.SwitchState(static_cast<int>(CharacterStateType::Battle));
  });
  AttrManager::KillEntity(monster, false, 0);
  Tick(50);
  EXPECT_FALSE(monster.attrComponent->isDead);
  EXPECT_EQ(monster.CharacterState, static_cast<int>(CharacterStateType::Battle));
}

TEST_F(AttrTest, HealsAndShieldCostsTellWhatWasTaken) {
  Fighter& hero = Hero({}, {{AttrType::HP, 1000},
                            {AttrType::HPExtraRatio, 5000},
                            {AttrType::HPExtraValue, 10},
                            {AttrType::MaxShield, 20},
                            {AttrType::Shield, 20}});
  EXPECT_TRUE(AttrManager::AddHP(hero, 100, 0, true, false));
  EXPECT_EQ(AttrOf(hero, AttrType::HP), 1160);
  std::vector<int> told;
  FightEventManager::RegisterEntityEvent(
      hero, [&told](FightEventArgsShieldCostNotify& args) { told.push_back(args.costValue); });
  FightEventManager::RegisterEntityEvent(hero, [&told](FightEventArgsShieldDestroy&) { told.push_back(-1); });
  EXPECT_TRUE(AttrManager::CostShield(hero, 30, 0, true));
  EXPECT_EQ(told, (std::vector{20, -1}));
  EXPECT_FALSE(AttrManager::CostShield(hero, 30, 0, true));
  EXPECT_FALSE(AttrManager::AddHP(hero, -1, 0, false, false));
}

TEST_F(AttrTest, AttributesGrowWithTheLevel) {
  Lua("rows.table_battleattribute = {[1] = {id = 1, maxHp = 5000, atk = 1000, hit = 10000, maxHpRate = {0, 0, 0}, "
      "atkRate = {0, 0, 10000}}}");
  const auto attrs = AttrManager::GetCharacterAttrs(1, 3);
  ASSERT_TRUE(attrs);
  EXPECT_EQ((*attrs)[AttrType::Atk], 1200);
  EXPECT_EQ((*attrs)[AttrType::Hit], 0) << "without growth rates there is no value";
  EXPECT_FALSE(AttrManager::GetCharacterAttrs(2, 3));
  EXPECT_FALSE(AttrManager::GetCharacterAttrs(1, 0));
  EXPECT_EQ(AttrManager::CalcAttrValue(5, {1e30f, 0, 0}, 100), std::numeric_limits<int>::max());
}

}  // namespace
}  // namespace Mordane
