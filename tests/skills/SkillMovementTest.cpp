/*
 * Tests skills that move their caster: a rush that hits whom it passes, and an attack that first
 * dashes up to its target. The tests cast, run frames and compare positions, attributes and the
 * log that Take returns. The expected values fit frames of 50 ms, in which a speed of 10 covers
 * 0.5. Both skills hold the caster's movement and turning while they move it, and the checks with
 * IsHeld look for a hold that stays behind.
 */
#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/skills/Movement.h"
#include "shared/SkillFixture.h"

namespace Mordane {
namespace {

class SkillMovementTest : public SkillFixture {
 protected:
  void SetUp() override {
    SkillFixture::SetUp();
    // Mark 60 lies at 2 s, or 40 frames, so the attack outlasts its dash and a test can tell the
    // two ends apart.
    AddTimeline(7, "Hud@1 Empty@60");
  }
  static bool IsHeld(const Fighter& who) {
    return AttrOf(who, AttrType::NoMove) > 0 && AttrOf(who, AttrType::NoTurn) > 0;
  }
};

TEST_F(SkillMovementTest, ARushHitsWhomItRunsThrough) {
  Lua(R"(skill(1, 'HeroRush', {speed = 10, totalTime = 1000, collideInterval = 100, skillExpID = 7,
                   collideRoleEffectConfs = {effect('hit', 10000)}}, {skillType = 5, blessType = 3}))");
  Fighter& hero = Hero();
  Fighter& enemy = Monster({0, 0, 3});
  enemy.collider->SetLogicCollisionRadius(0.4f);
  NoteSkills(hero);
  FightEventManager::RegisterEntityEvent(
      hero, [&hero](FightEventArgsHeroRushStateEnter&) { AttrManager::ModifyAttr(hero, AttrType::Atk, 500); });
  FightEventManager::RegisterEntityEvent(
      hero, [](FightEventArgsHeroRushStateLeave& args) { Note(fmt::format("left{}:", args.collideCount)); });
  FightEventManager::RegisterEntityEvent(hero, [](FightEventArgsHeroRushCollideTargets& args) {
    Note(fmt::format("met{}:", args.collideTargets.size()));
  });
  hero.skillComponent->SetSkillFinishedFunction([] { Note("callback"); }, 1);
  EXPECT_TRUE(SkillManager::CastRushHandsOnSkill(hero, 1, Forward));
  EXPECT_EQ(PictureOf(*hero.skillComponent->rushSkillData).GetEffectGroupIndex(), 2);
  EXPECT_TRUE(IsHeld(hero));
  Frame(25);
  // The enemy is hit once, although the hero needs several frames to run through it.
  EXPECT_EQ(Take(), "start0 hit5 met1:5 left1:20 end20 callback20");
  EXPECT_EQ(HPOf(enemy), 3500) << "with the attack at the collision, not at the start";
  ExpectNear(hero.GetPosition(), {0, 0, 10}, 1e-3f);
  EXPECT_FALSE(IsHeld(hero));
  EXPECT_EQ(AttrOf(hero, AttrType::NoEnemyDamage), 0);
}

TEST_F(SkillMovementTest, BuffsHearTheEndOfARushAfterItsStartEvenIfABuffEndsItThere) {
  Lua(R"(skill(1, 'HeroRush', {speed = 10, totalTime = 1000}, {skillType = 5})
         buff(1, 'AttrChange', {attrs = {A.NoSkill, 1}, triggerConfs = {{type = 'BuffTriggerConfHeroRushStateEnter'}}})
         buff(2, 'HeroAttrChangeByRushState', {extraAttrs = {A.Atk, 500}}))");
  Fighter& hero = Hero();
  BuffManager::AddBuffs(hero, {1, 2});
  SkillManager::CastRushHandsOnSkill(hero, 1, Forward);
  EXPECT_FALSE(hero.skillComponent->IsRushSkillCasting());
  // Buff 2 adds 500 while the rush lasts, and buff 1 ends the rush from inside its start. If buff
  // 2 heard of the end before the start, its 500 would stay on the hero.
  EXPECT_EQ(AttrOf(hero, AttrType::Atk), 1000);
}

TEST_F(SkillMovementTest, BuffsChangeHowFarARushGoes) {
  Lua(R"(skill(1, 'HeroRush', {initDistance = 1, speed = 10, totalTime = 1000},
               {skillType = 5, isIndirectSkill = true}))");
  Fighter& hero = Hero();
  NoteSkills(hero);
  FightEventManager::RegisterEntityEvent(hero, [](FightEventArgsSkillSnapshotCorrect& args) {
    // The time shrinks to 0.4, so 1000 ms become 400 ms or 8 frames. The path is (1 + 10 x 0.4) x
    // 1.5 = 7.5, so the initial distance is scaled too. Both ratios count although the skill is
    // indirect.
    args.casterSnapshot.ModifyAttr(AttrType::HeroRushExtraDistanceScaleRatio, 5000);
    args.casterSnapshot.ModifyAttr(AttrType::HeroRushExtraTimeScaleRatio, -6000);
  });
  SkillManager::CastRushHandsOnSkill(hero, 1, Forward);
  Frame(10);
  EXPECT_EQ(Take(), "start0 end8");
  ExpectNear(hero.GetPosition(), {0, 0, 7.5f}, 1e-3f);
}

