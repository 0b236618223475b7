/*
 * Casts the Dog's skills at real fighters, moves time on with Frame and checks hit points, rage
 * and a trace of notes, in which the number after each word is the frame. Skill rows come from the
 * Lua helper dog, and hits come from the timelines that those rows name. Most expected numbers
 * rest on a plain blow of 1000 against 5000 hit points, raised by rage times atkRatioByUseRage in
 * ten-thousandths. Rage is paid once per cast, yet its bonus holds for the later hits of that
 * cast.
 */
#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/dog/Events.h"
#include "shared/SkillFixture.h"

namespace Mordane {
namespace {

// Dog() makes a Dog that holds up to 100 rage. It gains and pays rage on request, as it would with its buff.
class DogTest : public SkillFixture {
 protected:
  // Timeline positions are finer than frames: the hit at Hud@7 is noted at frame 5. The helper
  // merges conf over the defaults, and 'none' removes a default, which a nil in conf could not do
  // because pairs skips it. A false value also ends up as nil, through the and/or expression.
  void SetUp() override {
    SkillFixture::SetUp();
    AddTimeline(7, "Hud@1 Hud@7 Empty@13");
    AddTimeline(8, "Hud@2 Empty@4");
    Lua(R"(
      function dog(id, kind, conf, row)
        local all = {skillExpID = 7, rangeConf = circle(5), damageConf = strike,
                     isNotSupportBackstab = true, atkRatioByUseRage = 50, isOpenAddRage = true, addRageValue = 5}
        for column, value in pairs(conf or {}) do all[column] = value ~= 'none' and value or nil end
        skill(id, 'HeroDog' .. kind, all, row)
      end)");
  }
  // Stands in for the gauge buff. Dividing the ratio by 100 is right only because the maximum is
  // 100: a ratio of 10000 becomes 100 rage. Nothing caps the sum here, and the handlers hold the
  // Dog by reference, so they must not run once it is destroyed.
  Fighter& Dog(int rage, const Vector3& position = {}) {
    Fighter& dog = Hero(position, {{AttrType::HeroDogMaxRage, 100}, {AttrType::HeroDogRage, rage}});
    FightEventManager::RegisterEntityEvent(dog, [&dog](FightEventArgsHeroDogRageAddRequest& args) {
      AttrManager::ModifyAttr(dog, AttrType::HeroDogRage, args.addRageValue + args.addRageRatio / 100);
      Note("gain");
    });
    FightEventManager::RegisterEntityEvent(dog, [&dog](FightEventArgsHeroDogRageCostRequest&) {
      AttrManager::SetAttr(dog, AttrType::HeroDogRage, 0);
      Note("pay");
    });
    return dog;
  }
  static int RageOf(const Fighter& dog) { return AttrOf(dog, AttrType::HeroDogRage); }
};

// The first cast turns 30 rage into 30 * (50 + 20) = 2100, or 21 percent, so two hits of 1210
// leave 7580. Payment empties the gauge and each hit brings 5, which gives the second cast 10 rage
// and a blow of 1070.
TEST_F(DogTest, RageStrengthensACastAndIsPaidByItsFirstHit) {
  Lua("dog(1, 'CommonAttack') dog(2, 'RushAttack', {isOpenUseRage = true})");
  Fighter& dog = Dog(30);
  Fighter& target = Monster({0, 0, 2}, {{AttrType::MaxHP, 10000}});
  FightEventManager::RegisterEntityEvent(
      dog, [](FightEventArgsHeroDogSkillCommonAttackCorrect& args) { args.isOpenUseRage = true; });
  FightEventManager::RegisterEntityEvent(
      dog, [](FightEventArgsHeroDogSkillAtkRatioByUseRageCorrect& args) { args.extraAtkRatioByUseRage += 20; });
  SkillManager::CastNormalHandsOnSkill(dog, 1, target.CharacterID);
  Frame(9);
  EXPECT_EQ(Take(), "pay1 gain1 gain5");
  EXPECT_EQ(HPOf(target), 7580);
  EXPECT_EQ(RageOf(dog), 10);
  SkillManager::CastNormalHandsOnSkill(dog, 2, target.CharacterID);
  Frame(1);
  EXPECT_EQ(HPOf(target), 6510);
  // Out of reach of the second hit, so that one neither hurts nor brings rage.
  target.SetPosition({0, 0, 20});
  Frame(8);
  EXPECT_EQ(Take(), "pay10 gain10") << "a blow into the air brings nothing";
}

TEST_F(DogTest, TheStrengthOfRageSaturates) {
  // This is the largest 32-bit int, so both the added 20 and the product with 30 rage exceed that
  // range. A result that wrapped to a negative bonus would leave the target alive.
  Lua("dog(1, 'CommonAttack', {isOpenUseRage = true, atkRatioByUseRage = 2147483647})");
  Fighter &dog = Dog(30), &target = Monster({0, 0, 2}, {{AttrType::MaxHP, 1000000}});
  FightEventManager::RegisterEntityEvent(
      dog, [](FightEventArgsHeroDogSkillAtkRatioByUseRageCorrect& args) { args.extraAtkRatioByUseRage += 20; });
  SkillManager::CastNormalHandsOnSkill(dog, 1, target.CharacterID);
  Frame(2);
  EXPECT_EQ(HPOf(target), 0);
}

TEST_F(DogTest, ABlowMayStabInTheBackAndStrikeShots) {
  Lua(R"(dog(1, 'CommonAttack', {isNotSupportBackstab = 'none', isReboundEnemyBullet = true})
         dog(2, 'CommonAttack', {damageConf = 'none', isReboundEnemyBullet = true}))");
  // Puts the Dog behind its target and an enemy shot within reach. The pairs stand 50 apart, so
  // the second blow cannot touch the first target. A stab in the back takes 1200 instead of 1000;
  // without a damageConf the shot is still struck, but nobody is hurt and no rage is gained.
  const auto strike = [&](int skillID, float x) {
    Fighter &dog = Dog(0, {x, 0, 0}), &target = Monster({x, 0, 2});
    AttrManager::SetAttr(dog, AttrType::BulletDestroyDamage, 1);
    BulletManager::AddBullet(2, RoleSnapshot(target), 0, 0, {.castPosition = {x, 0, 3}});
    SkillManager::CastNormalHandsOnSkill(dog, skillID, target.CharacterID);
    Frame(1);
    return fmt::format("{}, HP {}", Take(), HPOf(target));
  };
  EXPECT_EQ(strike(1, 0), "shot0 struck1 gain1, HP 3800");
  EXPECT_EQ(strike(2, 50), "shot1 struck2, HP 5000") << "a parry";
}

TEST_F(DogTest, ABlowMissesWhomItsFirstHitTookAway) {
  Lua("dog(1, 'CommonAttack')");
  Fighter &dog = Dog(0), &first = Monster({0, 0, 2}), &second = Monster({0, 0, 3});
  // Runs in the middle of the blow, when both targets are already within its range, so the blow
  // has to notice that the second has left before it hurts it.
  FightEventManager::RegisterEntityEvent(first, [&](FightEventArgsBeDamaged&) { Leave(second); });
  SkillManager::CastNormalHandsOnSkill(dog, 1, first.CharacterID);
  Frame(1);
  EXPECT_EQ(HPOf(first), 4000);
  EXPECT_EQ(HPOf(second), 5000);
}

TEST_F(DogTest, AnAxeBeheadsNobodyWhoIsGone) {
  Lua("dog(1, 'BeheadAxe')");
  Fighter &dog = Dog(0), &first = Monster({0, 0, 2}), &second = Monster({0, 0, 3});
  // Here the scene object itself is destroyed during the blow. Only the first target is read
  // afterwards.
  FightEventManager::RegisterEntityEvent(first,
                                         [&](FightEventArgsBeDamaged&) { second.GetSceneObject().DestroyImmediate(); });
  SkillManager::CastNormalHandsOnSkill(dog, 1, first.CharacterID);
  Frame(1);
  EXPECT_EQ(HPOf(first), 4000);
}

TEST_F(DogTest, LastBlowsAndWhirlwindsRepeatInAWiderArea) {
  Lua(R"(
    for id, kind in pairs {'CommonAttackLast', 'WhirlwindCut'} do
      dog(id, kind, {extraComboCount = 1, skillExpID = 8, speed = 10, totalTime = 100, rangeConf = circle(2)})
    end)");
  // Replaces the timeline from SetUp. The part between ComboStart and ComboEnd is played once more
  // for each extra combo: 1 from the row and 1 from the handler make three blows.
  AddTimeline(8, "ComboStart@1 Hud@2 ComboEnd@4 Empty@5");
  const struct {
    int skill;
    Vector3 scale;
    // A lunge of speed 10 for 100 ms covers one unit.
    float z;  // where the Dog ends up: only the first skill lunges
  } cases[] = {{1, {1.4f, 1, 1.4f}, 1}, {2, {1.4f, 1.4f, 1.4f}, 0}};
  for (const auto& [skill, scale, z] : cases) {
    Fighter &dog = Dog(0), &far = Monster({0, 0, 3.2f});
    // One generic answer serves both event types. The extra 0.4 widens the circle from 2 to 2.8
    // and scales the effect to 1.4, in height too for the whirlwind alone.
    const auto answer = [](auto& args) {
      args.extraComboCount += 1;
      args.extraRangeRatio += 0.4f;
    };
    FightEventManager::RegisterEntityEvent(
        dog, [=](FightEventArgsHeroDogSkillCommonAttackLastCorrect& args) { answer(args); });
    FightEventManager::RegisterEntityEvent(dog,
                                           [=](FightEventArgsHeroDogSkillWhirlwindCutCorrect& args) { answer(args); });
    SkillManager::CastNormalHandsOnSkill(dog, skill, Vector3{});
    // The effect scale is read before the first frame, while the cast still has its skill data; by
    // the end of the case that data is gone.
    ExpectNear(PictureOf(*dog.skillComponent->normalSkillData).EffectScale, scale);
    Frame(15);
    ExpectNear(dog.GetPosition(), {0, 0, z}, 0.001f);
    EXPECT_EQ(HPOf(far), 2000) << "three blows";
    EXPECT_FALSE(dog.skillComponent->normalSkillData);
    battle().Clear();
  }
}

TEST_F(DogTest, OnlyABeheadingNeedsAChanceForItsBuffs) {
  // All three rows name the same buff and differ in kind and chance. The common attack adds it
  // even at a buffProbability of 0, whereas the beheading needs 10000 here.
  Lua(R"(
    rows.table_buff = {[1] = {id = 1, addProbability = 10000, isDynamicBuff = true}}
    rows.table_buff_dynamic = {[1] = {buffID = 1}}
    for id, row in pairs {{'CommonAttack', 0}, {'BeheadAxe', 0}, {'BeheadAxe', 10000}} do
      dog(id, row[1], {realDamageBuffIDs = {1}, buffProbability = row[2]})
    end)");
  for (const auto& [skill, count] : {std::pair(1, 1u), {2, 0u}, {3, 1u}}) {
    Fighter &dog = Dog(0), &target = Monster({0, 0, 2});
    SkillManager::CastNormalHandsOnSkill(dog, skill, target.CharacterID);
    Frame(1);
    EXPECT_EQ(target.buffComponent->dynamicBuffDatas.size(), count) << skill;
    battle().Clear();
  }
}

// Timelines 8 and 9 take turns for as long as the charge lasts. At 99 rage the cuts stay plain and
// nothing is paid; at 100 the next cut gains 100 * 50 = 5000, half as much again, and the one
// after it is plain because the gauge is empty. FinishCharge ends the skill, so five more frames
// bring no further cut.
TEST_F(DogTest, CutsAlternateWhileTheButtonIsHeld) {
  AddTimeline(9, "Hud@1 Empty@2");
  Lua(R"(dog(1, 'CommonAttackCut', {skillExpID = 'none', firstSkillExpID = 8, secondSkillExpID = 9, isOpenAddRage = false,
                                    isOpenUseRageWhenRageFull = true}))");
  Fighter& dog = Dog(99);
  Fighter& target = Monster({0, 0, 2}, {{AttrType::MaxHP, 20000}});
  NoteSkills(dog);
  SkillManager::CastNormalHandsOnSkill(dog, 1, Vector3{});
  Frame(4);
  EXPECT_EQ(HPOf(target), 18000) << "99 of 100 is not full";
  AttrManager::SetAttr(dog, AttrType::HeroDogRage, 100);
  Frame(6);
  EXPECT_EQ(HPOf(target), 15500) << "a cut of 1500 and a plain one";
  SkillManager::FinishCharge(dog);
  Frame(5);
  EXPECT_EQ(HPOf(target), 15500);
  EXPECT_EQ(Take(), "start0 pay7 end10");
}

