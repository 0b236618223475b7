/*
 * Fires the Dog's axe from bullet rows, moves time on in steps of 50 ms and compares time-stamped
 * notes with the expected flight out, halt or early turn, and way back. Two more records back the
 * notes up: the Lua global told, filled by script callbacks on the Dog, and HeroDogAxeCount, which
 * an ordinary launch lowers and a return raises. Correction handlers are registered before Fire
 * because the launch already applies what they answer.
 */
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/resources/Resource.h"
#include "shared/ShotFixture.h"

namespace Mordane {
namespace {

class DogAxeTest : public ShotFixture {
 protected:
  // Both callbacks append to one global, and Told empties it while reading, so each case of a loop
  // starts from an empty string.
  void SetUp() override {
    ShotFixture::SetUp();
    Lua(R"(
      told = ''
      function Watch(dog)
        dog:AddLuaComponent(6, {
          onDogAxeStayStartInternal = function(_, gid, ms) told = told .. 'lies ' .. ms end,
          onDogAxeStayEndInternal = function() told = told .. ', gone' end})
      end
      function Told() local all = told; told = ''; return all end)");
  }
  // Sets the axe counts directly, without a weapon buff. The CD ratio is in ten-thousandths: -5000
  // halves a stayTotalTime of 400 to the 200 in "lies 200".
  Fighter& Dog(int axes, int maxAxes) {
    Fighter& dog = Shooter({{AttrType::HeroDogAxeMaxCount, maxAxes},
                            {AttrType::HeroDogAxeCount, axes},
                            {AttrType::SpecialAttackCDRatio, -5000}});
    CallScript("Watch", dog);
    return dog;
  }
};

// Each case is one flight with at most one disturbance. Undisturbed, the axe arrives at 200, lies
// for 200 and is home at 500. A swing or a kill turns it back without a stay, while a block at 100
// makes it lie there. If the Dog is removed during the stay, "gone" is never told and the count
// stays 0.
TEST_F(DogAxeTest, LiesAtItsEndAndComesBack) {
  struct {
    const char* columns;
    int enemyHP;  // of an enemy in the axe's way; 0: there is none
    int isWall;   // whether that enemy stops shots
    void (*actAt250)(Fighter& dog);
    const char *notes, *told;
    int axes;
  } cases[] = {
      {"", 0, 0, nullptr, "200:end 500:finished", "lies 200, gone", 1},
      {"isOpenSwing = true", 0, 0, nullptr, "200:end 350:caught 350:finished", "", 1},
      {"", 1000, 0, nullptr, "100:damage 100:hit 100:end 150:finished", "", 1},
      {"", 5000, 1, nullptr, "100:damage 100:hit 100:blocked 100:end 150:caught 150:finished", "lies 200, gone", 1},
      {"", 0, 0, [](Fighter& dog) { dog.SetPosition({0, 0, 3}); }, "200:end 300:caught 300:finished", "lies 200, gone",
       1},
      {"", 0, 0,
       [](Fighter& dog) {
         FightEventManager::InvokeEntityEvent(dog, FightEventArgsHeroDogBulletSpecialAttackReturn());
       },
       "200:end 350:finished", "lies 200, gone", 1},
      {"", 0, 0, [](Fighter& dog) { Battle::GetInstance().RemoveCharacter(dog); }, "200:end", "lies 200", 0},
  };
  for (const auto& [columns, enemyHP, isWall, act, expected, told, axes] : cases) {
    const int id = Make("HeroDogSpecialAttack",
                        fmt::format("totalTime = 200, stayTotalTime = 400, catchDistance = 0.4, {}", columns), 0.2f);
    Fighter& dog = Dog(1, 1);
    if (enemyHP) Enemy(1.4f, {{AttrType::HP, enemyHP}, {AttrType::BulletBlock, isWall}});
    FightEventManager::RegisterEntityEvent(
        dog, [](FightEventArgsHeroDogBulletSpecialAttackCorrect& args) { args.isOpenReturnWhenEntityDead = true; });
    ASSERT_TRUE(Fire(dog, id));
    EXPECT_EQ(AttrOf(dog, AttrType::HeroDogAxeCount), 0);
    EXPECT_FALSE(Fire(dog, id)) << "no axe is left";
    // Five steps reach 250, inside a stay that runs from 200 to 400 unless act cuts it short.
    Steps(5);
    if (act) act(dog);
    Steps(10);
    EXPECT_EQ(notes, expected);
    EXPECT_EQ(CallScript<std::string>("Told"), told);
    EXPECT_EQ(AttrOf(dog, AttrType::HeroDogAxeCount), axes);
    EXPECT_TRUE(battle().fightBattleComponent.bulletDatas.empty());
    Clear();
  }
}

TEST_F(DogAxeTest, TurnsBackOnlyIfItsLastHitKills) {
  Fighter& dog = Dog(1, 1);
  FightEventManager::RegisterEntityEvent(dog, [](FightEventArgsHeroDogBulletSpecialAttackCorrect& args) {
    args.isOpenReturnWhenEntityDead = true;
    args.extraSpeedRatio = 0.2f;
    args.extraTimeRatio = -0.1f;
  });
  const auto axe = Fire(dog, Make("HeroDogSpecialAttack", "totalTime = 1000", 0.2f));
  EXPECT_EQ(axe->speed, 12);
  EXPECT_EQ(axe->totalTime, 900);
  Enemy(1.4f, {{AttrType::HP, 10}});
  Enemy(1.45f);
  Steps(3);
  EXPECT_FALSE(axe->isReturn);
  Enemy(4, {{AttrType::HP, 10}});
  Steps(5);
  EXPECT_TRUE(axe->isReturn);
}

TEST_F(DogAxeTest, TheEndOfItsWayIsToldEvenIfTheNoticeOfABlockEndsIt) {
  Fighter& dog = Dog(1, 1);
  Enemy(1.4f, {{AttrType::BulletBlock, 1}});
  // Deletes the axe while its block is still being reported. The "end" note must follow all the
  // same, but no "finished".
  FightEventManager::RegisterEntityEvent(dog, [](FightEventArgsBulletBlocked&) { BulletManager::ClearAllBullets(); });
  Fire(dog, Make("HeroDogSpecialAttack", "totalTime = 200, stayTotalTime = 400", 0.2f));
  Steps(3);
  EXPECT_EQ(notes, "100:damage 100:hit 100:blocked 100:end");
}

TEST_F(DogAxeTest, EffectsOfAHitSeeItsEarlierDamageOnlyOnTheWayOut) {
  Fighter& dog = Dog(1, 1);
  Enemy(1.4f);
  // Notes how many results the hit holds at each damage: 1 and then 2 on the way out, but 1 both
  // times on the way back.
  FightEventManager::RegisterEntityEvent(
      dog, [](FightEventArgsDamage& args) { Note(std::to_string(args.damageResults.size())); });
  Lua("share = {type = 'FightEffectConfDamageByTargetMaxHP', damageRatioByTargetMaxHP = 100, rangeConf = circle(1)}");
  Fire(dog, Make("HeroDogSpecialAttack", "totalTime = 200, stayTotalTime = 100, collideEffectConfs = {hurt[1], share}",
                 0.2f));
  Steps(12);
  EXPECT_EQ(notes,
            "100:damage 100:1 100:damage 100:2 100:hit 200:end 300:damage 300:1 300:damage 300:1 300:hit 400:finished");
}

TEST_F(DogAxeTest, HasAnotherLookWhileItLies) {
  const int id = Make("HeroDogSpecialAttack",
                      "totalTime = 200, stayTotalTime = 400, stayStartExpID = 1, stayExpID = 'lies'", 0.2f);
  Lua("rows.table_bullet[" + std::to_string(id) + "].expID = 'flies'");
  Fighter& dog = Dog(1, 1);
  AttrManager::SetAttr(dog, AttrType::BulletDestroyBulletCollide, 1);
  const auto axe = Fire(dog, id);
  // This shot starts far from the axe's path, so the two meet only through the CheckRebound calls.
  const auto struck = Fire(Enemy(9), 99, {.castPosition = {9, 0, 9}});
  const auto look = [&] { return axe->expression->GetAssetPath(); };
  EXPECT_EQ(look(), "flies");
  Steps(4);
  EXPECT_EQ(look(), "lies");
  EXPECT_EQ(notes, "200:end 200:timeline1");
  EXPECT_FALSE(BulletManager::CheckRebound(*axe, *struck)) << "it strikes no shots there";
  Steps(4);
  EXPECT_EQ(look(), "flies");
  EXPECT_TRUE(BulletManager::CheckRebound(*axe, *struck));
}

// A fake needs no axe in hand and adds one only when it is home, at 400 and not yet at 250. It
// notes no "end" and tells the script of no stay.
TEST_F(DogAxeTest, AFakeIsOneMoreOnceItIsCaught) {
  const int id = Make("HeroDogSpecialAttackFake", "totalTime = 200, stayTotalTime = 100, catchDistance = 0.4", 0.2f);
  Fighter& dog = Dog(0, 1);
  Fire(dog, id);
  Steps(5);
  EXPECT_EQ(AttrOf(dog, AttrType::HeroDogAxeCount), 0);
  Steps(5);
  EXPECT_EQ(Take(), "400:finished");
  EXPECT_EQ(AttrOf(dog, AttrType::HeroDogAxeCount), 1);
  Fire(dog, id);
  Steps(4);
  Leave(dog);
  Steps(2);
  EXPECT_EQ(Take(), "");
  EXPECT_EQ(AttrOf(dog, AttrType::HeroDogAxeCount), 1);
  EXPECT_EQ(CallScript<std::string>("Told"), "");
}

}  // namespace
}  // namespace Mordane
