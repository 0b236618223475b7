#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/kits/monsters/BindFollower.h"
#include "mordane/resources/CurveManager.h"
#include "shared/BuffFixture.h"

namespace Mordane {
namespace {

using enum AttrType;

// The shots of monsters, and those of heroes and followers that fly like them. The hero stands at z -10.
class MonsterShotTest : public BuffFixture {
 protected:
  // Fires a new kind of shot and restarts the frame count.
  Ref<BulletData> Shoot(Fighter& caster, std::string_view kind, std::string_view columns,
                        BulletParams shot = {.castForward = Forward}) {
    frame = 0;
    return BulletManager::GetBulletData(Fire(caster, NewRow("bullet", kind, columns), shot));
  }
  // Shoots at the hero. The shot arrives in frame 7.
  Ref<BulletData> ShootHero(std::string_view columns) {
    return Shoot(
        monster, "MonsterForwardCommon",
        fmt::format(
            "speed = 10, totalTime = 1000, beReboundSpeed = 40, beReboundTotalTime = 1000, collideEffectConfs = "
            "{{effect('hit', 10000)}},"
            "finishEffectConfs = {{effect('finish')}}, beReboundCollideEffectConfs = {{effect('back', 10000)}}, {}",
            columns),
        {.castPosition = {0, 0, -5.7f}, .castForward = -Forward});
  }
  void NoteShots(Fighter& who) {
    NoteEvent<FightEventArgsBulletCollide>(who, "collided");
    NoteEvent<FightEventArgsBulletBlocked>(who, "blocked");
    NoteEvent<FightEventArgsBulletReflect>(who, "reflected");
    NoteEvent<FightEventArgsBulletFlyFinished>(who, "finished");
    NoteEvent<FightEventArgsBulletRebound>(who, "turned");
  }
  Fighter& Wall(const Vector3& position, AttrType block) {
    return AddFighter(FightCampType::Neutral, FightUnitType::Wall, position, {{block, 1}});
  }

  Fighter& monster = Monster({0, 0, -2}, {{Atk, 300}});
};

TEST_F(MonsterShotTest, CurvesEndOnTheTargetInTheirTimeOrAtTheirSpeed) {
  CurveManager::Initialize(*FromJson<Ref<CommonCurveAsset>>(R"({"CurveDatas": [
      {"ID": 2, "Curve": {"keys": [[0, 0, 2.5, 2.5], [1, 2.5, 2.5, 2.5]]}},
      {"ID": 3, "Curve": {"keys": [[0, 0, 8, 8], [1, 0, -8, -8]]}}]})",
                                                            "curves"));
  const Vector3 start{0, 1, 0}, target{3, 0, 4};
  const struct {
    const char *kind, *curve;
    Vector3 target, halfWay, end;
    int halfFrames;
    const char* course;
  } cases[] = {
      {"HeroTargetFixedTime", "curveZ = 1, totalTime = 1000", target, {1.5f, 2.5f, 2}, target, 10, "land20 finished20"},
      {"SoldierTargetFixedTime",
       "curveZ = 1, totalTime = 1000",
       target,
       {1.5f, 2.5f, 2},
       target,
       10,
       "land20 finished20"},
      {"MonsterTargetFixedTime", "curveZ = 1, totalTime = 1000", {}, {0, 2.5f, 0}, {}, 10, "land20"},
      {"MonsterTargetFixedSpeed",
       "curveZ = 2, totalTime = 1000, distance = 2.5",
       target,
       {1.5f, 4.5f, 2},
       target,
       20,
       "land40"},
      {"MonsterTargetFixedSpeed", "curveZ = 2, totalTime = 1000", target, start, start, 1, "land1"},
      {"HeroTargetFixedTime", "curveZ = 1", target, start, start, 1, "land1 finished1"},
  };
  NoteShots(hero);
  for (const auto& one : cases) {
    SCOPED_TRACE(fmt::format("{}: {}", one.kind, one.curve));
    const auto shot = Shoot(
        hero, one.kind, fmt::format("curve = {{curveY = 3, {}}}, finishEffectConfs = {{effect('land')}}", one.curve),
        {.castPosition = start, .targetPosition = one.target});
    Frame(one.halfFrames);
    ExpectNear(shot->position, one.halfWay);
    Frame(one.halfFrames);
    ExpectNear(lastTargetPosition, one.end);
    EXPECT_EQ(Take(), one.course);
  }
}

