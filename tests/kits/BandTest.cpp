/*
 * Checks the skills that place, move, hide and release the hero's followers, and how followers
 * tire and recover. A test joins followers to the band, adds a row as a buff or casts the link
 * skill, then steps through frames of 50 ms and compares positions and the log. Several skills
 * hold the same characters through shared counters, so many tests finish with Burdens: a counter
 * that is not back at zero means that a hold was kept or released twice. The last test crosses the
 * causes of such holds with the ways to end them.
 */
#include "mordane/characters/AssetComponent.h"
#include "mordane/characters/Character.h"
#include "mordane/characters/CharacterManager.h"
#include "mordane/engine/script/Script.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/battle/Followers.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/monsters/BindFollower.h"
#include "mordane/resources/ResourceManager.h"
#include "shared/BuffFixture.h"

namespace Mordane {
namespace {

// These attributes add up, so two holds on one character give 2, and releasing one must leave the
// other in force.
constexpr AttrType Counters[] = {AttrType::NoMove,        AttrType::NoTurn,        AttrType::NoSkill,
                                 AttrType::NoEnemyTarget, AttrType::NoDebuff,      AttrType::NoEnemyDamage,
                                 AttrType::NoCollide,     AttrType::AISpecialState};

// The hero stands at the origin. Its script summons the character whose id is in the Lua variable `unit`.
class BandTest : public BuffFixture {
 protected:
  void SetUp() override {
    BuffFixture::SetUp();
    hero.SetPosition({});
    AddHeroBlackboard(hero);
    // `summon` records its arguments for Summons() and returns `unit`. That stays 0 until MakeUnit
    // sets it, which is how a test gets a link that yields no unit. `link` fills in the columns
    // that the link tests share and makes skill 1 from them.
    Lua(R"(unit, summons = 0, {}
      function Leader() return {summon = function(_, skill, id, at, forward)
        summons[#summons + 1] = ('%d %d at %.0f,%.0f to %.0f'):format(skill, id, at.x, at.z, forward.x)
        return unit end} end
      function Summons() return table.concat(summons, '; ') end
      function link(columns, row)
        columns.soldierUnitTypes, columns.newSoldierID = 16, 7
        skill(1, 'HeroLinkSummon', columns, row) end)");
    AddScript(hero, "Leader");
  }
  // Adds a follower both to the hero's band and to its summons.
  Fighter& Join(const Vector3& position = {}, int teamSize = 1) {
    Fighter& follower = Follower(position);
    // IsHidden reads the asset without a check, so a follower needs one before it can be tested
    // for being hidden.
    CharacterOf(follower).AddCharacterComponent<AssetComponent>();
    // The team size is set before the follower enters the band. Those who join next fill the team:
    // Join({}, 3) and two plain Joins make one team of three, and a further Join starts another.
    BlackboardOf(follower).BattleTeamMaxCount = teamSize;
    static_cast<HeroBlackboard&>(*hero.blackboard).AddQuilbit(follower);
    hero.blackboard->AddSummonMember(follower);
    return follower;
  }
  Fighter& MakeUnit() {
    // Stands well away from the teams, so that followers who come out at the unit can be told from
    // those who stayed where they were.
    Fighter& unit = Follower({20, 0, 20});
    Lua(fmt::format("unit = {}", unit.CharacterID));
    return unit;
  }
  // Returns the id of the cast, or 0 if the cast is refused.
  int Link() { return SkillManager::CastHandsOffSkill(hero, 1, {}, Forward, {}, 0); }
  static QuilbitBlackboard& BlackboardOf(const Fighter& who) {
    return static_cast<QuilbitBlackboard&>(*who.blackboard);
  }
  static bool IsHidden(const Fighter& who) { return !who.IsEnabled() && !who.asset->GetVisible(); }
  // Lists what still restricts or hides a character. The list is empty when nothing does.
  static std::string Burdens(const Fighter& who) {
    std::string text;
    // A counter below zero is listed too, so a hold that is released twice shows up just like one
    // that is kept.
    for (const AttrType counter : Counters)
      if (AttrOf(who, counter) != 0) text += fmt::format("{}={} ", static_cast<int>(counter), AttrOf(who, counter));
    if (!who.IsEnabled()) text += "asleep ";
    if (who.asset && !who.asset->GetVisible()) text += "unseen ";
    // The hero has another kind of blackboard, for which the cast gives null and the state is left
    // out.
    if (const auto* notes = dynamic_cast<QuilbitBlackboard*>(who.blackboard.Get()); notes && notes->GetSpecialState())
      text += fmt::format("state {}", notes->GetSpecialState());
    return text;
  }
  void NoteTiredness(Fighter& who) {
    FightEventManager::RegisterEntityEvent(who, [](FightEventArgsSoldierTiredState& args) {
      Note(args.state == SoldierTiredState::TiredEnter ? fmt::format("tired:{}@", args.casterGID) : "up");
    });
  }
  // Stops the newest timeline, which has the highest id, without calling its callback. Scripts can do that.
  static void StopLastTimeline() {
    // Searches downwards from 100, so the timeline must have an id of at most 100. If there is
    // none, the search ends at 0.
    int id = 100;
    while (id > 0 && !TimelineManager::GetTimeline(id)) --id;
    TimelineManager::StopTimelineImmediately(id);
  }
  // The character must have at least one buff.
  static const BuffData& LastBuff(const Fighter& who) { return *who.buffComponent->buffDatas.back(); }
};

TEST_F(BandTest, ACircleBeginsTowardsZAndItsEffectsNeedNoFollower) {
  const int circle = Row("SoldierFormationCircle", "radius = 3, arriveEffectConfs = {effect('arrive')}");
  hero.SetForward({-1, 0, 0});
  // With no followers yet, the arrival effect still has to play once. It accounts for the first of
  // the two log entries.
  Add(hero, circle);
  // Braces evaluate their elements from left to right, so the order in the array is the order of
  // joining, which decides the places on the circle.
  Fighter* band[] = {&Join(), &Join(), &Join(), &Join()};
  Add(hero, circle);
  // Four followers stand 90 degrees apart. The first is at +z although the hero looks towards -x.
  const Vector3 places[] = {{0, 0, 3}, {3, 0, 0}, {0, 0, -3}, {-3, 0, 0}};
  for (int i = 0; i < 4; ++i) ExpectNear(band[i]->GetPosition(), places[i]);
  EXPECT_EQ(Take(), "arrive0 arrive0");
}

TEST_F(BandTest, AWedgeGathersChargesAsWideAsItIsAndFliesApart) {
  Fighter &first = Join({0, 0, 8}), &second = Join(), &third = Join();
  hero.SetForward({1, 0, 0});
  // The numbers fit a body radius of 0.5: 2.5 + 0.5 reaches 2.9 but not the 3.1 of the next
  // monster.
  Monster({1, 0, 2.9f});  // in reach only because three followers widen the radius to 2.5
  Monster({1, 0, -3.1f});
  const int thrown = Row("AttrChange", "");
  // Two places are given for three followers, so the third shares the first place. Places are
  // relative to the hero's view: facing +x, {0, 0, 2} becomes (2, 0, 0) and {1, 0, 1} becomes (1,
  // 0, -1).
  Add(hero, "RushFormationTriangle",
      fmt::format("soldierFormation = {{0, 0, 2, 1, 0, 1}}, soldierGatherTime = 200, speed = 4, totalTime = 400, "
                  "collideRadius = 1, soldierCollideRadiusScale = 0.5, collideEffectConfs = {{effect('hit')}}, "
                  "soldierSeparateMinDistance = 2, soldierSeparateMaxDistance = 3, soldierRushFinishBuffIDs = {{{}}}",
                  thrown));
  Frame(2);
  ExpectNear(first.GetPosition(), {1.25f, 0, 3});  // frame 1: a quarter of the way, frame 2: half of the rest
  Frame(2);
  ExpectNear(second.GetPosition(), {1, 0, -1});
  ExpectNear(third.GetPosition(), {2, 0, 0});
  ExpectNear(second.GetForward(), {1, 0, 0});
  EXPECT_EQ(AttrOf(hero, AttrType::NoSkill) + AttrOf(third, AttrType::AISpecialState), 2);

  // Gathering takes 200 ms, or 4 frames, and the rush 400 ms, or 8 frames. At speed 4 that is 0.2
  // per frame and 1.6 in total, which is where the hero ends.
  EXPECT_EQ(RunOut(hero), 12);
  EXPECT_EQ(Take(), "hit6 hit9 hit12");
  ExpectNear(hero.GetPosition(), {1.6f, 0, 0});
  ExpectNear(second.GetPosition(), {2.6f, 0, -1});
  const Vector3 way = LastBuff(second).buffParams.targetPosition - second.GetPosition();
  // Each axis gets its own distance between 2 and 3 with either sign, hence 2.5 give or take 0.5.
  for (const float part : {way.x, way.z}) EXPECT_NEAR(std::abs(part), 2.5f, 0.5f);
  ExpectNear(second.GetForward(), Normalized(way));
  EXPECT_EQ(Burdens(hero) + Burdens(first), "");
}

TEST_F(BandTest, AWedgeStrikesInTheTickInWhichItForms) {
  // The blocker already touches the hero, so the rush ends where it starts. The hit must still
  // come in frame 2, when the 100 ms of gathering are over.
  Monster({0, 0, 0.9f}, {{AttrType::EntityRushBlock, 1}});
  Add(hero, "RushFormationTriangle",
      "soldierGatherTime = 100, speed = 10, totalTime = 5000, collideRadius = 0.5, collideEffectConfs = "
      "{effect('hit')}");
  EXPECT_EQ(RunOut(hero), 2);
  EXPECT_EQ(Take(), "hit2");
}

TEST_F(BandTest, AWedgeWaitsForItsTimelineIfThereIsOneAndStopsAtABlocker) {
  AddTimeline(1, "Empty@14");
  Monster({0, 0, 2.2f}, {{AttrType::EntityRushBlock, 1}});
  // The later of timeline and gathering time starts the rush, which needs 3 frames at 0.5 each to
  // meet the blocker. A gathering time of 1000 ms gives 20 + 3 = 23. If the timeline is stopped or
  // its id is unknown, the gathering time alone counts: 2 + 3 = 5.
  const struct {
    int expID, gatherTime;
    bool isStopped;
    int frames;
  } cases[] = {{1, 100, false, 12}, {1, 1000, false, 23}, {1, 100, true, 5}, {99, 100, false, 5}, {0, 0, false, 4}};
  for (const auto& [expID, gatherTime, isStopped, frames] : cases) {
    // The hero ended the previous case at the blocker, and both RunOut and the log count from
    // `frame`, so both start afresh.
    hero.SetPosition({});
    frame = 0;
    Add(hero, "RushFormationTriangle",
        fmt::format("gatherExpID = {}, soldierGatherTime = {}, speed = 10, totalTime = 5000, collideRadius = 0.5, "
                    "collideEffectConfs = {{effect('hit')}}",
                    expID, gatherTime));
    if (isStopped) StopLastTimeline();
    EXPECT_EQ(RunOut(hero), frames);
    EXPECT_EQ(Take(), fmt::format("hit{}", frames));
    ExpectNear(hero.GetPosition(), {0, 0, 1.2f}, 0.01f);
  }
}

TEST_F(BandTest, TeamsOfAWallStandOnFourSidesFromTheLastOfTheNearestEnemies) {
  // Places within a team are pairs of numbers. The second row has half a pair, so its follower
  // gets no place of its own and stands on the point of its team.
  Lua("rows.table_quilbit = {{id = 1, groupFormation = {0, 1, 0, -1}}, {id = 2, groupFormation = {1}}}");
  Fighter &first = Join({}, 3), &member = Join(), &unplaced = Join();
  unplaced.CharacterConfigID = 2;
  Fighter* others[] = {&Join(), &Join(), &Join(), &Join()};
  Monster({0, 0, -8});
  // As near as the monster before it. Of two equally near enemies the later one gives the
  // direction, so the first team stands at +x.
  Monster({8, 0, 0});
  Monster({0, 0, 9});
  Add(hero, "HeroSkillShieldSoldier", "targetType = 4, searchRange = 10, totalTime = 100");
  ExpectNear(first.GetPosition(), {2, 0, 0});
  ExpectNear(member.GetPosition(), BlackboardOf(member).GetBattleGroupFollowPoint());
  ExpectNear(member.GetForward(), {1, 0, 0});
  ExpectNear(unplaced.GetPosition(), {2, 0, 0});
  // Later teams turn by 90 degrees from side to side. The fifth team is back on the side of the
  // first.
  const Vector3 places[] = {{0, 0, -2}, {-2, 0, 0}, {0, 0, 2}, {2, 0, 0}};
  for (int i = 0; i < 4; ++i) ExpectNear(others[i]->GetPosition(), places[i]);

  // No enemy is within 7, so the wall starts from where the hero looks.
  Add(hero, "HeroSkillShieldSoldier", "targetType = 4, searchRange = 7");
  ExpectNear(first.GetPosition(), {0, 0, 2});
}

TEST_F(BandTest, AWallPushesEnemiesThenLivingFollowersCast) {
  Fighter &pusher = Join(), &blocked = Join(), &dead = Join();
  const Fighter& enemy = Monster({0, 0, 3.7f});
  AddFighter(FightCampType::Red, FightUnitType::Elite, {3.2f, 0, 0}, {{AttrType::EntityRushBlock, 1}});
  Hero({0, 0, 4}, {{AttrType::EntityRushBlock, 1}});  // friends do not block the followers
  Lua("skill(5, 'HeroCommon', {}, {releaseRange = 3})");
  const int shove = Row("BeatBackFlash", "");
  // 2^33 does not fit into 32 bits, and Lua makes it a floating-point number, so the column must
  // be read into something wider than an int.
  Add(hero, "HeroSkillShieldSoldier",
      fmt::format("speed = 10, totalTime = 400, skillID = 5, beatbackBuffID = {}, collideUnitTypes = 2^33, "
                  "collideEffectInterval = 100, collideEffectConfs = {{effect('hit')}}",
                  shove));
  // Killed after it has taken its place in the wall. It must stay dead when the wall ends, cast
  // nothing and keep no counters.
  AttrManager::KillEntity(dead, false, 0);
  EXPECT_EQ(RunOut(hero), 8);
  EXPECT_EQ(Take(), "hit2 hit5");
  // Seven steps of 0.5 lead from 2 to 5.5. The enemy is pushed along 1 ahead, while the follower
  // at +x stops 1 short of the blocker at 3.2.
  ExpectNear(pusher.GetPosition(), {0, 0, 5.5f});
  ExpectNear(enemy.GetPosition(), {0, 0, 6.5f}, 0.01f);
  ExpectNear(blocked.GetPosition(), {2.2f, 0, 0}, 0.01f);
  EXPECT_EQ(pusher.blackboard->CurrentSkill.Get(), SkillManager::GetSkill(5));
  // There is no enemy to aim at by name here: the cast goes to the point straight ahead at the
  // full release range.
  ExpectNear(pusher.blackboard->SkillTargetPoint,
             pusher.GetPosition() + Forward * SkillManager::GetReleaseRange(pusher, 5));
  EXPECT_EQ(dead.CharacterState, static_cast<int>(CharacterStateType::Death));
  EXPECT_EQ(Burdens(pusher) + Burdens(dead), "");
}

TEST_F(BandTest, PostsStandInACircleAndTheirChainsReachJustToTheHero) {
  Fighter &first = Join(), &second = Join(), &third = Join();
  const Fighter &onChain = Monster({0, 0, 1}), &beyond = Monster({0, 0, -0.7f});
  Add(hero, "HeroSkillLightingSoldier", R"(radius = 5, lightingInterval = 120, thunderInterval = 250,
      circleInterval = 300, thunderEffectConfs = {effect('thunder')}, circleEffectConfs = {effect('ring')},
      lightingEffectConfs = {effect('chain'), {type = 'FightEffectConfSoldierDamageCommon', damageConf = strike,
        rangeConf = {targetType = 4, param = {type = 'FightTargetRangeParamRectangle', width = 0.1, height = 1}}}})");
  // Three posts stand 120 degrees apart: 5 * sin(120) = 4.3301 and 5 * cos(120) = -2.5.
  ExpectNear(second.GetPosition(), {4.3301f, 0, -2.5f}, 0.001f);
  EXPECT_TRUE(IsHidden(first) && IsHidden(third));
  for (Fighter* follower : {&second, &third}) AttrManager::KillEntity(*follower, false, 0);
  // Moves the follower off its post to show that it is put back.
  first.SetPosition({});
  Frame(3);
  ExpectNear(first.GetPosition(), {0, 0, 5});
  // 120 ms run out in the third frame. The posts of the two dead followers still take part.
  EXPECT_EQ(Take(), "chain3 chain3 chain3");
  EXPECT_TRUE(IsHidden(second));
  // Read after the volley of frame 3, so that the comparison below covers just the chain of the
  // one post that is left. It runs from z = 5 to the hero, and therefore hits at 1 and misses at
  // -0.7, although the row gives a height of 1.
  const int before[] = {HPOf(onChain), HPOf(beyond)};
  Frame(3);
  EXPECT_EQ(Burdens(second), "");
  const std::string happened = Take();
  // The ring at 300 ms and the second chain fall into the same frame, and their order there is
  // left open.
  EXPECT_TRUE(happened == "thunder5 ring6 chain6" || happened == "thunder5 chain6 ring6") << happened;
  EXPECT_LT(HPOf(onChain), before[0]);
  EXPECT_EQ(HPOf(beyond), before[1]);
  // The hero's death must release the followers just as the end of the buff does.
  AttrManager::KillEntity(hero, false, 0);
  Frame(2);
  EXPECT_EQ(Burdens(first), "");
}

TEST_F(BandTest, APostFacesTheHeroAndGoesBackToItsPoolAlsoWhenItsFollowerIsGone) {
  Resource& look = ResourceManager::GetResource("post");
  // Gives the object back to the pool first, so that the buff below takes this very one and `look`
  // refers to the post.
  ResourceManager::RecycleResource(&look);
  Fighter& follower = Join();
  Add(hero, "HeroSkillLightingSoldier", "radius = 5, spawnExpID = 'post'");
  const ResourceUse use(look);
  ExpectNear(look.GetRootObject().GetPosition(), {0, 0, 5});
  ExpectNear(look.GetRootObject().GetForward(), -Forward);
  // The post stays for three more frames and is returned in the fourth, even though no follower is
  // left to ask for it.
  CharacterManager::DestroyCharacter(follower);
  Frame(3);
  EXPECT_TRUE(use);
  Frame();
  EXPECT_FALSE(use);
}

TEST_F(BandTest, ALaterFiringAddsPostsButNoSecondOneOfTheSameFollower) {
  Fighter& first = Join();
  const int id = Row("HeroSkillLightingSoldier", "radius = 5");
  // Lets the buff fire each 100 ms, or 2 frames, so the followers who join in between meet the
  // second firing.
  Lua(fmt::format("rows.table_buff[{}].resultConfs[1].triggerConfs = {{{{type = 'BuffTriggerConfTime', time = 100}}}}",
                  id));
  Add(hero, id);
  Frame(2);
  Fighter &second = Join(), &third = Join();
  // Takes away the mark that the follower is in use. The second firing must still recognize it by
  // its post, or NoMove would rise to 2.
  EnableQuilbitSpecialState(first, false);
  Frame(2);
  EXPECT_EQ(AttrOf(first, AttrType::NoMove), 1);
  // The circle is shared by the two new posts alone, which puts the third follower opposite the
  // second. Counting the first as well would give 120 degrees.
  ExpectNear(third.GetPosition(), {0, 0, -5});
  BuffManager::RemoveBuffByID(hero, id, false);
  EXPECT_EQ(Burdens(first) + Burdens(second) + Burdens(third), "");
}

TEST_F(BandTest, ATeamGathersCombinesAndIsThrownOutAgain) {
  Fighter &leader = Join({10, 0, 10}, 3), &second = Join({14, 0, 9}), &third = Join({9, 0, 15}), &alone = Join();
  Fighter& unit = MakeUnit();
  leader.SetForward({1, 0, 0});
  // The leader looks towards +x, so {1, 0, 0} leads to (10, 0, 9) and {-1, 0, -1} to (9, 0, 11).
  // Gathering takes 4 frames, and halfway the second follower is at x = 12 on its way from 14 to
  // 10.
  Lua("link {soldierCombineCount = 3, gatherTime = 200, soldierGatherFormation = {0, 0, 0, 1, 0, 0, -1, 0, -1}}");
  NoteSkills(hero);
  ASSERT_NE(Link(), 0);
  Frame(2);
  ExpectNear(second.GetPosition(), {12, 0, 9});
  ExpectNear(third.GetPosition(), {9, 0, 13});
  Frame(2);
  ExpectNear(third.GetPosition(), {9, 0, 11});
  EXPECT_EQ(Take(), "start0 end4");
  EXPECT_EQ(CallScript<std::string>("Summons"), "1 7 at 10,10 to 1");
  EXPECT_TRUE(IsHidden(leader) && IsHidden(third));
  EXPECT_EQ(AttrOf(second, AttrType::NoDebuff), 1);
  EXPECT_EQ(Burdens(alone), "");

  const int thrown = Row("AttrChange", "");
  const int separate =
      Row("SoldierSeperate", fmt::format("soldierSeparateMinDistance = 2, soldierSeparateMaxDistance = 2, "
                                         "soldierRushFinishBuffIDs = {{{}}}",
                                         thrown));
  Add(unit, separate);
  // A second copy must not release the team again, which would push the counters below zero.
  Add(unit, separate);
  CharacterManager::DestroyCharacter(unit);
  EXPECT_EQ(Burdens(leader) + Burdens(third), "");
  ExpectNear(third.GetPosition(), {20, 0, 20});
  // Minimum and maximum are both 2 on each axis, so the way is the square root of 2 * 2 + 2 * 2
  // long.
  ExpectNear(LastBuff(third).buffParams.targetPosition, third.GetPosition() + third.GetForward() * std::sqrt(8.0f));
}

TEST_F(BandTest, ALinkWithoutATeamOrEnergyIsRefusedAndOneWithoutAUnitFreesItsTeam) {
  Lua("link({soldierCombineCount = 2}, {castEnergy = 100, maxEnergy = 100})");
  // The energy record that the next line reads belongs to a learned skill.
  SkillManager::OnLearnSkill(hero, 1);
  FightSkillEnergyInfo& energy = *hero.skillComponent->GetSkillEnergyInfo(1);
  NoteSkills(hero);
  Join({1, 0, 1}, 2);
  energy.curEnergy = 100;
  // One follower of the two needed is there. A refusal must leave the energy at 100, which the
  // next line checks before it takes one away.
  EXPECT_EQ(Link(), 0);
  EXPECT_EQ(std::exchange(energy.curEnergy, 99), 100);
  Fighter& second = Join({5, 3, 5});
  EXPECT_EQ(Link(), 0);
  // A refused cast must not have begun to move anyone.
  ExpectNear(second.GetPosition(), {5, 3, 5});
  energy.curEnergy = 100;
  EXPECT_NE(Link(), 0);
  Frame();
  // The refused casts report an end without a start.
  EXPECT_EQ(Take(), "end0 end0 start0 end1");
  EXPECT_EQ(energy.curEnergy, 0);
  ExpectNear(second.GetPosition(), {1, 0, 1});
  EXPECT_EQ(Burdens(second), "");
}

TEST_F(BandTest, ATiredFollowerRecoversByTimeOrByTheHerosHelp) {
  Fighter& follower = Join({0, 0, 10});
  Add(follower, "SoldierTired",
      fmt::format("tiredTime = 2000, recoverTime = 3000, tiredBuffIDs = {{{}}}", Row("AttrChange", "")));
  Add(hero, "HeroSoldierTiredLink", "soldierRecoverDistance = 3, soldierRecoverEffectConfs = {effect('help')}");
  NoteTiredness(follower);
  int asks = 0;
  FightEventManager::RegisterEntityEvent(hero, [&](FightEventArgsSoldierTiredRecoverHeroCheck&) { ++asks; });
  AttrManager::KillEntity(follower, false, 77);
  // The deadly hit is turned into tiredness: the follower is alive with full health, and holds the
  // tiredness buff and the one from tiredBuffIDs.
  EXPECT_EQ(HPOf(follower), 5000);
  EXPECT_EQ(follower.buffComponent->buffDatas.size(), 2u);
  // Numbers come in the order of Counters, and those at zero are missing.
  EXPECT_EQ(Burdens(follower), "26=1 27=1 23=1 25=1 24=1 51=1 state 1");
  Frame(100);
  EXPECT_EQ(Take(), "tired:77@0 up100");
  // The rest ends at frame 40 and recovery at 100. The hero is asked for in frames 41 to 99,
  // because in frame 100 the time is already up.
  EXPECT_EQ(std::exchange(asks, 0), 59);

  AttrManager::KillEntity(follower, false, 78);
  Frame(60);
  // Now 2.5 away and within the 3 of the row. After asks in frames 141 to 160, the one in 161
  // succeeds and makes 21.
  hero.SetPosition({0, 0, 7.5f});
  Frame(5);
  EXPECT_EQ(Take(), "tired:78@100 help161 up161");
  EXPECT_EQ(asks, 21);
  EXPECT_EQ(Burdens(follower), "");
}

TEST_F(BandTest, ATiredFollowerGetsUpOnceWhateverHappensToItsRest) {
  AddTimeline(1, "Empty@14");
  using Act = std::function<void(Fighter&)>;
  const Act nothing = [](Fighter&) {}, kill = [](Fighter& one) { AttrManager::KillEntity(one, false, 0); };
  // A rest of 150 ms comes first, then the timeline for getting up. A kill at any point starts
  // both over: 14 frames after frame 2 is 16, after frame 6 is 20. An unknown timeline adds no
  // wait, and clearing the buffs frees the follower without telling anyone.
  const struct {
    int recoverExpID, atFrame;
    Act act;
    const char* told;
  } cases[] = {
      {1, 1, nothing, "up14"},
      {99, 1, nothing, "up4"},
      {1, 2, kill, "up16"},
      {1, 6, kill, "up20"},  // killed while it gets up
      {1, 6, [](Fighter&) { StopLastTimeline(); }, "up7"},
      {1, 2, Raise<FightEventArgsSoldierTiredStateRemove>, "up2"},
      {1, 6, BuffManager::ClearAllBuffs, ""},
  };
  for (const auto& [recoverExpID, atFrame, act, told] : cases) {
    Fighter& follower = Join();
    Add(follower, "SoldierTired", fmt::format("tiredTime = 150, recoverExpID = {}", recoverExpID));
    // Comes before NoteTiredness, so that the log holds just the ways in which the tiredness ends.
    kill(follower);
    NoteTiredness(follower);
    frame = 0;
    Frame(atFrame);
    act(follower);
    Frame(30);
    EXPECT_EQ(Take(), told);
    EXPECT_EQ(Burdens(follower), "") << told;
    EXPECT_FALSE(AttrManager::IsDead(follower));
  }
}

// A leader and a follower are held for two causes at once. The test tries every pair of causes, every way to end them,
// and several moments for that end.
TEST_F(BandTest, FollowersComeBackWholeHoweverTheirCausesEnd) {
  Lua("link {gatherTime = 200} bullet(3, 'MonsterForwardBindFollower', {speed = 1, totalTime = 300})");
  const int tiring = Row("SoldierTired", "tiredTime = 300");
  // The causes 0 to 3 are indexes into this array. Link, tiredness and bullet follow as 4 to 6 and
  // are started in their own ways.
  const int buffs[] = {Row("RushFormationTriangle", "soldierGatherTime = 100, totalTime = 200, speed = 1"),
                       Row("HeroSkillShieldSoldier", "totalTime = 300, speed = 1"),
                       Row("HeroSkillLightingSoldier", "radius = 3"),
                       Row("AttractAndHide", "attractTime = 50, targetType = 2, unitTypes = 16")};
  constexpr int Linked = 4, Tired = 5, Shot = 6, Causes = 7;
  struct Scene {
    Fighter &leader, &follower, &unit;
  };
  using End = void (*)(const Scene&);
  // The first entry does nothing and lets the causes run out by themselves.
  const End ends[] = {
      [](const Scene&) {},
      [](const Scene& scene) { BuffManager::ClearAllBuffs(scene.leader); },
      [](const Scene& scene) { Battle::GetInstance().RemoveCharacter(scene.leader); },
      [](const Scene& scene) { AttrManager::KillEntity(scene.follower, true, 0); },
      [](const Scene& scene) { Battle::GetInstance().RemoveCharacter(scene.follower); },
      [](const Scene& scene) { Battle::GetInstance().RemoveCharacter(scene.unit); },
      [](const Scene&) { SkillManager::ClearAllHandsOffSkill(); },
      [](const Scene&) { BulletManager::ClearAllBullets(); },
      [](const Scene&) { Battle::GetInstance().Clear(); },
  };
  // 49 pairs, 9 ends and 5 moments make 2205 scenes. A pair may also name the same cause twice.
  for (int pair = 0; pair < Causes * Causes; ++pair)
    for (size_t end = 0; end < std::size(ends); ++end)
      // 2: in frame 2, -2: within the follower's second change of NoSkill.
      for (const int moment : {2, 5, -1, -2, -3}) {
        SCOPED_TRACE(fmt::format("causes {} {}, end {}, moment {}", pair / Causes, pair % Causes, end, moment));
        // An end can take characters out of the battle in the middle of a scene, so the loop asks
        // these before it starts the next cause.
        const Ref<Fighter> leader = &Hero(), follower = &Follower({1, 0, 1}), unit = &Follower({});
        const Scene scene{*leader, *follower, *unit};
        CharacterOf(*follower).AddCharacterComponent<AssetComponent>();
        AddHeroBlackboard(*leader).AddQuilbit(*follower);
        leader->blackboard->AddSummonMember(*follower);
        AddScript(*leader, "Leader");
        Lua(fmt::format("unit = {}", unit->CharacterID));
        // Has to be in place first, because it is what turns the Tired cause from a death into a
        // rest.
        BuffManager::AddBuff(*follower, tiring);
        BulletExtraParamsMonsterForwardBindFollower carried;
        carried.follower = follower.Get();
        int changes = 0;
        follower->attrComponent.Get()->AddAttrChangedFunction(static_cast<int>(AttrType::NoSkill), [&] {
          // `changes` counts down from 0, so -2 is met at the second change. Positive moments
          // never match here and are handled in the frame loop instead.
          if (--changes == moment) ends[end](scene);
        });
        for (const int cause : {pair / Causes, pair % Causes}) {
          if (!leader || !follower) break;
          if (cause == Linked)
            SkillManager::CastHandsOffSkill(*leader, 1, {}, Forward, {}, 0);
          else if (cause == Tired)
            AttrManager::KillEntity(*follower, false, 0);
          else if (cause == Shot)
            Fire(*leader, 3, {.castForward = Forward, .extraBulletParams = &carried});
          else
            BuffManager::AddBuff(*leader, buffs[cause]);
        }
        for (int i = 1; i <= 8; ++i) {
          Frame();
          if (i == moment) ends[end](scene);
        }
        // Puts the counter below the negative moments, so that the changes during the cleanup
        // cannot set off the end again.
        changes = -100;
        if (leader) {
          BuffManager::ClearAllBuffs(*leader);
          // A linked team is held until its unit goes, so the unit is destroyed before the
          // counters are compared.
          CharacterManager::DestroyCharacter(*unit);
          Frame(8);
          ASSERT_EQ(Burdens(*leader) + Burdens(*follower), "");
          for (Fighter* one : {&*leader, &*follower}) CharacterManager::DestroyCharacter(*one);
        }
        // Also holds when the leader is gone: no cast may stay behind in the battle.
        ASSERT_TRUE(battle().fightBattleComponent.skillDatas.empty());
      }
}

}  // namespace
}  // namespace Mordane
