#include "Common.h"
#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/fight/records/MDynamicBuff.h"
#include "mordane/kits/angry/Events.h"
#include "mordane/presentation/TimelineManager.h"
#include "shared/FightStage.h"

namespace Mordane {
namespace {

struct MDynamicBuffResultConfMoreBalls : MDynamicBuffResultConfOf<-2, MaxUsesColumn> {
  CORRECTS(FightEventArgsBlessAngryBaseCorrect, extraBallMaxCount)
  using Refresh = FightEventArgsBlessAngryBaseCorrectRefresh;
};
DESCRIBE(MDynamicBuffResultConfMoreBalls, extraBallMaxCount)

// A fight for one dynamic buff at a time: SetBuff defines the buff that Add and Remove use from then on.
class DynamicBuffStage : protected FightStage {
 protected:
  DynamicBuffStage() {
    static const bool isAdded [[maybe_unused]] =
        (AddRows({MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfMoreBalls>>()}), true);
    RegisterTypes(MDynamicBuffResults::Confs());
    Lua(R"(
      -- One more attack for each firing of a trigger.
      function On(kind, columns)
        columns.type = "MDynamicBuffTriggerConf" .. kind
        return dynamic("AttrChangeStackPeriodTime",
                       {totalTime = -1, extraAttrsPerStack = {A.Atk, 1}, triggerConfs = {columns}})
      end)");
  }
  void SetBuff(std::string_view row, std::string_view results) { buff = NewBuffOf("dyn", results, row); }
  int Add(Fighter& who, int extraStackCount = 0, int level = 1) {
    BuffParams params;
    params.extraStackCount = extraStackCount;
    return BuffManager::AddBuff(who, buff, level, RoleSnapshot(who), params);
  }
  void Remove(Fighter& who) { BuffManager::RemoveBuffByID(who, buff, false); }
  static int Attack(const Fighter& who) { return who.attrComponent->GetAttr(AttrType::Atk) - 1000; }

 private:
  int buff = 0;
};

// A hero with 10000 HP and a buff with one result. Tests watch the attack that the buff gives.
class Course : DynamicBuffStage {
 public:
  explicit Course(std::string_view result) {
    SetBuff("replaceType = 4, totalTime = 5000", result);
    for (const float z : {2.0f, 4.0f}) enemies.push_back(&Monster({0, 0, z}));
  }

  // Plays words like "hp2600:3": an event, and the attack that the buff should give after it. Returns the same words
  // with the attack that the buff really gave.
  std::string Run(std::string_view course) {
    std::string seen;
    while (!course.empty()) {
      const std::string_view word = course.substr(0, course.find(' '));
      course.remove_prefix(std::min(course.size(), word.size() + 1));
      const std::string_view event = word.substr(0, word.find(':'));
      const size_t digits = std::min(event.size(), event.find_first_of("-0123456789"));
      Do(event.substr(0, digits), std::atoi(std::string(event.substr(digits)).c_str()));
      seen += fmt::format("{}{}:{}", seen.empty() ? "" : " ", event, Attack(hero));
    }
    return seen;
  }

 private:
  Fighter& hero = Hero({}, {{AttrType::MaxHP, 10000}, {AttrType::MaxShield, 1000}, {AttrType::Cri, 200}});
  std::vector<Fighter*> enemies;

