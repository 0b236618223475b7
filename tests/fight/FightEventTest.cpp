#include "Common.h"
#include "mordane/fight/battle/FightEventTable.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/kits/angry/Events.h"
#include "mordane/kits/burn/Events.h"
#include "mordane/kits/dog/Events.h"
#include "mordane/kits/frozen/Events.h"
#include "mordane/kits/leopard/Events.h"
#include "mordane/kits/tiger/Events.h"
#include "mordane/kits/wolf/Events.h"

using namespace Mordane;

namespace {

// Configurations and recorded fights know events by their numbers, so they never change.
TEST(FightEventTest, NumbersOfEventsStay) {
  const std::pair<FightEventType, int> samples[] = {
      {FightEventArgsShieldImmunityCheck::EventType, 22},
      {FightEventArgsSkillSnapshotCorrect::EventType, 44},
      {FightEventArgsHeroSkillHitComboCount::EventType, 57},
      {FightEventArgsHeroDogRageAddRequest::EventType, 86},
      {FightEventArgsHeroWolfBaseCorrect::EventType, 120},
      {FightEventArgsHeroTigerBeInjuredAdd::EventType, 152},
      {FightEventArgsBlessFrozenBaseCorrect::EventType, 180},
      {FightEventArgsBlessAngryBallCast::EventType, 211},
      {FightEventArgsBlessAngryThrowBombCorrect::EventType, 214},
      {FightEventArgsHeroLeopardChargeArrowChargeStateCorrect::EventType, 261}};
  for (const auto& [type, number] : samples) EXPECT_EQ(static_cast<int>(type), number);
}

TEST(FightEventTest, HandlersAnswerTheirOwnEventInOrder) {
  FightEventTable table;
  std::string log;
  const auto add = [&](char name, int ratio) {
    return table.Register([&log, name, ratio](FightEventArgsBlessBurnEffectCorrect& args) {
      log += name;
      args.extraDamageRatio += ratio;
    });
  };
  add('A', 1500);
  const auto second = add('B', 7);
  add('C', -500);
  table.Register([&log](const FightEventArgsCritChange&) { log += '!'; });
  table.Unregister(second);

  FightEventArgsBlessBurnEffectCorrect args{.extraCount = 3};
  table.Invoke(args);
  EXPECT_EQ(log, "AC");
  EXPECT_EQ(args.extraDamageRatio, 1000);
  EXPECT_EQ(args.extraCount, 3);

  FightEventArgsShieldDestroy unheard;
  table.Invoke(unheard);
  EXPECT_EQ(log, "AC");
}

TEST(FightEventTest, NoHandlerHearsAnotherEvent) {
  FightEventTable table;
  std::vector<FightEventType> heard;
  table.Register([&heard](FightEventArgsShieldDestroy& args) { heard.push_back(args.eventType); });
  table.Register([&heard](FightEventArgsBlessBurnEffectCorrect& args) { heard.push_back(args.eventType); });
  struct Other : FightEventArgs {
    explicit Other(int number) : FightEventArgs(static_cast<FightEventType>(number)) {}
  };
  for (int number = 0; number < 300; ++number) {
    Other args(number);
    if (args.eventType != FightEventArgsShieldDestroy::EventType &&
        args.eventType != FightEventArgsBlessBurnEffectCorrect::EventType)
      table.Invoke(args);
  }
  EXPECT_EQ(heard, std::vector<FightEventType>());
}

TEST(FightEventTest, AHandlerThatFailsIsNamedAndTheOthersAnswer) {
  FightEventTable table;
  bool isHeard = false;
  table.Register([](FightEventArgsCritChange&) { throw std::runtime_error("on purpose"); });
  table.Register([&isHeard](FightEventArgsCritChange&) { isHeard = true; });
  std::string told;
  const int listener = AddLogListener([&told](LogLevel, std::string_view line) { told += line; });
  FightEventArgsCritChange args;
  table.Invoke(args);
  RemoveLogListener(listener);
  EXPECT_TRUE(isHeard);
  EXPECT_EQ(told, "A handler of the fight event CritChange: on purpose");
}

TEST(FightEventTest, ClearingEndsTheRunningRaiseAndAllListeners) {
  FightEventTable table;
  std::string log;
  const auto listen = [&](char name) {
    return table.Register([&log, name](FightEventArgsHPRatioChange&) { log += name; });
  };
  const auto raise = [&] {
    log.clear();
    FightEventArgsHPRatioChange args;
    table.Invoke(args);
    return log;
  };
  const auto old = listen('A');
  auto clear = [&] {
    table.Clear();
    listen('N');  // answers from the next raise on
  };
  table.Register([&clear](FightEventArgsHPRatioChange&) { clear(); });
  listen('B');
  EXPECT_EQ(raise(), "A");
  EXPECT_EQ(raise(), "N");

  table.Clear();
  const auto last = listen('M');
  table.Unregister(old);
  FightEventTable().Unregister(last);  // a handler of another table
  table.Unregister({});
  EXPECT_EQ(raise(), "M");
}

}  // namespace
