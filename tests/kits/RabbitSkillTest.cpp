#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/resources/Resource.h"
#include "shared/RabbitFixture.h"

namespace Mordane {
namespace {

// The Rabbit's gauge holds 100. Only skills change it, because the hero lacks the gauge's buff.
class RabbitSkillTest : public RabbitFixture {
 protected:
  enum Timelines { Once = 1, Twice, Combo, CommonPicture, SpecialPicture };

  void SetUp() override {
    RabbitFixture::SetUp();
    AddTimeline(Once, "Hud@1 Empty@14");
    AddTimeline(Twice, "Hud@1 Hud@7 Empty@14");
    AddTimeline(Combo, "ComboStart@1 Hud@2 ComboEnd@5 Empty@8");
    AddTimeline(CommonPicture, "Empty@3000");
    AddTimeline(SpecialPicture, "Empty@3000");
    AttrManager::SetAttr(hero, AttrType::HeroRabbitSweetMaxValue, 100);
  }
  // Returns what happened, without the frame numbers.
  static std::string TakeOrder() {
    std::string text = Take();
    std::erase_if(text, [](char letter) { return std::isdigit(letter); });
    return text;
  }
};

TEST_F(RabbitSkillTest, AnAttackKeepsItsFormAndGainsByItHoweverItEnds) {
  const struct {
    int sweet, gain;
    bool hasTopLimit;
    size_t shotCount;
    int afterBasic, afterBomb;
  } cases[] = {
      {49, 10, false, 1, 59, 59},   {50, 10, false, 2, 70, 70}, {30, -10, false, 1, 30, 20},
      {95, 10, false, 2, 100, 100}, {95, 10, true, 2, 99, 100}, {100, 10, true, 2, 100, 100},
  };
  for (const auto& c : cases)
    for (const std::string kind : {"CommonAttack", "StarKiller", "SweetBomb"})
      for (const bool isCutOff : {false, true}) {
        SCOPED_TRACE(fmt::format("{} from {} by {}", kind, c.sweet, c.gain));
        const int limit = Give(kind == "StarKiller" ? "SkillStarKillerCorrect" : "SkillCommonAttackCorrect",
                               fmt::format("isOpenSweetTopLimit = {}", c.hasTopLimit));
        SetSweet(c.sweet);
        Cast(Row(
            kind,
            fmt::format("skillExpID = 1, specialSkillExpID = 2, bulletID = 1, specialBulletID = 1, "
                        "specialNeedSweetValue = 5000, addSweetValue = {}, specialAddSweetValue = 20, {}",
                        c.gain,
                        kind == "CommonAttack" ? "bulletOffsets = {0, 0, 0}, specialBulletOffsets = {0, 0, 0}" : "")));
        SetSweet(100 - c.sweet);
        Frame(6);
        SetSweet(c.sweet);
        if (isCutOff) SkillManager::StopNormalHandsOnSkill(hero);
        Frame(6);
        EXPECT_EQ(shots.size(), c.shotCount);
        EXPECT_EQ(Sweet(), kind == "SweetBomb" ? c.afterBomb : c.afterBasic);
        Remove(limit);
      }
}

TEST_F(RabbitSkillTest, ACastThatIsRefusedGainsNothing) {
  const int id = Row("CommonAttack", "skillExpID = 99, specialNeedSweetValue = 5000, addSweetValue = 10");
  EXPECT_FALSE(SkillManager::CastNormalHandsOnSkill(hero, id, Vector3{}));
  EXPECT_EQ(Sweet(), 0);
}

TEST_F(RabbitSkillTest, EachShotOfAFormationStartsFromAPointThatIsTurnedWithIt) {
  Give("SkillCommonAttackCorrect", "extraComboCount = 2");
  Give("SkillCommonAttackCorrect", "extraComboCount = -1");
  Cast(Row("CommonAttack",
           "specialSkillExpID = 3, specialBulletID = 1, specialBulletAngles = {0, 90}, "
           "specialBulletOffsets = {0, 0, 1,  0, 0, 2,  1, 0, 0,  7}"));
  Frame(20);
  ASSERT_EQ(shots.size(), 6u);
  const Vector3 places[] = {{0, 0, 1}, {-2, 0, 0}, {1, 0, 0}}, ways[] = {Forward, {-1, 0, 0}, Forward};
  for (size_t i = 0; i < shots.size(); ++i) {
    ExpectNear(shots[i].castPosition, places[i % 3]);
    ExpectNear(shots[i].castForward, ways[i % 3]);
  }
}

TEST_F(RabbitSkillTest, StarsGoToTheNearestEnemies) {
  const int far = Monster({0, 0, 6}).CharacterID, near = Monster({0, 0, -2}).CharacterID,
            middle = Monster({4, 0, 0}).CharacterID;
  Monster({1, 0, 0}, {{AttrType::NoEnemyTarget, 1}});
  Give("SkillStarKillerCorrect", "extraBulletCount = 1");
  const std::pair<const char*, std::vector<int>> cases[] = {
      {"isOpenSearchTarget = true, rangeConf = circle(9), bulletCount = 1", {near, middle}},
      {"isOpenSearchTarget = true, rangeConf = circle(9), bulletCount = 7", {far, near, middle}},
      {"isOpenSearchTarget = true, rangeConf = circle(9), bulletCount = -5", {near}},
      {"isOpenSearchTarget = true, rangeConf = circle(1), bulletCount = 3", {0}},
      {"rangeConf = circle(9), bulletCount = 3", {0}},
  };
  for (const auto& [columns, targets] : cases) {
    Cast(Row("StarKiller", fmt::format("specialSkillExpID = 1, specialBulletID = 1, {}", columns)));
    Frame(12);
    std::vector<int> aimedAt;
    for (const BulletParams& shot : shots) aimedAt.push_back(shot.targetGID);
    EXPECT_EQ(aimedAt, targets) << columns;
  }
}

TEST_F(RabbitSkillTest, TheRushAttackCyclesItsGroupsAndLungesOnDuringARush) {
  Give("SkillRushAttackCorrect", "extraComboCount = 4");
  Give("SkillRushCorrect", "extraSweetValue = -5");
  SetSweet(10);
  Cast(Row("RushAttack",
           "skillExpID = 3, specialNeedSweetValue = 5000, addSweetValue = 30, speed = 10, totalTime = 300, "
           "effectGroupConfs = {{effect('a')}, {effect('b')}, {effect('c')}}"));
  Frame(2);
  const int rush = Row("Rush", "speed = 10, totalTime = 100, addSweetValue = 3", SkillType::Rush);
  ASSERT_TRUE(SkillManager::CastRushHandsOnSkill(hero, rush, Vector3{1, 0, 0}));
  Frame(3);
  EXPECT_EQ(Sweet(), 8);
  Frame(30);
  EXPECT_EQ(TakeOrder(), "a b c a b");
  ExpectNear(hero.GetPosition(), {1, 0, 3});
  EXPECT_EQ(AttrOf(hero, AttrType::NoMove), 0);
  EXPECT_EQ(Sweet(), 38);
}

TEST_F(RabbitSkillTest, BombsAreThrownAtThePointAlsoForACasterWhoHasLeft) {
  Give("SweetBombCorrect", "extraComboCount = 1");
  const char* columns =
      "comboCount = 1, skillExpID = 3, bulletID = 1, bulletOffset = {x = 0, y = 0, z = 5}, specialSkillExpID = 3, "
      "specialBulletID = 1, specialBulletOffset = {x = 1, y = 0, z = 2}, specialAddSweetValue = 7";
  const auto expectBombs = [&](size_t count, const Vector3& from) {
    Frame(20);
    ASSERT_EQ(shots.size(), count);
    ExpectNear(lastShot.castPosition, from);
    ExpectNear(lastShot.targetPosition, {0, 0, 9});
    shots.clear();
  };
  hero.SetForward({1, 0, 0});
  Cast(Row("SweetBomb", columns));
  expectBombs(3, {2, 0, -1});

  const int handsOff = Row("SweetBombHandsOff", columns);
  const RoleSnapshot snapshot(hero);
  const SkillParams params{{10, 0, 0}, Forward, {0, 0, 9}};
  SkillManager::CastHandsOffSkill(snapshot, handsOff, params);
  expectBombs(3, {11, 0, 2});
  EXPECT_EQ(Sweet(), 14);

  Leave(hero);
  SkillManager::CastHandsOffSkill(snapshot, handsOff, params);
  expectBombs(2, {10, 0, 5});
}

TEST_F(RabbitSkillTest, TheSpecialAttackChangesItsFormBetweenLoopsAndCompletesTheLastOne) {
  const int id = Row("SpecialAttack", R"(skillExpID = 3, attrs = {A.Atk, 50}, specialNeedSweetValue = 5000,
      effectExpID = 4, effectConfs = {effect('common')}, extraEffectConfs = {effect('more')}, addSweetValue = 30,
      specialEffectExpID = 5, specialEffectConfs = {effect('special')}, specialAddSweetValue = 1,
      specialExtraEffectConfs = {effect('most')})");
  Cast(id);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1050);
  Frame(2);
  EXPECT_TRUE(Playing(CommonPicture));
  while (log.find("special") == log.npos && frame < 30) Frame();
  EXPECT_TRUE(Playing(SpecialPicture) && !Playing(CommonPicture));
  SkillManager::FinishCharge(hero);
  while (Sweet() == 60 && frame < 30) Frame();
  EXPECT_TRUE(IsCasting() && !Playing(SpecialPicture));
  Frame(10);
  EXPECT_EQ(TakeOrder(), "common common special");
  EXPECT_EQ(Sweet(), 61);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);

