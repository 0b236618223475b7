#include "mordane/characters/CharacterManager.h"
#include "mordane/characters/EventSystem.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/battle/Followers.h"
#include "shared/FightFixture.h"

using namespace Mordane;

namespace {

class FollowerTest : public FightFixture {
 protected:
  void SetUp() override {
    FightFixture::SetUp();
    hero = &Hero();
    band = &AddHeroBlackboard(*hero);
    CharacterManager::SetMainPlayer(hero);
  }

  // Creates a follower that is not in the band yet.
  Fighter& Follower(FightUnitType type = FightUnitType::SoldierThrow, int teamSize = 0) {
    Fighter& follower = AddFighter(FightCampType::Green, type);
    AddQuilbitBlackboard(follower);
    Notes(follower).BattleTeamMaxCount = teamSize;
    return follower;
  }
  std::vector<Fighter*> Joined(int count, FightUnitType type = FightUnitType::SoldierThrow, int teamSize = 0) {
    std::vector<Fighter*> followers;
    for (int i = 0; i < count; ++i) band->AddQuilbit(*followers.emplace_back(&Follower(type, teamSize)));
    return followers;
  }
  static QuilbitBlackboard& Notes(const Fighter& follower) {
    return static_cast<QuilbitBlackboard&>(*follower.blackboard);
  }

