#include "mordane/characters/Character.h"
#include "mordane/engine/files/Json.h"
#include "mordane/engine/physics/Navigation.h"
#include "mordane/fight/Motion.h"
#include "mordane/fight/Places.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/resources/CurveManager.h"
#include "shared/FightFixture.h"

namespace Mordane {
namespace {

class MotionTest : public FightFixture {};

TEST_F(MotionTest, MotionsEndAndSlideAlongWalls) {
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
    EXPECT_FLOAT_EQ(CalcMoveDistance(speed, acceleration, start, last, current), distance) << last << " to " << current;

  const Vector3 wall{0, 0, -1};
  for (const auto& [forward, slide] : {std::pair{Vector3{0.8f, 0, 0.6f}, Vector3{1, 0, -0.0017453f}},
                                       {{-0.8f, 0, 0.6f}, {-1, 0, -0.0017453f}},
                                       {{0.1f, 0, 0.995f}, {0.1f, 0, 0.995f}}}) {  // nearly head-on
    Vector3 turned;
    EXPECT_TRUE(CalcHeroRushNeedChangeForward(forward, wall, turned));
    ExpectNear(turned, slide);
  }
}

TEST_F(MotionTest, CurvesAreHeldBeyondTheirTime) {
  CurveManager::Initialize(*FromJson<Ref<CommonCurveAsset>>(
      R"({"CurveDatas": [{"ID": 1, "Curve": {"keys": [[0, 0, 1, 1], [9, 9, 1, 1]]}}]})", "curves"));
  FightCurveInfo info;
  info.curveX = info.curveZ = 1;
  info.totalTime = 2000;
  for (const auto& [ms, value] : {std::pair{-10, 0.0f}, {500, 0.5f}, {2500, 2.0f}})
    ExpectNear(EvaluateFightCurve(info, ms), {value, 0, value});
}

TEST_F(MotionTest, RandomPlacesLieWhereTheFighterMayGo) {
  Navigation::LimitOpenGround({{{0, 0, 0}, {4, 0, 4}, 1}});
  Fighter& monster = Monster();
  for (int i = 0; i < 50; ++i) {
    const Vector3 place = GetNavMeshRandomPosCurArea(monster, {2, 0, 2}, 3, {9, 9, 9});
    if (place.x != 9) EXPECT_TRUE(place.x >= 0 && place.x <= 4 && place.z >= 0 && place.z <= 4);
  }
  CharacterOf(monster).SetMoveAreaMask(4);
  EXPECT_EQ(GetNavMeshRandomPosCurArea(monster, {2, 0, 2}, 3, {9, 9, 9}), Vector3(9, 9, 9));
  EXPECT_EQ(GetNavMeshPosCurArea(monster, {2, 0, 2}, {9, 0, 9}), Vector3(9, 0, 9));
  battle().CurrentHeroInNavMeshArea = 2;
  Vector3 found;
  EXPECT_TRUE(GetNavMeshPosCurArea(Hero(), {2, 0, 2}, 2, found)) << "the hero's area, not its own";
  ExpectNear(found, {2, 0, 2});
  Navigation::LimitOpenGround({});
}

}  // namespace
}  // namespace Mordane
