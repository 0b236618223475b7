#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/wind/Events.h"
#include "shared/BlessingFixture.h"

namespace Mordane {
namespace {

// Skills 91 and 92 are tornadoes, 93 drops arrows.
class WindTest : public BlessingFixture {
 protected:
  void SetUp() override {
    BlessingFixture::SetUp();
    Lua(R"(
      for id = 91, 92 do skill(id, 'BlessWindTornado', {totalTime = 5000, triggerInterval = 9000}) end
      skill(93, 'BlessWindStrongWindArrow', {skillExpID = 8, arrowExpID = 7,
                 effectConfs = {effect('arrow')}}))");
  }
  // Restarts the frame count, runs `frames` frames and returns what happened.
  std::string Watch(int frames) {
    frame = 0;
    Frame(frames);
    return Take();
  }
  // Asks for a tornado and returns the ids of all casts that run afterwards.
  std::vector<int> AskForTornado(bool fills = false) {
    Ask(hero, FightEventArgsBlessWindTornadoCast{{}, {}, Forward, {40, 0, 0}, 0, fills});
    std::vector<int> gids;
    for (const auto& cast : battle().fightBattleComponent.skillDatas) gids.push_back(cast->gid);
    return gids;
  }
};

TEST_F(WindTest, ATornadoStrikesInItsOwnRhythmUntilItsTimeIsOver) {
  NoteEvent<FightEventArgsBlessWindTornadoSkillEnd>(hero, "end");
  const struct {
    const char *correction, *log;
    int timeScale = 0;
  } cases[] = {
      {"extraTimeRatio = 10000, isOpenExtraEffects = true", "hit20 hit40 end44"},
      {"probability = 10000, extraTriggerIntervalRatio = 10000", "hit10 hit20 hit30 hit40 end44"},
      {"probability = 10000, extraTimeRatio = -5000, isOpenExtraEffects = true", "hit20 more20 end22"},
      {"probability = 10000, extraTimeRatio = -20000", "end1"},
      {"probability = 10000, extraTriggerIntervalRatio = -2^31", "end44"},
      {"probability = 10000, isOpenTrack = true", "hit10 hit20 end22", 10000},
  };
  for (const auto& one : cases) {
    hero.attrComponent.Get()->attrs.Set(AttrType::TimeScaleRatio, one.timeScale);
    const int correction = Bless(hero, "WindSkillTornadoCorrect", one.correction);
    Cast(
        "BlessWindTornado",
        "totalTime = 2200, triggerInterval = 1000, effectConfs = {effect('hit')}, extraEffectConfs = {effect('more')}");
    EXPECT_EQ(Watch(70), one.log) << one.correction;
    BuffManager::RemoveBuffByID(hero, correction, false);
  }
}

TEST_F(WindTest, AWiderTornadoHuntsOneEnemyUntilThatIsGone) {
  Fighter &prey = Monster({10, 0, 3}), &other = Monster({14, 0, 0});
  Bless(hero, "WindSkillTornadoCorrect",
        "probability = 10000, isOpenTrack = true, extraTrackSpeedRatio = 1, extraRangeRatio = 0.5");
  const int gid =
      Cast("BlessWindTornado",
           "tornadoExpID = 9, totalTime = 9000, triggerInterval = 500, trackFilterConf = near, trackSpeed = "
           "5, effectConfs = {{type = 'FightEffectConfMonsterDamageCommon', rangeConf = circle(2), "
           "damageConf = strike}}",
           {{}, Forward, {10, 0, 0}});
  ExpectNear(PictureOf(GetCast(gid)).EffectScale, {1.5f, 1, 1.5f});
  Frame(2);
  ExpectNear(GetPicturePosition(gid), {10, 0, 1});
  prey.SetPosition({10, 0, 5});
  other.SetPosition({13, 0, 5});
  Frame(8);
  ExpectNear(GetPicturePosition(gid), {10, 0, 5});
  EXPECT_LT(HPOf(other), 5000);
  Leave(prey);
  Frame(2);
  ExpectNear(GetPicturePosition(gid), {11, 0, 5});
  Leave(other);
  Frame(2);
  ExpectNear(GetPicturePosition(gid), {11, 0, 5});
}

TEST_F(WindTest, ANewTornadoEndsTheOldestButFillingEndsNone) {
  const int base = Bless(hero, "WindBase", "tornadoSkillID = 91, tornadoCount = 2");
  CollectStarts(92);
  AskForTornado(), AskForTornado();
  EXPECT_EQ(AskForTornado(), (std::vector{2, 3}));
  EXPECT_EQ(AskForTornado(true), (std::vector{2, 3}));

  Bless(hero, "WindBaseCorrect", "tornadoReplaceSkillID = 90");
  Bless(hero, "WindBaseCorrect", "tornadoReplaceSkillID = 92");
  const int more = Bless(hero, "WindBaseCorrect", "tornadoExtraMaxCount = 2");
  EXPECT_EQ(AskForTornado(true), (std::vector{2, 3, 4, 5}));
  ASSERT_EQ(starts.size(), 2u);
  EXPECT_FALSE(FightMathUtils::IsSame(starts[0].position, starts[1].position));
  for (const Start& start : starts) EXPECT_LE(FightMathUtils::Distance2D(start.position, {40, 0, 0}), 43);

  SkillManager::FinishHandsOffSkillByGID(4);
  EXPECT_EQ(AskForTornado(), (std::vector{2, 3, 5, 6}));
  BuffManager::RemoveBuffByID(hero, more, false);
  EXPECT_EQ(AskForTornado(), (std::vector{6, 7}));
  Bless(hero, "WindBaseCorrect", "tornadoExtraMaxCount = -2");
  EXPECT_EQ(AskForTornado(), (std::vector{6, 7}));
  BuffManager::RemoveBuffByID(hero, base, false);
  EXPECT_EQ(CountCasts(), 2u);
}

TEST_F(WindTest, ATornadoThatAsksForTheNextStaysWithinTheLimit) {
  Bless(hero, "WindBase", "tornadoSkillID = 91, tornadoCount = 2");
  Hear([this](FightEventArgsSkillStart&) { AskForTornado(); });
  EXPECT_EQ(AskForTornado().size(), 2u);
}

TEST_F(WindTest, AttackSpeedHastensTornadoes) {
  const struct {
    int common, special, step, maxCount, ratio;
  } cases[] = {
      {3000, 1000, 1000, 2, 1000}, {2000, 5500, 1000, 0, 2500}, {-3000, -3000, 1000, 0, 0}, {3000, 0, 0, 0, 0}};
  for (const auto& one : cases) {
    Fighter& blessed =
        Hero({}, {{AttrType::ASPDRatioCommonAttack, one.common}, {AttrType::ASPDRatioSpecialAttack, one.special}});
    Bless(blessed, "WindSkillTornadoTriggerIntervalCorrectByASPD",
          fmt::format("stackPerASPD = {}, stackMaxCount = {}, extraTriggerIntervalRatioPerStack = 500", one.step,
                      one.maxCount));
    EXPECT_EQ(Ask<FightEventArgsBlessWindSkillTornadoCorrect>(blessed).extraTriggerIntervalRatio, one.ratio);
  }
}

TEST_F(WindTest, WindBallsCountFromTheirNextChange) {
  AttrManager::SetAttr(hero, AttrType::BlessWindWindBallCount, 2);
  const int buff = Bless(hero, "WindAttrChangeByWindBallCount", "extraAttrs = {A.Cri, 10}, attrMaxCount = 3");
  EXPECT_EQ(AttrOf(hero, AttrType::Cri), 0);
  for (const auto [balls, cri] : {std::pair(5, 30), {1, 10}}) {
    AttrManager::SetAttr(hero, AttrType::BlessWindWindBallCount, balls);
    EXPECT_EQ(AttrOf(hero, AttrType::Cri), cri);
  }
  BuffManager::RemoveBuffByID(hero, buff, false);
  EXPECT_EQ(AttrOf(hero, AttrType::Cri), 0);
}

TEST_F(WindTest, AMarkDropsAnArrowForEachStack) {
  Fighter& enemy = Monster({0, 0, 4});
  NoteEvent<FightEventArgsSkillStart>(hero, "drop");
  const struct {
    const char *mark, *correction, *drop;
    int arrows;
  } cases[] = {
      {"stackMaxCount = 3", "", "drop10", 1},
      {"stackMaxCount = 3, isOpenStack = true", "", "drop10", 3},
      {"stackMaxCount = 1", "isOpenStack = true, extraStackMaxCount = 1, extraDropTimeRatio = 10000", "drop20", 2},
      {"stackMaxCount = 2, isOpenStack = true", "isOpenStackImmediateCast = true", "drop1", 2},
      {"stackMaxCount = 1, isOpenStack = true", "isOpenStackImmediateCast = true", "drop10", 1},
      {"", "isOpenImmediateCast = true", "drop1", 1},
      {"", "extraDropTimeRatio = -30000", "drop1", 1},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(fmt::format("{} {}", one.mark, one.correction));
    const int correction = Bless(hero, "WindBuffStrongWindArrowCorrect", one.correction);
    const int mark = Bless(enemy, "WindStrongWindArrowTarget",
                           fmt::format("dropTime = 500, strongWindArrowSkillID = 93, {}", one.mark));
    for (int i = 0; i < 3; ++i) Add(enemy, mark);
    const std::string seen = Watch(60);
    EXPECT_EQ(seen.substr(0, seen.find(' ')), one.drop);
    EXPECT_EQ(std::ranges::count(seen, ' '), one.arrows) << seen;
    EXPECT_TRUE(enemy.buffComponent->dynamicBuffDatas.empty());
    BuffManager::RemoveBuffByID(hero, correction, false);
  }
}

TEST_F(WindTest, ArrowsDropAtOnceOnWhoDiesOrLeavesAndNeverWhenTheMarkIsTakenOff) {
  CollectStarts(93);
  Fighter &dying = Monster({1, 0, 0}), &leaving = Monster({2, 0, 0}), &cured = Monster({3, 0, 0});
  const Fighter& bystander = Monster({2, 0, 0.6f});
  Bless(hero, "WindSkillStrongWindArrowDropFinish",
        "effectConfs = {{type = 'FightEffectConfMonsterDamageCommon', rangeConf = circle(0.2), damageConf = strike}}");
  const int mark = Bless(dying, "WindStrongWindArrowTarget", "dropTime = 500, strongWindArrowSkillID = 93");
  Add(leaving, mark), Add(cured, mark);
  BuffManager::RemoveBuffByID(cured, mark, false);
  Leave(leaving);
  DamageManager::OnSingleDamage(RoleSnapshot(hero), dying, DamageResultType::Common, false, 9000, 0,
                                {.damageSourceType = DamageSourceType::Skill}, false);
  Frame();
  EXPECT_EQ(starts.size(), 2u);
  Frame(30);
  ASSERT_EQ(starts.size(), 2u);
  ExpectNear(starts[0].position, {2, 0, 0});
  ExpectNear(starts[1].targetPosition, {1, 0, 0});
  EXPECT_EQ(HPOf(bystander), 4000);
}

TEST_F(WindTest, TheWrappingTornadoComesAndGoesAndIsCorrectedEachTimeItComes) {
  Monster({0, 0, 2}), Monster({0, 0, 3.4f});
  Hear([](FightEventArgsSkillStart& args) { Note(fmt::format("{}:{}@", args.skillID, args.targetPosition.z)); });
  const int wrap = Bless(hero, "WindWrapTornado",
                         "wrapTornadoSkillID = 91, wrapTornadoRadius = 2, wrapTornadoTotalTime = 1100, "
                         "wrapTornadoTriggerInterval = 500, wrapTornadoIntervalTime = 1000");
  Frame();
  Bless(hero, "WindWrapTornadoCorrect",
        "wrapTornadoReplaceSkillID = 92, wrapTornadoReplaceExpID = 9, wrapTornadoRadiusExtraRatio = 0.5");
  Bless(hero, "WindWrapTornadoCorrect", "wrapTornadoTriggerIntervalExtraRatio = 10000");
  EXPECT_EQ(Watch(52), "91:2@10 91:2@20 92:2@47 92:3.4@47 92:2@52 92:3.4@52");
  BuffManager::RemoveBuffByID(hero, wrap, false);
  EXPECT_EQ(Watch(100), "");
}

}  // namespace
}  // namespace Mordane
