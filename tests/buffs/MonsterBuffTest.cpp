/*
 * Raises fight events by hand on a fighter who carries a buff and checks the answer: an effect, a
 * damage ratio or changed attributes. Raise hands back the event, so that answers written into it
 * can be read, while effects are read with Take as names followed by the frame in which they came.
 * The last two tests follow a shield and a hiding monster until their buffs end.
 */
#include "mordane/characters/AssetComponent.h"
#include "mordane/characters/Character.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffManager.h"
#include "shared/BuffFixture.h"

namespace Mordane {
namespace {

using enum AttrType;
using enum DamageSourceType;

// Tests the buffs of monsters, and the buffs that react to shots or to hits in a row. Skills 1 to 3 have the types 1
// to 3. Skill 4 is a common attack like skill 2, but has group 5 and special type 5.
class MonsterBuffTest : public BuffFixture {
 protected:
  void SetUp() override {
    BuffFixture::SetUp();
    Lua(R"(x = {effect('x')}
      for id = 1, 3 do skill(id, nil, nil, {skillType = id}) end
      skill(4, nil, nil, {groupID = 5, specialType = 5}))");
  }
  template <class Event>
  static Event Raise(Fighter& who, Event event) {
    return Ask(who, event);
  }
  // Raises the hero's Damage event: the monster lost `hpValue` HP and, with `hasSecond`, the second one lost 1 shield.
  void Strike(DamageSourceType source, int skillID, int hpValue = 1, bool hasSecond = false) {
    // Both results are filled in, but the event sees the second only with `hasSecond`, which adds
    // one to the length. The event points into this local array and must not be kept after the
    // call.
    DamageResult results[2];
    results[0].target = &monster, results[0].hpValue = hpValue;
    results[1].target = &second, results[1].shieldValue = 1;
    const RoleSnapshot snapshot(hero);
    Raise(hero, FightEventArgsDamage{.casterSnapshot = snapshot,
                                     .damageResults = {results, 1u + hasSecond},
                                     .damageSourceType = source,
                                     .skillID = skillID});
  }
  int AskRatio(DamageSourceType source, int skillID, Fighter& target) {
    return Raise(hero,
                 FightEventArgsDamageResultCorrect{
                     .damageTarget = target, .damageSourceType = source, .skillID = skillID})
        .extraDamageRatio;
  }

