/*
 * Tests how casts move along their timelines: when hits fire and repeat, how speed shifts them,
 * what buffs may correct and how a cast ends. The tests define timelines and Lua skills, cast
 * them, run frames and compare the log that Take returns and empties, in which the entries carry
 * their frame number. The expected frames fit timeline marks counted at 30 a second and game
 * frames of 50 ms, unless a test passes another length. So Hud@2 (67 ms) falls into frame 2 and
 * Empty@4 (133 ms) into frame 3.
 */
#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/SkillComponent.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/frozen/Events.h"
#include "mordane/kits/knockback/Events.h"
#include "mordane/skills/SkillFrame.h"
#include "shared/SkillFixture.h"

namespace Mordane {
namespace {

using SkillFrameTest = SkillFixture;

// A skill that throws when it ends.
struct SkillResultConfFaulty : SkillResultConfOf<-62, TimelineColumns> {};
DESCRIBE(SkillResultConfFaulty)
struct SkillResultFaulty final : SkillOf<SkillResultConfFaulty> {
  using SkillOf::SkillOf;
  void OnEnd(SkillData&, bool) override { throw std::runtime_error("on purpose"); }
};

TEST_F(SkillFrameTest, TheEndOfAFaultySkillIsTold) {
  AddRows({SkillResults::RowOf<SkillResultFaulty>()});
  RegisterTypes(SkillResults::Confs());
  AddTimeline(7, "Empty@1");
  Lua("skill(1, 'Faulty', {skillExpID = 7})");
  Fighter& hero = Hero();
  NoteSkills(hero);
  SkillManager::CastNormalHandsOnSkill(hero, 1, Vector3{});
  Frame(2);
  EXPECT_EQ(Take(), "start0 end1");
}

TEST_F(SkillFrameTest, HitFramesFireGroupsAndCombosRepeatThem) {
  // The hero's attack speed plays the timelines 1.5 times as fast.
  const struct {
    // At 1.5 times the speed Hud@5 is due after 167 / 1.5 = 111 ms, so B comes in frame 3. Going
    // back from ComboEnd to ComboStart sets the group back too, so B is repeated and C waits until
    // the loop is over. The last case has more hits than groups, and the last group serves the
    // rest.
    const char* conf;
    const char* timeline;
    const char* expected;
  } cases[] = {
      {"extraComboCount = 1,", "Hud@1 ComboStart@3 Hud@5 ComboEnd@8 Hud@11 Empty@14", "start0 A1 B3 B5 C8 end9"},
      {"extraComboCount = 0,", "Hud@1 ComboStart@3 Hud@5 ComboEnd@8 Hud@11 Empty@14", "start0 A1 B3 C5 end7"},
      {"", "Hud@2 Hud@4 Hud@6 Hud@8 Hud@10", "start0 A1 B2 C3 C4 C5 end5"},
  };
  int id = 0;
  for (const auto& [conf, timeline, expected] : cases) {
    frame = 0;
    AddTimeline(++id, timeline);
    Lua(
        fmt::format("skill({0}, 'HeroCommon', {{skillExpID = {0}, {1} effectGroupConfs = "
                    "{{{{effect('A', 10000)}}, {{effect('B', 5000)}}, {{effect('C', 2500)}}}}}})",
                    id, conf));
    Fighter& hero = Hero({}, {{AttrType::ASPDRatioBase, 5000}});
    Fighter& target = Monster({0, 0, 2}, {{AttrType::MaxHP, 10000}});
    NoteSkills(hero);
    EXPECT_TRUE(SkillManager::CastNormalHandsOnSkill(hero, id, target.CharacterID));
    Frame(20);
    EXPECT_EQ(Take(), expected);
    // The hero's attack is 1000, so A, B, B and C take 1000 + 500 + 500 + 250 = 2250 from 10000.
    if (id == 1) EXPECT_EQ(HPOf(target), 7750);
    EXPECT_FALSE(hero.skillComponent->normalSkillData);
  }
}

TEST_F(SkillFrameTest, SpecialAttacksHaveASpeedOfTheirOwn) {
  const RoleSnapshot snapshot(
      Hero({}, {{AttrType::ASPDRatioCommonAttack, 1000}, {AttrType::ASPDRatioSpecialAttack, 2000}}));
  Lua("for type = 1, 6 do skill(type, 'HeroCommon', {}, {skillType = type}) end");
  // Each ratio is added to a base of 10000. The special attack takes the 2000, and the other five
  // types take the common 1000.
  for (int type = 1; type <= 6; ++type)
    EXPECT_EQ(SkillManager::GetSkill(type)->GetASPDRatio(snapshot),
              type == static_cast<int>(SkillType::SpecialAttack) ? 12000 : 11000);
}

TEST_F(SkillFrameTest, BuffsCorrectACastAndMayEndIt) {
  AddTimeline(7, "Hud@2 Empty@4");
  Lua(R"(
    local columns = {skillExpID = 7, effectGroupConfs = {{effect('A', 10000)}}}
    skill(1, 'HeroCommon', columns, {cdTime = 1000})
    skill(2, 'HeroCommon', columns, {isIndirectSkill = true})
    skill(3, 'HeroCommon', {skillExpID = 404}))");
  Fighter& hero = Hero();
  Fighter& target = Monster({0, 0, 2});
  NoteSkills(hero);
  static int element;
  element = 0;
  FightEventManager::RegisterEntityEvent(hero,
                                         [](FightEventArgsSkillBlessTypeCorrect& args) { args.newBlessType = 3; });
  // This handler sees the type that the handler above has set, because the type is corrected
  // before the snapshot. The 500 goes into the snapshot of the cast and not to the hero, so a
  // later cast does not inherit it.
  FightEventManager::RegisterEntityEvent(hero, [](FightEventArgsSkillSnapshotCorrect& args) {
    element = args.skillBlessType;
    args.casterSnapshot.ModifyAttr(AttrType::Atk, 500);
  });

  SkillManager::CastNormalHandsOnSkill(hero, 1, target.CharacterID);
  EXPECT_EQ(PictureOf(*hero.skillComponent->normalSkillData).GetEffectGroupIndex(), 2);
  Frame(3);
  // Three frames of 50 ms are off the cooldown of 1000 ms, and the hit takes 1000 + 500 from 5000.
  EXPECT_EQ(hero.skillComponent->GetSkillRemainCD(1), 850);
  EXPECT_EQ(HPOf(target), 3500);
  EXPECT_EQ(element, 3);
  SkillManager::CastNormalHandsOnSkill(hero, 2, target.CharacterID);
  Frame(3);
  EXPECT_EQ(HPOf(target), 2500) << "the snapshot of an indirect skill is left alone";
  EXPECT_EQ(Take(), "start0 A2 end3 start3 A5 end6");

  EXPECT_FALSE(SkillManager::CastNormalHandsOnSkill(hero, 3, target.CharacterID)) << "its timeline is missing";
  EXPECT_EQ(Take(), "end6");
  // The caster loses the right to use skills while its cast is still being set up. The call
  // returns true all the same, but the log gets the end alone, with neither start nor hit.
  FightEventManager::RegisterEntityEvent(
      hero, [&hero](FightEventArgsSkillSnapshotCorrect&) { AttrManager::ModifyAttr(hero, AttrType::NoSkill, 1); });
  EXPECT_TRUE(SkillManager::CastNormalHandsOnSkill(hero, 1, target.CharacterID));
  Frame(5);
  EXPECT_EQ(Take(), "end6") << "nothing of it goes on";
}

TEST_F(SkillFrameTest, MarksInItsTimelineMoveACastOn) {
  // The first number after a mark's frame is a command, not the state it leads to: 4 gives state
  // 4, 0 gives state 3, 1 gives state 5, 2 raises the event whose number follows, and 3 ends the
  // rush, which would otherwise last 5000 ms.
  AddTimeline(7, "SkillState@2:4 SkillState@4:0 SkillState@6:1 SkillState@7:2:9 SkillState@8:3 Empty@10");
  Lua(R"(
    local groups = {{effect('A')}}
    skill(1, 'HeroCommon', {skillExpID = 7, effectGroupConfs = groups})
    skill(2, 'HeroCommonHandsOff', {skillExpID = 7, effectGroupConfs = groups})
    skill(3, 'HeroRush', {totalTime = 5000}, {skillType = 5}))");
  Fighter& hero = Hero();
  FightEventManager::RegisterEntityEvent(hero, [](FightEventArgsSkillEvent& args) {
    Note(fmt::format("event{} at {} to {}:", args.skillEventID, args.castPosition.x, args.targetPosition.x));
  });
  for (const bool isHandsOff : {false, true}) {
    frame = 0;
    SkillManager::CastRushHandsOnSkill(hero, 3, Forward);
    Ref<SkillData> cast;
    if (isHandsOff) {
      SkillManager::CastHandsOffSkill(hero, 2, {}, Forward, {3, 0, 0}, 0);
      cast = battle().fightBattleComponent.skillDatas[0];
    } else {
      SkillManager::CastNormalHandsOnSkill(hero, 1, Vector3{3, 0, 0});
      cast = hero.skillComponent->normalSkillData;
    }
    // The hero moves after the cast. The hands-on event reports where the caster is now, x = 1,
    // while the hands-off event keeps the place of the cast, x = 0.
    hero.SetPosition({1, 0, 0});
    std::string states;
    for (int i = 0; i < 7; ++i) {
      states += fmt::format("{}{} ", static_cast<int>(cast->castState), hero.skillComponent->rushSkillData ? "r" : "");
      Frame();
    }
    EXPECT_EQ(states, "2r 2r 4r 3r 5r 5r 5 ");
    EXPECT_EQ(Take(), isHandsOff ? "event9 at 0 to 3:5" : "event9 at 1 to 3:5");
  }
}

TEST_F(SkillFrameTest, HandsOffCastsNeedNoCaster) {
  AddTimeline(7, "Hud@2 Empty@4");
  Lua(R"(
    for id, kind in pairs {'HeroCommonHandsOff', 'MonsterCommonHandsOff', 'BlessBurnRocket', 'HeroLinkCommon'} do
      skill(id, kind, {skillExpID = 7, effectGroupConfs = {{effect('A', 10000)}}},
            {castEnergy = 100, maxEnergy = 200})
    end)");
  Fighter& hero = Hero({}, {{AttrType::ASPDRatioBase, 10000}});
  Fighter& target = Monster({0, 0, 2}, {{AttrType::MaxHP, 9000}});
  NoteSkills(hero);
  // The casts below work from this copy of the hero's values, so they remain possible after the
  // hero is destroyed.
  const RoleSnapshot snapshot(hero);
  const auto cast = [&](int id) {
    return SkillManager::CastHandsOffSkill(snapshot, id, {{}, Forward, {0, 0, 2}, target.CharacterID}) != 0;
  };

  SkillManager::OnLearnSkill(hero, 4);
  SkillManager::ModifySkillEnergy(hero, 99);
  EXPECT_FALSE(cast(4)) << "too little energy";
  EXPECT_EQ(Take(), "end0");
  SkillManager::ModifySkillEnergy(hero, 1);
  for (int id = 1; id <= 4; ++id) EXPECT_TRUE(cast(id));
  Frame(3);
  EXPECT_EQ(Take(), "start0 start0 start0 start0 A2 A2 A2 A2 end3 end3 end3 end3") << "attack speed does not count";

  EXPECT_TRUE(cast(1));
  // The cast that has just begun lives on without its caster. The two casts after it log no start,
  // since the log listens to the hero, but their hits count: 4 + 3 hits of 1000 leave 2000 of
  // 9000.
  CharacterManager::DestroyCharacter(hero);
  for (int id = 2; id <= 3; ++id) EXPECT_TRUE(cast(id));
  EXPECT_FALSE(cast(4));
  EXPECT_EQ(Take(), "start3");
  Frame(3);
  EXPECT_EQ(Take(), "A5 A5 A5");
  EXPECT_EQ(HPOf(target), 2000);
  EXPECT_TRUE(battle().fightBattleComponent.skillDatas.empty());
}

TEST_F(SkillFrameTest, BlessingsRepeatFromTheGroupThatWasNext) {
  AddTimeline(7, "Hud@2 ComboStart@3 Hud@5 ComboEnd@8 Hud@11");
  Lua(R"(skill(1, 'BlessFrozenIceBlade', {skillExpID = 7,
                   effectGroupConfs = {{effect('A')}, {effect('B')}, {effect('C')}}}))");
  Fighter& hero = Hero();
  NoteSkills(hero);
  NoteEvent<FightEventArgsSkillBlessTypeCorrect>(hero, "element");
  NoteEvent<FightEventArgsSkillSnapshotCorrect>(hero, "snapshot");
  FightEventManager::RegisterEntityEvent(hero, [](FightEventArgsBlessFrozenSkillIceBladeCorrect& args) {
    Note("own");
    args.extraComboCount += 1;
  });
  SkillManager::CastHandsOffSkill(hero, 1, {}, Forward, {}, 0);
  Frame(8, 100);
  EXPECT_EQ(Take(), "element0 snapshot0 own0 start0 A1 B2 B4 C6 end6");

