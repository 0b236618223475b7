/*
 * Tests buffs that act on an area, such as lasers, rings, swords and chains, first by whom they
 * hit and when, then by how they are drawn. A fighter gets a buff from a kind and its Lua columns,
 * frames of 50 ms run, and Take returns the effects that fired, each with the number of its frame:
 * "hit9" is a hit in frame 9. BuffPictureTest runs on the same setup and adds pictures to look at.
 */
#include "shared/BuffFixture.h"
#include "shared/PictureFixture.h"

namespace Mordane {
namespace {

class BuffAreaTest : public BuffFixture {
 protected:
  void SetUp() override {
    BuffFixture::SetUp();
    hero.SetPosition({});
    // Registered under 1, the number that the columns for looks use in the tests without pictures.
    AddTimeline(1, "Empty@1 Empty@2", 1);
  }
};

TEST_F(BuffAreaTest, ASpinningLaserEndsAtItsFirstVictim) {
  Monster({-3, 0, 0});
  const Fighter& behind = Monster({-4.5f, 0, 0});
  Add(hero, "LaserRotate",
      "laserCount = 1, laserExpID = 1, laserWarningTime = 500, isNotLockTarget = true, turnAngle = 90,"
      "laserHeight = 5, collideRadius = 0.25, collideEffectConfs = {effect('hit', 100)}");
  // At 90 degrees a second a turn takes 80 frames. The hits come from the first pass over the
  // monster, after the 10 frames of warning, and the one behind it keeps its HP because the beam
  // stops at the first.
  Frame(100);
  EXPECT_EQ(Take(), "hit28 hit31 hit34");
  EXPECT_EQ(HPOf(behind), 5000);
}

TEST_F(BuffAreaTest, ABeamIsAsLongAfterHoursOfSpinning) {
  Add(hero, "LaserRotate",
      "laserCount = 1, laserExpID = 1, isNotLockTarget = true, turnAngle = 90, laserHeight = 5, collideRadius = 0.25,"
      "collideEffectConfs = {effect('hit')}");
  // Six hours at 20 ticks a second. The monster comes only afterwards, near the tip of the beam,
  // where a beam that had shrunk through rounding would miss it; 80 more ticks are one full turn.
  Ticks(6 * 3600 * 20);
  Monster({5.7f, 0, 0});
  Ticks(80);
  EXPECT_NE(Take(), "");
}

TEST_F(BuffAreaTest, LasersTurnTowardsTheirTargetAndStopAtBlocks) {
  Fighter& target = Monster({4, 0, 0});
  const Fighter& opposite = Monster({-4, 0, 0});
  // The wall stands between the hero and the second monster, so the beam at 180 degrees never
  // reaches that one.
  AddFighter(FightCampType::Neutral, FightUnitType::Wall, {-2, 0, 0}, {{AttrType::BulletBlock, 1}});
  params.targetGID = target.CharacterID;
  Add(hero, "LaserRotate",
      "laserCount = 2, angles = {0, 180}, laserExpID = 1, turnAngle = 180, isChangeEntityForward = true,"
      "laserHeight = 5, collideInterval = 1000, collideUnitTypes = 2^33, collideEffectConfs = {effect('hit', 100)}");
  Frame(35);
  // An interval of 1000 ms is 20 frames, from 12 to 32.
  EXPECT_EQ(Take(), "hit12 hit32");
  EXPECT_LT(Distance(hero.GetForward(), Right), 0.001f);
  EXPECT_EQ(HPOf(opposite), 5000);
}

TEST_F(BuffAreaTest, ARingHitsWhomItsBandPassesOver) {
  const struct {
    const char *columns, *heard;
  } cases[] = {
      {"annulusWidth = 1", "hit9"},
      {"annulusWidth = 1, zoomOutTime = 450", "hit9 hit11"},
      {"annulusWidth = 1, zoomOutTime = 700", "hit9"},  // by then the monster is in the hole of the ring
      {"annulusWidth = 6", "hit1"},
      {"annulusWidth = 1, unitTypes = 1", ""},
  };
  Monster({3.1f, 0, 0});
  for (const auto& [columns, heard] : cases) {
    // RunOut returns the number of the frame in which the buff is gone, so counting restarts for
    // each case; 1000 ms make 20.
    frame = 0;
    Add(hero, "PlasmaField",
        fmt::format("curveID = 5, totalTime = 1000, targetType = 4, effectConfs = {{effect('hit')}}, {}", columns));
    EXPECT_EQ(RunOut(hero), 20) << columns;
    EXPECT_EQ(Take(), heard) << columns;
  }
}

TEST_F(BuffAreaTest, SwordsStrikeWhenAllAreThereAndGatherAgain) {
  const int swords =
      Row("SurroundSwords", "swordExpID = 1, maxCount = 3, triggerDelayTime = 200, effectConfs = {effect('strike')}");
  // Replaces the trigger of the row just made, which has the id 101, so this must come before the
  // buff is added.
  Lua("rows.table_buff[101].resultConfs[1].triggerConfs = {{type = 'BuffTriggerConfTime', time = 100}}");
  Add(hero, swords);
  Frame(22);
  // Three swords at 100 ms each take 6 frames and the delay of 200 ms takes 4, so the strikes are
  // 10 frames apart.
  EXPECT_EQ(Take(), "strike11 strike21");
}

TEST_F(BuffAreaTest, AChainStrikesAlongItsLinkUntilAnEndDies) {
  Fighter& follower = Follower({6, 0, 0});
  const Fighter &between = Monster({1, 0, 0}), &beyond = Monster({-1, 0, 0});
  Add(follower, "CommonLightingChain", R"(isLinkLeader = true, expID = 1, triggerInterval = 100, triggerEffectConfs = {
      effect('strike'), {type = 'FightEffectConfSoldierDamageCommon', damageConf = strike, isNotSupportBackstab = true,
          rangeConf = {targetType = 4, param = {type = 'FightTargetRangeParamRectangle', width = 1, height = 1}}}})");
  Frame(5);
  EXPECT_EQ(Take(), "strike2 strike4");
  // Two strikes of 1000 each. The other monster is as near to the hero but not between the two
  // ends.
  EXPECT_EQ(HPOf(between), 3000);
  EXPECT_EQ(HPOf(beyond), 5000);
  AttrManager::KillEntity(hero, true, 0);
  // The chain is gone in the very next frame, without a last strike.
  EXPECT_EQ(RunOut(follower), 6);
  EXPECT_EQ(Take(), "");
}

using BuffPictureTest = WithPictures<BuffAreaTest>;

TEST_F(BuffPictureTest, ALaserIsDrawnWholeAsAWarningAndThenUpToItsVictim) {
  hero.SetForward(Right);
  Monster({3, 0, -1});
  Add(hero, "LaserRotate",
      "laserCount = 1, laserWarningExpID = 2, laserExpID = 2, laserWarningTime = 500, laserHeight = 5,"
      "startOffsets = {1, 2, 0}, collideEffectConfs = {effect('hit')}");
  // The first 9 frames, 450 ms, lie within the warning, which ignores the monster; 9 more lie past
  // it, and the beam stops 0.5 before the monster's centre.
  for (const float reach : {5.0f, 2.5f}) {
    Show(9);
    ASSERT_TRUE(Picture(0).GetResourceObject());
    const auto& points = Picture(0).GetResourceObject()->GetComponent<LineRenderer>()->positions;
    ASSERT_EQ(points.size(), 2u);
    // The offset turns with the hero: facing right, 1 to its own right is -1 along z.
    ExpectNear(points[0], {0, 2, -1});
    ExpectNear(points[1], {reach, 2, -1}, 0.01f);
  }
}

TEST_F(BuffPictureTest, ARingGrowsAndSwordsCircleEvenlySpaced) {
  Add(hero, "PlasmaField", "expID = 2, curveID = 5, totalTime = 5000");
  const int swords = Row("SurroundSwords", "swordExpID = 2, maxCount = 3, turnAngle = 90");
  // A second trigger makes two swords appear although three are allowed. They are spaced for the
  // number that is there, so they point in opposite directions.
  Lua("table.insert(rows.table_buff[102].resultConfs[1].triggerConfs, {type = 'BuffTriggerConfAdd'})");
  Add(hero, swords);
  Show(20);
  ExpectNear(Picture(0).GetScale(), {5, 5, 5});
  ExpectNear(Picture(1).GetRootObject().GetForward(), -Right);
  ExpectNear(Picture(2).GetRootObject().GetForward(), Right);
}

}  // namespace
}  // namespace Mordane
