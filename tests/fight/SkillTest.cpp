#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/fight/records/SkillResult.h"
#include "shared/FightFixture.h"

namespace Mordane {
namespace {

// A skill kind that notes its starts and stops. Each test can set what happens in them.
struct SkillResultConfTest : SkillResultConfOf<-1> {};
DESCRIBE(SkillResultConfTest)

struct SkillResultTest final : SkillResultBase {
  using Conf = SkillResultConfTest;
  SkillResultTest(Skill& owner, Conf&) : SkillResultBase(owner) {}
  static inline std::string log;
  static inline std::function<bool(Fighter&, SkillData&)> start;
  static inline std::function<void(Fighter&, SkillData&)> stop;

  bool OnStartHandsOn(Fighter& fighter, SkillData& cast, const SkillParams&) override {
    log += fmt::format("+{} ", skill.GetID());
    return !start || start(fighter, cast);
  }
  void OnStopHandsOn(Fighter& fighter, SkillData& cast, bool isFinish) override {
    log += fmt::format("{}{} ", isFinish ? "." : "x", skill.GetID());
    if (stop) stop(fighter, cast);
  }
  bool OnStartHandsOff(const RoleSnapshot&, SkillData&, const SkillParams&) override { return true; }
  void OnStopHandsOff(SkillData&, bool isFinish) override {
    log += fmt::format("{}{} ", isFinish ? "." : "x", skill.GetID());
  }
};

class SkillTest : public FightFixture {
 protected:
  static void SetUpTestSuite() { AddRows({SkillResults::RowOf<SkillResultTest>()}); }
  SkillTest() {
    RegisterTypes(SkillResults::Confs());
    SkillResultTest::start = nullptr;
    SkillResultTest::stop = nullptr;
    SkillResultTest::log.clear();
    Lua(R"(
      local skills = {}
      for id = 1, 4 do skills[id] = {id = id, skillType = 1, resultConf = {type = "SkillResultConfTest"}} end
      skills[4].skillType = 5
      skills[5] = {id = 5, skillType = 1, cdTime = 300, maxEnergy = 100, castEnergy = 60}
      skills[6] = {id = 6, skillType = 1, resultConf = {resultType = 12345}}
      skills[7] = {id = 7, skillType = 1, resultConf = {resultType = -1}}
      rows.table_skill = skills)");
  }
  ~SkillTest() override { SkillResultTest::stop = nullptr; }  // the function may refer to variables of the test
  std::string Take() { return std::exchange(SkillResultTest::log, {}); }
};

TEST_F(SkillTest, SlotsHoldOneCastEach) {
  Fighter& hero = Hero();
  EXPECT_TRUE(SkillManager::CastNormalHandsOnSkill(hero, 1, Vector3{}));
  EXPECT_FALSE(SkillManager::CastNormalHandsOnSkill(hero, 2, Vector3{}));
  EXPECT_FALSE(SkillManager::CastNormalHandsOnSkill(hero, 4, Vector3{})) << "a rush has its own slot";
  EXPECT_TRUE(SkillManager::CastRushHandsOnSkill(hero, 4, Forward));
  EXPECT_EQ(hero.skillComponent->GetNormalSkillID(), 1);
  AttrManager::ModifyAttr(hero, AttrType::NoSkill, 1);
  EXPECT_EQ(Take(), "+1 +4 x1 x4 ");
  EXPECT_FALSE(SkillManager::CastNormalHandsOnSkill(hero, 6, Vector3{})) << "a kind that does not exist";
  EXPECT_FALSE(SkillManager::CastNormalHandsOnSkill(hero, 7, Vector3{})) << "the record of another kind";
  EXPECT_FALSE(SkillManager::CastNormalHandsOnSkill(hero, 99, Vector3{})) << "no such row";
}

TEST_F(SkillTest, AStartMayEndItsOwnCastAndBeginAnother) {
  Fighter& hero = Hero();
  SkillResultTest::start = [](Fighter& fighter, SkillData& cast) {
    if (cast.GetConf().id != 1) return true;
    SkillManager::StopNormalHandsOnSkill(fighter);
    SkillManager::CastNormalHandsOnSkill(fighter, 2, Vector3{});
    return false;
  };
  EXPECT_FALSE(SkillManager::CastNormalHandsOnSkill(hero, 1, Vector3{}));
  EXPECT_EQ(Take(), "+1 x1 +2 ");
  ASSERT_TRUE(hero.skillComponent->normalSkillData);
  EXPECT_EQ(hero.skillComponent->normalSkillData->gid, 2);
}

TEST_F(SkillTest, AFinishedSkillMayBeCastAgainFromItsCallback) {
  Fighter& hero = Hero();
  int casts = 0;
  SkillResultTest::stop = [](Fighter& fighter, SkillData& cast) {
    fighter.skillComponent->OnSkillFinished(cast.GetConf().id);
  };
  std::function<void()> again = [&] {
    ++casts;
    hero.skillComponent->SetSkillFinishedFunction(again, 3);
    SkillManager::CastNormalHandsOnSkill(hero, 3, Vector3{});
  };
  hero.skillComponent->SetSkillFinishedFunction(again, 3);
  SkillManager::CastNormalHandsOnSkill(hero, 3, Vector3{});
  for (int i = 0; i < 3; ++i) SkillManager::FinishNormalHandsOnSkill(hero);
  EXPECT_EQ(casts, 3);
}

TEST_F(SkillTest, EnergyAndCooldown) {
  Fighter& hero = Hero({}, {{AttrType::SkillMaxEnergyRatio, 2500}, {AttrType::SkillEnergyExtraCostRatio, -2000}});
  SkillManager::OnLearnSkill(hero, 5);
  SkillManager::OnLearnSkill(hero, 5);
  SkillManager::OnLearnSkill(hero, 1);
  ASSERT_EQ(hero.skillComponent->skillEnergyInfos.size(), 1u);
  const int& energy = hero.skillComponent->skillEnergyInfos[0]->curEnergy;
  SkillManager::ModifySkillEnergy(hero, 200);
  EXPECT_EQ(energy, 125);
  EXPECT_TRUE(SkillManager::TryCostSkillEnergy(hero, 5));
  EXPECT_TRUE(SkillManager::TryCostSkillEnergy(hero, 5));
  EXPECT_FALSE(SkillManager::TryCostSkillEnergy(hero, 5));
  EXPECT_EQ(energy, 29);
  AttrManager::SetAttr(hero, AttrType::SkillMaxEnergyRatio, -8000);
  EXPECT_EQ(energy, 29);
  SkillManager::ModifySkillEnergy(hero, 100);
  EXPECT_EQ(energy, 48) << "never less than one cast needs";

  EXPECT_EQ(hero.skillComponent->GetSkillRemainCD(5), 0);
  hero.skillComponent->SetSkillReleaseTime(5, Now());
  Tick(100);
  EXPECT_EQ(hero.skillComponent->GetSkillRemainCD(5), 200);
}

TEST_F(SkillTest, ScriptsCastAndEndSkills) {
  CharacterManager::SetMainPlayer(&Hero());
  Lua(R"(
    local hero, manager = Mordane.CharacterManager.MainPlayer, Mordane.SkillManager.Instance
    local casts, here = hero.SkillComponent, {x = 0, y = 0, z = 0}
    assert(manager:CastNormalHandsOnSkill(hero, 1, here))
    assert(manager:CastRushHandsOnSkill(hero, 4, {x = 0, y = 0, z = 1}))
    manager:FinishNormalHandsOnSkill(hero, casts:GetNormalSkillData())
    manager:StopRushHandsOnSkill(hero)
    assert(casts:GetNormalSkillID() == 0 and casts:GetNormalSkillData() == nil and not casts:IsRushSkillCasting())
    assert(manager:CastNormalHandsOnSkill(hero, 2, hero.CharacterID))
    assert(not manager:CastNormalHandsOnSkill(hero, 2, 99))
    assert(manager:CastHandsOffSkill(hero, 3, here, here, 0) == 1)
    manager:FinishHandsOffSkillByGID(Mordane.Battle.Instance, 1)

    manager:OnLearnSkill(hero, 5)
    local energy = casts:GetSkillEnergyInfo(5)
    manager:ModifySkillEnergy(hero, 70)
    assert(energy.curEnergy == 70 and casts:GetSkillEnergyInfos()[1] == energy)
    manager:OnForgetSkill(hero, 5)
    assert(casts:GetSkillEnergyInfo(5) == nil)
  )");
  EXPECT_EQ(Take(), "+1 +4 .1 x4 +2 .3 ");
}

TEST_F(SkillTest, ACastThatScriptsEndThroughItsSkillOrItsSlotEndsOnce) {
  CharacterManager::SetMainPlayer(&Hero());
  Lua(R"(
    local hero, manager = Mordane.CharacterManager.MainPlayer, Mordane.SkillManager.Instance
    local casts, here = hero.SkillComponent, {x = 0, y = 0, z = 1}
    manager:CastNormalHandsOnSkill(hero, 1, here)
    local first = casts:GetNormalSkillData()
    manager:GetSkill(1):StopHandsOff(Mordane.Battle.Instance, first)
    manager:GetSkill(1):FinishHandsOn(hero, first)
    manager:CastNormalHandsOnSkill(hero, 2, here)
    manager:CastRushHandsOnSkill(hero, 4, here)
    manager:GetSkill(1):StopHandsOn(hero, first)
    assert(not pcall(casts.SetNormalSkillData, casts, first) and casts:GetNormalSkillID() == 2)
    casts:SetRushSkillData(nil)
    casts:SetNormalSkillData(nil))");
  EXPECT_EQ(Take(), "+1 .1 +2 +4 x4 x2 ");
}

TEST_F(SkillTest, HandsOffCastsOutliveTheirCaster) {
  Fighter& hero = Hero();
  EXPECT_EQ(SkillManager::CastHandsOffSkill(hero, 1, {}, Forward, {}, 0), 1);
  EXPECT_EQ(SkillManager::CastHandsOffSkill(hero, 2, {}, Forward, {}, 0), 2);
  CharacterManager::DestroyCharacter(hero);
  EXPECT_EQ(battle().fightBattleComponent.skillDatas.size(), 2u);
  SkillManager::FinishHandsOffSkillByGID(1);
  SkillManager::ClearAllHandsOffSkill();
  EXPECT_EQ(Take(), ".1 x2 ");
}

}  // namespace
}  // namespace Mordane