// The offset follows the Dog's facing. Turned to Right, 2 forward adds to x and 1 sideways lowers
// z, so {5, 0, 5} becomes {7, 0, 4}. Rage is paid at the first shot, but the second still carries
// 20 * 50 = 1000.
TEST_F(DogTest, TheAxeFliesFromBesideTheDog) {
  Lua(R"(skill(1, 'HeroDogSpecialAttack', {skillExpID = 7, bulletID = 1, isOpenUseRage = true,
                   bulletOffset = {1, 0, 2}, atkRatioByUseRage = 50}, {skillType = 3}))");
  Fighter& dog = Dog(20, {5, 0, 5});
  dog.SetForward(Right);
  SkillManager::CastNormalHandsOnSkill(dog, 1, Vector3{});
  Frame(9);
  EXPECT_EQ(Take(), "pay1 shot1 shot5");
  EXPECT_EQ(lastShotAtkRatio, 1000);
  ExpectNear(lastShot.castPosition, {7, 0, 4});
  ExpectNear(lastShot.castForward, Right);
}

TEST_F(DogTest, AWhirlwindOutlivesItsDog) {
  AddTimeline(8, "ComboStart@1 Hud@2 ComboEnd@4 Empty@5");
  Lua("dog(1, 'WhirlwindCutHandsOff', {skillExpID = 8, extraComboCount = 1, isOpenUseRage = true})");
  Fighter& dog = Dog(100, {50, 0, 0});
  Fighter& target = Monster({0, 0, 2}, {{AttrType::MaxHP, 10000}});
  // Later casts work from this copy, so one can begin even after the Dog is destroyed.
  const RoleSnapshot snapshot(dog);
  const auto cast = [&] { SkillManager::CastHandsOffSkill(snapshot, 1, {{}, Forward, {}, 0}); };
  cast();
  Frame(7);
  EXPECT_EQ(HPOf(target), 7000) << "two hits of 1500";
  // The first cast left 10 rage, so this one hits twice for 1050. The cast after the destruction
  // has no rage to use and hits twice for 1000: 7000 - 2100 - 2000 = 2900. Neither leaves a note,
  // since the Dog that would gain or pay is gone.
  cast();
  CharacterManager::DestroyCharacter(dog);
  cast();
  Frame(7);
  EXPECT_EQ(HPOf(target), 2900) << "10 rage in the one that began in time";
  EXPECT_EQ(Take(), "pay2 gain2 gain4");
}