  frame = 0;
  // Joins the handlers above, which stay registered. At double speed ComboEnd@8 is due at 133 ms,
  // within frame 2, and the repeated B comes in frame 3.
  FightEventManager::RegisterEntityEvent(hero, [](FightEventArgsSkillSnapshotCorrect& args) {
    args.casterSnapshot.ModifyAttr(AttrType::TimeScaleRatio, 10000);
  });
  SkillManager::CastHandsOffSkill(hero, 1, {}, Forward, {}, 0);
  Frame(8, 100);
  EXPECT_EQ(Take(), "element0 snapshot0 own0 start0 A1 B1 B3 C4 end4");
}

TEST_F(SkillFrameTest, TheEndOfABlessingIsToldAndMayCastAnother) {
  AddTimeline(7, "Hud@2 Empty@4");
  Lua(R"(
    skill(1, 'BlessFrozenFreezeBoom', {skillExpID = 7, effectConfs = {effect('A', 10000), effect('B')},
              finishSkillID = 2})
    skill(2, 'BlessKnockbackEpicenter', {skillExpID = 7, effectGroupConfs = {{effect('C')}}}))");
  Fighter& hero = Hero();
  NoteSkills(hero);
  NoteEvent<FightEventArgsBlessKnockbackEpicenterEnd>(hero, "epicenter");
  const Fighter& target = Monster({3, 0, 0});
  const auto cast = [&] {
    return SkillManager::CastHandsOffSkill(hero, 1, {1, 0, 0}, Forward, {3, 0, 0}, target.CharacterID);
  };
  cast();
  Frame(4);
  EXPECT_EQ(Take(), "start0 A2 B2 end3") << "nobody answers a probability";
  // With 10000 the follow-up is certain. It starts before the end of the first cast is told, so
  // start7 stands before end7.
  FightEventManager::RegisterEntityEvent(
      hero, [](FightEventArgsBlessFrozenSkillFreezeBoomCorrect& args) { args.finishEffectProbability += 10000; });
  cast();
  Frame(7);
  EXPECT_EQ(Take(), "start4 A6 B6 start7 end7 C9 epicenter10 end10");
  ExpectNear(lastTargetPosition, {3, 0, 0});
  cast();
  SkillManager::ClearAllHandsOffSkill();
  EXPECT_EQ(Take(), "start11 end11") << "a cast that was cut off casts nothing";
  EXPECT_EQ(HPOf(target), 5000) << "it is about a place, not about who stands there";
}

