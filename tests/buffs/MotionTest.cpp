/*
 * Puts buffs that move or hide their carrier on a fighter, steps the battle frame by frame and
 * compares place, frame number and heard effects with values that follow from speed and time.
 * Obstacles are monsters with a blocking attribute, and bodies touch at a distance of 1, which is
 * why movers stop one short of them. The last test takes many kinds through several ways to end
 * and checks that nothing stays changed.
 */
#include "mordane/characters/AssetComponent.h"
#include "mordane/characters/Character.h"
#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/records/BuffManager.h"
#include "shared/BuffFixture.h"

namespace Mordane {
namespace {

using BuffMotionTest = BuffFixture;

// The first knock covers 8 * 0.4 - 20 * 0.4 * 0.4 / 2 = 1.6 after the initial 1. The second runs
// at 4 for 0.2 s without slowing down, which adds 0.8.
constexpr const char* TwoKnocks =
    "initDistance = 1, speed = 8, acceleration = -20, totalTime = 400, nextSpeed = 4, nextTotalTime = 200,"
    "totalCount = 2, delayTime = 100, finishDelayTime = 100, collideEffectConfs = {effect('met')},"
    "isChangeEntityForward = true, extraAttrs = {A.Atk, 5}";

TEST_F(BuffMotionTest, KnocksFollowEachOther) {
  Fighter& victim = Monster({0, 0, 2});
  Add(victim, "NormalKnockback", TwoKnocks);
  ExpectNear(victim.GetForward(), -Forward);
  // At 20 ms each, 23 frames are 460 ms, inside the pause after the first knock. The victim is at
  // 2 + 1 + 1.6 = 4.6 and still held.
  Frame(23, 20);
  ExpectNear(victim.GetPosition(), {0, 0, 4.6f});
  EXPECT_EQ(AttrOf(victim, AttrType::NoTurn), 1);
  EXPECT_EQ(AttrOf(victim, AttrType::Atk), 1005);
  // RunOut returns the frame number, which goes on from the 23 frames above, and not the count of
  // frames it ran itself.
  EXPECT_EQ(RunOut(victim, 20), 43);
  ExpectNear(victim.GetPosition(), {0, 0, 5.4f});
}

TEST_F(BuffMotionTest, AKnockIntoSomebodyWaitsOutItsTime) {
  Fighter& victim = Monster({0, 0, 2});
  Monster({0, 0, 5});
  Add(victim, "NormalKnockback", TwoKnocks);
  EXPECT_EQ(RunOut(victim, 20), 43);
  EXPECT_EQ(Take(), "met11 met29");
  EXPECT_NEAR(victim.GetPosition().z, 4, 0.002);
}

TEST_F(BuffMotionTest, AKnockPassesWhomItsRowDoesNotNameAndBouncesOffObstacles) {
  Fighter& victim = Monster();
  Monster({0, 0, 2});
  Monster({0, 0, 6}, {{AttrType::EntityBeatBackBlock, 1}});
  // The mask 2^31 fits neither monster, so the first is passed in silence, while the blocking
  // attribute works regardless of it. The block at 6 stops the victim at 5, and the bounce of 1.5
  // takes it back to 3.5.
  Add(victim, "NormalKnockback",
      "initDistance = 9, totalTime = 200, collideUnitTypes = 2^31, collideEffectConfs = {effect('met')},"
      "obstacleBounceDistance = 1.5, obstacleEffectConfs = {effect('wall')}");
  RunOut(victim);
  EXPECT_EQ(Take(), "wall2");
  EXPECT_NEAR(lastTargetPosition.z, 3.5, 0.01);
}

TEST_F(BuffMotionTest, SuctionKeepsItsGap) {
  const struct {
    const char* kind;
    Vector3 start, end;  // of the victim; the cast is at (0, 0, 10), the caster goes from (0, 0, -10) to (10, 0, 0)
  } cases[] = {
      {"NormalSuckToPos", {}, {0, 0, 8.5f}},
      {"NormalSuckToPos", {0, 0, 9}, {0, 0, 9}},
      {"NormalSuckToEntity", {}, {8, 0, 0}},
  };
  params.position = {0, 0, 10};
  for (const auto& [kind, start, end] : cases) {
    hero.SetPosition({0, 0, -10});
    Fighter& victim = Monster(start);
    frame = 0;
    Add(victim, kind, "speed = 20, totalTime = 1000, stopDistance = 1, finishDelayTime = 100");
    // Suction to the caster follows this move, while suction to a position keeps to the one in
    // `params`. The gap is the stopDistance of 1 plus 0.5 for each body: 1.5 from a point, 2 from
    // the caster. A victim that is already nearer stays where it is for the same number of frames.
    hero.SetPosition({10, 0, 0});
    EXPECT_EQ(RunOut(victim), 23) << kind;
    ExpectNear(victim.GetPosition(), end);
  }
}

TEST_F(BuffMotionTest, AFlashEndsInFrontOfAnObstacleAndHoldsOn) {
  Fighter& victim = Monster();
  Monster({0, 0, 4}, {{AttrType::EntityBeatBackBlock, 1}});
  const int id = Row("BeatBackFlash", "obstacleEffectConfs = {effect('wall')}");
  for (const auto& [target, z, heard] : {std::tuple{2.0f, 2.0f, ""}, {9.0f, 3.0f, "wall0"}}) {
    params.targetPosition = {0, 0, target};
    Add(victim, id);
    EXPECT_NEAR(victim.GetPosition().z, z, 0.01);
    EXPECT_EQ(Take(), heard);
  }
  EXPECT_EQ(RunOut(victim), 0);
}

TEST_F(BuffMotionTest, ARushEndsByTimeHitsOrABlock) {
  // At speed 10 a frame of 50 ms covers 0.5. The monster at 2.25 is touched from 1.25 on, thus in
  // frame 3, and again four frames later; an interval of 300 ms would put the next hit in frame 9,
  // after the end. Whoever cannot be displaced still spends the full time, and a negative time
  // ends in the first frame.
  const struct {
    const char *columns, *heard;
    int lastFrame;
    float z;
    bool isPinned = false;
  } cases[] = {
      {"totalTime = 400, roleEffectConfs = {effect('hit')}", "hit3 hit7", 8, 4},
      {"totalTime = 400, roleEffectConfs = {effect('hit')}, collideInterval = 300", "hit3", 8, 4},
      {"totalTime = 400, roleEffectConfs = {effect('hit')}, unitTypes = 1", "", 8, 4},
      {"totalTime = 400, roleEffectConfs = {effect('hit')}, collideCount = 1", "hit3", 3, 1.25f},
      {"totalTime = 2000, obstacleEffectConfs = {effect('wall')}", "wall15", 15, 7.25f},
      {"totalTime = 400, isReverseForward = true", "", 8, -4},
      {"totalTime = 400", "", 8, 0, true},
      {"totalTime = -400", "", 1, 0},
  };
  Monster({0, 0, 2.25f});
  Monster({0, 0, 8.25f}, {{AttrType::EntityRushBlock, 1}});
  for (const auto& [columns, heard, lastFrame, z, isPinned] : cases) {
    Fighter& rusher = Hero({}, {{AttrType::NoDisplacement, isPinned}});
    frame = 0;
    Add(rusher, "Rush", fmt::format("speed = 10, {}", columns));
    EXPECT_EQ(RunOut(rusher), lastFrame) << columns;
    EXPECT_EQ(Take(), heard) << columns;
    EXPECT_NEAR(rusher.GetPosition().z, z, 0.002) << columns;
  }
}

TEST_F(BuffMotionTest, ALeapFollowsItsCurve) {
  // The curves act as speeds here. Facing right, curveZ = 5 for 0.4 s gives x = 2, and curveX = 1
  // gives z = -0.4. In the fixed-time kind the target's height is added: 2 + 1 = 3. Height ratio 2
  // triples the curve's share, giving 5, and speed ratio 1 halves the 20 frames.
  const struct {
    const char *kind, *columns;
    int lastFrame;
    Vector3 end;
  } cases[] = {
      {"Forward", "curves = {{curveZ = 5, curveX = 1, totalTime = 400}}", 8, {2, 0, -0.4f}},
      {"Forward", "curves = {{curveZ = 5, totalTime = 4000}}", 33, {8.1f, 0, 0}},  // blocked
      {"Forward", "", 0, {}},
      {"TargetFixedTime", "curve = {curveZ = 5, curveY = 1, totalTime = 1000, distance = 5}", 20, {1, 3, 4}},
      {"TargetFixedTime",
       "curve = {curveZ = 5, curveY = 1, totalTime = 1000, distance = 5}, extraSpeedRatioMin = 1,"
       "extraSpeedRatioMax = 1, extraHeightRatioMin = 2, extraHeightRatioMax = 2",
       10,
       {1, 5, 4}},
      {"TargetFixedTime", "curve = {curveZ = 5, totalTime = 100}", 2, {1, 2, 1}},
      {"TargetFixedTime", "", 0, {}},
  };
  Monster({9.1f, 0, 0}, {{AttrType::EntityRushBlock, 1}});
  params.forward = Right;
  params.position = {1, 0, 1};
  params.targetPosition = {1, 2, 4};
  for (const auto& [kind, columns, lastFrame, end] : cases) {
    SCOPED_TRACE(columns);
    Fighter& leaper = Hero();
    frame = 0;
    Add(leaper, fmt::format("AnimationCurve{}", kind), columns);
    EXPECT_EQ(AttrOf(leaper, AttrType::NoEnemyDamage), lastFrame > 0);
    EXPECT_EQ(RunOut(leaper), lastFrame);
    EXPECT_FALSE(HasBuff(leaper));
    EXPECT_LT(Distance(leaper.GetPosition(), end), 0.002f);
  }
}

TEST_F(BuffMotionTest, ASlideBouncesBetweenABlockAndItsLeader) {
  hero.SetPosition({0, 0, -2});
  Fighter& slider = Follower({});
  Monster({0, 0, 1.5f});  // the slider passes this monster
  Monster({0, 0, 3.25f}, {{AttrType::BulletBlock, 1}});
  Add(slider, "BounceMove", "speed = 10, targetType = 6, delayMoveTime = 100");
  Frame(3);
  ExpectNear(slider.GetPosition(), {});
  // The slider meets the block at 2.25 in its fifth moving frame, and the rest of that step is
  // lost. Going back, it turns at -1, one short of the leader, in the seventh frame, and the
  // eighth takes it to -0.5.
  Frame(5);
  EXPECT_NEAR(slider.GetPosition().z, 2.25, 0.002);
  ExpectNear(slider.GetForward(), -Forward);
  Frame(8);
  EXPECT_NEAR(slider.GetPosition().z, -0.5, 0.002);
  ExpectNear(slider.GetForward(), Forward);
}

TEST_F(BuffMotionTest, ThoseWhoAreDrawnInSleepUntilTheyStandAroundTheCarrier) {
  Fighter &follower = Follower({10, 0, -10}), &enemy = Monster();
  const auto& notes = static_cast<QuilbitBlackboard&>(*follower.blackboard);
  Add(hero, "AttractAndHide", "attractTime = 500, targetType = 2");
  Frame(5);
  ExpectNear(follower.GetPosition(), {5, 0, -10});
  ExpectNear(enemy.GetPosition(), {});
  EXPECT_FALSE(follower.IsActiveAndEnabled());
  EXPECT_TRUE(notes.IsSpecialState(static_cast<int>(QuilbitSpecialState::Invisible)));
  BuffManager::RemoveBuffByID(hero, lastRow, false);
  EXPECT_LT(Distance(follower.GetPosition(), hero.GetPosition()), 2.2f);
  EXPECT_EQ(notes.GetSpecialState(), 0);
}

TEST_F(BuffMotionTest, WhoeverIsHeldComesBackWholeHoweverItEnds) {
  const std::pair<const char*, const char*> kinds[] = {
      {"Rush", "speed = 1, totalTime = 5000"},
      {"AnimationCurveForward", "curves = {{curveZ = 1, totalTime = 5000}}"},
      {"AnimationCurveTargetFixedTime", "curve = {curveZ = 1, totalTime = 5000, distance = 5}"},
      {"BounceMove", "speed = 1"},
      {"AttractAndHide", "attractTime = 50, targetType = 3"},  // also the carrier, whose NoDebuff then ends a debuff
      {"BeatBackFlash", ""},
      {"NormalKnockback", "speed = 1, totalTime = 5000, extraAttrs = {A.NoDebuff, 1, A.Atk, 5}"},
      {"NormalSuckToEntity", "speed = 1, totalTime = 5000, extraAttrs = {A.NoDebuff, 1, A.Atk, 5}"},
      {"NormalFreeze", "freezeAttrs = {A.NoMove, 1, A.NoDebuff, 1, A.Atk, 5}"},
      {"Rupture", "timeInterval = 50"},
  };
  using Ending = void (*)(Fighter& carrier, Fighter& friendOfIt);
  const Ending endings[] = {
      [](Fighter&, Fighter&) {},  // its time runs out
      [](Fighter& carrier, Fighter&) { AttrManager::KillEntity(carrier, true, 0); },
      [](Fighter& carrier, Fighter&) { Battle::GetInstance().RemoveCharacter(carrier); },
      [](Fighter&, Fighter& other) { AttrManager::KillEntity(other, true, 0); },
      [](Fighter&, Fighter& other) { Battle::GetInstance().RemoveCharacter(other); },
  };
  for (const auto& [kind, columns] : kinds)
    for (const bool isDebuff : {false, true}) {
      const int id = Row(kind, columns);
      // The row lives for six frames, and the added trigger fires after 50 ms, so that each kind
      // has also been triggered before an ending comes in frame 3.
      Lua(fmt::format(R"(local row = rows.table_buff[{}]
          row.totalTime, row.isDebuff = 300, {}
          table.insert(row.resultConfs[1].triggerConfs, {{type = 'BuffTriggerConfTime', time = 50}}))",
                      id, isDebuff));
      for (const Ending& end : endings) {
        SCOPED_TRACE(fmt::format("{} {} {}", kind, isDebuff, &end - endings));
        Fighter* const fighters[] = {&Monster({20, 0, 0}), &Monster()};
        // Both fighters are made alike, so one table serves for both. Only HP is taken from each
        // of them later, since being killed changes it.
        AttrTable before = fighters[0]->attrComponent->attrs;
        for (Fighter* fighter : fighters) CharacterOf(*fighter).AddCharacterComponent<AssetComponent>();
        Add(*fighters[1], id);
        Frame(3);
        end(*fighters[1], *fighters[0]);
        // These four frames pass the buff's end even where the ending did nothing. The two after
        // them show that nothing moves the carrier any longer.
        Frame(4);
        const Vector3 place = fighters[1]->GetPosition();
        Frame(2);
        ExpectNear(fighters[1]->GetPosition(), place);
        for (Fighter* fighter : fighters) {
          before.Set(AttrType::HP, HPOf(*fighter));
          EXPECT_TRUE(fighter->attrComponent->attrs == before);
          EXPECT_EQ(fighter->attrComponent->specialState, 0);
          EXPECT_TRUE(fighter->IsActiveAndEnabled());
          EXPECT_TRUE(fighter->asset->GetVisible());
          CharacterManager::DestroyCharacter(*fighter);
        }
      }
    }
}

}  // namespace
}  // namespace Mordane
