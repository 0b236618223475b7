/*
 * Checks what dynamic buffs do to their carrier over their whole life: starting, following values
 * and events, and leaving nothing behind at the end. The first test plays written stories and
 * compares the attack told after each step. The others share a fixture that defines a buff, adds
 * it to a fighter and compares attack with its base of 1000; they cover results that cannot start,
 * results that depend on the level, rows the scripts fail to fill, endless feedback, corrections
 * with limited uses, and the buff's timeline. SetBuff has to come before Add and Remove, which
 * work on the buff it defined last.
 */
#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/records/Buff.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/MDynamicBuff.h"
#include "mordane/kits/angry/Events.h"
#include "mordane/presentation/TimelineManager.h"
#include "shared/FightFixture.h"
#include "shared/FightStory.h"

namespace Mordane {
namespace {

// CORRECTS ties the column to the field of the same name in the event, and Refresh names the event
// that tells askers to ask again. The useMaxCount column is not declared here but comes with
// MaxUsesColumn.
struct MDynamicBuffResultConfMoreBalls : MDynamicBuffResultConfOf<-2, MaxUsesColumn> {
  CORRECTS(FightEventArgsBlessAngryBaseCorrect, extraBallMaxCount)
  using Refresh = FightEventArgsBlessAngryBaseCorrectRefresh;
};
DESCRIBE(MDynamicBuffResultConfMoreBalls, extraBallMaxCount)

TEST(DynamicBuffStory, AttributesFollowTheCarrier) {
  // Attack starts at 1000 and the numbers follow from whole stacks. With stackPerCrit = 100, Cri
  // 399 gives three stacks and -100 gives minus one, while a stackPerCrit of 0 gives none. A buff
  // may feed itself: Cri 200 gives two stacks, which add 100, and 300 gives a third, which ends at
  // 350 and Atk 1003. Lost HP adds up and healing does not take it back: 2500 and later 1000 make
  // 3500, so three stacks. A cooldown of 300 starts when the period ends, so 250 is too early and
  // 50 more suffice.
  constexpr std::pair<const char*, std::string_view> cases[] = {
      {"~AttrChange {extraAttrs = {A.Atk, 100, A.Atk}}", "add: Atk 1100, remove: Atk 1000"},

      // Stacks that follow a value
      {"~AttrChangeByCrit {stackPerCrit = 100, attrsPerStack = atk}",
       "add: Atk 1002, set Cri 399: Atk 1003, set Cri -100: Atk 999, remove: Atk 1000"},
      {"~AttrChangeByCrit {stackPerCrit = 100, attrsPerStack = {A.Atk, 1, A.Cri, 50}}",
       "add: Atk 1003, set Cri 350, remove: Atk 1000, set Cri 200, add: Atk 1003"},
      {"~AttrChangeByCrit {stackPerCrit = 0, attrsPerStack = atk}", "add, set Cri 300"},
      {"~AttrChangeByHP {stackPerHP = 100, stackMaxCount = 5, attrsPerStack = atk}",
       "set HP 730, add: Atk 1005, set HP 260: Atk 1002, set HP 700: Atk 1005, remove: Atk 1000"},
      {"~AttrChangeByMaxShield {stackPerMaxShield = 300, attrsPerStack = atk}",
       "add: Atk 1003, set MaxShield 600: Atk 1002, remove: Atk 1000"},
      {"~AttrChangeByMaxHPMaxShieldSum {stackPerMaxValue = 1000, attrsPerStack = atk}",
       "add: Atk 1011, set MaxShield 3000: Atk 1013, set MaxHP 5000: Atk 1008, remove: Atk 1000"},
      {"~AttrChangeByHPLostInFight {stackPerHPLost = 1000, attrsPerStack = atk}",
       "add, set HP 7500: Atk 1002, set HP 9000, set HP 8000: Atk 1003, peace: Atk 1000, set HP 7000: Atk 1001, "
       "remove: Atk 1000"},

      // One of two sets of attributes
      {"~AttrToggleByHP {hpRatioLTE = 3000, succExtraAttrs = {A.Atk, 5}, failExtraAttrs = atk}",
       "add: Atk 1001, set HP 3000: Atk 1005, set HP 2000, set HP 3100: Atk 1001, set HP 1: Atk 1005, "
       "remove: Atk 1000"},
      {"~AttrToggleByHP {succExtraAttrs = {A.Atk, 5}, failExtraAttrs = atk}",
       "add: Atk 1005, set HP 1, remove: Atk 1000"},
      {"~AttrToggleByShield {isNoShield = true, succExtraAttrs = {A.Atk, 5}, failExtraAttrs = atk}",
       "add: Atk 1005, set Shield 1: Atk 1001, set Shield 0: Atk 1005, remove: Atk 1000"},
      {"~AttrToggleByHPShieldCompare {isHPGTShield = true, succExtraAttrs = {A.Atk, 5}}",
       "set Shield 500, add: Atk 1005, set HP 500: Atk 1000, set HP 501: Atk 1005, set Shield 600: Atk 1000, remove"},
      // A set may change what decides between the two.
      {"~AttrToggleByShield {isNoShield = true, succExtraAttrs = {A.Atk, 5}, failExtraAttrs = {A.Atk, 1, A.MaxShield, "
       "-1000}}",
       "add: Atk 1005, set Shield 500, set Shield 0, remove: Atk 1000"},
      {"~AttrToggleByHPShieldCompare {isHPGTShield = true, succExtraAttrs = {A.Atk, 5, A.MaxHP, -9500}, "
       "failExtraAttrs = atk}",
       "set Shield 1000, add: Atk 1001, remove: Atk 1000"},

      // Stacks and attributes that events add
      {"~AttrChangeStack {stackMaxCount = 3, attrsPerStack = atk}",
       "add 5: Atk 1003, wait 4000, add 2, wait 4000, wait 1000: Atk 1000"},
      {"~AttrChangeStack {attrsPerStack = atk}", "add: Atk 1001, add 2: Atk 1003, add -4: Atk 1004"},
      {"~AttrChangePeriodTime {totalTime = 200, cdTime = 300, extraAttrs = atk, "
       "triggerConfs = {{type = 'MDynamicBuffTriggerConfFightStateEnter'}}}",
       "add, fight: Atk 1001, wait 100, fight, wait 100: Atk 1000, wait 250, fight, wait 50, fight: Atk 1001, "
       "remove: Atk 1000"},
      {"~AttrChangeStackPeriodTime {totalTime = 1000, stackMaxCount = 2, extraAttrsPerStack = atk, "
       "triggerConfs = {{type = 'MDynamicBuffTriggerConfFightStateEnter'}}}",
       "add, fight: Atk 1001, wait 800, fight: Atk 1002, wait 800, fight, wait 950, wait 50: Atk 1000, "
       "fight: Atk 1001, remove: Atk 1000"},
      {"~AttrChangeStackByCostHP {hpRatioLowerLimit = 500, stackPerHPRatio = 500, stackMaxCount = 2, "
       "isResetWhenFightLeave = true, extraAttrsPerStack = atk, triggerConfs = {{type = 'MDynamicBuffTriggerConfTime', "
       "timeInterval = 50}}}",
       "add, wait 100: Atk 1002, wait 50, peace: Atk 1000, set HP 500, wait 50, set HP 501, wait 50: Atk 1001, "
       "wait 50, remove: Atk 1000"},
      {"~AtkChangeByBeDamagedHP {isResetWhenFightLeave = true, atkChangeRatioByHP = 500}",
       "add, a hits 1000: Atk 1050, a hits 1000: Atk 1100, set Shield 1000, a hits 1000, peace: Atk 1000, "
       "a hits 100: Atk 1005, remove: Atk 1000"},
  };
  for (const auto& [buff, story] : cases) {
    // The duration matters to the story with waits of 4000: its second add renews the 5000, so the
    // buff outlives 8000 in total and ends 5000 after that add.
    FightStory fight(buff, "totalTime = 5000");
    // These values are the common start of all the stories, for example the two stacks from Cri
    // 200. They are played separately so that they don't become part of the compared text.
    fight.Play("set MaxShield 1000, set Cri 200");
    EXPECT_EQ(fight.Play(story), story) << buff;
    // This runs after every story, including those that end without a "remove" step.
    fight.ExpectNothingLeft();
  }
}

// SetBuff defines the buff that Add and Remove use from then on.
class DynamicBuffTest : public FightFixture {
 protected:
  // The row has to be added before Confs() is read, or the list of types to register would lack
  // MoreBalls. The row is added once per process, the types for every test.
  DynamicBuffTest() {
    static const bool isAdded [[maybe_unused]] =
        (AddRows({MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfMoreBalls>>()}), true);
    RegisterTypes(MDynamicBuffResults::Confs());
  }
  void SetBuff(std::string_view row, std::string_view results) { buff = NewBuffOf("dyn", results, row); }
  // The carrier is also the caster. The extra stacks come on top of the one that a buff has by
  // itself, so 1 gives two stacks and -1 gives none. The result is the new buff's id, or 0 if no
  // buff came of it.
  int Add(Fighter& who, int extraStackCount = 0, int level = 1) {
    BuffParams params;
    params.extraStackCount = extraStackCount;
    return BuffManager::AddBuff(who, buff, level, RoleSnapshot(who), params);
  }
  void Remove(Fighter& who) { BuffManager::RemoveBuffByID(who, buff, false); }
  static int Attack(const Fighter& who) { return AttrOf(who, AttrType::Atk) - 1000; }

