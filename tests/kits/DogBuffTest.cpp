/*
 * Checks the buffs that hold the Dog's rage and axes by adding rows to a hero, raising events and
 * reading back attributes, timelines or the event's own arguments. Rage moves only while the gauge
 * buff is on: requests go in as events, and the buff answers by changing HeroDogRage. Correction
 * buffs instead write into the arguments of the event that asks for them.
 */
#include <set>

#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/kits/dog/Events.h"
#include "shared/BuffFixture.h"

namespace Mordane {
namespace {

class DogBuffTest : public BuffFixture {
 protected:
  int Rage() const { return AttrOf(hero, AttrType::HeroDogRage); }
  // The ratio is in ten-thousandths of the maximum: with a maximum of 100, a value of 30 and a
  // ratio of 1000 add 30 + 10 = 40.
  void Gain(int value, int ratio = 0) {
    FightEventManager::InvokeEntityEvent(
        hero, FightEventArgsHeroDogRageAddRequest{.addRageValue = value, .addRageRatio = ratio});
  }
  void Spend() { FightEventManager::InvokeEntityEvent(hero, FightEventArgsHeroDogRageCostRequest()); }
  void Remove(int id) { BuffManager::RemoveBuffByID(hero, id, false); }
};

TEST_F(DogBuffTest, RageFillsUpAndIsSpentWhole) {
  const int gauge = Row("HeroDogRage", "maxRageValue = 100");
  Add(hero, gauge);
  int costs = 0;
  // Adds 1 only if the rage is already 0 when the cost is announced; announced before the payment,
  // a full gauge would add 101.
  FightEventManager::RegisterEntityEvent(hero, [&](FightEventArgsHeroDogRageCost&) { costs += 1 + Rage(); });
  Spend();
  EXPECT_EQ(costs, 0) << "nothing to spend";
  // A negative request changes nothing, and a gain past the maximum stops at 100.
  const struct {
    int value, ratio, rage;
  } gains[] = {{30, 1000, 40}, {-10, 0, 40}, {0, 10000, 100}};
  for (const auto& [value, ratio, rage] : gains) {
    Gain(value, ratio);
    EXPECT_EQ(Rage(), rage) << value << " " << ratio;
  }
  Spend();
  EXPECT_EQ(Rage(), 0);
  EXPECT_EQ(costs, 1);

  Gain(70);
  // Unlike a request, this buff can lower the rage: 70 - 20 = 50.
  Add(hero, "HeroDogRageAdd", "probability = 10000, addRageValue = -20");
  EXPECT_EQ(Rage(), 50);
  Remove(gauge);
  EXPECT_EQ(AttrOf(hero, AttrType::HeroDogMaxRage), 0);
  EXPECT_EQ(Rage(), 0);
  Gain(70);
  EXPECT_EQ(Rage(), 0);
}

TEST_F(DogBuffTest, TimelinesShowTheRage) {
  for (const int id : {1, 2, 3, 4}) AddTimeline(id, "Empty@3", id == 2 ? 1 : -1);
  // Playing timeline 4 yields a fresh ID, so the IDs strictly between two marks belong to what
  // began in between.
  const auto mark = [&] { return TimelineManager::PlayTimeline(4, TimelineData::Create(0, {}, {})); };
  int last = mark();
  // Returns the timelines that began since the last call and, after a space, all those that still play half a second
  // later.
  std::set<int> playing;
  const auto show = [&] {
    std::string shown;
    // Leaves last equal to now, the new mark. With marks 10 and 13 it visits 11 and 12, never a
    // mark itself.
    for (const int now = mark(); ++last < now;) {
      playing.insert(last);
      shown += std::to_string(TimelineManager::GetTimeline(last)->config->ID);
    }
    Frame(10);
    shown += ' ';
    std::erase_if(playing, [](int id) { return !TimelineManager::GetTimeline(id); });
    for (const int id : playing) shown += std::to_string(TimelineManager::GetTimeline(id)->config->ID);
    return shown;
  };
  const auto gain = [&](int value) {
    Gain(value);
    return show();
  };
  const int gauge = Row("HeroDogRage", "maxRageValue = 100, rageAddExpID = 1, rageExpID = 2, rageClearExpID = 3");
  Add(hero, gauge);
  EXPECT_EQ(gain(0), " ");
  EXPECT_EQ(gain(60), "12 2");
  EXPECT_EQ(gain(60), "1 2");
  EXPECT_EQ(gain(60), " 2") << "it is full";
  Spend();
  EXPECT_EQ(show(), "3 ");
  EXPECT_EQ(gain(1), "12 2");
  Remove(gauge);
  EXPECT_EQ(show(), " ");
}

// Flags combine and numbers add up over the buffs that apply: skill 1 gets 0.5 + 0.25 and 2 + 1.
// Skill 2 is outside group 7 and gets just the second buff's share; skill 0 has no row and gets
// nothing.
TEST_F(DogBuffTest, CorrectionsAddUpWhereTheyApply) {
  Lua("skill(1, nil, nil, {groupID = 7}) skill(2, nil, nil, {groupID = 8})");
  Add(hero, "HeroDogWhirlwindCutCorrect",
      "skillGroupID = 7, isOpenUseRage = true, extraRangeRatio = 0.5, extraComboCount = 2");
  Add(hero, "HeroDogWhirlwindCutCorrect", "isOpenAddRage = true, extraRangeRatio = 0.25, extraComboCount = 1");
  Add(hero, "HeroDogSkillAtkRatioByUseRageCorrect", "extraAtkRatioByUseRage = 5");
  const auto ask = [&](int skillID) {
    FightEventArgsHeroDogSkillWhirlwindCutCorrect args{.skillID = skillID};
    FightEventManager::InvokeEntityEvent(hero, args);
    return fmt::format("{} {} {} {}", args.isOpenUseRage, args.isOpenAddRage, args.extraRangeRatio,
                       args.extraComboCount);
  };
  EXPECT_EQ(ask(1), "true true 0.75 3");
  EXPECT_EQ(ask(2), "false true 0.25 1");
  EXPECT_EQ(ask(0), "false false 0 0");
  FightEventArgsHeroDogSkillAtkRatioByUseRageCorrect atk{.skillID = 1};
  FightEventManager::InvokeEntityEvent(hero, atk);
  EXPECT_EQ(atk.extraAtkRatioByUseRage, 0) << "a probability of 0 never passes";
}

TEST_F(DogBuffTest, AxesInFlightAreMissingWhenTheirBuffEnds) {
  const int axes = Row("HeroDogSpecialWeapon", "weaponCount = 3");
  Add(hero, axes);
  Add(hero, "HeroDogSpecialWeaponCorrect", "extraWeaponCount = 2");
  EXPECT_EQ(AttrOf(hero, AttrType::HeroDogAxeCount), 5);
  AttrManager::ModifyAttr(hero, AttrType::HeroDogAxeCount, -4);  // four axes are in flight
  // Ending the buff lowers the maximum from 5 to 2 but leaves the one axe in hand: the count
  // neither drops by 3 nor fills up to 2.
  Remove(axes);
  EXPECT_EQ(AttrOf(hero, AttrType::HeroDogAxeMaxCount), 2);
  EXPECT_EQ(AttrOf(hero, AttrType::HeroDogAxeCount), 1);
}

TEST_F(DogBuffTest, AnAxeAtItsEndFiresEffects) {
  Add(hero, "HeroDogAxeFlyToEnd", "effectConfs = {effect('axe')}");
  FightEventManager::InvokeEntityEvent(hero, FightEventArgsHeroDogAxeFlyToEnd{.position = {}, .forward = {}});
  EXPECT_EQ(Take(), "axe0");
}

}  // namespace
}  // namespace Mordane