TEST_F(MonsterShotTest, ALandingIsShownFacingDownAndToldFacingTheThrow) {
  AddTimeline(7, "Empty@30");
  Vector3 told;
  FightEventManager::RegisterEntityEvent(hero, [&](FightEventArgsBulletFlyFinished& args) { told = args.forward; });
  Shoot(hero, "HeroTargetFixedTime", "curve = {curveZ = 1, totalTime = 1000}, finishExpID = 7",
        {.castPosition = {0, 4, 0}, .targetPosition = {3, 0, 0}});
  Frame(20);
  ExpectNear(told, Right);
  ASSERT_EQ(RunningTimelines().size(), 1u);
  ExpectNear(RunningTimelines()[0]->data->direction, {0.6f, -0.8f, 0});
}

TEST_F(MonsterShotTest, AStruckShotTurnsBackOrIsDestroyedAsItsRowAllows) {
  const struct {
    const char* columns;
    bool isDestroy, isRebound;
    const char* course;
  } cases[] = {
      {"isOpenBeDestroy = true, isOpenBeRebound = true", true, true, "turned2 back4"},
      {"isOpenBeDestroy = true, isOpenBeRebound = true", true, false, ""},
      {"isOpenBeDestroy = true", true, true, ""},
      {"isOpenBeDestroy = true", false, true, "hit7 finish7"},
      {"isOpenBeRebound = true, beReboundCollideUnitTypes = 1", false, true, "turned2"},
  };
  NoteShots(hero);
  NoteShots(monster);
  for (const auto& [columns, isDestroy, isRebound, course] : cases) {
    const auto shot = ShootHero(columns);
    Frame(2);
    BulletManager::CheckBeReboundDamage(*shot, RoleSnapshot(hero), isDestroy, isRebound);
    Frame(21);
    EXPECT_EQ(Take(), course) << columns;
    EXPECT_TRUE(shot->isStop);
  }
  EXPECT_EQ(HPOf(monster), 4000) << "with the attack of the one who turned it";
}

TEST_F(MonsterShotTest, AShotThatNobodyLooksForIsStillTurnedByOneThatItRunsInto) {
  AttrManager::ModifyAttr(hero, BulletReboundBulletCollide, 1);
  NoteShots(hero);
  Shoot(hero, "HeroForwardTimeInterval", "totalTime = 5000", {.castPosition = {0, 0, -8}, .castForward = Forward});
  ShootHero("isOpenBeRebound = true");
  Frame(10);
  EXPECT_EQ(Take(), "turned3 finished3 back5");
}

TEST_F(MonsterShotTest, AFighterWhoReboundsIsNotHit) {
  AttrManager::ModifyAttr(hero, BulletReboundEntityCollide, 1);
  NoteShots(hero);
  ShootHero("isOpenBeRebound = true, collideUnitTypes = 64");
  Frame(20);
  EXPECT_EQ(Take(), "turned7 back10");
  const auto orphan = ShootHero("isOpenBeRebound = true");
  Leave(monster);
  Frame(7);
  EXPECT_EQ(Take(), "");
  EXPECT_TRUE(orphan->isStop);
}

TEST_F(MonsterShotTest, AShotThatItsOwnHitTurnsBackStillFinishesThereUnlessItCrosses) {
  Ref<BulletData> shot;
  FightEventManager::RegisterEntityEvent(hero, [&](FightEventArgsHPRatioChange&) {
    BulletManager::CheckBeReboundDamage(*shot, RoleSnapshot(hero), false, true);
  });
  for (const auto& [cross, course] : {std::pair{"false", "hit7 finish7"}, {"true", "hit7 back10"}}) {
    shot = ShootHero(fmt::format("isOpenBeRebound = true, isOpenCross = {}", cross));
    Frame(20);
    EXPECT_EQ(Take(), course);
    EXPECT_EQ(shot->casterSnapshot.gid, monster.CharacterID);
  }
}

