/*
 * Checks the set of balls that a blessing keeps for the hero, using the rows and buffs that SetUp
 * builds. AskForBalls and Spend raise the events that fill and empty the set. A handler on the
 * count event logs the new count with the frame, so Take() shows order and time together, while
 * the attack attribute shows what the third buff adds. A frame lasts 50 ms.
 */
#include "mordane/fight/battle/Budget.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/kits/angry/Events.h"
#include "mordane/resources/Resource.h"
#include "shared/BuffFixture.h"

namespace Mordane {
namespace {

// Buff 1 lets the hero keep 3 balls for 3 seconds. Buff 2 makes that 4 balls for half the time. Buff 3 adds attack for
// each ball, up to 3.
class AngryTest : public BuffFixture {
 protected:
  void SetUp() override {
    BuffFixture::SetUp();
    AddTimeline(7, "Hud@2 Empty@5");
    TimelineManager::AddConfig(FromJson<Ref<Timeline::TimelineConfig>>(R"({
        "ID": 8, "LoopFrameIndex": 1, "EffectCount": 1, "EffectPaths": ["assets/res/effects/ball.prefab"],
        "PointConfigs": [{"ID": 1, "Type": "Empty", "Frame": 2}]})",
                                                                       "ball"));
    // Ratios count in ten-thousandths, so -5000 turns 3000 ms into 1500 ms, or 30 frames.
    // ballOffsets holds two x, y, z places, fewer than the balls of a full set.
    Lua(R"(
      skill(1, 'BlessAngryCritArrow', {skillExpID = 7, bulletID = 1, bulletTotalCount = 1})
      dyn(1, 'BlessAngryBase', {ballExpID = 8, ballOffsets = {1, 0, 0, 2, 0, 0},
                                ballMaxCount = 3, ballTotalTime = 3000, critArrowSkillID = 1})
      dyn(2, 'BlessAngryBaseCorrect', {extraBallMaxCount = 1, extraBallTimeRatio = -5000})
      dyn(3, 'BlessAngryAttrChangeByCritBallCount', {extraAttrs = {A.Atk, 50}, attrMaxCount = 3}))");
    for (const int id : {1, 2, 3}) Add(hero, id);
    // The count is read from the attribute, which must therefore be up to date before the event
    // goes out.
    FightEventManager::RegisterEntityEvent(hero, [this](FightEventArgsBlessAngryCritBallCountChange&) {
      Note(fmt::format("{}@", AttrOf(hero, AttrType::BlessAngryCritBallCount)));
    });
  }
  void AskForBalls(int count) { Ask(hero, FightEventArgsBlessAngryBallCast{.ballCount = count}); }
  void Spend() { Raise<FightEventArgsBlessAngryCastBallSkill>(hero); }
};

TEST_F(AngryTest, BallsFillTheSetAndGoOldestFirstAtTheCheckAfterTheirTime) {
  AskForBalls(1);
  Frame(20);
  AskForBalls(5);
  // Four balls are there, but attrMaxCount counts three: 1000 + 3 * 50.
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1150);
  Frame(60);
  // The balls of frames 0 and 20 are due at 30 and 50, and leave at 40 and 60.
  EXPECT_EQ(Take(), "1@0 2@20 3@20 4@20 3@40 0@60");
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);
}

TEST_F(AngryTest, BallsMoveUpToThePlacesOfThoseThatAreGone) {
  const auto getPlaces = [] {
    std::vector<float> places;
    for (int id = 1; id < 10; ++id)
      if (const Resource* ball = TimelineManager::GetTimelineEffect(id, 0))
        places.push_back(ball->GetRootObject().GetLocalPosition().x);
    return places;
  };
  AskForBalls(1);
  Frame(20);
  AskForBalls(2);
  // The third ball finds no third offset and starts again at the first.
  EXPECT_EQ(getPlaces(), (std::vector<float>{1, 2, 1}));
  Frame(20);
  EXPECT_EQ(getPlaces(), (std::vector<float>{1, 2}));
  BuffManager::RemoveBuffByID(hero, 1, false);
  EXPECT_EQ(getPlaces(), std::vector<float>());
}

TEST_F(AngryTest, BallsOutliveTheCorrectionThatMadeRoomForThem) {
  AskForBalls(5);
  Frame(14);
  BuffManager::RemoveBuffByID(hero, 2, false);
  Frame(60);
  // Without buff 2 the full 60 frames count, also for balls already out.
  EXPECT_EQ(Take(), "1@0 2@0 3@0 4@0 0@70");
}

TEST_F(AngryTest, ACorrectionThatEndsWhenTheBudgetIsSpentLeavesTheSetItsSize) {
  {
    BudgetRow row("table_buff", 1);
    const Reaction reaction(&row);
    // Uses up the work allowed to this reaction, so the removal below happens with nothing left.
    Reaction::CountWork(400'000);
    BuffManager::RemoveBuffByID(hero, 2, false);
  }
  AskForBalls(5);
  EXPECT_EQ(AttrOf(hero, AttrType::BlessAngryCritBallCount), 3);
}

TEST_F(AngryTest, OnlyAFullSetIsSpentAndEachBallIsAnArrow) {
  AskForBalls(3);
  // Three of four balls are not a full set, so this must change nothing.
  Spend();
  AskForBalls(1);
  Spend();
  EXPECT_EQ(Take(), "1@0 2@0 3@0 4@0 0@0");
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);
  Frame(10);
  EXPECT_EQ(shots.size(), 5u);
}

TEST_F(AngryTest, NoBallStaysWhenTheBlessingEndsWhileTheyCome) {
  FightEventManager::RegisterEntityEvent(hero, [this](FightEventArgsBlessAngryCritBallCountChange&) {
    // Ends the blessing from inside the loop that adds balls, which must then stop at two.
    if (AttrOf(hero, AttrType::BlessAngryCritBallCount) == 2) BuffManager::RemoveBuffByID(hero, 1, false);
  });
  AskForBalls(4);
  Frame(60);
  EXPECT_EQ(Take(), "1@0 2@0 0@0");
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);
}

}  // namespace
}  // namespace Mordane
