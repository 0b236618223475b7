/*
 * Tests a skill that charges first and is cast on release if the charge got far enough. The skill
 * sets its protection and charging speed when the charge starts, and on release it chooses between
 * the cast and the drop. The test compares a log of starts, hits and ends, each with its frame
 * number, so a dropped charge shows an end without a start.
 */
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/skills/ChargingSkill.h"
#include "shared/SkillFixture.h"

namespace Mordane {
namespace {

using ChargingSkillTest = SkillFixture;

// A skill that protects its caster while it charges. If the charge is released before it is half full, the skill is not
// cast.
struct SkillResultConfBow : SkillResultConfOf<-61, ChargeColumns, TimelineColumns, EffectGroupColumns> {};
DESCRIBE(SkillResultConfBow)
struct SkillResultBow final : SkillOf<SkillResultConfBow, AtSelf, ChargingSkill> {
  using SkillOf::SkillOf;
  void OnChargeStart(SkillData& cast, Fighter& caster, Charge& charge) override {
    cast.HoldAttrs(charging, caster, {{AttrType::NoEnemyDamage, 1}});
    charge.speedRatio = 5000;
  }
  void OnRelease(SkillData& cast, Fighter& caster, Charge& charge) override {
    if (charge.GetProgress() >= 0.5f)
      CastCharged(cast);
    else
      SkillManager::StopNormalHandsOnSkill(caster);
  }
};

TEST_F(ChargingSkillTest, AChargeIsCastOrDropped) {
  AddRows({SkillResults::RowOf<SkillResultBow>()});
  RegisterTypes(Types<SkillResultConfBow>());
  AddTimeline(7, "Hud@2 Empty@4");
  AddTimeline(8, "Empty@3", 2);
  Lua(R"(
    for id, exp in pairs {7, 404} do
      skill(id, 'Bow', {chargeExpID = 8, chargeTotalTime = 200, skillExpID = exp,
                 effectGroupConfs = {{effect('A')}}})
    end)");
  Fighter& hero = Hero();
  NoteSkills(hero);
  // The limit fits frames of 50 ms at half speed: 3 frames give 75 of 200 ms, which is dropped,
  // and 4 give 100, exactly half, which is cast. Skill 2 gets that far as well, but its timeline
  // 404 was not added, so it ends without a start.
  const struct {
    int skill, release;  // frames until the charge is released
    const char* expected;
  } cases[] = {{1, 3, "end3"}, {1, 4, "start4 A6 end7"}, {1, 30, "start30 A32 end33"}, {2, 4, "end4"}};
  for (const auto& [skill, release, expected] : cases) {
    frame = 0;
    EXPECT_TRUE(SkillManager::CastNormalHandsOnSkill(hero, skill, Vector3{}));
    EXPECT_EQ(hero.skillComponent->GetNormalSkillCastState(), SkillCastState::Charge);
    Frame(release);
    EXPECT_EQ(AttrOf(hero, AttrType::NoEnemyDamage), 1);
    SkillManager::FinishCharge(hero);
    EXPECT_EQ(AttrOf(hero, AttrType::NoEnemyDamage), 0);
    Frame();
    SkillManager::FinishCharge(hero);  // too late to change anything
    Frame(5);
    EXPECT_EQ(Take(), expected);
  }
}

}  // namespace
}  // namespace Mordane