  Give("SkillSpecialAttackCorrect", "isCloseSkillOriginAttrs = true, skillExtraAttrs = {A.Atk, 500}");
  Give("SkillSpecialAttackCorrect", "isOpenExtraEffects = true, skillExtraAttrs = {A.Atk, 500}");
  SetSweet(0);
  Cast(id);
  SkillManager::FinishCharge(hero);
  Frame();
  SetSweet(60);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 2000);
  Frame(10);
  EXPECT_EQ(TakeOrder(), "common more");
  EXPECT_EQ(Sweet(), 90);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);
}

TEST_F(RabbitSkillTest, ABuffWidensTheSpecialAttack) {
  const Fighter& monster = Monster({0, 0, 3});
  const int id = Row("SpecialAttack", R"(skillExpID = 1, effectConfs = {
      {type = 'FightEffectConfMonsterDamageCommon', rangeConf = circle(2), damageConf = strike}})");
  for (const int lost : {0, 1000}) {
    Cast(id);
    Frame(12);
    EXPECT_EQ(LostHP(monster), lost);
    Give("SkillSpecialAttackCorrect", "extraRangeRatio = 0.5");
  }
}

TEST_F(RabbitSkillTest, TheSprayStrikesAtItsIntervalInTheFormOfTheMomentUntilItIsLetGo) {
  const Fighter &near = Monster({0, 0, 1}), &far = Monster({0, 0, 4});
  NoteEvent<FightEventArgsDamage>(hero, "hit");
  Give("SugarSprayCorrect", "skillExtraAttrs = {A.HeroRabbitSugarSprayExtraIntervalRatio, -5000}");
  Cast(Row("SugarSpray", R"(skillExpID = 2, damageInterval = 340, specialNeedSweetValue = 5000, skillAttrs = {A.Atk, 9},
      effectExpID = 4, rangeConf = circle(2), damageConf = {damageType = 1, ratio = 1000}, addSweetValue = 25,
      specialEffectExpID = 5, specialRangeConf = circle(5), specialDamageConf = strike, specialAddSweetValue = -1)"));
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1009);
  Frame(8);
  EXPECT_TRUE(Playing(SpecialPicture) && !Playing(CommonPicture));
  Frame(8);
  SkillManager::FinishCharge(hero);
  EXPECT_FALSE(IsCasting() || Playing(SpecialPicture));
  Frame(8);
  EXPECT_EQ(Take(), "hit4 hit8 hit12 hit16") << "what is left over of an interval is lost";
  EXPECT_EQ(LostHP(near), 1300);
  EXPECT_EQ(LostHP(far), 1000);
  EXPECT_EQ(Sweet(), 74);
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);
}

