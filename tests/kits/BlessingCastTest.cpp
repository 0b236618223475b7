/*
 * Checks the skills and effects of the blessings by casting them from made-up rows and comparing
 * damage, shots and the log. Handlers added with Hear answer the correction events, which is how
 * buffs change a cast, so many tests run the same skill with several answers. Trigger wraps a
 * single effect in a plain skill and runs it to the end. Shots are recorded with position,
 * direction and target. Ratios are mostly ten-thousandths, and a frame lasts 50 ms.
 */
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/Budget.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/burn/Events.h"
#include "mordane/kits/frozen/Events.h"
#include "mordane/kits/lightning/Events.h"
#include "mordane/kits/wind/Events.h"
#include "mordane/kits/wind/StrongWindArrow.h"
#include "shared/BlessingFixture.h"

namespace Mordane {
namespace {

// The casts and effects of all blessings.
class BlessingCastTest : public BlessingFixture {
 protected:
  // Has the hero fire an effect at a fighter.
  void Trigger(std::string_view kind, std::string_view columns, const Fighter& target) {
    // The doubled braces become three real ones: the list of groups, one group, and one effect in
    // it.
    Cast("HeroCommonHandsOff",
         fmt::format("skillExpID = 7, effectGroupConfs = {{{{{{type = 'FightEffectConf{}', {}}}}}}}", kind, columns),
         At(target));
    Frame(10);
  }
};

TEST_F(BlessingCastTest, ThunderGrowsAndHitsHarderByHowManyItFinds) {
  Fighter& shielded = Monster({10, 0, 0}, {{AttrType::MaxShield, 300}, {AttrType::Shield, 300}});
  Fighter& turned = Monster({13, 0, 0});
  shielded.SetForward(-Right);
  // Looks away from the hero, while the other one looks at it.
  turned.SetForward(Right);
  // Widens the radius from 2 to 3, which is what brings the second monster into reach. The picture
  // has to grow by the same 1.5.
  Hear([](FightEventArgsBlessLightningThunderCorrect& args) { args.extraRangeRatio += 0.5f; });
  Hear([](FightEventArgsBlessLightningThunderDamageCorrect& args) {
    args.extraDamageRatio += 500 * args.damageTargetCount;
  });
  const int gid =
      Cast("BlessLightningThunder", "skillExpID = 7, rangeConf = circle(2, true), damageConf = strike", At(shielded));
  ExpectNear(PictureOf(*battle().fightBattleComponent.GetSkillDataByGID(gid)).EffectScale, {1.5f, 1, 1.5f});
  Frame(10);
  // Two targets add 2 * 500, so the strike of 1000 becomes 1100. The shield takes 300 and health
  // the other 800. The monster struck from behind loses 1320, a fifth more.
  EXPECT_EQ(HPOf(shielded), 4200);
  EXPECT_EQ(HPOf(turned), 3680);
}

// The four ratios differ so that the damage tells which of them was used. With an attack of 1000,
// a ratio of 1000 deals 100, and extraComboCount makes it two strikes. The text ends with a comma
// because the tests append columns to it.
constexpr const char* Mix = R"(isNotSupportBackstab = true, extraComboCount = 1, singleSkillExpID = 8,
    singleSpecialSkillExpID = 8, rangeSkillExpID = 8, rangeSpeicalSkillExpID = 8,
    singleDamageRangeConf = circle(0.1, true), damageRangeConf = circle(3, true),
    singleDamageConf = {damageType = 1, ratio = 1000}, singleSpecialDamageConf = {damageType = 1, ratio = 2000},
    rangeDamageConf = {damageType = 1, ratio = 3000}, rangeSpecialDamageConf = {damageType = 1, ratio = 4000},)";

TEST_F(BlessingCastTest, MixedThunderStrikesInTheWayThatRowAndBuffsChoose) {
  // Static, so that the handler can read it without a capture. It is registered once and serves
  // all four cases.
  static bool isSpecial;
  Hear([](FightEventArgsBlessLightningThunderMixCorrect& args) { args.isOpenSpeicalEffect = isSpecial; });
  const struct {
    bool isRange, isSpecial;
    int ofRunner, ofNeighbor;
  } cases[] = {{false, false, 200, 0}, {false, true, 400, 0}, {true, false, 300, 600}, {true, true, 400, 800}};
  float x = 0;
  for (const auto& one : cases) {
    isSpecial = one.isSpecial;
    // Gives each case its own ground, out of reach of the strikes on earlier monsters.
    x += 20;
    Fighter &runner = Monster({x, 0, 0}), &neighbor = Monster({x + 2, 0, 0});
    Cast("BlessLightningThunderMix", fmt::format("{} isOpenRangeEffect = {}", Mix, one.isRange), At(runner));
    Frame(4);
    // Runs off between the two strikes. The single form follows it and hits twice, 2 * 100. The
    // range form stays where it was, so the runner takes 300 once and the neighbor twice.
    runner.SetPosition({x, 0, 10});
    Frame(20);
    EXPECT_EQ(5000 - HPOf(runner), one.ofRunner) << x;
    EXPECT_EQ(5000 - HPOf(neighbor), one.ofNeighbor) << x;
  }
}

TEST_F(BlessingCastTest, MixedThunderGivesUpWithItsTargetItsTimelineOrItsCast) {
  Fighter &weak = Monster({10, 0, 0}, {{AttrType::HP, 1}}), &neighbor = Monster({12, 0, 0});
  // The first strike kills its target and costs the neighbor 300. The second is dropped with the
  // target. A negative delay must work like none.
  Cast("BlessLightningThunderMix", fmt::format("{} isOpenRangeEffect = true, delayRandomTime = -5", Mix), At(weak));
  Frame(20);
  EXPECT_EQ(HPOf(neighbor), 4700);

  Cast("BlessLightningThunderMix", fmt::format("{} delayRandomTime = 500", Mix), At(neighbor));
  // Ends the cast while it still waits for its random delay, so its strikes must not come later.
  SkillManager::ClearAllHandsOffSkill();
  // Without the columns of Mix there is no timeline to play. The cast must end by itself, as the
  // count at the end shows.
  Cast("BlessLightningThunderMix", "delayRandomTime = 500", At(neighbor));
  Frame(30);
  EXPECT_EQ(HPOf(neighbor), 4700);
  EXPECT_EQ(CountCasts(), 0u);
}

TEST_F(BlessingCastTest, RingsSpreadFromTheirOwnCenterAtTheirOwnPace) {
  // Points to the answer of the current case, since the handler is registered once for all of
  // them.
  static const FightEventArgsBlessLightningPlasmaFieldSkillCorrect* answer;
  Hear([](FightEventArgsBlessLightningPlasmaFieldSkillCorrect& args) {
    args.annulusWidthExtraRatio = answer->annulusWidthExtraRatio;
    args.radiusExtraRatio = answer->radiusExtraRatio;
    args.speedExtraRatio = answer->speedExtraRatio;
  });
  NoteSkills(hero);
  Monster({3.1f, 0, 0});
  const struct {
    const char *kind, *columns, *heard;
    // The frames fit a ring that grows 0.25 per frame and reaches half its width further. From x =
    // -1 the monster's near edge is 3.6 away: frame 12 gives 3 + 0.5, frame 13 gives 3.25 + 0.5
    // and hits. With zoomOutTime the ring turns back after 9 frames and passes the monster again.
    // speedExtraRatio counts in ten-thousandths, the other two are plain factors, so 10000 and 1
    // both mean double.
    FightEventArgsBlessLightningPlasmaFieldSkillCorrect answer{};
  } cases[] = {
      {"BlessLightningPlasmaField", "", "start0 hit13 end20"},
      {"BlessLightningPlasmaField", "isFollowCaster = true, zoomOutTime = 450", "start0 hit9 hit11 end20"},
      {"BlessLightningPlasmaField", "", "start0 hit7 end10", {.speedExtraRatio = 10000}},
      {"BlessLightningPlasmaField", "", "start0 hit7 end20", {.radiusExtraRatio = 1}},
      {"BlessLightningPlasmaField", "", "start0 hit9 end20", {.annulusWidthExtraRatio = 2}},
      {"HeroPlasmaField", "skillExpID = 7", "start0 hit5 end20"},  // the field outlasts its timeline
      {"MonsterPlasmaField", "", "start0 hit13 end20"},
      {"MonsterPlasmaField", "isCastAtTargetPos = true", "start0 hit5 end20"},
  };
  for (const auto& one : cases) {
    answer = &one.answer;
    frame = 0;
    Cast(one.kind,
         fmt::format("curveID = 5, totalTime = 1000, annulusWidth = 1, effectConfs = {{effect('hit')}}, {}",
                     one.columns),
         {-Right, Forward, Right});
    Frame(25);
    EXPECT_EQ(Take(), one.heard) << one.kind << " " << one.columns;
  }
}

TEST_F(BlessingCastTest, AFanOfBladesIsSharedOutFromTheNearest) {
  // Added out of order, so that sorting by distance cannot be confused with the order of creation.
  const int third = Monster({0, 0, 4}).CharacterID, first = Monster({0, 0, 2}).CharacterID,
            second = Monster({0, 0, 3}).CharacterID;
  const char* columns =
      "skillExpID = 7, bulletID = 1, bulletSectorAngle = 60, bulletSectorRadius = 1, bulletHeight = 0.5,"
      "bulletTotalCount = 3, targetRangeConf = circle(9)";
  Cast("BlessFrozenIceBladeMulti", columns);
  // Registered after the first cast but before its blades fly. That cast still has three blades at
  // one target, so the correction is asked for at the moment of casting.
  Hear([](FightEventArgsBlessFrozenSkillIceBladeMultiCorrect& args) {
    args.bulletExtraCount += 2;
    args.isOpenMultiTargets = true;
  });
  Frame(10);
  Cast("BlessFrozenIceBladeMulti", columns);
  Frame(10);
  // Blades go out from the middle by turns to the left and right. Three blades share 60 degrees in
  // steps of 30, five in steps of 15. With several targets they are dealt out in turn, so the
  // fourth blade is back at the nearest.
  const std::pair<Vector3, int> wanted[] = {
      {{0, 0.5f, 1}, first},          {{-0.5f, 0.5f, 0.866f}, first},      {{0.5f, 0.5f, 0.866f}, first},
      {{0, 0.5f, 1}, first},          {{-0.2588f, 0.5f, 0.9659f}, second}, {{0.2588f, 0.5f, 0.9659f}, third},
      {{-0.5f, 0.5f, 0.866f}, first}, {{0.5f, 0.5f, 0.866f}, second}};
  ASSERT_EQ(shots.size(), std::size(wanted));
  for (size_t i = 0; i < shots.size(); ++i) {
    EXPECT_LT(Distance(shots[i].castPosition, wanted[i].first), 0.001f) << i;
    EXPECT_EQ(shots[i].targetGID, wanted[i].second) << i;
  }
}

TEST_F(BlessingCastTest, VolleysAreLaidOutAlongTheCast) {
  Hear([](FightEventArgsBlessFrozenSkillIcePickMultiCorrect& args) { ++args.bulletExtraCount; });
  Hear([](FightEventArgsBlessFrozenSkillIceBallForwardCorrect& args) { args.bulletExtraCount += 2; });
  const struct {
    const char *kind, *columns;
    // All are cast towards +x, so sideways offsets end up on the z axis. 180 degrees put two ice
    // picks at right angles to the cast. The offsets hold two full triples and a lone 9, which is
    // ignored, so the third ball starts where the first does.
    std::vector<std::pair<Vector3, Vector3>> startsAndWays;
  } cases[] = {
      {"BlessFrozenIcePickMulti",
       "bulletSectorAngle = 180, bulletSectorRadius = 1",
       {{Forward, Forward}, {-Forward, -Forward}}},
      {"BlessFrozenIceBallForward",
       "bulletStartOffsets = {1, 0, 0, 0, 1, 2, 9}",
       {{-Forward, Right}, {{2, 1, 0}, Right}, {-Forward, Right}}},
      {"BlessAngryCritArrow", "isReverse = true, bulletOffset = {x = 0, y = 0, z = 1}", {{-Right, -Right}}},
  };
  for (const auto& [kind, columns, wanted] : cases) {
    SCOPED_TRACE(kind);
    shots.clear();
    Cast(kind, fmt::format("skillExpID = 7, bulletID = 1, bulletTotalCount = 1, {}", columns), {{}, Right, {}});
    Frame(10);
    ASSERT_EQ(shots.size(), wanted.size());
    for (size_t i = 0; i < shots.size(); ++i) {
      ExpectNear(shots[i].castPosition, wanted[i].first);
      ExpectNear(shots[i].castForward, wanted[i].second);
    }
  }
}

TEST_F(BlessingCastTest, CritArrowsGrowInNumberWithTheChanceOfCriticalHits) {
  Lua("skill(90, 'BlessAngryCritArrow', {skillExpID = 7, bulletID = 1, bulletTotalCount = 2,"
      "halfAngle = 30})");
  const struct {
    int cri, arrowPerCrit;
    size_t arrows;
  } cases[] = {{1500, 500, 2}, {3500, 0, 2}, {3500, -1000, 1}, {3500, 500, 5}, {2'000'000, 1, MaxCountAtOnce}};
  for (const auto& [cri, arrowPerCrit, arrows] : cases) {
    shots.clear();
    AttrManager::SetAttr(hero, AttrType::Cri, cri);
    Trigger("BlessAngryCastCritArrowByCrit",
            fmt::format("critArrowSkillID = 90, baseCrit = 2000, arrowPerCrit = {}", arrowPerCrit), hero);
    EXPECT_EQ(shots.size(), arrows) << cri << " " << arrowPerCrit;
  }
  // Uses the shots of the last case, which has the most arrows and so fills the fan to its edges.
  // The sine of 30 degrees is 0.5.
  const auto [left, right] =
      std::ranges::minmax(shots, {}, [](const BulletParams& shot) { return shot.castForward.x; });
  EXPECT_NEAR(left.castForward.x, -0.5f, 0.02f);
  EXPECT_NEAR(right.castForward.x, 0.5f, 0.02f);
}

TEST_F(BlessingCastTest, WindDropsAnArrowForEachHitAndCutsOffTheLateOnes) {
  AddTimeline(9, "Hud@9 Empty@10");
  NoteEvent<FightEventArgsBlessWindSkillStrongWindArrowDropFinish>(hero, "drop");
  // Asks for three arrows. The cast gets a pointer to it, so it has to live until the frames below
  // have run.
  const SkillExtraParamsBlessWindStrongWindArrow three(3);
  SkillParams at = At(Monster({0, 0, 4}));
  at.extraSkillParams = &three;
  // With the slower timeline the last arrow is still in the air when the cast ends, and is cut off
  // without a hit or a drop event.
  for (const auto& [arrowExpID, landed] : {std::pair{7, 3}, {9, 2}}) {
    Cast("BlessWindStrongWindArrow",
         fmt::format("skillExpID = 8, arrowExpID = {}, effectConfs = {{effect('hit')}}", arrowExpID), at);
    Frame(40);
    // Counts letters: "hit" has one h and "drop" has one d. This line must come before Take(),
    // which empties the log.
    EXPECT_EQ(std::ranges::count(log, 'h'), landed) << log;
    EXPECT_EQ(std::ranges::count(Take(), 'd'), landed);
    ExpectNear(lastTargetPosition, {0, 0, 4});
  }
}

TEST_F(BlessingCastTest, EffectsTellTheCasterWhereAndHowMany) {
  Hear(
      [](FightEventArgsBlessLightningLightningBallCast& args) { Note(fmt::format("ball{}@", args.targetPosition.x)); });
  Hear([](FightEventArgsBlessLightningLightningTowerSkillCast& args) {
    Note(fmt::format("tower{}@", args.castPosition.x));
  });
  Hear([](FightEventArgsBlessFrozenFrozenBallCast& args) { Note(fmt::format("frost{}@", args.ballCount)); });
  Hear(
      [](FightEventArgsBlessWindWindBallCast& args) { Note(fmt::format("{}{}@", args.isSuppleFull, args.ballCount)); });
  Hear([](FightEventArgsBlessWindTornadoCast& args) { Note(fmt::format("{}@", args.isSuppleFullRandomPos)); });
  const Fighter& target = Monster({5, 0, 5});
  // A probability of 10000 is certain, and without the column nothing happens. Caster and target
  // stand at x = 0 and x = 5, so the number in the log tells whose place was used.
  const char* cases[][3] = {
      {"BlessLightningLightningBallCast", "probability = 10000", "ball5@2"},
      {"BlessLightningLightningBallCast", "", ""},
      {"BlessLightningLightningTowerCast", "probability = 10000", "tower0@2"},
      {"BlessLightningLightningTowerCast", "probability = 10000, isCastAtTarget = true", "tower5@2"},
      {"BlessFrozenFrozenBallCast", "probability = 10000, ballCount = 3", "frost3@2"},
      {"BlessWindWindBallCast", "probability = 10000, ballCount = 2, isSuppleFull = true", "true2@2"},
      {"BlessWindTornadoCast", "probability = 10000, isSuppleFullRandomPos = true", "true@2"},
  };
  for (const auto& [kind, columns, heard] : cases) {
    frame = 0;
    Trigger(kind, columns, target);
    EXPECT_EQ(Take(), heard) << kind << " " << columns;
  }
}

TEST_F(BlessingCastTest, EffectsFeedOnTheBurnOfTheirTarget) {
  Fighter& target =
      Monster({5, 0, 5}, {{AttrType::BlessBurnEffectStackCount, 4}, {AttrType::BlessBurnEffectDamageValue, 300}});
  NoteEvent<FightEventArgsBlessBurnRemove>(target, "remove");
  FightEventManager::RegisterEntityEvent(target, [](FightEventArgsBlessBurnStackCountModify& args) {
    Note(fmt::format("add{}+{}@", args.addCount, args.addRatio));
  });
  const struct {
    const char *kind, *columns, *heard;
    int damage;
  } cases[] = {
      {"BlessBurnDamageByTargetBurnEffectDamageValue", "damageRatio = 5000", "", 150},
      {"BlessBurnDamageByTargetBurnEffectStackCount", "damageRatio = 2000, isRemoveTargetBurn = true", "", 0},
      {"BlessBurnDamageByTargetBurnEffectStackCount", "damageRatio = 50000, isRemoveTargetBurn = true", "remove2", 20},
      {"BlessBurnEffectStackCountAddTarget", "addCount = 2, addRatio = 7", "add2+7@2", 0},
  };
  for (const auto& [kind, columns, heard, damage] : cases) {
    frame = 0;
    const int before = HPOf(target);
    Trigger(kind, columns, target);
    EXPECT_EQ(before - HPOf(target), damage) << columns;
    EXPECT_EQ(Take(), heard) << columns;
  }
}

TEST_F(BlessingCastTest, OnlyColdLiveEnemiesAreToldToFreeze) {
  Fighter &cold = Monster(), &warm = Monster(), &dead = Monster();
  for (Fighter* one : {&hero, &cold, &warm, &dead}) {
    // The hero is cold but no enemy, and one monster stays warm. The third is cold but gets killed
    // below, which leaves one fighter to be told.
    if (one != &warm) AttrManager::EnableSpecialState(*one, static_cast<int64_t>(EntitySpecialState::Cold), true, 0);
    FightEventManager::RegisterEntityEvent(
        *one, [one, &cold](FightEventArgsBlessFrozenColdToFreeze&) { Note(one == &cold ? "cold" : "other"); });
  }
  AttrManager::KillEntity(dead, false, 0);
  // Aimed at the warm monster, to show that the effect looks for its targets itself.
  Trigger("BlessFrozenAllEnemiesColdToFreeze", "", warm);
  EXPECT_EQ(Take(), "cold2");
}

}  // namespace
}  // namespace Mordane