  void Do(std::string_view event, int number) {
    if (event == "add") {
      Add(hero, number);
    } else if (event == "stop") {
      Remove(hero);
    } else if (event == "wait") {
      Ticks(number / 50);
    } else if (event == "hp") {
      AttrManager::SetHP(hero, number, 0);
    } else if (event == "shield") {
      AttrManager::SetShield(hero, number);
    } else if (event == "cri") {
      AttrManager::SetAttr(hero, AttrType::Cri, number);
    } else if (event == "maxhp") {
      AttrManager::SetAttr(hero, AttrType::MaxHP, number);
    } else if (event == "maxshield") {
      AttrManager::SetAttr(hero, AttrType::MaxShield, number);
    } else if (event == "hit") {
      DamageManager::OnSingleDamage(RoleSnapshot(*enemies[0]), hero, DamageResultType::Common, false, number, 0,
                                    {.damageSourceType = DamageSourceType::Skill}, true);
    } else if (event == "fight") {
      FightBattleManager::OnFightStart();
    } else if (event == "peace") {
      FightBattleManager::OnFightEnd();
    } else if (event == "move") {  // centimetres
      hero.SetPosition(hero.GetPosition() + Vector3{static_cast<float>(number) / 100, 0, 0});
    } else if (event == "freeze") {  // the enemy with this index
      AttrManager::EnableSpecialState(*enemies[number], static_cast<int64_t>(EntitySpecialState::Freeze), true,
                                      hero.CharacterID);
    } else if (event == "thaw") {  // the hero leaves these states
      AttrManager::EnableSpecialState(hero, number, false, 0);
    } else {
      ADD_FAILURE() << event;
    }
  }
};

TEST(DynamicBuffCourse, ResultsAndTriggersFollowTheCarrier) {
  const struct {
    const char *result, *course;
  } cases[] = {
      {"dynamic('AttrChange', {extraAttrs = {A.Atk, 100, A.Atk}})", "add:100 stop:0"},

      // Stacks that follow a value
      {"dynamic('AttrChangeByCrit', {stackPerCrit = 100, attrsPerStack = {A.Atk, 1}})",
       "add:2 cri399:3 cri-100:-1 stop:0"},
      {"dynamic('AttrChangeByCrit', {stackPerCrit = 100, attrsPerStack = {A.Atk, 1, A.Cri, 50}})",
       "add:3 cri350:3 stop:0 cri200:0 add:3"},
      {"dynamic('AttrChangeByCrit', {stackPerCrit = 0, attrsPerStack = {A.Atk, 1}})", "add:0 cri300:0"},
      {"dynamic('AttrChangeByHP', {stackPerHP = 100, stackMaxCount = 5, attrsPerStack = {A.Atk, 1}})",
       "hp730:0 add:5 hp260:2 hp700:5 stop:0"},
      {"dynamic('AttrChangeByMaxShield', {stackPerMaxShield = 300, attrsPerStack = {A.Atk, 1}})",
       "add:3 maxshield600:2 stop:0"},
      {"dynamic('AttrChangeByMaxHPMaxShieldSum', {stackPerMaxValue = 1000, attrsPerStack = {A.Atk, 1}})",
       "add:11 maxshield3000:13 maxhp5000:8 stop:0"},
      {"dynamic('AttrChangeByHPLostInFight', {stackPerHPLost = 1000, attrsPerStack = {A.Atk, 1}})",
       "add:0 hp7500:2 hp9000:2 hp8000:3 peace:0 hp7000:1 stop:0"},

      // One of two sets of attributes
      {"dynamic('AttrToggleByHP', {hpRatioLTE = 3000, succExtraAttrs = {A.Atk, 5}, failExtraAttrs = {A.Atk, 1}})",
       "add:1 hp3000:5 hp2000:5 hp3100:1 hp1:5 stop:0"},
      {"dynamic('AttrToggleByHP', {succExtraAttrs = {A.Atk, 5}, failExtraAttrs = {A.Atk, 1}})", "add:5 hp1:5 stop:0"},
      {"dynamic('AttrToggleByShield', {isNoShield = true, succExtraAttrs = {A.Atk, 5}, failExtraAttrs = {A.Atk, 1}})",
       "add:5 shield1:1 shield0:5 stop:0"},
      {"dynamic('AttrToggleByHPShieldCompare', {isHPGTShield = true, succExtraAttrs = {A.Atk, 5}})",
       "shield500:0 add:5 hp500:0 hp501:5 shield600:0 stop:0"},
      // A set may change what decides between the two.
      {"dynamic('AttrToggleByShield', {isNoShield = true, succExtraAttrs = {A.Atk, 5},"
       " failExtraAttrs = {A.Atk, 1, A.MaxShield, -1000}})",
       "add:5 shield500:5 shield0:5 stop:0"},
      {"dynamic('AttrToggleByHPShieldCompare', {isHPGTShield = true, succExtraAttrs = {A.Atk, 5, A.MaxHP, -9500},"
       " failExtraAttrs = {A.Atk, 1}})",
       "shield1000:0 add:1 stop:0"},

      // Stacks and attributes that events add
      {"dynamic('AttrChangeStack', {stackMaxCount = 3, attrsPerStack = {A.Atk, 1}})",
       "add4:3 wait4000:3 add1:3 wait4000:3 wait1000:0"},
      {"dynamic('AttrChangeStack', {attrsPerStack = {A.Atk, 1}})", "add:1 add1:3 add-5:4"},
      {"dynamic('AttrChangePeriodTime', {totalTime = 200, cdTime = 300, extraAttrs = {A.Atk, 1},"
       " triggerConfs = {{type = 'MDynamicBuffTriggerConfFightStateEnter'}}})",
       "add:0 fight:1 wait100:1 fight:1 wait100:0 wait250:0 fight:0 wait50:0 fight:1 stop:0"},
      {"dynamic('AttrChangeStackPeriodTime', {totalTime = 1000, stackMaxCount = 2, extraAttrsPerStack = {A.Atk, 1},"
       " triggerConfs = {{type = 'MDynamicBuffTriggerConfFightStateEnter'}}})",
       "add:0 fight:1 wait800:1 fight:2 wait800:2 fight:2 wait950:2 wait50:0 fight:1 stop:0"},
      {"dynamic('AttrChangeStackByCostHP', {hpRatioLowerLimit = 500, stackPerHPRatio = 500, stackMaxCount = 2,"
       " isResetWhenFightLeave = true, extraAttrsPerStack = {A.Atk, 1}, triggerConfs = {"
       "{type = 'MDynamicBuffTriggerConfTime', timeInterval = 50}}})",
       "add:0 wait100:2 wait50:2 peace:0 hp500:0 wait50:0 hp501:0 wait50:1 wait50:1 stop:0"},
      {"dynamic('AtkChangeByBeDamagedHP', {isResetWhenFightLeave = true, atkChangeRatioByHP = 500})",
       "add:0 hit1000:50 hit1000:100 shield1000:100 hit1000:100 peace:0 hit100:5 stop:0"},

      // Triggers
      {"On('Time', {timeInterval = 1000, maxCount = 3})", "add:0 wait50:1 wait950:1 wait50:2 wait950:2 wait50:0"},
      {"On('Time', {delayTime = 100, timeInterval = 50})", "add:0 wait50:0 wait50:1 wait50:2 stop:0 wait50:0"},
      {"On('ShieldNotLostPeriodTime', {intervalTime = 200})",
       "shield500:0 add:0 wait200:1 wait150:1 shield400:1 wait150:1 shield500:1 wait50:2 wait200:3"},
      {"On('MoveCheck', {checkInterval = 50})", "add:0 wait50:0 move20:0 wait50:0 move20:0 wait50:1 wait50:1"},
      {"On('DetectTargetInRange', {detectInterval = 50, targetCountGTE = 2, rangeConf = {targetType = 4,"
       " param = {type = 'FightTargetRangeParamCircle', radius = 3}}})",
       "add:0 wait100:0"},
      {"On('DetectTargetInRange', {detectInterval = 50, targetCountGTE = 2, rangeConf = {targetType = 4,"
       " param = {type = 'FightTargetRangeParamCircle', radius = 5}}})",
       "add:0 wait100:2 move1000:2 wait100:2"},
      {"On('DetectTargetInRange', {detectInterval = 50})", "add:0 wait100:2"},
      {"On('FightStateEnter', {})", "add:0 fight:1 peace:1 fight:2 stop:0 fight:0"},
      {"On('FightStateEnterDelay', {delayTime = 1000})",
       "add:0 fight:0 wait300:0 fight:0 wait950:0 wait50:1 wait2000:1"},
      {"On('SpecialStateLeaveSelf', {specialState = 2})", "add:0 thaw1:0 thaw3:1"},
      {"On('SpecialStateLeaveSelf', {})", "add:0 thaw1:1"},
      {"On('SpecialStateTargetCountGTE', {specialState = 1, targetCount = 2})", "add:0 freeze0:0 freeze1:1"},
  };
  for (const auto& [result, course] : cases) EXPECT_EQ(Course(result).Run(course), course) << result;
}

class DynamicBuffTest : public testing::Test, protected DynamicBuffStage {
 protected:
  Fighter& hero = Hero();
};

TEST_F(DynamicBuffTest, WhatCannotStartLeavesNothingBehind) {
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
  hero.buffComponent->SetBuffDisplayChangedFunction(
      [&](BuffDisplayInfo* info) { notices += fmt::format("{}x{} ", info->gid, info->curStackCount); });
  for (const auto& [second, gid, attack, heard] : cases) {
    SetBuff("iconID = 'x', totalTime = 3000", fmt::format("dynamic('AttrChange', {{extraAttrs = {{A.Atk, 100}}}}), {}, "
                                                          "dynamic('AttrChange', {{extraAttrs = {{A.Atk, 1000}}}})",
                                                          second));
    EXPECT_EQ(Add(hero, -1), gid) << second;
    EXPECT_EQ(hero.attrComponent->specialState, 0) << second;
    EXPECT_EQ(hero.attrComponent->GetAttr(AttrType::BlessBurnEffectStackCount), 0) << second;
    EXPECT_EQ(Attack(hero), attack) << second;
    Ticks(59);
    EXPECT_EQ(hero.buffComponent->dynamicBuffDatas.size(), gid ? 1u : 0u) << second;
    Ticks(2);
    EXPECT_EQ(Attack(hero), 0) << second;
    EXPECT_TRUE(hero.buffComponent->dynamicBuffDatas.empty()) << second;
    EXPECT_EQ(std::exchange(notices, {}), heard) << second;
  }
}

TEST_F(DynamicBuffTest, ALevelHasResultsOfItsOwnWhichItsCarriersShare) {
  Lua(R"(
    local read = ConfigMgrGetDataByCS
    function ConfigMgrGetDataByCS(name, id, row)
      read(name, id, row)
      if name ~= "table_buff_dynamic" then return end
      row.resultConfs = {dynamic("AttrChangeStack", {attrsPerStack = {A.Atk, row.buffLevel}}),
                         dynamic("AttrChangeStack", {attrsPerStack = {A.Atk, 10 * row.buffLevel}})}
    end)");
  Fighter& other = Hero();
  const struct {
    int replaceType, attack;  // after levels 1 and 2, each with two stacks
  } cases[] = {{0, 66}, {2, 44}, {4, 24}, {5, 22}};
  for (const auto& [replaceType, attack] : cases) {
    SetBuff(fmt::format("replaceType = {}", replaceType), "");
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
  Lua(R"(
    local read, asked = ConfigMgrGetDataByCS, 0
    function ConfigMgrGetDataByCS(name, id, row)
      read(name, id, row)
      if name ~= "table_buff_dynamic" then return end
      asked = asked + 1
      assert(asked == 1, "asked again")
      row.resultConfs = "text"
    end)");
  for (int i = 0; i < 2; ++i) EXPECT_EQ(Add(hero), 0);
  EXPECT_EQ(Attack(hero), 0);
}

TEST_F(DynamicBuffTest, ARowThatFeedsItselfWithoutEndLeavesTheFightGoing) {
  SetBuff("", "dynamic('AttrChangeByCrit', {stackPerCrit = 10, attrsPerStack = {A.Atk, 1, A.Cri, 10}})");
  AttrManager::SetAttr(hero, AttrType::Cri, 10);
  EXPECT_NE(Add(hero), 0);
  EXPECT_GT(Attack(hero), 1);
  Remove(hero);
  EXPECT_EQ(Attack(hero), 0);
  EXPECT_EQ(hero.attrComponent->GetAttr(AttrType::Cri), 10);
}

TEST_F(DynamicBuffTest, WhoeverAskedForCorrectionsAsksAgainWhenOneComesOrGoes) {
  SetBuff("", "dynamic('MoreBalls', {extraBallMaxCount = 4, useMaxCount = 2})");
  std::vector<int> answers;
  const auto ask = [&] {
    FightEventArgsBlessAngryBaseCorrect args;
    FightEventManager::InvokeEntityEvent(hero, args);
    answers.push_back(args.extraBallMaxCount);
  };
  FightEventManager::RegisterEntityEvent(hero, [&ask](FightEventArgsBlessAngryBaseCorrectRefresh&) { ask(); });
  Add(hero);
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
    BuffData& buff = *hero.buffComponent->dynamicBuffDatas.back();
    const int timeline = buff.GetTimeline(&buff.behaviour);
    const auto isPlayingAfter = [&](int ticks) {
      for (int i = 0; i < ticks; ++i) Tick(50), TimelineManager::Update();
      return TimelineManager::GetTimeline(timeline) != nullptr;
    };
    EXPECT_TRUE(isPlayingAfter(100)) << "it waits in its loop";
    isFinish ? BuffManager::FinishBuff(buff) : BuffManager::StopBuff(buff);
    EXPECT_EQ(isPlayingAfter(15), isFinish);
    EXPECT_FALSE(isPlayingAfter(10));
  }
}

}  // namespace
}  // namespace Mordane
