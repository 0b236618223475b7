#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/kits/leopard/Events.h"
#include "mordane/math/Ratio.h"
#include "shared/FightStory.h"
#include "shared/LeopardFixture.h"

namespace Mordane {
namespace {

// Flights

class LeopardArrowTest : public LeopardFixture {
 protected:
  void SetUp() override {
    LeopardFixture::SetUp();
    GiveQuiver(20);
    NoteEvent<FightEventArgsHeroLeopardArrowDropRequest>(hero, "drop");
    NoteEvent<FightEventArgsHeroLeopardArrowDependOrDropRequest>(hero, "stick");
    NoteEvent<FightEventArgsHeroLeopardArrowDestroyNotify>(hero, "gone");
    NoteEvent<FightEventArgsBulletBlocked>(hero, "blocked");
    NoteEvent<FightEventArgsBulletReflect>(hero, "reflect");
  }
};

TEST_F(LeopardArrowTest, SticksDropsOrIsBlocked) {
  const struct {
    const char* columns;
    int block;
    const char* course;
    float z;
  } cases[] = {
      {"", 0, "hit3 stick3 gone3", 1.2f},
      {"", 1, "hit3 stick3 gone3", 1.2f},
      {"isOpenCross = true, collideInterval = 1000", 0, "hit3 drop10 gone10", 5},
      {"isOpenCross = true, collideInterval = 50", 0, "hit3 hit7 drop10 gone10", 5},
      {"isOpenCross = true", 1, "hit3 blocked3 drop3 gone3", 1.2f},
      {"collideUnitTypes = Mordane.CharacterType.Hero", 1, "blocked3 drop3 gone3", 1.2f},
  };
  int id = 20;
  for (const auto& [columns, block, course, z] : cases) {
    SCOPED_TRACE(columns);
    Lua(fmt::format("arrow({}, 'Common', {{{}}})", ++id, columns));
    Fighter& monster = Monster({0, 0, 2.2f}, {{AttrType::BulletBlock, block}});
    frame = 0;
    const BulletData& arrow = Arrow(id);
    Frame(12);
    EXPECT_EQ(Take(), course);
    EXPECT_NEAR(arrow.position.z, z, 0.01f);
    Leave(monster);
  }
}

TEST_F(LeopardArrowTest, BouncesInSilenceWhenABuffLetsIt) {
  Give("ArrowSpecialCorrect", "isOpenReflect = true");
  Give("ArrowKebabCorrect", "isOpenReflect = true");
  const Fighter& mirror = Monster({0, 0, 2.2f}, {{AttrType::BulletReflectEntityCollide, 1}});
  for (const int id : {Special, Skewer}) {
    frame = 0;
    const BulletData& arrow = Arrow(id);
    Frame(10);
    EXPECT_EQ(Take(), "drop10 gone10");
    EXPECT_NEAR(arrow.position.z, 1.2f - 3.5f, 0.01f);
  }
  EXPECT_EQ(LostHP(mirror), 0);
}

TEST_F(LeopardArrowTest, TheBoomShowsItsHitAfterTheDamageAndTheSpecialArrowBefore) {
  AddTimeline(7, "Empty@3");
  Lua("arrow(21, 'Boom', {collideExpID = 7}) arrow(22, 'Special', {collideExpID = 7})");
  Monster({0, 0, 2.2f});
  // Timelines are numbered in the order of their start.
  const auto play = [] { return TimelineManager::PlayTimeline(7, TimelineData::Create()); };
  int atDamage = 0;
  FightEventManager::RegisterEntityEvent(hero, [&](FightEventArgsDamage&) { atDamage = play(); });
  for (const int id : {21, 22}) {
    const int before = play();
    Arrow(id);
    Frame(3);
    EXPECT_EQ(atDamage, before + (id == 21 ? 1 : 2));
    EXPECT_EQ(play(), before + 3);
  }
}

TEST_F(LeopardArrowTest, TheSkewerHurtsEachOnceAndMoreWithEach) {
  Give("ArrowKebabCrossDamageCorrect", "extraCrossDamageRatio = 1000, crossDamageMaxStackCount = 3");
  Give("ArrowKebabFlyEnd", "targetCountGTE = 4, effectConfs = {effect('four')}");
  Give("ArrowKebabFlyEnd", "targetCountGTE = 5, effectConfs = {effect('five')}");
  std::vector<Fighter*> row;
  for (const float z : {1.2f, 1.4f, 3.2f, 4.2f}) row.push_back(&Monster({0, 0, z}));
  Arrow(Skewer);
  Frame(12);
  EXPECT_EQ(Take(), "drop10 four10 gone10");
  ExpectNear(lastTargetPosition, {0, 0, 5});
  const int ratios[] = {1000, 2000, 3000, 3000};
  for (size_t i = 0; i < row.size(); ++i) EXPECT_EQ(LostHP(*row[i]), RaisedBy(1000, ratios[i])) << i;
}

TEST_F(LeopardArrowTest, TheSkewerDragsAlongUpToAWall) {
  Lua("buff(9, 'BeatBackFlash', {}) arrow(21, 'Kebab', {kebabBuffID = 9})");
  const Fighter& dragged = Monster({0, 0, 1.2f});
  Monster({0, 0, 4.2f}, {{AttrType::BulletBlock, 1}, {AttrType::NoDisplacement, 1}});
  Arrow(21);
  Frame(10);
  EXPECT_EQ(Take(), "blocked7 drop7 gone7");
  EXPECT_NEAR(dragged.GetPosition().z, 4.2f, 0.01f);
  EXPECT_EQ(LostHP(dragged), 1000);
}

TEST_F(LeopardArrowTest, TheSpecialArrowSeeksMarksAndTakesThem) {
  Lua("arrow(21, 'Special', {turnAngle = 180, filterConf = near, totalTime = 3000})");
  Give("ArrowSpecialCorrect", "isOpenSearchTarget = true");
  Monster({-3, 0, 0});
  Fighter &left = Monster({-6, 0, 6}), &right = Monster({9, 0, 9});
  for (Fighter* marked : {&left, &right, &right}) BuffManager::AddBuff(*marked, Mark);

  const BulletData& arrow = Arrow(21);
  Frame();
  EXPECT_NEAR(FightMathUtils::Angle2DSigned(Forward, arrow.GetForward()), 9, 0.01f);
  BuffManager::RemoveBuffByID(left, Mark, false);
  Frame();
  EXPECT_NEAR(FightMathUtils::Angle2DSigned(Forward, arrow.GetForward()), 0, 0.05f);
  Frame(40);
  EXPECT_EQ(LostHP(right), 1000);
  EXPECT_EQ(AttrOf(right, AttrType::HeroLeopardArrowMark), 0);

  Give("ArrowSpecialCorrect", "isOpenBulletMarkKeep = true");
  BuffManager::AddBuff(right, Mark);
  Arrow(21);
  Frame(40);
  EXPECT_EQ(LostHP(right), 2000);
  EXPECT_EQ(AttrOf(right, AttrType::HeroLeopardArrowMark), 1);
}

TEST_F(LeopardArrowTest, AReturningArrowWaitsPassesWallsAndIsCaught) {
  Lua("arrow(21, 'Recycle', {delayRandomTime = 400, catchDistance = 0.5, collideInterval = 1000})");
  FightEventManager::RegisterEntityEvent(hero, [](FightEventArgsHeroLeopardArrowRecycleCollide& args) {
    Note(fmt::format("count={}@", args.collideCount));
  });
  const Fighter &host = Monster({0, 0, 12}), &wall = Monster({0, 0, 4}, {{AttrType::BulletBlock, 1}});
  const int delay = Random(battle().fightBattleComponent.randomGenerator).Range(0, 400);
  const BulletData& arrow = Arrow(21, {.castPosition = {0, 0, 12}, .targetGID = host.CharacterID});
  EXPECT_EQ(Arrows(), 20);
  Frame(8);
  EXPECT_NEAR(arrow.position.z, 12 - static_cast<float>(400 - delay) / 100, 0.001f);
  Frame(30);
  EXPECT_EQ(Take(), fmt::format("count=1@{0} gone{0}", (delay + 1050 + 49) / 50));
  EXPECT_NEAR(arrow.position.z, 1.5f, 0.001f);
  EXPECT_EQ(LostHP(host), 0);
  EXPECT_EQ(LostHP(wall), 1200);  // hit in the back
}

TEST_F(LeopardArrowTest, AReturningArrowShowsItsElementOnItsHitsButNotWhereItIsCaught) {
  AddTimeline(7, "Empty@300");
  Lua("arrow(21, 'Recycle', {collideInterval = 1000, collideExpID = 7, finishExpID = 7})");
  Monster({0, 0, 3});
  BulletManager::AddBullet(21, RoleSnapshot(hero), 0, 3, {.castPosition = {0, 0, 5}});
  Frame(10);
  std::vector<int> elements;
  for (const Timeline::Timeline* timeline : RunningTimelines())
    elements.push_back(timeline->data->GetEffectGroupIndex());
  EXPECT_EQ(elements, (std::vector{2, 0}));
}

TEST_F(LeopardArrowTest, AllFlyOnWhenTheyHaveStruckAShot) {
  AttrManager::SetAttr(hero, AttrType::BulletDestroyBulletCollide, 1);
  Fighter& enemy = Monster({9, 0, 0});
  Lua("bullet(9, 'MonsterForwardCommon', {totalTime = 5000, isOpenBeDestroy = true})");
  for (const int id : {Common, Skewer, Boom, Recycle, Special}) {
    SCOPED_TRACE(id);
    const Ref<BulletData> other =
        BulletManager::GetBulletData(Fire(enemy, 9, {.castPosition = {0, 0, 5}, .castForward = Forward}));
    const BulletData& arrow = Arrow(id, {.castPosition = {0, 0, 7}, .castForward = -Forward});
    Frame(5);
    EXPECT_TRUE(other->isStop);
    EXPECT_FALSE(arrow.isStop);
    Frame(10);
  }
}

TEST_F(LeopardArrowTest, AllVanishWhenTheLeopardLeaves) {
  Lua("arrow(21, 'Recycle', {delayRandomTime = -5})");
  const BulletData &out = Arrow(Special), &back = Arrow(21, {.castPosition = {9, 0, 0}});
  Leave(hero);
  EXPECT_TRUE(out.isStop);
  EXPECT_EQ(Fire(hero, Common), 0);
  Frame();
  EXPECT_TRUE(back.isStop);
}

TEST_F(LeopardArrowTest, RetiredKindsCanBeFilledButDontFly) {
  Lua(R"(bullet(21, 'HeroLeopardArrow', {kebabExpID = 'skewer', returnTrailTime = 0.5})
         bullet(22, 'HeroLeopardSpecialAttack', {turnAngle = 90, finishExpID = 1}))");
  for (const int id : {21, 22}) {
    EXPECT_EQ(BulletManager::GetBulletConf(id)->flyConf->flyType, id == 21 ? 1001 : 1000);
    EXPECT_EQ(Fire(hero, id), 0);
  }
}

// The quiver

using LeopardQuiverTest = LeopardFixture;

TEST_F(LeopardQuiverTest, ItsSizeFollowsItsBuffs) {
  EXPECT_EQ(Fire(hero, Common), 0);
  GiveQuiver(0);
  EXPECT_EQ(Arrows(), 1);
  const int more = Give("BaseCorrect", "arrowExtraMaxCount = 3");
  BulletManager::Stop(Arrow(Common));
  const BulletData& arrow = Arrow(Common);
  EXPECT_EQ(Arrows(), 2);
  BuffManager::RemoveBuffByID(hero, more, false);
  EXPECT_EQ(Arrows(), 0);
  EXPECT_EQ(Fire(hero, Common), 0);
  BuffManager::RemoveBuffByID(hero, Quiver, false);
  EXPECT_TRUE(arrow.isStop);
  EXPECT_EQ(AttrOf(hero, AttrType::HeroLeopardArrowMaxCount), 0);
}

TEST_F(LeopardQuiverTest, AnEmptyOneReloadsAndCallsAllArrowsBack) {
  GiveQuiver(4,
             "arrowResetDelayTime = 100, arrowResetTotalTime = 120, arrowRecycleBulletID = 1, "
             "arrowRecycleBulletHeight = 2");
  Give("ArrowTargetDependBeRecycled", "damageConf = strike, recycleDamageRatio = 5000");
  NoteEvent<FightEventArgsHeroLeopardArrowRecycleFinish>(hero, "full");
  const Fighter& monster = Monster({0, 0, 2.2f});
  Arrow(Special), Arrow(Special), Arrow(Common, {.castForward = Right});
  Frame(10);
  EXPECT_EQ(StuckIn(monster), 2);
  Arrow(Common, {.castForward = -Forward});
  Frame(2);
  EXPECT_EQ(AttrOf(hero, AttrType::NoCommonAttack) + AttrOf(hero, AttrType::NoSpecialAttack) +
                AttrOf(hero, AttrType::NoRushAttack),
            3);
  Frame(3);
  ExpectTold("(70,120)(20,120)(0,120)");
  EXPECT_EQ(Take(), "shot15 shot15 shot15 shot15 full15");
  ASSERT_EQ(shots.size(), 4u);
  EXPECT_LT(shots[0].castPosition.z, -1.9f);
  ExpectNear(shots[1].castPosition, {5, 2, 0});
  ExpectNear(shots[1].castForward, -Right);
  EXPECT_EQ(shots[3].targetGID, monster.CharacterID);
  EXPECT_EQ(LostHP(monster), 2000 + 1500);
  EXPECT_EQ(StuckIn(monster), 0);
  EXPECT_EQ(Arrows(), 4);
  EXPECT_EQ(AttrOf(hero, AttrType::NoCommonAttack), 0);
}

TEST_F(LeopardQuiverTest, ALevelsEndRefillsItButCallsNoReloadOff) {
  AddTimeline(7, "Empty@300");
  GiveQuiver(2, "arrowResetDelayTime = 1000, arrowDropExpID = 7");
  NoteEvent<FightEventArgsHeroLeopardArrowRecycleFinish>(hero, "full");
  const Fighter& monster = Monster({0, 0, 2.2f});
  Arrow(Special), Arrow(Common, {.castForward = Right});
  const int picture = TimelineManager::PlayTimeline(7, TimelineData::Create()) + 1;
  Frame(10);
  EXPECT_TRUE(TimelineManager::GetTimeline(picture));
  Ask<FightEventArgsLevelLeave>(hero);
  EXPECT_EQ(Arrows(), 2);
  EXPECT_EQ(StuckIn(monster), 0);
  Frame(15);
  EXPECT_FALSE(TimelineManager::GetTimeline(picture));
  EXPECT_EQ(Take(), "full21");
}

TEST_F(LeopardQuiverTest, DroppedArrowsJumpAtWhoCanHoldThem) {
  GiveQuiver(5, "arrowDropDependDistance = 3");
  Give("BaseCorrect", "isOpenArrowDropDepend = true");
  Give("ArrowDependEffect", "isDropDepend = true, effectConfs = {effect('jumped')}");
  Give("ArrowDependEffect", "effectConfs = {effect('stuck')}");
  const Fighter& immune = Monster({0, 0, 2.2f}, {{AttrType::NoDebuff, 1}});
  Fighter& other = Monster({4, 0, 0});
  Arrow(Special);
  Frame(7);
  EXPECT_EQ(Take(), "");
  other.SetPosition({2.2f, 0, 0});
  Frame(3);
  Arrow(Special, {.castForward = Right});
  Frame(3);
  EXPECT_EQ(Take(), "jumped9 stuck9 stuck13");
  EXPECT_EQ(StuckIn(immune), 0);
  EXPECT_EQ(StuckIn(other), 2);
  EXPECT_EQ(Arrows(), 3);
}

TEST_F(LeopardQuiverTest, AnArrowThatDropsRightAfterAClearJumpsInTheOldRhythm) {
  GiveQuiver(5, "isOpenArrowDropDepend = true, arrowDropDependDistance = 3");
  Give("ArrowDependEffect", "isDropDepend = true, effectConfs = {effect('jumped')}");
  const auto drop = [this](const Vector3& position) {
    FightEventManager::InvokeEntityEvent(
        hero, FightEventArgsHeroLeopardArrowDropRequest{
                  .bulletGID = Arrow(Special).gid, .bulletPosition = position, .bulletForward = Forward});
  };
  Monster({9, 0, 0});
  drop({});
  Frame();
  Ask<FightEventArgsLevelLeave>(hero);
  drop({7, 0, 0});
  Frame(4);
  EXPECT_EQ(Take(), "jumped3");
}

TEST_F(LeopardQuiverTest, ArrowsBurstOutOfAnEnemyAndSpareIt) {
  GiveQuiver(5, "isOpenArrowDependBoom = true, arrowDependBoomStack = 4");
  const Fighter& host = Monster({0, 0, 2.2f});
  const Fighter* around[] = {&Monster({3, 0, 2.2f}), &Monster({-3, 0, 2.2f}), &Monster({0, 0, 5.2f})};
  for (int i = 0; i < 4; ++i) Arrow(Special);
  Frame(15);
  EXPECT_EQ(LostHP(host), 4000);
  EXPECT_EQ(StuckIn(host), 0);
  for (const Fighter* one : around) EXPECT_EQ(StuckIn(*one), 1);
  EXPECT_EQ(Arrows(), 1);
}

TEST(LeopardStuckArrowTest, EachIsSeenUntilTheyFall) {
  FightStory fight("~HeroLeopardArrowDepend {expID = 1}", "replaceType = 4");
  const std::string_view story = "add, timelines: 1, add, timelines: 2, remove, timelines: 0";
  EXPECT_EQ(fight.Play(story), story);
}

TEST_F(LeopardQuiverTest, StuckArrowsFallOnlyWhenTheirBuffWasTheLeopardsOwn) {
  GiveQuiver(5);
  NoteEvent<FightEventArgsHeroLeopardArrowDependBeRecycledTarget>(hero, "freed");
  Fighter& monster = Monster({0, 0, 2.2f});
  Arrow(Special);
  Frame(3);
  BuffManager::RemoveBuffByID(monster, Stuck, false);
  EXPECT_EQ(Take(), "");
  BuffManager::AddBuff(monster, Stuck, RoleSnapshot(hero));
  BuffManager::RemoveBuffByID(monster, Stuck, false);
  EXPECT_EQ(Take(), "freed3");
  EXPECT_EQ(Arrows(), 4);
}

// The quiver is removed while an event about its arrows is being handled: in round 1 at the first event, in round 2 at
// the second, and so on.
TEST_F(LeopardQuiverTest, ItLeavesNothingBehindWheneverItEnds) {
  GiveQuiver(3,
             "isOpenArrowDropDepend = true, isOpenArrowDependBoom = true, arrowDependBoomStack = 2, "
             "arrowResetDelayTime = 900, arrowResetTotalTime = 100");
  BuffManager::RemoveBuffByID(hero, Quiver, false);
  const Fighter& monster = Monster({0, 0, 2.2f}, {{AttrType::MaxHP, 1000000}});
  int left = 0;
  const auto hear = [&] {
    if (--left == 0) BuffManager::RemoveBuffByID(hero, Quiver, false);
  };
  FightEventManager::RegisterEntityEvent(hero, [&](FightEventArgsHeroLeopardArrowCountChange&) { hear(); });
  FightEventManager::RegisterEntityEvent(hero, [&](FightEventArgsHeroLeopardArrowDependTarget&) { hear(); });
  FightEventManager::RegisterEntityEvent(hero, [&](FightEventArgsHeroLeopardArrowDependBeRecycledTarget&) { hear(); });
  for (int notice = 1; notice <= 13; ++notice) {
    SCOPED_TRACE(notice);
    left = notice;
    BuffManager::AddBuff(hero, Quiver);
    for (const Vector3& way : {Right, Right, Forward}) Fire(hero, Special, {.castForward = way});
    Frame(40);
    ASSERT_LE(left, 0);
    EXPECT_EQ(Arrows() + AttrOf(hero, AttrType::HeroLeopardArrowMaxCount), 0);
    EXPECT_EQ(AttrOf(hero, AttrType::NoCommonAttack), 0);
    EXPECT_EQ(StuckIn(monster), 0);
  }
}

// Buffs that count arrows

using LeopardBuffTest = LeopardFixture;

TEST_F(LeopardBuffTest, EffectsFireForEachMultipleOfStuckArrows) {
  Give("ArrowDependCountChange", "triggerPerDependCount = 3, effectConfs = {effect('x')}");
  Give("ArrowDependCountChange", "triggerPerDependCount = 0, effectConfs = {effect('never')}");
  Fighter& monster = Monster();
  const std::tuple<int, int, const char*> cases[] = {{2, 3, "x0"}, {2, 7, "x0 x0"}, {3, 5, ""}, {7, 2, ""}};
  for (const auto& [from, to, fired] : cases) {
    Ask(hero,
        FightEventArgsHeroLeopardArrowDependCountChangeTarget{.target = monster, .oldCount = from, .newCount = to});
    EXPECT_EQ(Take(), fired) << from << " to " << to;
  }
}

TEST_F(LeopardBuffTest, StrikesGainFromTheArrowsInTheirTarget) {
  Lua("skill(1, 'HeroCommon', {}) skill(2, 'HeroCommon', {}, {skillType = 3})");
  Give("DamageResultCorrect", "dependMaxcount = 3, damageRatioPerDependCount = 1000");
  Give("SkillDamage", "skillTypes = {2}, targetArrowDependCountGTE = 2, effectConfs = {effect('x')}");
  const struct {
    int stuck, skill;
    DamageSourceType source;
    int damage;
    const char* fired;
  } cases[] = {
      {0, 1, DamageSourceType::Skill, 1000, ""},    {1, 1, DamageSourceType::Skill, 1100, ""},
      {2, 1, DamageSourceType::Bullet, 1200, "x0"}, {5, 2, DamageSourceType::Bullet, 1300, ""},
      {2, 1, DamageSourceType::Buff, 1000, ""},     {2, 0, DamageSourceType::Bullet, 1000, ""},
  };
  for (const auto& [stuck, skill, source, damage, fired] : cases) {
    Fighter& monster = Monster();
    for (int i = 0; i < stuck; ++i) BuffManager::AddBuff(monster, Stuck);
    DamageManager::OnSingleDamage(RoleSnapshot(hero), monster, DamageResultType::Common, false, 1000, 0,
                                  {.damageSourceType = source, .skillID = skill}, false);
    EXPECT_EQ(LostHP(monster), damage) << stuck;
    EXPECT_EQ(Take(), fired) << stuck;
  }
}

TEST_F(LeopardBuffTest, HitsOfReturningArrowsCountForATimeAfterTheReload) {
  Give("ArrowRecycleCalculate", "totalTime = 200, targetCountGTE = 3, effectConfs = {effect('x')}");
  const auto hit = [&](int count) { Ask(hero, FightEventArgsHeroLeopardArrowRecycleCollide{.collideCount = count}); };
  for (const int second : {1, 0}) {
    hit(5);
    Ask<FightEventArgsHeroLeopardArrowRecycleFinish>(hero);
    hit(2);
    Frame(2);
    Ask<FightEventArgsHeroLeopardArrowRecycleFinish>(hero);
    hit(second);
    Frame(4);
  }
  EXPECT_EQ(Take(), "x4");
}

}  // namespace
}  // namespace Mordane
