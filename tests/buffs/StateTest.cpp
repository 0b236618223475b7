/*
 * Pins down how freeze, cold, rupture and behead buffs act on a fighter. The tests write a buff
 * row in Lua, add the buff, drive it with Hit() or Frame(), then compare attributes, HP or noted
 * events. The hero is shared by the turns of a loop, while each victim is spawned anew.
 */
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffManager.h"
#include "shared/BuffFixture.h"

namespace Mordane {
namespace {

class BuffStateTest : public BuffFixture {
 protected:
  void Hit(Fighter& target, DamageSourceType source = DamageSourceType::Skill, int skillID = 1) {
    DamageManager::OnSingleDamage(RoleSnapshot(hero), target, DamageResultType::Common, false, 10, 0,
                                  {.damageSourceType = source, .skillID = skillID}, false);
  }
  static bool IsFrozen(const Fighter& who) { return Has(who.attrComponent->specialState, EntitySpecialState::Freeze); }
};

TEST_F(BuffStateTest, OnlyStrikesOfSkillsBreakTheIce) {
  Lua("skill(1)");
  const int id = Row("NormalFreeze", "beDamagedMaxCount = 2, freezeAttrs = {A.NoMove, 1}, endureAttrs = {A.Atk, -1}");
  for (const int endure : {0, 1}) {
    Fighter& victim = Monster({}, {{AttrType::Endure, endure}});
    Add(victim, id);
    EXPECT_EQ(AttrOf(victim, AttrType::NoMove), 1 - endure);
    EXPECT_EQ(AttrOf(victim, AttrType::Atk), 1000 - endure);
    // Endure flips while the freeze is on, so ending it must undo what was applied, not what
    // Endure would now select. Otherwise the first turn would leave NoMove at 1 and lift Atk to
    // 1001.
    AttrManager::SetAttr(victim, AttrType::Endure, 1 - endure);
    Hit(victim, DamageSourceType::Buff);
    Hit(victim, DamageSourceType::Skill, 99);
    Hit(victim, DamageSourceType::Bullet);
    EXPECT_TRUE(IsFrozen(victim));
    Hit(victim);
    EXPECT_FALSE(IsFrozen(victim));
    EXPECT_EQ(AttrOf(victim, AttrType::NoMove), 0);
    EXPECT_EQ(AttrOf(victim, AttrType::Atk), 1000);
  }
}

TEST_F(BuffStateTest, FullColdFreezesOnceInTheNextTick) {
  Row("NormalFreeze", "freezeAttrs = {A.NoMove, 1}");
  const int cold = Row("NormalCold", "stackMaxCount = 3, freezeBuffID = 101");
  // The literals 101 and 102 rely on the order of the two Row() calls: freeze first, then cold.
  Lua("rows.table_buff[102].replaceType = 4");
  Fighter& victim = Monster();
  NoteEvent<FightEventArgsSpecialStateEnterTarget>(hero, "froze");
  // The third cold fills the stack after two frames, so the freeze is due in frame 3, and the
  // fourth must not cause another.
  for (const int adds : {2, 2}) {
    for (int i = 0; i < adds; ++i) Add(victim, cold);
    Frame(2);
  }
  EXPECT_EQ(Take(), "froze3");
  ASSERT_EQ(victim.buffComponent->buffDatas.size(), 1u);
  EXPECT_EQ(victim.buffComponent->buffDatas[0]->buffParams.targetGID, victim.CharacterID);
}

TEST_F(BuffStateTest, ShortMovesAddUpToARupture) {
  Lua("dyn(9, 'Rupture', {timeInterval = 50, distanceRatio = 16})");
  for (const int id : {Row("Rupture", "timeInterval = 50, distanceRatio = 16"), 9}) {
    Fighter& victim = Monster();
    Add(victim, id);
    EXPECT_EQ(AttrOf(victim, AttrType::RuptureState), 1);
    // Losses are running totals and fit 1.6 HP per unit, rounded down. A move of 0.5 is worth 0.8,
    // so it pays nothing but is carried; at 1.0 the 1.6 pays 1 and the rest is dropped. The last 4
    // units give 6.4, hence 1 + 6 = 7.
    for (const auto& [x, lost] : {std::pair{0.0f, 0}, {0.5f, 0}, {1.0f, 1}, {1.0f, 1}, {1.5f, 1}, {5.0f, 7}}) {
      victim.SetPosition({x, 0, 0});
      Frame();
      EXPECT_EQ(5000 - HPOf(victim), lost) << id << " at " << x;
    }
  }
}

TEST_F(BuffStateTest, ABeheadingNeedsItsChanceAndTheStateOfTheTarget) {
  for (const auto& [columns, hp] : {std::pair{"probability = 10000", 0},
                                    {"", 4990},
                                    {"probability = 10000, targetSpecialState = 3", 0},
                                    {"probability = 10000, targetSpecialState = 4", 4990}}) {
    Fighter& victim = Monster();
    // State 2 shares a bit with the wanted 3 but none with 4, so only the former allows the kill.
    victim.attrComponent.Get()->specialState = 2;
    Add(hero, "Behead", columns);
    Hit(victim);
    EXPECT_EQ(HPOf(victim), hp) << columns;
    // The hero outlives the turn, so a leftover certain kill would spoil the next case.
    BuffManager::RemoveBuffByID(hero, lastRow, false);
  }
}

}  // namespace
}  // namespace Mordane