TEST_F(SkillFrameTest, MonstersRepeatForeverAndStrikeAhead) {
  AddTimeline(7, "ComboStart@1 Hud@2 ComboEnd@4 Empty@5");
  Lua(R"(
    skill(1, 'MonsterCommon', {skillExpID = 7, effectGroupConfs = {{effect('A')}},
              isComboForever = true})
    for id, miss in pairs {[2] = 0, [3] = 3} do
      skill(id, 'MonsterLockTargetDistance', {skillExpID = 7,
                 effectGroupConfs = {{effect('A', 10000)}}, lockTargetRandomDistance = miss}, {releaseRange = 4})
    end)");
  Fighter& monster = Monster();
  Fighter& hero = Hero({5, 0, 1});
  NoteSkills(monster);
  SkillManager::CastNormalHandsOnSkill(monster, 1, hero.CharacterID);
  Frame(200);
  EXPECT_TRUE(monster.skillComponent->normalSkillData);
  SkillManager::StopNormalHandsOnSkill(monster);
  EXPECT_TRUE(Take().ends_with(" end200"));

  // The strike lands on the line straight ahead of the monster, at the hero's distance along that
  // line, held between 0 and releaseRange: z = 9 becomes 4, z = -3 becomes 0, and the offset to
  // the side is ignored.
  const struct {
    Vector3 hero, expected;
  } cases[] = {{{5, 0, 1}, {0, 0, 1}}, {{5, 0, 9}, {0, 0, 4}}, {{1, 0, -3}, {0, 0, 0}}};
  for (const auto& [position, expected] : cases) {
    hero.SetPosition(position);
    SkillManager::CastNormalHandsOnSkill(monster, 2, hero.CharacterID);
    Frame(4);
    ExpectNear(lastTargetPosition, expected);
  }
  // With the hero at z = 1 and a random miss of up to 3, the point would lie between -2 and 4,
  // which the limits turn into 0 to 4. Sixty casts give the random numbers room to come close to
  // both ends.
  float nearest = 9, farthest = 0;
  hero.SetPosition({0, 0, 1});
  for (int i = 0; i < 60; ++i) {
    SkillManager::CastNormalHandsOnSkill(monster, 3, hero.CharacterID);
    Frame(4);
    nearest = std::min(nearest, lastTargetPosition.z);
    farthest = std::max(farthest, lastTargetPosition.z);
  }
  EXPECT_EQ(HPOf(hero), 5000) << "only who stands at the point is hit";
  EXPECT_TRUE(nearest >= 0 && nearest < 0.5f && farthest > 3.5f && farthest <= 4) << nearest << ' ' << farthest;
}

}  // namespace
}  // namespace Mordane
