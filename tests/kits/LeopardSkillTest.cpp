#include <set>

#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/leopard/Events.h"
#include "shared/LeopardFixture.h"

namespace Mordane {
namespace {

class LeopardSkillTest : public LeopardFixture {
 protected:
  enum Timelines { Shot = 1, Combo, ComboOfFour, Charge };

  void SetUp() override {
    LeopardFixture::SetUp();
    AddTimeline(Shot, "Hud@2 Empty@14");
    AddTimeline(Combo, "ComboStart@1 Hud@2 ComboEnd@4 Empty@5");
    AddTimeline(ComboOfFour, "ComboStart@1 Hud@2 Hud@3 Hud@4 Hud@5 ComboEnd@7 Empty@8");
    AddTimeline(Charge, "Empty@300");
  }
  void Row(int id, std::string_view kind, std::string_view columns) {
    Lua(fmt::format("skill({}, 'HeroLeopard{}', {{{}}})", id, kind, columns));
  }
  void Cast(int id) { ASSERT_TRUE(SkillManager::CastNormalHandsOnSkill(hero, id, Vector3{0, 0, 9})); }
  void Hold(int id, int frames) {
    Cast(id);
    Frame(frames);
    SkillManager::FinishCharge(hero);
  }
  bool IsCasting() const { return hero.skillComponent->GetNormalSkillID() != 0; }
  static float AngleOf(const BulletParams& shot) { return FightMathUtils::Angle2DSigned(Forward, shot.castForward); }
};

TEST_F(LeopardSkillTest, TheAttackStepsBackAndRepeatsByItsBuffsWhileArrowsLast) {
  GiveQuiver(6);
  Row(1, "CommonAttack",
      "skillExpID = 2, bulletID = 11, extraComboCount = 9, speed = 10, totalTime = 100, isRushReverse = true");
  NoteEvent<FightEventArgsHeroLeopardArrowCreateRequest>(hero, "ask");
  const auto attack = [&] {
    Cast(1);
    Frame(30);
    EXPECT_FALSE(IsCasting());
    return std::ranges::count(Take(), 'k');
  };
  EXPECT_EQ(attack(), 1);
  ExpectNear(hero.GetPosition(), {0, 0, -1});
  ExpectNear(hero.GetForward(), Forward);
  Give("SkillCommonAttackCorrect", "extraComboCount = 2");
  for (const int count : {3, 2, 0}) EXPECT_EQ(attack(), count);
}

TEST_F(LeopardSkillTest, RapidFireTakesItsShotsInTurnUntilItIsLetGoOrOutOfArrows) {
  GiveQuiver(5);
  Row(1, "CommonAttackGatling",
      "skillExpID = 3, skillAttrs = {A.Atk, 50}, bulletIDs = {1, 1, 1}, bulletOffsets = {1, 0, 0, 2, 0, 0}");
  Cast(1);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1050);
  Frame(30);
  ASSERT_GE(shots.size(), 8u);
  const float sides[] = {1, 2, 1, 1};
  for (size_t i = 0; i < 8; ++i) EXPECT_NEAR(shots[i].castPosition.x, sides[i % 4], 0.001f) << i;
  SkillManager::FinishCharge(hero);
  EXPECT_FALSE(IsCasting());
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);

  Row(2, "CommonAttackGatling", "skillExpID = 3, bulletIDs = {11}");
  Row(3, "CommonAttackGatling", "skillExpID = 3");
  for (const int id : {2, 3}) {
    Cast(id);
    Frame(30);
    EXPECT_EQ(Arrows(), 0);
    EXPECT_FALSE(IsCasting());
  }
}

TEST_F(LeopardSkillTest, TheFanIsShotFromWhereItBegan) {
  Row(1, "SpecialAttack", "skillExpID = 3, bulletID = 1, bulletCount = 2, bulletAngles = {-20, 20}");
  Give("SkillSpecialAttackCorrect", "extraBulletCount = 1, extraComboCount = 1");
  Cast(1);
  hero.SetPosition({5, 0, 5});
  hero.SetForward(Right);
  Frame(30);
  ASSERT_EQ(shots.size(), 6u);
  for (size_t i = 0; i < shots.size(); ++i) {
    EXPECT_NEAR(AngleOf(shots[i]), i % 3 == 1 ? 20 : -20, 0.01f) << i;
    ExpectNear(shots[i].castPosition, {});
  }
}

