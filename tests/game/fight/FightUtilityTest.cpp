#include "characters/Character.h"
#include "engine/files/Json.h"
#include "engine/physics/Navigation.h"
#include "fight/Motion.h"
#include "fight/battle/Battle.h"
#include "fight/battle/Followers.h"
#include "fight/records/FightTarget.h"
#include "game/FightFixture.h"
#include "resources/CurveManager.h"

namespace Mordane {
namespace {

class FightUtilityTest : public FightTest {};

TEST_F(FightUtilityTest, WhoStandsInTheWay) {
  const struct {
    bool (*blocks)(const Fighter&);
    AttrType attribute;
  } cases[] = {
      {FightUtility::IsEntityRushBlock, AttrType::EntityRushBlock},
      {FightUtility::IsEntityBeatBackBlock, AttrType::EntityBeatBackBlock},
      {FightUtility::IsBulletBlock, AttrType::BulletBlock},
      {FightUtility::IsEntityOverlapBlock, AttrType::EntityOverlapBlock},
      {FightUtility::IsHeroRushBlock, AttrType::HeroRushBlock},
      {FightUtility::IsBulletReflectEntityCollide, AttrType::BulletReflectEntityCollide},
      {[](const Fighter& entity) { return FightUtility::IsBulletReboundEntityCollide(entity, FightCampType::Green); },
       AttrType::BulletReboundEntityCollide},
  };
  for (const auto& [blocks, attribute] : cases) {
    Fighter& monster = Monster();
    EXPECT_FALSE(blocks(monster));
    AttrManager::ModifyAttr(monster, attribute, 1);
    EXPECT_TRUE(blocks(monster));
    for (const auto& other : cases) EXPECT_EQ(other.blocks(monster), other.attribute == attribute);
    AttrManager::ModifyAttr(monster, AttrType::NoCollide, 1);
    EXPECT_FALSE(blocks(monster));
    AttrManager::ModifyAttr(monster, AttrType::NoCollide, -1);
    AttrManager::KillEntity(monster, false, 0);
    EXPECT_FALSE(blocks(monster));
  }
  Fighter& guard = Monster({}, {{AttrType::BulletReboundEntityCollide, 1}});
  EXPECT_FALSE(FightUtility::IsBulletReboundEntityCollide(guard, FightCampType::Red)) << "a shot of its own camp";
}

TEST_F(FightUtilityTest, MotionsEndAndSlideAlongWalls) {
  const struct {
    float speed, acceleration;
    int64_t start, last, current;
    float distance;
  } ways[] = {
      {10, 0, 500, 500, 600, 1},      {0, 10, 500, 1000, 1500, 3.75f},
      {10, -10, 0, 0, 500, 3.75f},    {10, -10, 0, 0, 2000, 5},  // the motion stops after a second
      {10, -10, 0, 500, 2000, 1.25f}, {10, -10, 0, 1000, 2000, 0},
  };
  for (const auto& [speed, acceleration, start, last, current, distance] : ways)
    EXPECT_FLOAT_EQ(FightUtility::CalcMoveDistance(speed, acceleration, start, last, current), distance)
        << last << " to " << current;

  const Vector3 wall{0, 0, -1};
  for (const auto& [forward, slide] : {std::pair{Vector3{0.8f, 0, 0.6f}, Vector3{1, 0, -0.0017453f}},
                                       {{-0.8f, 0, 0.6f}, {-1, 0, -0.0017453f}},
                                       {{0.1f, 0, 0.995f}, {0.1f, 0, 0.995f}}}) {  // nearly head-on
    Vector3 turned;
    EXPECT_TRUE(FightUtility::CalcHeroRushNeedChangeForward(forward, wall, turned));
    ExpectNear(turned, slide);
  }
}

TEST_F(FightUtilityTest, CurvesAreHeldBeyondTheirTime) {
  CurveManager::Initialize(*FromJson<Ref<CommonCurveAsset>>(
      R"({"CurveDatas": [{"ID": 1, "Curve": {"keys": [[0, 0, 1, 1], [9, 9, 1, 1]]}}]})", "curves"));
  FightCurveInfo info;
  info.curveX = info.curveZ = 1;
  info.totalTime = 2000;
  for (const auto& [ms, value] : {std::pair{-10, 0.0f}, {500, 0.5f}, {2500, 2.0f}})
    ExpectNear(FightUtility::EvaluateFightCurve(info, ms), {value, 0, value});
}

TEST_F(FightUtilityTest, RandomPlacesLieWhereTheFighterMayGo) {
  Navigation::LimitOpenGround({{{0, 0, 0}, {4, 0, 4}, 1}});
  Fighter& monster = Monster();
  for (int i = 0; i < 50; ++i) {
    const Vector3 place = FightUtility::GetNavMeshRandomPosCurArea(monster, {2, 0, 2}, 3, {9, 9, 9});
    if (place.x != 9) EXPECT_TRUE(place.x >= 0 && place.x <= 4 && place.z >= 0 && place.z <= 4);
  }
  CharacterOf(monster).SetMoveAreaMask(4);
  EXPECT_EQ(FightUtility::GetNavMeshRandomPosCurArea(monster, {2, 0, 2}, 3, {9, 9, 9}), Vector3(9, 9, 9));
  EXPECT_EQ(FightUtility::GetNavMeshPosCurArea(monster, {2, 0, 2}, {9, 0, 9}), Vector3(9, 0, 9));
  battle().CurrentHeroInNavMeshArea = 2;
  Vector3 found;
  EXPECT_TRUE(FightUtility::GetNavMeshPosCurArea(Hero(), {2, 0, 2}, 2, found)) << "the hero's area, not its own";
  ExpectNear(found, {2, 0, 2});
  Navigation::LimitOpenGround({});
}

TEST_F(FightUtilityTest, SummonedFollowersComeBackWithTheEndOfTheirUnion) {
  Fighter& hero = Hero();
  auto& band = AddHeroBlackboard(hero);
  Fighter &a = AddFighter(FightCampType::Green, FightUnitType::SoldierThrow),
          &b = AddFighter(FightCampType::Green, FightUnitType::SoldierBomb),
          &giant = AddFighter(FightCampType::Green, FightUnitType::SoldierCombine, {5, 0, 5});
  for (Fighter* soldier : {&a, &b, &giant}) {
    AddQuilbitBlackboard(*soldier);
    band.AddQuilbit(*soldier);
  }
  const AttrTable before = a.attrComponent->attrs;
  const int64_t all = static_cast<int64_t>(FightUnitType::AllSoldier);
  for (Fighter* soldier : {&a, &b}) FightUtility::EnableSoldierCombineState(*soldier, true);
  hero.attrComponent.Get()->BindSoldiers(giant.CharacterID) = {a.CharacterID, 99, b.CharacterID};
  EXPECT_FALSE(a.IsEnabled());
  EXPECT_EQ(a.attrComponent->GetAttr(AttrType::NoEnemyTarget), 1);
  EXPECT_EQ(FightUtility::GetFollowSoldiersCombineValidByUnitTypes(hero, all), std::vector{&giant});

  giant.SetForward(Right);
  AttrManager::KillEntity(giant, false, 0);
  Tick(50);
  for (Fighter* soldier : {&a, &b}) {
    ExpectNear(soldier->GetPosition(), {5, 0, 5});
    ExpectNear(soldier->GetForward(), Right);
    EXPECT_TRUE(soldier->IsEnabled());
  }
  EXPECT_EQ(a.attrComponent->attrs, before);
  EXPECT_TRUE(hero.attrComponent->summonBindSoldiers.empty());
  EXPECT_EQ(FightUtility::GetFollowSoldiersCombineValidByUnitTypes(hero, all), (std::vector{&a, &b}));
  FightUtility::EnableSoldierTiredState(a, true);
  EXPECT_EQ(FightUtility::GetFollowSoldiersSkillValidByUnitTypes(hero, all), std::vector{&b});
}

}  // namespace
}  // namespace Mordane