TEST_F(DogTest, AWhirlwindRushSpendsItsRageOnCollisions) {
  // rushAttrs is read in pairs of attribute and value, so the last entry, which has no partner,
  // changes nothing. The attributes hold from the cast until the rush ends. Rage is paid at the
  // cast, and both collisions still use it: 40 * 50 makes 1200 each, which leaves 2600.
  Lua(R"(skill(1, 'HeroDogWhirlwindRush', {speed = 10, totalTime = 500, isOpenUseRage = true,
                   atkRatioByUseRage = 50, rushAttrs = {24, 1, 200, 2, 7},
                   collideEffectConfs = {effect('hit', 10000)}}, {skillType = 5})
    skill(2, 'HeroDogWhirlwindRush', {totalTime = 500, rushAttrs = {27, 1}}, {skillType = 5}))");
  Fighter& dog = Dog(40);
  Fighter& target = Monster({0, 0, 3});
  SkillManager::CastRushHandsOnSkill(dog, 1, Forward);
  EXPECT_EQ(AttrOf(dog, AttrType::NoEnemyDamage), 1);
  EXPECT_EQ(AttrOf(dog, AttrType::BulletDestroyDamage), 2);
  EXPECT_EQ(AttrOf(dog, AttrType::NoDebuff), 0);
  Frame(11);
  EXPECT_EQ(Take(), "pay0 hit4 hit8");
  EXPECT_EQ(HPOf(target), 2600);
  EXPECT_EQ(AttrOf(dog, AttrType::BulletDestroyDamage), 0);

  NoteSkills(dog);
  // The cast reports success although the skill ends at once, and the attributes it set must be
  // taken back even then.
  EXPECT_TRUE(SkillManager::CastRushHandsOnSkill(dog, 2, Forward));
  EXPECT_EQ(Take(), "end11") << "what it gains forbids skills: it ends before it begins";
  EXPECT_EQ(AttrOf(dog, AttrType::NoSkill) + AttrOf(dog, AttrType::NoMove), 0);
}