TEST_F(LeopardSkillTest, TheRushAttackTurnsFromShotToShotAndRepeatsOnlyWithArrows) {
  Row(1, "RushAttack",
      "skillExpID = 3, bulletIDs = {1, 1, 1}, bulletOffset = {x = 0, y = 0, z = 1}, bulletRandomAngle = 5, "
      "extraComboCount = 1, comboStartEffectConfs = {effect('X')}");
  for (const size_t passes : {1, 2}) {
    shots.clear();
    Random dice = battle().fightBattleComponent.randomGenerator;
    Cast(1);
    hero.SetPosition(hero.GetPosition() + Right);
    Frame(30);
    EXPECT_EQ(std::ranges::count(Take(), 'X'), passes);
    ASSERT_EQ(shots.size(), 3 * passes);
    float angle = 0;
    for (const BulletParams& shot : shots) {
      angle += static_cast<float>(45 * dice.Range(0, 8));
      angle += dice.Range(-5.0f, 5.0f);
      ExpectNear(shot.castForward, FightMathUtils::Rotate2D(Forward, angle), 0.001f);
      ExpectNear(shot.castPosition, hero.GetPosition() + shot.castForward, 0.001f);
    }
    if (passes == 1) GiveQuiver(1);
  }
}

TEST_F(LeopardSkillTest, TheDrawnArrowFliesAsFarAsItsChargeAndSkewersInThePerfectWindow) {
  GiveQuiver(20);
  Row(1, "CommonAttackCharge",
      "chargeExpID = 4, chargePerfectExpID = 4, chargeTotalTime = 1000, chargePerfectTime = 200, chargeDistance = 8, "
      "chargeMinProgress = 0.2, skillExpID = 1, chargePerfectSkillExpID = 1, bulletID = 11, perfectBulletID = 12");
  Give("SkillCommonAttackChargeCorrect", "chargeRatio = -2000");
  float distance = 0;
  bool isSkewer = false;
  FightEventManager::RegisterEntityEvent(
      hero, [&](FightEventArgsHeroLeopardArrowDropRequest& args) { distance = args.bulletPosition.z; });
  FightEventManager::RegisterEntityEvent(hero, [&](FightEventArgsHeroLeopardArrowKebabFlyEnd&) { isSkewer = true; });
  NoteEvent<FightEventArgsSkillStart>(hero, "start");
  const std::tuple<int, float, bool> cases[] = {
      {2, 0, false}, {12, 7.5f, false}, {13, 8, true}, {16, 8, true}, {17, 8, false}};
  for (const auto& [frames, reach, skewers] : cases) {
    SCOPED_TRACE(frames);
    distance = 0, isSkewer = false;
    Hold(1, frames);
    SkillManager::FinishCharge(hero);  // a second release does nothing
    EXPECT_EQ(IsCasting(), reach > 0);
    Frame(30);
    EXPECT_EQ(std::ranges::count(Take(), 's'), reach > 0);
    EXPECT_NEAR(distance, reach, 0.001f);
    EXPECT_EQ(isSkewer, skewers);
  }
}

TEST_F(LeopardSkillTest, AFullChargeIsShownOnceAndThePerfectWindowWhileItLasts) {
  Row(1, "CommonAttackCharge",
      "chargeExpID = 4, chargeFullExpID = 4, chargePerfectExpID = 4, chargeTotalTime = 1000, chargePerfectTime = 200, "
      "skillExpID = 1");
  Cast(1);
  for (const auto& [until, pictures] : {std::pair{15, 1u}, {16, 3u}, {20, 3u}, {22, 2u}}) {
    Frame(until - frame);
    EXPECT_EQ(RunningTimelines().size(), pictures) << until;
  }
  SkillManager::FinishCharge(hero);
  Frame(20);
  EXPECT_TRUE(RunningTimelines().empty());
}

TEST_F(LeopardSkillTest, TheDrawnArrowGainsWithItsTimeAndStartsWhereItWasLetGo) {
  Row(1, "CommonAttackCharge", "chargeTotalTime = 100, skillExpID = 1, bulletID = 1");
  Give("SkillCommonAttackChargeCastStateCorrect",
       "stackPerChargeTime = 500, stackMaxCount = 3, attrsPerStack = {A.AtkRatio, 100}");
  for (const auto& [frames, ratio] : {std::pair{9, 0}, {28, 200}, {50, 300}}) {
    hero.SetPosition({});
    Cast(1);
    hero.SetPosition({1, 0, 0});
    Frame(frames);
    SkillManager::FinishCharge(hero);
    hero.SetPosition({2, 0, 0});
    Frame(12);
    EXPECT_EQ(lastShotAtkRatio, ratio);
    ExpectNear(lastShot.castPosition, {1, 0, 0});
  }
  EXPECT_EQ(AttrOf(hero, AttrType::AtkRatio), 0);
}