  int buff = 0;
  Fighter& hero = Hero();
};

TEST_F(DynamicBuffTest, WhatCannotStartLeavesNothingBehind) {
  // The tested result stands between two that add 100 and 1000, so the attack shows how far a
  // failure reaches: 1100 means that only the middle one failed, and 0 that the others don't work
  // either. The ids run on from case to case, and buffs that return 0 use one up too, which is why
  // the third case expects 3.
  const struct {
    const char* second;
    int gid, attack;
    const char* notices;  // the buff's id and stacks, as the scripts hear of them
  } cases[] = {
      {"dynamic('BlessKnockbackEffect', {totalCount = 1})", 0, 0, "1x0 "},  // it refuses to start on a hero with Endure
      // A burn without stacks ends the buff while it starts, before the burn's trigger has started.
      {"dynamic('BlessBurnEffect', {stackMaxCount = 10, triggerConfs = {{type = 'MDynamicBuffTriggerConfTime'}}})", 0,
       0, "2x0 2x0 "},
      {"{resultType = 9999}", 3, 0, "3x1 3x0 "},    // an unknown kind: the buff has no results
      {"{resultType = 532}", 4, 1100, "4x1 4x0 "},  // a base record of a known kind: only this result fails
      {"dynamic('AttrChange', {triggerConfs = {{}}})", 5, 1100, "5x1 5x0 "},  // no such trigger
  };
  AttrManager::SetAttr(hero, AttrType::Endure, 1);
  std::string notices;
  // The handler is set once and gathers the notices of all cases into one string.
  hero.buffComponent->SetBuffDisplayChangedFunction(
      [&](BuffDisplayInfo* info) { notices += fmt::format("{}x{} ", info->gid, info->curStackCount); });
  for (const auto& [second, gid, attack, heard] : cases) {
    SetBuff("iconID = 'x', totalTime = 3000", fmt::format("dynamic('AttrChange', {{extraAttrs = {{A.Atk, 100}}}}), {}, "
                                                          "dynamic('AttrChange', {{extraAttrs = {{A.Atk, 1000}}}})",
                                                          second));
    EXPECT_EQ(Add(hero, -1), gid) << second;
    EXPECT_EQ(hero.attrComponent->specialState, 0) << second;
    EXPECT_EQ(AttrOf(hero, AttrType::BlessBurnEffectStackCount), 0) << second;
    EXPECT_EQ(Attack(hero), attack) << second;
    // These ticks stop just short of the totalTime of 3000 and the two below go past it. A buff
    // with a failed result must still live its full time, while a refused one must be gone
    // already.
    Ticks(59);
    EXPECT_EQ(hero.buffComponent->dynamicBuffDatas.size(), gid ? 1u : 0u) << second;
    Ticks(2);
    EXPECT_EQ(Attack(hero), 0) << second;
    EXPECT_TRUE(hero.buffComponent->dynamicBuffDatas.empty()) << second;
    // The exchange empties the string for the next case. It comes after the buff has run out, so
    // the closing notice with 0 stacks is included.
    EXPECT_EQ(std::exchange(notices, {}), heard) << second;
  }
}

TEST_F(DynamicBuffTest, ALevelHasResultsOfItsOwnWhichItsCarriersShare) {
  // The old function is kept in a local because the new one replaces the global of that name and
  // still has to call it. At level 1 a stack gives 1 + 10, at level 2 it gives 2 + 20.
  Lua(R"(
    local read = ConfigMgrGetDataByCS
    function ConfigMgrGetDataByCS(name, id, row)
      read(name, id, row)
      if name ~= "table_buff_dynamic" then return end
      row.resultConfs = {dynamic("AttrChangeStack", {attrsPerStack = {A.Atk, row.buffLevel}}),
                         dynamic("AttrChangeStack", {attrsPerStack = {A.Atk, 10 * row.buffLevel}})}
    end)");
  Fighter& other = Hero();
  // Two stacks are worth 22 at level 1 and 44 at level 2. So 66 means that both buffs stay, 44
  // that the second replaced the first, and 22 that the second changed nothing.
  const struct {
    int replaceType, attack;  // after levels 1 and 2, each with two stacks
  } cases[] = {{0, 66}, {2, 44}, {4, 24}, {5, 22}};
  for (const auto& [replaceType, attack] : cases) {
    SetBuff(fmt::format("replaceType = {}", replaceType), "");
    // The other hero gets level 1 first and keeps it throughout. Its 22 must survive whatever
    // happens to the hero's buff, even though both use the results of the same level.
    Add(other, 1);
    for (const int level : {1, 2}) Add(hero, 1, level);
    EXPECT_EQ(Attack(hero), attack) << replaceType;
    Remove(hero);
    EXPECT_EQ(Attack(hero), 0) << replaceType;
    EXPECT_EQ(Attack(other), 22) << replaceType;
    Remove(other);
  }
}

TEST_F(DynamicBuffTest, ARowThatTheScriptsCannotFillIsNone) {
  SetBuff("", "dynamic('AttrChange', {extraAttrs = {A.Atk, 100}})");
  // A string stands where a list of results belongs. The assert raises a Lua error if the row is
  // requested a second time.
  Lua(R"(
    local read, asked = ConfigMgrGetDataByCS, 0
    function ConfigMgrGetDataByCS(name, id, row)
      read(name, id, row)
      if name ~= "table_buff_dynamic" then return end
      asked = asked + 1
      assert(asked == 1, "asked again")
      row.resultConfs = "text"
    end)");
  // The second round shows that the failure is remembered: Add gives 0 again without another
  // request to the scripts.
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Add(hero), 0);
  EXPECT_EQ(Attack(hero), 0);
}

TEST_F(DynamicBuffTest, ARowThatFeedsItselfWithoutEndLeavesTheFightGoing) {
  // Each stack brings the 10 Cri that the next one costs, so the count never settles: Cri 10 gives
  // one stack, that makes 20 and two stacks, and so on.
  SetBuff("", "dynamic('AttrChangeByCrit', {stackPerCrit = 10, attrsPerStack = {A.Atk, 1, A.Cri, 10}})");
  AttrManager::SetAttr(hero, AttrType::Cri, 10);
  EXPECT_NE(Add(hero), 0);
  // Where the growth stops is left open; the test asks only for more than one round. Removal must
  // then take back exactly what was given, in Cri as well as in attack.
  EXPECT_GT(Attack(hero), 1);
  Remove(hero);
  EXPECT_EQ(Attack(hero), 0);
  EXPECT_EQ(AttrOf(hero, AttrType::Cri), 10);
}

TEST_F(DynamicBuffTest, WhoeverAskedForCorrectionsAsksAgainWhenOneComesOrGoes) {
  SetBuff("", "dynamic('MoreBalls', {extraBallMaxCount = 4, useMaxCount = 2})");
  std::vector<int> answers;
  // Each question starts with fresh args, so an answer of 0 means that no correction was active.
  // The answer is noted only after the event returns, which is why a question nested inside it is
  // noted first.
  const auto ask = [&] {
    FightEventArgsBlessAngryBaseCorrect args;
    FightEventManager::InvokeEntityEvent(hero, args);
    answers.push_back(args.extraBallMaxCount);
  };
  FightEventManager::RegisterEntityEvent(hero, [&ask](FightEventArgsBlessAngryBaseCorrectRefresh&) { ask(); });
  Add(hero);
  // Nobody has called ask directly yet: adding the buff raised the refresh, and the handler's
  // question took the first of the two uses.
  EXPECT_EQ(answers, std::vector({4}));
  // This is the last use: the refresh that follows it notes 0 before this call notes its 4.
  ask();
  EXPECT_EQ(answers, std::vector({4, 0, 4}));
}

TEST_F(DynamicBuffTest, ItsTimelinePlaysOutOnlyAfterANormalEnd) {
  AddTimeline(1, "Empty@30", 1);
  SetBuff("expID = 1", "");
  for (const bool isFinish : {false, true}) {
    ASSERT_NE(Add(hero), 0);
    // From here on buff means the data and hides the member with the id, which the Add above still
    // used. The check for 0 comes first because back() needs an entry in the list.
    BuffData& buff = *hero.buffComponent->dynamicBuffDatas.back();
    // The timeline's number is read while the buff is running, so that the checks after its end
    // don't have to touch the buff's data.
    const int timeline = buff.GetTimeline(&buff.behaviour);
    const auto isPlayingAfter = [&](int ticks) {
      // The comma puts both calls into the loop body, so the timelines are updated after each tick
      // of the fight.
      for (int i = 0; i < ticks; ++i) Tick(50), TimelineManager::Update();
      return TimelineManager::GetTimeline(timeline) != nullptr;
    };
    EXPECT_TRUE(isPlayingAfter(100)) << "it waits in its loop";
    isFinish ? BuffManager::FinishBuff(buff) : BuffManager::StopBuff(buff);
    // Each check moves time on, so their order matters. After 15 ticks a finished buff's timeline
    // is still playing while a stopped one's is gone; ten ticks later neither is left.
    EXPECT_EQ(isPlayingAfter(15), isFinish);
    EXPECT_FALSE(isPlayingAfter(10));
  }
}

}  // namespace
}  // namespace Mordane
