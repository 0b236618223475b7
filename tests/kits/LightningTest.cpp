#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/lightning/Events.h"
#include "shared/BlessingFixture.h"

namespace Mordane {
namespace {

constexpr const char *Arc = "BlessLightningArcLightning", *Ball = "BlessLightningBallLightning",
                     *Hopper = "BlessLightningBallLightningCurve", *Tower = "BlessLightningLightningTower";

class LightningTest : public BlessingFixture {
 protected:
  // Each hit on this enemy adds its name to `hits`, followed by the damage unless that is 1000.
  Fighter& Enemy(char name, const Vector3& position) {
    Fighter& enemy = Monster(position, {{AttrType::MaxHP, 100'000}});
    FightEventManager::RegisterEntityEvent(enemy, [this, name](FightEventArgsBeDamaged& args) {
      const int damage = DamageManager::GetActualDamageValue(args.damageResult);
      hits += damage == 1000 ? std::string(1, name) : fmt::format("{}({})", name, damage);
    });
    return enemy;
  }
  int CastChain(const char* kind, std::string_view more, const SkillParams& at) {
    const char* own = kind == Arc    ? "skillExpID = 7"
                      : kind == Ball ? "ballSpeed = 20"
                                     : "ballSpeed = 20, rangeConf = circle(1)";
    const int id = NewRow(
        "skill", kind, fmt::format("filterTargetType = 4, filterRadius = 5, damageConf = strike, {}, {}", own, more));
    return SkillManager::CastHandsOffSkill(RoleSnapshot(hero), id, at);
  }
  // Runs until all casts have ended and returns the hits.
  std::string RunOutCasts() {
    for (int i = 0; i < 300 && CountCasts() > 0; ++i) Frame();
    EXPECT_EQ(CountCasts(), 0u);
    return std::exchange(hits, {});
  }
  static bool IsConductor(const Fighter& who) {
    return who.attrComponent->TestSpecialState(static_cast<int64_t>(EntitySpecialState::Conductor));
  }

  std::string hits;
};

TEST_F(LightningTest, ChainsChooseTheirWays) {
  // a, b and c stand close together. p and q are a pair. x stands alone, 7 from p.
  const Fighter &a = Enemy('a', {0, 0, 6}), &p = Enemy('p', {30, 0, 0}), &x = Enemy('x', {23, 0, 0});
  Enemy('b', {0, 0, 8}), Enemy('c', {3, 0, 8}), Enemy('q', {33, 0, 0});
  const struct {
    const char *kind, *columns;
    const Fighter& target;
    const char *hits, *correction = "";
  } cases[] = {
      {Arc, "", a, "a", "extraBounceDamageRatioByHitSingle = 1000"},
      {Arc, "bounceCount = 3", a, "abca"},
      {Arc, "bounceCount = 1", a, "abc", "extraBounceCount = 1"},
      {Arc, "bounceCount = 3", p, "pq", "extraBounceDamageRatioByHitSingle = 1000"},
      {Arc, "bounceCount = 3", x, "x(1300)", "extraBounceDamageRatioByHitSingle = 1000"},
      {Arc, "bounceCount = 2, isExcludeTarget = true", a, "bca"},
      {Arc, "bounceCount = 2, isExcludeTarget = true", x, ""},
      {Arc, "isExcludeTarget = true", x, "p", "extraFilterRadiusRatio = 0.5"},
      {Arc, "bounceCount = 1, filterRadius = 0", x, "xp"},
      {Arc, "bounceCount = 2, filterRadius = 25", a, "ab", "extraFilterRadiusRatio = -2"},
      {Arc, "bounceCount = 2, filterUnitTypes = 1", a, "a"},
      {Ball, "bounceTotalCount = 3", p, "pqpq"},
      {Ball, "bounceTotalCount = 1", x, "x(1300)", "extraBounceCount = 1, extraBounceDamageRatioByHitSingle = 1500"},
      {Ball, "bounceTotalCount = 1, isCastAtTarget = true", a, "ba"},
      {Ball, "isCastAtTarget = true", x, ""},
      {Ball, "filterUnitTypes = 1", a, ""},
      {Hopper, "bounceTotalCount = 2", p, "pqp"},
      {Hopper, "", p, "p", "extraBounceCount = 1"},
      {Hopper, "rangeConf = { targetType = 4 }", p, ""},  // an error, since it has no param
      {Hopper, "isSupportCorrect = true", x, "xp", "extraBounceCount = 1, extraFilterRadiusRatio = 0.5"},
      {Hopper, "bounceTotalCount = 1, isCastAtTarget = true, ballSpeed = 0, delayRandomTime = -5", a, "ba"},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(fmt::format("{} {} {}", one.kind, one.columns, one.correction));
    const int correction = Bless(hero, std::string(one.kind).substr(5) + "Correct", one.correction);
    CastChain(one.kind, one.columns, At(one.target));
    EXPECT_EQ(RunOutCasts(), one.hits);
    BuffManager::RemoveBuffByID(hero, correction, false);
  }
}

TEST_F(LightningTest, AConductorHandsItsBuffToTheNextOnesWhoAreHurt) {
  Lua("dyn(91, 'BlessLightningConductor', {})");
  for (const char* kind : {Arc, Ball}) {
    SCOPED_TRACE(kind);
    std::vector<Fighter*> row;  // each gap is shorter than the last, so that a ball never turns back
    for (const float z : {2.0f, 6.0f, 9.5f, 12.5f, 15.0f, 17.0f}) row.push_back(&Enemy('e', {0, 0, z}));
    Add(*row[1], 91);
    row[2]->attrComponent.Get()->attrs.Set(AttrType::Flee, 100'000);
    Bless(hero, std::string(kind).substr(5) + "Correct", "conductorDeliverCount = 2, extraBounceCount = 5");
    CastChain(kind, "conductorDeliverBuffID = 91", At(*row[0]));
    RunOutCasts();
    EXPECT_EQ(HPOf(*row[2]), 100'000);
    EXPECT_EQ(HPOf(*row[5]), 99'000);
    std::string states;
    for (Fighter* enemy : row) {
      states += IsConductor(*enemy) ? 'C' : '-';
      Leave(*enemy);
    }
    EXPECT_EQ(states, "-C-CC-");
  }
}

TEST_F(LightningTest, ChainsPassTheDeadAndEndAtThoseWhoLeft) {
  Enemy('b', {0, 0, 8});
  for (const auto& [kind, columns] : {std::pair(Arc, "bounceCount = 1"), {Ball, "bounceTotalCount = 1"}})
    for (const bool leaves : {false, true}) {
      Fighter& first = Enemy('a', {0, 0, 6});
      CastChain(kind, columns, At(first));
      if (leaves)
        Leave(first);
      else
        first.attrComponent.Get()->isDead = true;
      EXPECT_EQ(RunOutCasts(), leaves ? "" : "b") << kind;
    }
}

TEST_F(LightningTest, AnArcStillLeapsAtTheNextOneIfItLeavesDuringTheHit) {
  const Fighter& first = Enemy('a', {0, 0, 6});
  Fighter& next = Enemy('b', {0, 0, 8});
  Hear([&](FightEventArgsDamage&) { Leave(next); });
  CastChain(Arc, "bounceCount = 5", At(first));
  while (hits.empty()) Frame();
  EXPECT_EQ(CountCasts(), 1u);
  EXPECT_EQ(RunOutCasts(), "a");
}

TEST_F(LightningTest, AChainThatItsOwnHitEndsGoesNoFurther) {
  const Fighter& first = Enemy('a', {0, 0, 6});
  Enemy('b', {0, 0, 8});
  CollectStarts(90);
  Hear([](FightEventArgsDamage&) { SkillManager::ClearAllHandsOffSkill(); });
  for (const auto& [kind, columns] :
       {std::pair(Arc, "bounceCount = 5"),
        {Ball, "bounceTotalCount = 5"},
        {Hopper, "bounceTotalCount = 5, isSupportCollideSplit = true, collideSplitSkillID = 90, finishSkillID = 90"}}) {
    CastChain(kind, columns, At(first));
    Frame(40);
    EXPECT_EQ(RunOutCasts(), "a") << kind;
  }
  EXPECT_TRUE(starts.empty());
}

TEST_F(LightningTest, AnArcWithoutATimelineIsRefused) {
  EXPECT_EQ(CastChain(Arc, "skillExpID = 77", At(Enemy('a', {0, 0, 6}))), 0);
  EXPECT_EQ(CountCasts(), 0u);
}

TEST_F(LightningTest, AHerosArcAsksNoBuffsWithoutATargetAndLeapsOnWithoutItsCaster) {
  const Fighter& first = Enemy('a', {0, 0, 2});
  Enemy('b', {0, 0, 4}), Enemy('c', {0, 0, 6});
  constexpr const char* Columns = "skillExpID = 7, extraCount = 1, filterConf = near, damageConf = strike";
  NoteSkills(hero);
  Hear([](FightEventArgsHeroSkillArcLightningCorrect& args) { Note("asked"), ++args.extraCount; });
  EXPECT_EQ(Cast("HeroArcLightning", Columns), 0);
  EXPECT_EQ(Take(), "end0");
  Cast("HeroArcLightning", Columns, At(first));
  EXPECT_EQ(RunOutCasts(), "abc");
  Leave(hero);
  Cast("HeroArcLightning", Columns, At(first));
  EXPECT_EQ(RunOutCasts(), "ab");
}

TEST_F(LightningTest, ABallFollowsItsTargetAtItsHeightAndGrowsWithEachBounce) {
  Fighter& runner = Enemy('a', {5, 0, 0});
  Enemy('b', {0, 0, 14});
  Bless(hero, "LightningBallLightningDamageCorrect", "extraDamageRatioByBounceIndex = 500");
  const int gid =
      CastChain(Ball, "ballExpID = 9, ballStartPos = {x = 0, y = 1, z = 1}, bounceTotalCount = 2", At(runner));
  Frame();
  ExpectNear(GetPicturePosition(gid), {2, 1, 0});
  runner.SetPosition({2, 0, 10});
  Frame(2);
  ExpectNear(GetPicturePosition(gid), {2, 1, 2});
  EXPECT_EQ(RunOutCasts(), "ab(1050)a(1100)");
}

TEST_F(LightningTest, AHoppingBallTakesOffAgainAsItLandsAndEndsInASkill) {
  const Fighter &first = Enemy('t', {6, 0, 0}), &second = Enemy('u', {6, 0, 4});
  NoteEvent<FightEventArgsDamage>(hero, "landing");
  Bless(hero, "LightningBallLightningCurveDamageCorrect", "extraDamageRatioByBounceIndex = 500");
  CollectStarts(90);
  const int gid = CastChain(Hopper,
                            "ballExpID = 9, ballSpeed = 4, ballInitHeight = 1, ballHeightCurve = 5, bounceTotalCount = "
                            "1, finishSkillID = 90, isSupportCollideSplit = true, collideSplitSkillID = 90",
                            At(first));
  Frame(4, 100);
  ExpectNear(GetPicturePosition(gid), {1.2f, 2, 0});
  Frame(21, 100);
  EXPECT_EQ(Take(), "landing16 mark17 landing25");
  EXPECT_EQ(hits, "tu(1050)");
  ASSERT_EQ(starts.size(), 3u);
  EXPECT_EQ(starts[0].target, second.CharacterID);
  EXPECT_EQ(starts[1].target, first.CharacterID);
  ExpectNear(starts[2].position, {6, 6, 4});  // in the air: without a scene there is no ground
  ExpectNear(starts[2].forward, Forward);
}

TEST_F(LightningTest, AHoppingBallHurtsOnlyOneAndGoesOnToNoneThatItHit) {
  Fighter& nimble = Enemy('n', {0, 0, 6});
  nimble.attrComponent.Get()->attrs.Set(AttrType::Flee, 100'000);
  Enemy('a', {0.5f, 0, 6}), Enemy('b', {0, 0, 7.4f});
  CastChain(Hopper, "", At(nimble));
  EXPECT_EQ(std::ranges::count(RunOutCasts(), 'b'), 0);
  CollectStarts(90);
  CastChain(Hopper, "bounceTotalCount = 1, finishSkillID = 90", At(nimble));
  EXPECT_EQ(std::ranges::count(RunOutCasts(), 'a'), 2);  // a comes first in the areas of both landings
  ASSERT_EQ(starts.size(), 1u);
  ExpectNear(starts[0].position, {0, 0, 7.4f});
}

TEST_F(LightningTest, AHoppingBallBouncesOffItsCaster) {
  const Fighter &near = Enemy('a', {0, 0, 4}), &far = Enemy('x', {0, 0, -6});
  const std::string self = "isSupportBounceSelf = true, bounceHitSelfMaxDistance = 1, bounceTotalCount = 4, ";
  CastChain(Hopper, self, At(near));
  EXPECT_EQ(RunOutCasts(), "aaa");
  CastChain(Hopper, self + "isCastAtTarget = true", At(near));
  EXPECT_EQ(RunOutCasts(), "aa");
  CastChain(Hopper, self, At(far));
  EXPECT_EQ(RunOutCasts(), "x");

  CollectStarts(90);
  CastChain(Hopper, self + "isCastAtTarget = true, finishSkillID = 90", At(far));
  EXPECT_EQ(RunOutCasts(), "");
  EXPECT_TRUE(starts.empty()) << "it never flew";

  CastChain(Hopper, self, At(near));
  Frame(2);
  hero.SetPosition({2, 0, 0});
  Frame(4);
  hero.SetPosition({4, 0, 0});
  EXPECT_EQ(RunOutCasts(), "a") << "it came back to where nobody stood";
}

TEST_F(LightningTest, EndlessHopsWithoutTimeDoNotHoldUpTheTick) {
  const Fighter& first = Enemy('a', {0, 0, 6});
  Enemy('b', {0, 0, 8});
  CastChain(Hopper, "ballSpeed = 0, bounceTotalCount = 2^31 - 1", At(first));
  Frame(2);
  EXPECT_EQ(hits.size(), 32u);
}

TEST_F(LightningTest, ATowerDrawsWhomItStrikes) {
  for (int i = 1; i <= 5; ++i) Monster({static_cast<float>(i), 0, 0});
  CollectStarts(90);
  const auto strike = [&](int maxCount) {
    starts.clear();
    battle().fightBattleComponent.randomGenerator.Seed(3);
    Cast(Tower,
         fmt::format("skillExpID = 8, rangeConf = circle(9), thunderSkillID = 90, targetMaxCount = {}", maxCount));
    RunOutCasts();
    std::vector<int> struck;
    for (const Start& start : starts) struck.push_back(static_cast<int>(start.targetPosition.x));
    return struck;
  };
  EXPECT_EQ(strike(5), (std::vector{1, 2, 3, 4, 5}));
  EXPECT_TRUE(strike(0).empty());
  const std::vector<int> drawn = strike(4);
  EXPECT_EQ(std::set(drawn.begin(), drawn.end()).size(), 4u);
  EXPECT_NE(drawn, (std::vector{1, 2, 3, 4}));
  Bless(hero, "LightningLightningTowerSkillCorrect", "extraComboCount = 2, targetExtraMaxCount = 1");
  EXPECT_EQ(strike(1).size(), 6u);
}

TEST_F(LightningTest, OnlySoManyTowersStand) {
  Lua("skill(91, 'BlessLightningLightningTower', {skillExpID = 9})");
  Bless(hero, "LightningBase", "lightningTowerSkillID = 91, lightningTowerMaxCount = 2");
  const auto fill = [&] {
    for (int i = 0; i < 5; ++i) Raise<FightEventArgsBlessLightningLightningTowerSkillCast>(hero);
    return CountCasts();
  };
  EXPECT_EQ(fill(), 2u);
  const int more = Bless(hero, "LightningBaseCorrect", "lightningTowerExtraMaxCount = 1");
  EXPECT_EQ(fill(), 3u);
  BuffManager::RemoveBuffByID(hero, more, false);
  EXPECT_EQ(fill(), 3u);
  for (const int gid : {1, 2}) {
    SkillManager::FinishHandsOffSkillByGID(gid);
    EXPECT_EQ(fill(), 2u);
  }
}

TEST_F(LightningTest, ATowerOfAnyKindOfSkillLeavesItsPlaceToTheNext) {
  Bless(hero, "LightningBase", "lightningTowerSkillID = 90, lightningTowerMaxCount = 1");
  for (int i = 0; i < 3; ++i, Frame(10)) Raise<FightEventArgsBlessLightningLightningTowerSkillCast>(hero);
  EXPECT_EQ(Take(), "mark2 mark12 mark22");
}

TEST_F(LightningTest, AConductorThatIsMarkedAgainOnlyLastsLonger) {
  Fighter& enemy = Monster();
  NoteEvent<FightEventArgsSpecialStateEnterTarget>(hero, "enter");
  NoteEvent<FightEventArgsSpecialStateLeaveTarget>(hero, "leave");
  Lua("dyn(91, 'BlessLightningConductor', {extraAttrs = {A.Cri, 7}})"
      "rows.table_buff[91].totalTime, rows.table_buff[91].replaceType = 500, 4");
  for (int i = 0; i < 3; ++i, Frame(4)) Add(enemy, 91);
  EXPECT_TRUE(IsConductor(enemy));
  EXPECT_EQ(AttrOf(enemy, AttrType::Cri), 7);
  Frame(10);
  EXPECT_EQ(Take(), "enter0 leave18");
  EXPECT_EQ(AttrOf(enemy, AttrType::Cri), 0);
}

TEST_F(LightningTest, ThunderIsCorrectedByChanceAndByTheCrowd) {
  const Fighter& first = Enemy('a', {0, 0, 6});
  Enemy('b', {0, 0, 9});
  for (const auto& [kind, columns] :
       {std::pair("Thunder", "skillExpID = 8, rangeConf = circle(2, true), damageConf = strike"),
        {"ThunderMix",
         "isOpenRangeEffect = true, rangeSkillExpID = 8, damageRangeConf = circle(2, true), "
         "rangeDamageConf = strike"}}) {
    Bless(hero, fmt::format("Lightning{}Correct", kind), "extraComboCount = 5");
    Bless(hero, fmt::format("Lightning{}Correct", kind),
          "probability = 10000, extraComboCount = 1, extraRangeRatio = 1");
    Bless(hero, fmt::format("Lightning{}DamageCorrect", kind), "extraDamageRatioByRangeTargets = 500");
    Cast(fmt::format("BlessLightning{}", kind), fmt::format("isNotSupportBackstab = true, {}", columns), At(first));
    EXPECT_EQ(RunOutCasts(), "a(1100)b(1100)a(1100)b(1100)") << kind;
  }
}

TEST_F(LightningTest, AHerosBallBouncesForFreeOffTheFrozenAndCatchesFire) {
  Fighter &first = Enemy('a', {0, 0, 3}), &second = Enemy('b', {3, 0, 3});
  first.attrComponent.Get()->EnableSpecialState(static_cast<int64_t>(EntitySpecialState::Freeze), true);
  second.attrComponent.Get()->EnableSpecialState(static_cast<int64_t>(EntitySpecialState::Burn), true);
  float trail = 0;
  Hear([&](FightEventArgsDamage&) { trail = battle().fightBattleComponent.bulletDatas.back()->trailTime; });
  const auto shoot = [&](int count, int totalTime = 500) {
    Fire(hero, NewRow("bullet", "HeroLightningBall",
                      fmt::format("speed = 10, totalTime = {}, bounceCount = {}, bounceFilterConf = near, "
                                  "burnExpID = 'fire', burnTrailTime = 2, finishEffectConfs = {{effect('end')}}, "
                                  "collideEffectConfs = "
                                  "{{{{type = 'FightEffectConfMonsterDamageSingle', damageConf = strike}}}}",
                                  totalTime, count)));
    Frame(60);
    EXPECT_TRUE(Take().starts_with("end"));
    return std::exchange(hits, {});
  };
  EXPECT_EQ(shoot(0), "a");
  EXPECT_EQ(shoot(3), "aba");
  EXPECT_EQ(shoot(3, 100), "");
  EXPECT_EQ(trail, 0);
  Hear([](FightEventArgsHeroBulletLightningBallCorret& args) {
    args.isOpenBurnEffect = args.isOpenFrozenEffect = true;
    args.extraBounceCount = 1;
  });
  EXPECT_EQ(shoot(1), "abab");
  EXPECT_EQ(trail, 2);
}

}  // namespace
}  // namespace Mordane