TEST_F(LeopardSkillTest, GatheredArrowsAreShownAndShotAsAVolley) {
  GiveQuiver(12);
  Row(1, "ChargeArrow", "chargeTotalTime = 1000, chargeArrowCount = 5, skillExpID = 1, arrowSkillID = 2");
  Row(2, "ChargeArrowHandsOff", "skillExpID = 2, bulletID = 11");
  EXPECT_EQ(SkillManager::CastHandsOffSkill(hero, 2, {}, Forward, 0), 0);
  const auto volley = [&](int frames, const char* shown, int arrowsLeft) {
    Hold(1, frames);
    Frame(40);
    ExpectTold(shown);
    EXPECT_EQ(Arrows(), arrowsLeft);
    EXPECT_TRUE(battle().fightBattleComponent.skillDatas.empty());
  };
  volley(3, "()", 12);
  Give("ChargeArrowChargeStateCorrect", "extraInitArrowCount = 1, extraChargeSpeedRatio = 5000, useMaxCount = 1");
  volley(12, "(1)(2)(3)()", 9);
  volley(40, "(1)(2)(3)(4)(5)()", 4);
  Give("ChargeArrowChargeStateCorrect", "isInitFullArrow = true");
  volley(1, "(5)()", 0);
}

TEST_F(LeopardSkillTest, SwordsLeaveTheirRingInHandfulsThroughItsMiddle) {
  AddTimeline(5, "Hud@0 Empty@1");
  AddTimeline(6, "ComboStart@1 Hud@2 ComboEnd@7 Empty@8");
  Row(1, "ManySwordsToAncestor",
      "skillExpID = 6, swordTotalCount = 8, swordExpID = 4, swordFormationRadius = 3, swordPerMinCount = 3, "
      "swordPerMaxCount = 1, swordReadyExpID = 5, swordBulletID = 1");
  const Vector3 middle{10, 0, 0};
  SkillManager::CastHandsOffSkill(hero, 1, middle, Forward, middle, 0);
  Leave(hero);
  std::vector<size_t> handfuls;
  for (int i = 0; i < 40; ++i) {
    const size_t before = shots.size();
    Frame();
    if (shots.size() > before) handfuls.push_back(shots.size() - before);
  }
  EXPECT_EQ(handfuls, (std::vector<size_t>{3, 3, 2}));
  EXPECT_TRUE(battle().fightBattleComponent.skillDatas.empty());
  std::set<long> eighths;
  for (const BulletParams& shot : shots) {
    ExpectNear(shot.castPosition + shot.castForward * 3, middle, 0.001f);
    eighths.insert((std::lround(AngleOf(shot) / 45) + 8) % 8);
  }
  EXPECT_EQ(eighths.size(), 8u);
}

TEST_F(LeopardSkillTest, ARingWhoseRowForgetsItsHandfulsEndsToo) {
  AddTimeline(5, "Hud@0 Empty@1");
  Row(1, "ManySwordsToAncestor",
      "skillExpID = 2, swordTotalCount = 2, swordFormationRadius = 3, swordReadyExpID = 5, swordBulletID = 1");
  SkillManager::CastHandsOffSkill(hero, 1, {}, Forward, 0);
  Frame(100);
  EXPECT_EQ(shots.size(), 2u);
  EXPECT_TRUE(battle().fightBattleComponent.skillDatas.empty());
}

TEST_F(LeopardSkillTest, SwordsThatHaveNotStruckYetVanishWithTheirCast) {
  AddTimeline(5, "Hud@30 Empty@31");
  Row(1, "ManySwordsToAncestor",
      "skillExpID = 3, swordTotalCount = 8, swordPerMinCount = 8, swordReadyExpID = 5, swordBulletID = 1");
  SkillManager::CastHandsOffSkill(hero, 1, {}, Forward, 0);
  Frame(40);
  EXPECT_TRUE(shots.empty());
}

}  // namespace
}  // namespace Mordane