  // These are made while the test object is constructed, before SetUp runs, so they cannot rely on
  // the skills declared there. Their different places let a test tell from the aim whom an effect
  // chose.
  Fighter &monster = Monster({0, 0, 3}), &second = Monster({5, 0, 0});
};

// The frame number doubles as the skill number, so the log itself says which skills got an answer:
// x3 is effect x at frame 3, when skill 3 was raised.
TEST_F(MonsterBuffTest, EffectsAnswerTheEventsThatTheirRowAccepts) {
  const Vector3 at{7, 0, 0}, first = monster.GetPosition(), other = second.GetPosition();
  const auto hit = [&](int skill) {
    Raise(hero, FightEventArgsBulletCollide{.position = at, .forward = Right, .skillID = skill, .target = monster});
  };
  const auto end = [&](int skill) {
    Raise(hero,
          FightEventArgsBulletFlyFinished{.position = at, .forward = Right, .skillID = skill, .skillBlessType = skill});
  };
  const auto block = [&](int skill) {
    Raise(hero, FightEventArgsBulletBlocked{.position = at, .forward = Right, .skillID = skill});
  };
  const auto reflect = [&](int skill) {
    Raise(hero, FightEventArgsBulletReflect{.position = at, .forward = Right, .skillID = skill});
  };
  const auto turn = [&](int) {
    Raise(hero, FightEventArgsBulletRebound{.bulletPosition = at, .bulletCaster = monster});
  };
  const auto event = [&](int skill) {
    Raise(hero, FightEventArgsSkillEvent{.skillID = skill,
                                         .skillEventID = 10 * skill,
                                         .castPosition = {},
                                         .castForward = Right,
                                         .targetPosition = at});
  };
  // The first target loses nothing and the second loses shield, so the effect has to aim at the
  // second. Skill 1 arrives as a rebound and the others as skill damage, which separates
  // ReboundDamage from MonsterSkillFirstHitEntity.
  const auto strike = [&](int skill) { Strike(skill == 1 ? Rebound : DamageSourceType::Skill, skill, 0, true); };
  // BulletReflect without columns leaves out skill 4, the one with a group, and takes it when
  // skillGroupID names that group. ReboundBullet answers even for skill 5, which SetUp does not
  // declare, since its event carries no skill.
  const struct {
    const char *kind, *columns;
    std::function<void(int)> raise;
    const char* skills;  // those of the skills 1 to 5 that the buff reacts to
    Vector3 aim;
  } cases[] = {
      {"BulletCollide", "", hit, "x1 x2 x3 x4", first},
      {"BulletFlyFinished", "skillBlessType = 3", end, "x3", at},
      {"BulletBlocked", "skillType = 2", block, "x2 x4", at},
      {"BulletReflect", "", reflect, "x1 x2 x3", at},
      {"BulletReflect", "skillTypes = {2}, skillGroupID = 5", reflect, "x4", at},
      {"ReboundBullet", "probability = 10000", turn, "x1 x2 x3 x4 x5", first},
      {"ReboundBullet", "", turn, "", {}},
      {"ReboundDamage", "probability = 10000", strike, "x1", other},
      {"ReboundDamage", "", strike, "", {}},
      {"MonsterSkillEvent", "probability = 10000, skillEventID = 30", event, "x3", at},
      {"MonsterSkillEvent", "probability = 10000, skillTypes = {1, 2}", event, "x1 x2 x4", at},
      {"MonsterSkillEvent", "", event, "", {}},
      {"MonsterSkillFirstHitEntity", "probability = 10000", strike, "x2 x3 x4", other},
      {"MonsterSkillFirstHitEntity", "probability = 10000, targetUnitTypes = 1", strike, "", {}},
  };
  for (const auto& [kind, columns, raise, skills, aim] : cases) {
    SCOPED_TRACE(fmt::format("{}: {}", kind, columns));
    lastTargetPosition = {};
    Add(hero, kind, fmt::format("effectConfs = x, {}", columns));
    for (frame = 1; frame <= 5; ++frame) raise(frame);
    BuffManager::FinishBuff(*hero.buffComponent->buffDatas.back());
    // The loop leaves `frame` at 6, so an answer after the buff's end would show up as x6.
    raise(2);
    EXPECT_EQ(Take(), skills);
    ExpectNear(lastTargetPosition, aim);
  }
}

TEST_F(MonsterBuffTest, OnlyReboundsHurtMore) {
  Add(hero, "CasterOriginReboundDamageCorrect", "probability = 10000, damageRatio = 5000");
  EXPECT_EQ(AskRatio(Rebound, 0, monster), 5000);
  EXPECT_EQ(AskRatio(DamageSourceType::Bullet, 2, monster), 0);
}

TEST_F(MonsterBuffTest, HitsInARowOnOneTargetGrow) {
  // Asking for the ratio is itself the hit, so each question moves the row of hits on. Three
  // stacks cap the ratio at 3000, and a gap of exactly 2000 ms already ends the row.
  Add(hero, "ContinuousSameSkillDamageSameEntity",
      "skillSpecialType = 5, stackDamageRatio = 1000, maxStackCount = 3, stackTimeout = 2000");
  // Each hit: milliseconds since the previous one, its skill, its extra damage ratio. Skill 1 is no attack and does not
  // break the row of hits; skill 2 breaks it.
  const std::array<int, 3> hits[] = {{0, 4, 0},       {1500, 4, 1000}, {0, 1, 0},     {1500, 4, 2000},
                                     {1500, 4, 3000}, {1500, 4, 3000}, {2000, 4, 0},  {0, 4, 1000},
                                     {0, 2, 0},       {0, 4, 0},       {51000, 4, 0}, {1500, 4, 1000}};
  for (const auto& [wait, skill, ratio] : hits) {
    Ticks(wait / 50);
    EXPECT_EQ(AskRatio(DamageSourceType::Skill, skill, monster), ratio) << Now();
  }
  EXPECT_EQ(AskRatio(DamageSourceType::Skill, 4, second), 0);
}

TEST_F(MonsterBuffTest, AComboHoldsItsAttributesUntilAnotherTypeOfAttackStarts) {
  Add(hero, "SkillContinuousHit", "skillType = 2, maxComboCount = 2, extraAttrs = {A.Atk, 10}");
  // None of these three counts: the first took nothing, the second has another skill type and the
  // third comes from a buff.
  Strike(DamageSourceType::Skill, 2, 0);
  Strike(DamageSourceType::Skill, 3);
  Strike(DamageSourceType::Buff, 2);
  EXPECT_EQ(AttrOf(hero, Atk), 1000);
  for (int i = 0; i < 3; ++i) Strike(DamageSourceType::Skill, 2);
  // Three hits gave only two stacks, hence 1020. Skill 1 is no attack and skill 4 has the buff's
  // own type, so both keep the stacks; skill 3 clears them.
  for (const auto& [skill, atk] : {std::pair{1, 1020}, {4, 1020}, {3, 1000}}) {
    Raise(hero,
          FightEventArgsSkillStart{.skillID = skill, .castPosition = {}, .castForward = {}, .targetPosition = {}});
    EXPECT_EQ(AttrOf(hero, Atk), atk) << skill;
  }
}

TEST_F(MonsterBuffTest, AnInbornShieldTakesItsAttributesAlongWhenItBreaks) {
  AddTimeline(7, "Empty@90");
  Add(second, "MonsterShieldInborn", "shieldRatioByFinalMaxHP = 1");
  EXPECT_EQ(AttrOf(second, Shield), 1);
  Add(monster, "MonsterShieldInborn",
      "shieldRatioByFinalMaxHP = 2500, shieldAttrs = {A.Atk, 10}, shieldDestroyExpID = 7");
  const auto now = [&] {
    return std::array{AttrOf(monster, Shield), AttrOf(monster, MaxShield), AttrOf(monster, Atk)};
  };
  EXPECT_EQ(now(), (std::array{1250, 1250, 1010}));
  // The cost exceeds the shield, which stops at 0. MaxShield stays while the attributes go, and
  // they return as soon as there is any shield again.
  AttrManager::CostShield(monster, 2000, 0, true);
  EXPECT_EQ(now(), (std::array{0, 1250, 1000}));
  EXPECT_EQ(RunningTimelines().size(), 1u);
  AttrManager::AddShield(monster, 5, 0, false);
  EXPECT_EQ(now(), (std::array{5, 1250, 1010}));
  BuffManager::FinishBuff(*monster.buffComponent->buffDatas.back());
  EXPECT_EQ(now(), (std::array{0, 0, 1000}));
  EXPECT_EQ(RunningTimelines().size(), 1u) << "it did not break again";
}

TEST_F(MonsterBuffTest, AMonsterHidesUntilItsLastCloneIsGone) {
  Fighter &one = Follower({}), &ofNobody = Monster(), &stranger = Follower({});
  const auto& looks = CharacterOf(hero).AddCharacterComponent<AssetComponent>();
  // This summon returns the id it is asked for, so the row decides who comes. With 0 nobody does,
  // and a buff without any clone ends at once.
  Lua("function Leader() return {summon = function(self, skill, id) return id end} end");
  AddScript(hero, "Leader");
  Add(hero, "MonsterShadowClone", "followerIDs = {0, 0}");
  EXPECT_TRUE(!HasBuff(hero) && looks.GetVisible()) << "none came";
  Leave(ofNobody);
  Add(hero, "MonsterShadowClone", fmt::format("followerIDs = {{{}, 0, {}}}", one.CharacterID, ofNobody.CharacterID));
  battle().AddCharacter(ofNobody);  // its script may bring it in later than the others
  // The check runs before each departure: neither the stranger's going nor that of the first clone
  // shows the hero again, only that of the last one.
  for (Fighter* gone : {&stranger, &one, &ofNobody}) {
    EXPECT_TRUE(HasBuff(hero) && !looks.GetVisible() && AttrOf(hero, NoSkill) == 1);
    Leave(*gone);
  }
  EXPECT_TRUE(!HasBuff(hero) && looks.GetVisible() && AttrOf(hero, NoSkill) == 0);
}

}  // namespace
}  // namespace Mordane
