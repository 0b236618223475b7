#include "mordane/engine/files/Json.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/resources/CurveManager.h"
#include "shared/RabbitFixture.h"

namespace Mordane {
namespace {

// Shots fly 0.5 m a frame and hit a monster when they are 1 m away from it.
class RabbitShotTest : public RabbitFixture {
 protected:
  void SetUp() override {
    RabbitFixture::SetUp();
    NoteEvent<FightEventArgsBulletBlocked>(hero, "blocked");
    NoteEvent<FightEventArgsBulletFlyFinished>(hero, "end");
  }
  Ref<BulletData> Launch(std::string_view kind, std::string_view columns,
                         const BulletParams& params = {.castForward = Forward}) {
    const int id = NewRow("bullet", fmt::format("HeroRabbit{}", kind), columns);
    frame = 0;
    return BulletManager::GetBulletData(Fire(hero, id, params));
  }
  Ref<BulletData> Shoot(std::string_view kind, std::string_view columns, int targetGID = 0) {
    return Launch(kind,
                  fmt::format("speed = 10, totalTime = 500, bounceFilterConf = near, "
                              "collideEffectConfs = {{effect('hit')}}, {}",
                              columns),
                  {.castForward = Forward, .targetGID = targetGID});
  }
};

TEST_F(RabbitShotTest, BouncesAsOftenAsItsRowAndItsBuffsAllow) {
  Monster({0, 0, 2.2f});
  Monster({0, 0, 6.4f});
  const struct {
    const char *kind, *columns, *buff, *buffColumns, *course;
  } cases[] = {
      {"BounceBullet", "", "BounceBulletCorrect", "", "hit3 end3"},
      {"BounceBullet", "bounceCount = 1", "BounceBulletCorrect", "extraBounceCount = 1", "hit3 hit11 hit16 end16"},
      {"StarKiller", "bounceTotalCount = 5", "BulletStarKillerCorrect", "", "hit3 end3"},
      {"StarKiller", "isOpenBounce = true, bounceTotalCount = 1, bounceEffectConfs = {effect('again')}",
       "BulletStarKillerCorrect", "", "hit3 again11 end11"},
      {"StarKiller", "bounceTotalCount = 1, bounceEffectConfs = {effect('again')}", "BulletStarKillerCorrect",
       "isOpenBounce = true, extraBounceCount = 1", "hit3 again11 again16 end16"},
  };
  for (const auto& [kind, columns, buff, buffColumns, course] : cases) {
    const int id = Give(buff, buffColumns);
    Shoot(kind, columns);
    Frame(30);
    EXPECT_EQ(Take(), course) << kind << " " << columns;
    Remove(id);
  }
}

TEST_F(RabbitShotTest, OneWhoBlocksIsHitFirst) {
  Monster({0, 0, 2.2f}, {{AttrType::BulletBlock, 1}});
  Monster({5, 0, 2});
  Shoot("BounceBullet", "bounceCount = 1");
  Frame(5);
  EXPECT_EQ(Take(), "hit3 end3 blocked3");
  Shoot("StarKiller", "isOpenBounce = true, bounceTotalCount = 1");
  Frame(5);
  EXPECT_EQ(Take(), "hit3 blocked3 end3");
}

TEST_F(RabbitShotTest, OnlyAStarThatDoesNotBounceEndsAtAShotThatItStrikes) {
  AttrManager::SetAttr(hero, AttrType::BulletDestroyBulletCollide, 1);
  Fighter& enemy = Monster({9, 0, 0});
  Lua("bullet(9, 'MonsterForwardCommon', {totalTime = 5000, isOpenBeDestroy = true})");
  for (const auto& [kind, columns, isEnded] : {std::tuple{"BounceBullet", "", false},
                                               {"StarKiller", "isOpenBounce = true", false},
                                               {"StarKiller", "", true}}) {
    const Ref<BulletData> other =
        BulletManager::GetBulletData(Fire(enemy, 9, {.castPosition = {0, 0, 2}, .castForward = Forward}));
    const Ref<BulletData> shot = Shoot(kind, columns);
    Frame(5);
    EXPECT_TRUE(other->isStop);
    EXPECT_EQ(shot->isStop, isEnded) << kind << " " << columns;
    Frame(5);
  }
}

TEST_F(RabbitShotTest, AStarTurnsToItsTargetAtItsRateWhileThatLives) {
  Fighter& target = Monster({20, 0, 0});
  const Ref<BulletData> star = Shoot("StarKiller", "turnAngle = 200", target.CharacterID),
                        sweet = Shoot("BounceBullet", "", target.CharacterID);
  Frame(3);
  AttrManager::KillEntity(target, true, 0);
  Frame(9);
  EXPECT_NEAR(FightMathUtils::Angle2DSigned(Forward, star->GetForward()), -30, 0.01f);
  ExpectNear(sweet->position, {0, 0, 5});
  EXPECT_EQ(Take(), "end10 end10");
}

TEST_F(RabbitShotTest, ABombWarnsPassesAllAndBurstsWhereItLands) {
  CurveManager::Initialize(*FromJson<Ref<CommonCurveAsset>>(
      R"({"CurveDatas": [{"ID": 1, "Curve": {"keys": [[0, 0, 1, 1], [1, 1, 1, 1]]}}]})", "curves"));
  AddTimeline(1, "Empty@3000");
  const Fighter &onTheWay = Monster({3, 0, 0}, {{AttrType::BulletBlock, 1}}), &near = Monster({11, 0, 0}),
                &far = Monster({13, 0, 0});
  const auto throwBomb = [&] {
    return Launch(
        "SweetBomb",
        "curve = {curveZ = 1, totalTime = 1000}, warningExpID = 1, rangeConf = circle(2), damageConf = strike",
        {.castForward = Forward, .targetPosition = {10, 0, 0}});
  };
  throwBomb();
  Frame(25);
  EXPECT_EQ(Take(), "end20");
  EXPECT_EQ(LostHP(near), 1000);
  EXPECT_EQ(LostHP(far) + LostHP(onTheWay), 0);

  Give("BulletSweetBombCorrect", "extraRangeRatio = 0.5, extraTimeRatio = 10000");
  throwBomb();
  ASSERT_TRUE(Playing(1));
  ExpectNear(Playing(1)->data->EffectScale, {1.5f, 1, 1.5f});
  Frame(25);
  EXPECT_EQ(Take(), "end10");
  EXPECT_EQ(LostHP(far), 1000);
  EXPECT_FALSE(Playing(1));

  throwBomb();
  Frame(9);
  BulletManager::ClearAllBullets();
  EXPECT_EQ(LostHP(near), 2000);
  EXPECT_FALSE(Playing(1));
}

}  // namespace
}  // namespace Mordane