  Fighter* hero = nullptr;
  HeroBlackboard* band = nullptr;
  static constexpr int64_t Throwers = static_cast<int64_t>(FightUnitType::SoldierThrow);
  static constexpr int64_t Bombers = static_cast<int64_t>(FightUnitType::SoldierBomb);
};

TEST_F(FollowerTest, TheRowBehindTheHeroHasNoGaps) {
  const auto followers = Joined(4);
  band->RemoveQuilbit(*followers[1]);
  band->RemoveQuilbit(*followers[0]);
  band->RemoveQuilbit(*followers[0]);
  Joined(1);
  std::vector<Vector3> points;
  for (const Fighter* follower : band->GetAllQuilbits()) points.push_back(Notes(*follower).GetFollowPoint());
  ASSERT_EQ(points.size(), 3u);
  for (int i = 0; i < 3; ++i) ExpectNear(points[i], {static_cast<float>(i - 1), 0, -2});
  followers[0]->SetPosition({5, 0, 5});
  ExpectNear(Notes(*followers[0]).GetFollowPoint(), {5, 0, 5});
}

TEST_F(FollowerTest, TeamsFindNewLeaders) {
  const auto followers = Joined(4, FightUnitType::SoldierThrow, 3);
  Fighter &a = *followers[0], &b = *followers[1], &c = *followers[2], &d = *followers[3];
  EXPECT_EQ(band->GetBattleMembers(a), (std::vector{&b, &c}));
  EXPECT_EQ(band->GetBattleQuilbitLeaders(), (std::vector{&a, &d}));

  int removed = 0;
  FightEventManager::RegisterEntityEvent(*hero, [&removed](FightEventArgsFollowSoldierRemove&) { ++removed; });
  Notes(b).SetNoQuilbitSkill(true);
  band->RemoveQuilbit(a);
  EXPECT_EQ(removed, 1);
  EXPECT_EQ(band->GetBattleMembers(c), std::vector{&b});
  EXPECT_EQ(Notes(b).GetBattleLeader(), &c);
  EXPECT_EQ(Notes(b).BattleMemberIndex, 1);
  EXPECT_TRUE(Notes(c).IsBattleLeader());
  EXPECT_EQ(band->GetBattleQuilbitLeaders(), (std::vector{&d, &c}));

  Notes(b).AddSpecialState(static_cast<int>(QuilbitSpecialState::Tired));
  EXPECT_EQ(band->GetQuilbitsByBattleGroup(Throwers, static_cast<int>(QuilbitSpecialState::Tired)),
            (std::vector<std::vector<Fighter*>>{{&c}, {&d}}));
  band->RemoveQuilbit(c);
  EXPECT_TRUE(Notes(b).IsBattleLeader()) << "nobody else is left to lead";
}

TEST_F(FollowerTest, AMemberThatLeavesTheTeamFreesItsSlot) {
  const auto followers = Joined(5, FightUnitType::SoldierThrow, 5);
  band->RemoveQuilbit(*followers[1]);
  band->RemoveQuilbit(*followers[2]);
  const auto newcomer = Joined(1, FightUnitType::SoldierThrow, 5);
  std::vector<int> slots;
  for (const Fighter* member : band->GetBattleMembers(*followers[0])) slots.push_back(Notes(*member).BattleMemberIndex);
  std::sort(slots.begin(), slots.end());
  EXPECT_EQ(slots, (std::vector{1, 2, 3}));
}

TEST_F(FollowerTest, ListsGoByUnitType) {
  const auto throwers = Joined(2), bombers = Joined(1, FightUnitType::SoldierBomb), late = Joined(1);
  Notes(*throwers[0]).SetNoQuilbitSkill(true);
  EXPECT_EQ(band->GetQuilbits(Throwers | Bombers), (std::vector{throwers[0], throwers[1], late[0], bombers[0]}));
  EXPECT_EQ(band->GetSkillValidQuilbits(Throwers), (std::vector{throwers[1], late[0]}));
  EXPECT_EQ(band->GetQuilbitCount(0), 0);
  band->RemoveQuilbits(1, 3);
  EXPECT_EQ(band->GetAllQuilbits(), late);
}

TEST_F(FollowerTest, AFollowerThatFliesGetsItsSkillBackNearTheHero) {
  Fighter& follower = *Joined(1)[0];
  follower.SetPosition({20, 0, 0});
  EnableSoldierBulletState(follower, true);
  Notes(follower).SetNoQuilbitSkill(true);  // a second reason for having no skill
  EnableSoldierBulletState(follower, false);
  World::Step(0.05f);
  EXPECT_EQ(Notes(follower).NoQuilbitSkill, 2);
  follower.SetPosition({3, 0, 4});
  World::Step(0.05f);
  World::Step(0.05f);
  EXPECT_EQ(Notes(follower).NoQuilbitSkill, 1);
  EXPECT_EQ(band->GetSkillValidQuilbitCount(Throwers), 0);
  Notes(follower).SetNoQuilbitSkill(false);
  EXPECT_EQ(band->GetSkillValidQuilbitCount(Throwers), 1);
}

TEST_F(FollowerTest, TheTableTellsTheFormationRoundALeader) {
  Lua("rows.table_quilbit = {[1] = {id = 1, groupFormation = {0, 1, 0, -2}}, [2] = {id = 2, groupFormation = {1}}}");
  const auto followers = Joined(3, FightUnitType::SoldierThrow, 3);
  followers[0]->SetPosition({10, 0, 10});
  followers[0]->SetForward(Right);
  followers[0]->collider->MoveCollisionRadius = 0.5f;
  ExpectNear(Notes(*followers[1]).GetBattleGroupFollowPoint(), {7.5f, 0, 8.5f});
  EXPECT_THROW(Notes(*followers[2]).GetBattleGroupFollowPoint(), std::runtime_error) << "the row has one slot";
  followers[2]->CharacterConfigID = 2;
  ExpectNear(Notes(*followers[2]).GetBattleGroupFollowPoint(), {});
  ExpectNear(Notes(*followers[1]).GetBattleFollowPoint(), {10, 0, 11});
  ExpectNear(Notes(*followers[2]).GetBattleFollowPoint(), {8, 0, 12});
}

TEST_F(FollowerTest, ScriptsLeadTheBandAndHearOfIt) {
  Fighter& follower = Follower();
  Lua(R"(
    heard = {}
    local function note(name) return function(self, who, valid)
      heard[#heard + 1] = name .. who.CharacterID .. (valid == nil and "" or tostring(valid))
    end end
    hero = Mordane.CharacterManager.MainPlayer
    band = hero.Blackboard
    band:SetAddQuilbitCallback({}, note("add"))
    band:SetRemoveQuilbitCallback({}, note("remove"))
    band:SetQuilbitSkillValidChangedCallback({}, note("valid"))
    follower = Mordane.CharacterManager.GetCharacter(2)
    follower.Blackboard.LuaData = {destroy = function() heard[#heard + 1] = "destroy" end}
    follower.Blackboard:SetTargetChangedFunction({}, function(self, who) heard[#heard + 1] = who and "target" or "none" end)
    band:AddQuilbit(follower)
    band:AddQuilbit(follower)
    follower.Blackboard.Target = hero
    follower.Blackboard.Target = hero
    follower.Blackboard:SetNoQuilbitSkill(true)
    follower.Blackboard:SetNoQuilbitSkill(true)
    assert(follower.Blackboard.Leader == hero and band.AllQuilbits[1] == follower)
    assert(#band:GetBattleMembers(follower) == 0 and band:GetBattleMembers(hero) == nil)
    kept = follower.Blackboard
  )");
  CharacterManager::DestroyCharacter(follower);
  EXPECT_EQ(band->GetAllQuilbitCount(), 0) << "a destroyed follower leaves the band";
  World::Step(0.05f);
  Lua("assert(kept:GetFollowPoint().x == 0 and kept.Leader == nil)");
  Lua(R"(assert(table.concat(heard, " ") == "valid2true add2 target valid2false valid2false remove2 destroy", table.concat(heard, " ")))");
}

TEST_F(FollowerTest, SpecialStatesAreToldWhenTheyChange) {
  QuilbitBlackboard& notes = Notes(*Joined(1)[0]);
  int told = 0;
  const int listener = EventSystem::AddListener(EventType::QuilbitStateChange, [&](EventParameter* event) {
    EXPECT_EQ(event->Character1, &notes.character);
    ++told;
  });
  constexpr int tired = static_cast<int>(QuilbitSpecialState::Tired);
  constexpr int invisible = static_cast<int>(QuilbitSpecialState::Invisible);
  notes.AddSpecialState(tired);
  notes.AddSpecialState(tired | invisible);
  EXPECT_EQ(notes.GetSpecialState(), tired);
  notes.RemoveSpecialState(invisible);
  EXPECT_EQ(told, 1);
  notes.RemoveSpecialState(tired | invisible);
  EXPECT_EQ(told, 2);
  EventSystem::RemoveListener(EventType::QuilbitStateChange, listener);
}

TEST_F(FollowerTest, SummonedFollowersComeBackWithTheEndOfTheirUnion) {
  Fighter &a = AddFighter(FightCampType::Green, FightUnitType::SoldierThrow),
          &b = AddFighter(FightCampType::Green, FightUnitType::SoldierBomb),
          &giant = AddFighter(FightCampType::Green, FightUnitType::SoldierCombine, {5, 0, 5});
  for (Fighter* soldier : {&a, &b, &giant}) {
    AddQuilbitBlackboard(*soldier);
    band->AddQuilbit(*soldier);
  }
  const AttrTable before = a.attrComponent->attrs;
  const int64_t all = static_cast<int64_t>(FightUnitType::AllSoldier);
  for (Fighter* soldier : {&a, &b}) EnableSoldierCombineState(*soldier, true);
  hero->attrComponent.Get()->BindSoldiers(giant.CharacterID) = {a.CharacterID, 99, b.CharacterID};
  EXPECT_FALSE(a.IsEnabled());
  EXPECT_EQ(AttrOf(a, AttrType::NoEnemyTarget), 1);
  EXPECT_EQ(GetFollowSoldiersCombineValidByUnitTypes(*hero, all), std::vector{&giant});

  giant.SetForward(Right);
  AttrManager::KillEntity(giant, false, 0);
  Tick(50);
  for (Fighter* soldier : {&a, &b}) {
    ExpectNear(soldier->GetPosition(), {5, 0, 5});
    ExpectNear(soldier->GetForward(), Right);
    EXPECT_TRUE(soldier->IsEnabled());
  }
  EXPECT_EQ(a.attrComponent->attrs, before);
  EXPECT_TRUE(hero->attrComponent->summonBindSoldiers.empty());
  EXPECT_EQ(GetFollowSoldiersCombineValidByUnitTypes(*hero, all), (std::vector{&a, &b}));
  EnableSoldierTiredState(a, true);
  EXPECT_EQ(GetFollowSoldiersSkillValidByUnitTypes(*hero, all), std::vector{&b});
}

}  // namespace