TEST_F(SkillMovementTest, ARushIgnoresABlockerThatAHitRemoved) {
  Lua(R"(skill(1, 'HeroRush', {speed = 100, totalTime = 100,
                   collideRoleEffectConfs = {effect('hit', 10000)}}, {skillType = 5}))");
  Fighter &hero = Hero(), &first = Monster({0, 0, 2}), &second = Monster({0, 0, 3}, {{AttrType::HeroRushBlock, 1}});
  // A frame covers 5 here, so the first one reaches both monsters. The blocker leaves during the
  // hit on the other monster, and the rush has to notice that within the same step to get to 10.
  FightEventManager::RegisterEntityEvent(first, [&](FightEventArgsBeDamaged&) { Leave(second); });
  SkillManager::CastRushHandsOnSkill(hero, 1, Forward);
  Frame(2);
  EXPECT_EQ(Take(), "hit1");
  ExpectNear(hero.GetPosition(), {0, 0, 10}, 1e-3f);
}

TEST_F(SkillMovementTest, ARushSlidesAlongWallsAndStopsBeforeWhoStandsAtItsEnd) {
  Lua(R"(skill(1, 'HeroRush', {speed = 20, totalTime = 500, collideInterval = 100},
               {skillType = 5}))");
  Fighter& hero = Hero();
  Fighter& wall = AddFighter(FightCampType::Neutral, FightUnitType::Wall, {0, 0, 5}, {{AttrType::HeroRushBlock, 1}});
  wall.collider->SetBoxCollisionSize({100, 1, 2});
  SkillManager::CastRushHandsOnSkill(hero, 1, Vector3{0.6f, 0, 0.8f});
  Frame(5);
  // The near face of the wall is at z = 4. The hero touches it in frame 5 after 4.62 of 5, and the
  // rest of that frame is lost. Then it slides at full speed, 1 per frame, so x grows by 5 and not
  // by 0.6 x 5 = 3.
  ExpectNear(hero.GetPosition(), {2.774f, 0, 3.699f}, 0.002f);
  Frame(5);
  ExpectNear(hero.GetPosition(), {7.774f, 0, 3.691f}, 0.002f);

  CharacterManager::DestroyCharacter(wall);
  hero.SetPosition({});
  // The rush would end at 10. The monster at 5 is run through, as this attribute matters where the
  // rush ends, and the one at 10.5 pulls the end back to 9.5.
  Monster({0, 0, 5}, {{AttrType::EntityOverlapBlock, 1}});
  Monster({0, 0, 10.5f}, {{AttrType::EntityOverlapBlock, 1}});
  SkillManager::CastRushHandsOnSkill(hero, 1, Forward);
  Frame(12);
  ExpectNear(hero.GetPosition(), {0, 0, 9.5f}, 0.002f);
}

TEST_F(SkillMovementTest, AnAttackDashesUpToItsTarget) {
  Lua(R"(
    skill(1, 'HeroRushAndAttack', {skillExpID = 7, speed = 10, totalTime = 1000, stopDistance = 1,
              rushDelayTime = 100, effectGroupConfs = {{effect('A')}}})
    skill(2, 'HeroRush', {speed = 0, totalTime = 100}, {skillType = 5}))");
  Fighter& target = Monster({4, 0, 0});
  const struct {
    const char* what;
    AttrType attr;  // the hero has it from the start
    int block;      // 1: a monster blocks the way at x = 2; 2: a rush begins in frame 4
    float x;        // where the dash ends
  } cases[] = {{"free", AttrType::Atk, 0, 2.5f},
               {"fixed in place", AttrType::NoDisplacement, 0, 0},
               {"blocked", AttrType::Atk, 1, 0.9995f},
               {"a rush takes over", AttrType::Atk, 2, 1}};
  for (const auto& [what, attr, block, x] : cases) {
    Fighter& hero = Hero({}, {{attr, 1}});
    Fighter* blocker = block == 1 ? &Monster({2, 0, 0}, {{AttrType::EntityRushBlock, 1}}) : nullptr;
    EXPECT_TRUE(SkillManager::CastNormalHandsOnSkill(hero, 1, target.CharacterID));
    Frame(2);
    EXPECT_TRUE(IsHeld(hero)) << what;
    ExpectNear(hero.GetForward(), Right);
    Frame(2);
    // The dash began after 100 ms and has run for two frames, 2 x 0.5 = 1. This rush has speed 0,
    // so a hero that stays at 1 shows that the dash is over.
    if (block == 2) SkillManager::CastRushHandsOnSkill(hero, 2, Forward);
    Frame(20);
    ExpectNear(hero.GetPosition(), {x, 0, 0}, 0.001f);
    EXPECT_FALSE(IsHeld(hero)) << what;
    EXPECT_TRUE(hero.skillComponent->normalSkillData) << what << ": the attack goes on";
    CharacterManager::DestroyCharacter(hero);
    if (blocker) CharacterManager::DestroyCharacter(*blocker);
  }

  Fighter& hero = Hero({3, 0, 0});
  SkillManager::CastNormalHandsOnSkill(hero, 1, target.CharacterID);
  Frame(3);
  EXPECT_FALSE(IsHeld(hero)) << "near enough already";
  hero.SetPosition({});
  SkillManager::StopNormalHandsOnSkill(hero);
  // At double speed the delay of 100 ms shrinks to 50 ms, which is one frame.
  AttrManager::SetAttr(hero, AttrType::ASPDRatioBase, 10000);
  SkillManager::CastNormalHandsOnSkill(hero, 1, target.CharacterID);
  Frame(1);
  EXPECT_TRUE(IsHeld(hero)) << "a faster attack starts its dash earlier";
  SkillManager::StopNormalHandsOnSkill(hero);
  EXPECT_FALSE(IsHeld(hero)) << "the end of the cast ends the dash";
}

}  // namespace
}  // namespace Mordane
