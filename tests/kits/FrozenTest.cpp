#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/kits/frozen/Events.h"
#include "shared/BlessingFixture.h"

namespace Mordane {
namespace {

// Buff 1 is cold: with 3 stacks it turns into buff 2. Buff 2 is a freeze of one second, which 3 strikes break.
class FrozenTest : public BlessingFixture {
 protected:
  void SetUp() override {
    BlessingFixture::SetUp();
    Lua(R"(
      skill(1, 'BlessFrozenIceThorn', {skillExpID = 7})
      dyn(1, 'BlessFrozenColdEffect', {stackMaxCount = 3, extraAttrs = {A.Atk, -100}, freezeBuffID = 2})
      dyn(2, 'BlessFrozenFreezeEffect', {beDamagedMaxCount = 3, freezeExpID = 9, freezeAttrs = {A.NoMove, 1, A.NoAI, 1},
                                         freezeTotalTime = 1000, endureFreezeTotalTime = 200})
      rows.table_buff[1].replaceType = Mordane.BuffReplaceType.Stack
      rows.table_buff[2].isDeadRemove = true)");
  }
  void NoteFreezes() {
    NoteEvent<FightEventArgsBlessFrozenFreezeOtherStart>(hero, "frozen");
    NoteEvent<FightEventArgsBlessFrozenFreezeOtherFinished>(hero, "thawed");
    NoteEvent<FightEventArgsBlessFrozenFreezeOtherDead>(hero, "dead");
  }
  Fighter& Freeze(Fighter& enemy) { return Add(enemy, 2), enemy; }
  void Hit(Fighter& enemy, const Fighter& by, DamageSourceType source, int skillID = 1) {
    DamageManager::OnSingleDamage(RoleSnapshot(by), enemy, DamageResultType::Common, false, 10, 0,
                                  {.damageSourceType = source, .skillID = skillID}, false);
  }
  static EntitySpecialState StateOf(const Fighter& who) { return EntitySpecialState(who.attrComponent->specialState); }
  static std::vector<SceneObject*> GetPictures() {
    std::vector<SceneObject*> pictures;
    for (int id = 1; id < 50; ++id)
      if (const Resource* picture = TimelineManager::GetTimelineEffect(id, 0))
        pictures.push_back(&picture->GetRootObject());
    return pictures;
  }
};

// Cold and freeze

TEST_F(FrozenTest, FullColdTurnsIntoOneFreezeATickLater) {
  NoteFreezes();
  Fighter& enemy = Monster();
  Add(enemy, 1), Add(enemy, 1);
  Frame(5);
  EXPECT_EQ(StateOf(enemy), EntitySpecialState::Cold);
  EXPECT_EQ(AttrOf(enemy, AttrType::Atk), 900);
  Add(enemy, 1), Add(enemy, 1);
  Raise<FightEventArgsBlessFrozenColdToFreeze>(enemy);
  Frame();
  EXPECT_EQ(StateOf(enemy), EntitySpecialState::Freeze);
  EXPECT_EQ(AttrOf(enemy, AttrType::Atk), 1000);
  Frame(30);
  EXPECT_EQ(Take(), "frozen6 thawed26");

  params.extraStackCount = 7;
  Add(enemy, 1);  // the cold is full from the start
  Frame(4);
  Raise<FightEventArgsBlessFrozenColdToFreeze>(enemy);
  Frame();
  EXPECT_EQ(Take(), "frozen41");
}

TEST_F(FrozenTest, OnlyStrikesOfHeroesBreakTheIce) {
  NoteFreezes();
  NoteEvent<FightEventArgsBlessFrozenFreezeOtherHPChange>(hero, "hp");
  Fighter& enemy = Freeze(Monster());
  Hit(enemy, hero, DamageSourceType::Skill);
  Hit(enemy, hero, DamageSourceType::Bullet);
  Frame();
  Hit(enemy, hero, DamageSourceType::Buff);
  Hit(enemy, hero, DamageSourceType::Skill, 99);
  Hit(enemy, Follower({}), DamageSourceType::Skill);
  Frame(2);
  Hit(enemy, hero, DamageSourceType::Skill);
  Frame(30);
  EXPECT_EQ(Take(), "frozen0 hp0 hp0 hp0 hp1 hp1 hp1 hp3 thawed4");
}

TEST_F(FrozenTest, WhoEnduresFreezesOnlyAfterTheShortestCooldownOfTheHero) {
  NoteFreezes();
  Fighter& boss = Monster({}, {{AttrType::Endure, 1}});
  Frame(200);
  Bless(hero, "FrozenFreezeEffectCorrect", "endureFreezeExtraTime = 100");
  Freeze(boss);
  EXPECT_EQ(Take(), "");
  Bless(hero, "FrozenFreezeEffectCorrect", "endureFreezeCDTime = 3000, endureFreezeExtraTime = 200");
  Bless(hero, "FrozenFreezeEffectCorrect", "endureFreezeCDTime = 5000");
  Bless(hero, "FrozenFreezeEffectCorrect", "");
  Freeze(boss);
  Frame(60);
  Freeze(boss);
  Frame();
  Freeze(boss);
  EXPECT_EQ(Take(), "frozen200 thawed210 frozen261");
}

TEST_F(FrozenTest, TheFrozenComeBackWholeHoweverItEnds) {
  NoteFreezes();
  Lua(R"(script = {startFreeze = function(_, ms) told = told .. ms end, stopFreeze = function() told = told .. '.' end})");
  const struct {
    const char* heard;
    std::function<void(Fighter&)> end;
  } cases[] = {
      {"frozen0 thawed20", [&](Fighter&) { Frame(20); }},
      {"frozen0 thawed0", Raise<FightEventArgsBlessFrozenFreezeFinish>},
      {"frozen0", [](Fighter& enemy) { BuffManager::RemoveBuffByID(enemy, 2, false); }},
      {"frozen0", [&](Fighter& enemy) { Leave(enemy); }},
      {"frozen0 dead1", [&](Fighter& enemy) { AttrManager::KillEntity(enemy, false, 0), Frame(); }},
      {"frozen0", [&](Fighter&) { Leave(hero), Frame(20); }},
  };
  for (const auto& [heard, end] : cases) {
    SCOPED_TRACE(heard);
    frame = 0;
    Fighter& enemy = Monster();
    CharacterManager::SetMainPlayer(&enemy);
    Lua("told = '' Mordane.CharacterManager.MainPlayer:AddLuaComponent(6, script)");
    EXPECT_EQ(AttrOf(Freeze(enemy), AttrType::NoMove), 1);
    EXPECT_EQ(GetPictures().size(), 1u);
    end(enemy);
    EXPECT_EQ(Take(), heard);
    EXPECT_EQ(StateOf(enemy), EntitySpecialState::None);
    EXPECT_TRUE(AttrOf(enemy, AttrType::NoMove) == 0 && AttrOf(enemy, AttrType::NoAI) == 0);
    EXPECT_TRUE(GetPictures().empty());
    Lua("assert(told == '1000.', told)");
  }
}

TEST_F(FrozenTest, AFreezeThatIsShakenOffAtOnceHoldsNothing) {
  NoteFreezes();
  Fighter& enemy = Monster();
  FightEventManager::RegisterEntityEvent(
      enemy, [&enemy](FightEventArgsSpecialStateEnterSelf&) { BuffManager::RemoveBuffByID(enemy, 2, false); });
  EXPECT_EQ(StateOf(Freeze(enemy)), EntitySpecialState::None);
  EXPECT_EQ(AttrOf(enemy, AttrType::NoMove), 0);
  EXPECT_TRUE(GetPictures().empty());
  EXPECT_EQ(Take(), "");
}

TEST_F(FrozenTest, ThawsAndFrozenDeathsShareOneCooldown) {
  Bless(hero, "FrozenOtherFinishedOrDead", "triggerInterval = 1000, effectConfs = {effect('fx')}");
  Freeze(Monster());
  Frame(20);
  Fighter& doomed = Freeze(Monster());
  Freeze(Monster({0, 0, 3}));
  Frame(9);
  AttrManager::KillEntity(doomed, false, 0);
  Frame(31);
  EXPECT_EQ(lastTargetPosition.z, 3);
  AttrManager::KillEntity(Freeze(Monster()), false, 0);
  Frame();
  EXPECT_EQ(Take(), "fx20 fx40 fx61");
}

TEST_F(FrozenTest, DeathsOfTheNamedKindsFireEffectsWhileThereIsAChance) {
  Bless(hero, "FrozenEnemyDeadEffect", "enemyUnitTypes = 2^33, effectConfs = {effect('monster')}");
  Bless(hero, "FrozenEnemyDeadEffect", "effectConfs = {effect('any')}");
  const auto kill = [&](Fighter& victim) { AttrManager::KillEntity(victim, false, 0), Frame(); };
  kill(Monster());
  const int luck = Bless(hero, "FrozenEnemyDeadEffectCorrect", "extraProbability = 10000");
  kill(Monster());
  kill(Hero());
  BuffManager::RemoveBuffByID(hero, luck, false);
  kill(Monster());
  EXPECT_EQ(Take(), "monster2 any2 any3");
}

// Balls

// Up to 3 balls circle the hero for 4 seconds at a distance of 2. The hero stands at the origin.
class FrozenBallTest : public FrozenTest {
 protected:
  void SetUp() override {
    FrozenTest::SetUp();
    keeper = Bless(hero, "FrozenBase",
                   "frozenBallSurroundRadius = 2, frozenBallExpID = 9, frozenBallRadius = 0.2, frozenBallCount = 3,"
                   "frozenBallTurnAngle = 180, frozenBallTotalTime = 4000, frozenBallSkillID = 1");
    NoteEvent<FightEventArgsSkillStart>(hero, "cast");
  }
  void AskForBalls(int count) { Ask(hero, FightEventArgsBlessFrozenFrozenBallCast{.ballCount = count}); }
  static Vector3 Around(float angle, float distance = 2) { return FightMathUtils::Rotate2D({0, 0, distance}, angle); }
  using Angles = std::vector<long>;
  static Angles GetAngles() {
    Angles angles;
    for (const SceneObject* ball : GetPictures())
      angles.push_back((std::lround(FightMathUtils::Angle2DSigned(Forward, ball->GetPosition())) + 360) % 360);
    return angles;
  }
  int keeper = 0;
};

TEST_F(FrozenBallTest, TheyCircleEvenlyUntilTheyStrikeOrTheirTimeIsOver) {
  AskForBalls(2);
  AskForBalls(5);
  Frame();
  EXPECT_EQ(GetAngles(), (Angles{9, 129, 249}));
  Fighter &a = Monster(Around(138, 1.9f)), &b = Monster(Around(138, 2.1f));
  Monster(Around(18), {{AttrType::NoCollide, 1}});
  Follower(Around(258));
  Frame();
  EXPECT_EQ(Take(), "cast2 cast2");
  Leave(a), Leave(b);
  Frame();
  EXPECT_EQ(GetAngles(), (Angles{27, 207}));
  Frame(76);
  EXPECT_EQ(GetAngles().size(), 2u);
  Frame(5);
  EXPECT_EQ(GetAngles(), Angles());
  AskForBalls(1);
  Frame();
  EXPECT_EQ(GetAngles(), Angles{9});  // the circle did not turn while it had no balls
}

TEST_F(FrozenBallTest, ACorrectionChangesSpeedAndNumberAtOnceAndTheSizeOfNewOnes) {
  AskForBalls(1);
  Bless(hero, "FrozenBaseCorrect",
        "extraFrozenBallRadiusRatio = 4, extraFrozenBallSpeedRatio = 1, extraFrozenBallMaxCount = -1");
  AskForBalls(5);
  Frame();
  EXPECT_EQ(GetAngles(), (Angles{18, 198}));
  Monster(Around(36, 3.2f)), Monster(Around(216, 3.2f));
  Frame();
  EXPECT_EQ(Take(), "cast2");
  EXPECT_EQ(GetAngles(), Angles{36});
}

TEST_F(FrozenBallTest, AStrikeMayBringBallsOrEndTheBlessing) {
  int strikes = 0;
  Hear([&](FightEventArgsSkillStart&) {
    if (++strikes == 1) return AskForBalls(5);
    BuffManager::RemoveBuffByID(hero, keeper, false);
  });
  Monster(Around(9));
  AskForBalls(1);
  Frame();
  EXPECT_EQ(GetAngles().size(), 2u);
  Monster(Around(18)), Monster(Around(198));
  Frame(10);
  EXPECT_EQ(Take(), "cast1 cast2");
  EXPECT_EQ(GetAngles(), Angles());
}

// Shots

class FrozenShotTest : public FrozenTest {
 protected:
  void SetUp() override {
    FrozenTest::SetUp();
    NoteEvent<FightEventArgsBulletBlocked>(hero, "blocked");
    NoteEvent<FightEventArgsBulletFlyFinished>(hero, "end");
  }
  BulletData& Shoot(std::string_view kind, std::string_view columns, int target = 0) {
    const int id = NewRow("bullet", fmt::format("BlessFrozen{}", kind),
                          fmt::format("speed = 20, collideEffectConfs = {{effect('hit')}}, {}", columns));
    frame = 0;
    return *battle().fightBattleComponent.GetBulletData(Fire(hero, id, {.castForward = Forward, .targetGID = target}));
  }
};

TEST_F(FrozenShotTest, TheBladeTurnsAfterItsTargetWhileThatLivesAndComesBack) {
  Fighter& target = Monster({-30, 0, 0});
  const Ref<BulletData> blade = &Shoot("IceBlade", "totalTime = 250, turnAngle = 90", target.CharacterID);
  Frame(2);
  EXPECT_NEAR(FightMathUtils::Angle2DSigned(Forward, blade->GetForward()), 9, 0.01);
  AttrManager::KillEntity(target, false, 0);
  Frame(2);
  EXPECT_NEAR(FightMathUtils::Angle2DSigned(Forward, blade->GetForward()), 9, 0.01);
  Frame(20);
  EXPECT_EQ(Take(), "end9");
}

TEST_F(FrozenShotTest, ThePickCrossesAndReflectsOnceTheHeroLetsIt) {
  Monster({0, 0, 2.5f});
  Monster({0, 0, 6.5f}, {{AttrType::BulletReflectEntityCollide, 1}, {AttrType::BulletBlock, 1}});
  const auto fly = [&] { return Shoot("IcePick", "totalTime = 600"), Frame(20), Take(); };
  EXPECT_EQ(fly(), "hit2 end2");
  Bless(hero, "FrozenBulletIcePickCorrect", "isOpenCross = true");
  EXPECT_EQ(fly(), "hit2 hit6 blocked6 end6");
  Bless(hero, "FrozenBulletIcePickCorrect", "isOpenReflect = true");
  EXPECT_EQ(fly(), "hit2 hit8 end12");
}

TEST_F(FrozenShotTest, TheBallBouncesAsOftenAsItMay) {
  const auto roll = [&]() -> BulletData& {
    return Shoot("IceBallForward", "totalTime = 1000, bounceTotalCount = 3, bounceFilterConf = near");
  };
  Fighter& first = Monster({0, 0, 4.5f});
  roll(), Frame(30);
  EXPECT_EQ(Take(), "hit4 end4");
  Monster({4, 0, 4.5f});
  roll(), Frame(30);
  EXPECT_EQ(Take(), "hit4 hit8 hit11 end11");

  Bless(hero, "FrozenBulletIceBallForwardCorrect", "radiusExtraRatio = 0.5, bounceExtraCount = -1");
  const BulletData& large = roll();
  EXPECT_TRUE(large.radius == 0.75f && large.expressionScaleRatio == 1.5f);
  Frame(30);
  EXPECT_EQ(Take(), "hit4 hit7 end7");
  AttrManager::SetAttr(first, AttrType::BulletBlock, 1);
  roll(), Frame(30);
  EXPECT_EQ(Take(), "hit4 end4 blocked4");
}

}  // namespace
}  // namespace Mordane