TEST_F(MonsterShotTest, OnlyHeroesAndFollowersHearOfTheirShots) {
  Monster({0, 0, 2});
  Wall({0, 0, 4}, BulletBlock);
  NoteShots(hero);
  const char* const told = "hit3 collided3 finish7 finished7 blocked7";
  const std::pair<const char*, const char*> cases[] = {{"HeroForwardTimeInterval", told},
                                                       {"HeroForwardTrackTarget", told},
                                                       {"SoldierForwardCommon", told},
                                                       {"MonsterForwardCommon", "hit3 finish7"},
                                                       {"MonsterForwardReflect", "hit3 finish7"},
                                                       {"MonsterForwardTrackTarget", "hit3 finish7"}};
  for (const auto& [kind, course] : cases) {
    Shoot(hero, kind,
          fmt::format("speed = 10, totalTime = 1000, isOpenCross = true, collideInterval = 900, collideUnitTypes = {},"
                      "collideEffectConfs = {{effect('hit')}}, finishEffectConfs = {{effect('finish')}}",
                      static_cast<int64_t>(FightUnitType::Monster)),
          {.castPosition = {0, 0, -0.1f}, .castForward = Forward});
    Frame(9);
    EXPECT_EQ(Take(), course) << kind;
  }
}

TEST_F(MonsterShotTest, PeriodicEffectsKeepWhatIsLeftOfTheirTime) {
  const std::array<const char*, 3> cases[] = {
      {"HeroForwardTimeInterval", "timeInterval = 120", "x3 x5 x8 x10"},
      {"HeroForwardTimeInterval", "totalTime = 120", "x1 x2 x3"},
      {"MonsterForwardReflect", "timeInterval = 250, isOpenTimeInterval = true", "x5 x10"},
      {"MonsterForwardReflect", "timeInterval = 250", ""},
  };
  for (const auto& [kind, columns, course] : cases) {
    Shoot(hero, kind, fmt::format("totalTime = 500, timeIntervalEffectConfs = {{effect('x')}}, {}", columns));
    Frame(12);
    EXPECT_EQ(Take(), course) << kind << ": " << columns;
  }
}

TEST_F(MonsterShotTest, ATrackingShotTurnsNoFasterThanItsRowAllows) {
  const std::tuple<const char*, const char*, float> cases[] = {
      {"HeroForwardTrackTarget", "filterConf = near, isOpenSearchTarget = true", 18},
      {"HeroForwardTrackTarget", "filterConf = near", 0},
      {"MonsterForwardTrackTarget", "filterConf = near", 18},
      {"MonsterForwardTrackTarget", "", 0},
  };
  for (const auto& [kind, columns, turn] : cases) {
    const auto shot = Shoot(hero, kind, fmt::format("totalTime = 100, turnAngle = 180, {}", columns));
    Frame(2);
    EXPECT_NEAR(FightMathUtils::Angle2DSigned(Forward, shot->GetForward()), turn, 0.01f) << kind << ": " << columns;
  }
}

TEST_F(MonsterShotTest, ATrackingShotKeepsItsTargetUntilThatOneIsDead) {
  const auto shot = Shoot(hero, "MonsterForwardTrackTarget", "totalTime = 900, turnAngle = 9000, filterConf = near");
  Frame();
  Monster({1.5f, 0, 0});
  Frame();
  ExpectNear(shot->GetForward(), -Forward, 0.001f);
  AttrManager::KillEntity(monster, true, 0);
  Frame();
  ExpectNear(shot->GetForward(), Right, 0.001f);
}

TEST_F(MonsterShotTest, ACarriedFollowerIsPutDownHoweverItsShotEnds) {
  Fighter& follower = Follower({20, 0, 0});
  Wall({0, 0, 2}, BulletReflectEntityCollide);
  const char* const row = "speed = 8, totalTime = 300, isOpenReflect = true, isOpenCross = true";
  EXPECT_FALSE(Shoot(hero, "MonsterForwardBindFollower", row));
  BulletExtraParamsMonsterForwardBindFollower extra;
  extra.follower = &follower;
  for (const auto& [frames, z, facing] : {std::tuple{2, 0.9f, 1.0f}, {6, 0.0f, -1.0f}}) {
    const auto shot = Shoot(hero, "MonsterForwardBindFollower", row,
                            {.castPosition = {0, 0, 0.1f}, .castForward = Forward, .extraBulletParams = &extra});
    EXPECT_TRUE(!follower.IsEnabled() && AttrOf(follower, NoEnemyTarget) == 1);
    Frame(frames);
    BulletManager::ClearAllBullets();
    EXPECT_TRUE(follower.IsEnabled() && AttrOf(follower, NoEnemyTarget) == 0);
    ExpectNear(follower.GetPosition(), {0, 0, z}, 0.002f);
    ExpectNear(follower.GetForward(), facing * Forward);
  }
}

}  // namespace
}  // namespace Mordane