TEST_F(RabbitSkillTest, TheSprayAndItsPictureGrowFromTheNextStrikeOn) {
  const Ref<Timeline::TimelineConfig> config = New<Timeline::TimelineConfig>();
  config->ID = 9;
  config->PointConfigs.emplace_back().Frame = 3000;
  config->EffectCount = 1;
  config->EffectPaths = {"assets/res/effects/spray.prefab"};
  TimelineManager::AddConfig(config);
  const Fighter& monster = Monster({0, 0, 4});
  Cast(Row("SugarSpray", R"(skillExpID = 1, damageInterval = 100, specialEffectExpID = 9, specialDamageConf = strike,
      specialRangeConf = {targetType = 4, param = {type = 'FightTargetRangeParamRectangle', width = 1, height = 3}})"));
  Frame();
  AttrManager::SetAttr(hero, AttrType::HeroRabbitSugarSprayExtraHeightRatio, 5000);
  Frame();
  EXPECT_EQ(LostHP(monster), 0);
  ASSERT_TRUE(Playing(9) && Playing(9)->GetEffect(0));
  ExpectNear(Playing(9)->GetEffect(0)->GetScale(), {1, 1, 1.5f});
  Frame(2);
  EXPECT_EQ(LostHP(monster), 1000);
}

TEST_F(RabbitSkillTest, AHeldSkillThatItsOwnAttributesForbidLeavesNothing) {
  for (const auto& [kind, column] : {std::pair{"SpecialAttack", "attrs"}, {"SugarSpray", "skillAttrs"}}) {
    const int id = Row(kind, fmt::format("skillExpID = 3, {} = {{A.NoSkill, 1, A.Atk, 5}}", column));
    SkillManager::CastNormalHandsOnSkill(hero, id, Vector3{});
    EXPECT_FALSE(IsCasting() || Playing(Combo));
    EXPECT_EQ(AttrOf(hero, AttrType::NoSkill), 0);
    EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);
  }
}

}  // namespace
}  // namespace Mordane