// The limit of 3000 is 30 percent of MaxHP and includes the exact value: 3000 of 10000 is
// beheaded, 3001 is not. A boss at the limit is spared but takes 1000 * 1.5. The last monster is
// at 30 percent too, yet NoEnemyDamage protects it. The one success fills the rage from 0 to 100.
TEST_F(DogTest, TheAxeBeheadsTheWeak) {
  AddTimeline(7, "Hud@1 Empty@2");
  Lua(R"(
    dog(1, 'BeheadAxe', {beheadHPRatio = 3000, extraDamageRatioBeheadBoss = 5000, buffProbability = 0,
                         isOpenAddRage = false}))");
  Fighter& dog = Dog(0);
  FightEventManager::RegisterEntityEvent(dog, [](FightEventArgsHeroDogAxeBeheadSuccess& args) {
    Note(args.target.attrComponent->unitType == FightUnitType::Elite ? "elite" : "monster");
  });
  Fighter& boss =
      AddFighter(FightCampType::Red, FightUnitType::Boss, {0, 0, 2}, {{AttrType::MaxHP, 10000}, {AttrType::HP, 3000}});
  Fighter& healthy = Monster({0, 0, 2}, {{AttrType::MaxHP, 10000}, {AttrType::HP, 3001}});
  Fighter& elite =
      AddFighter(FightCampType::Red, FightUnitType::Elite, {0, 0, 2}, {{AttrType::MaxHP, 10000}, {AttrType::HP, 3000}});
  Fighter& safe = Monster({0, 0, 2}, {{AttrType::HP, 1500}, {AttrType::NoEnemyDamage, 1}});
  SkillManager::CastNormalHandsOnSkill(dog, 1, boss.CharacterID);
  Frame(1);
  EXPECT_EQ(HPOf(boss), 1500);
  EXPECT_EQ(HPOf(healthy), 2001) << "the boss's share is the boss's alone";
  EXPECT_TRUE(elite.attrComponent->isDead);
  EXPECT_EQ(HPOf(safe), 1500);
  EXPECT_EQ(Take(), "gain1 elite1");
  EXPECT_EQ(RageOf(dog), 100);
}

}  // namespace
}  // namespace Mordane
