/*
 * Follows shots through flight: meeting fighters and other shots, turning back, ending and being
 * cleared. Most tests build a row with Make(), place fighters along z, launch with Fire(), advance
 * with Steps() and compare noted events, HP or position. Notes carry the time in ms and a step is
 * 50 ms; plain flight covers 2 units in 200 ms, or 0.5 a step. Loops over cases finish with
 * Clear() so that nothing carries over into the next.
 */
#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/resources/Resource.h"
#include "shared/ShotFixture.h"

namespace Mordane {
namespace {

using BulletTest = ShotFixture;

TEST_F(BulletTest, HitsTheSameFighterAgainAfterItsInterval) {
  // The ratio changes when things happen, not how far the shot gets. With 5000 it runs half as
  // fast again: 250 / 1.5 is about 167 ms, so the end falls on the step at 200. INT32_MAX squeezes
  // the flight into one step, which must still stop at 2.5. At normal pace the nearer enemy is
  // struck at 50 and 150, leaving 5000 - 2 * 1000 = 3000.
  struct {
    int timeScaleRatio, hpA, hpB;
    const char* notes;
  } cases[] = {
      {0, 3000, 4000, "50:damage 50:hit 150:damage 150:hit 250:damage 250:hit 250:finished"},
      {5000, 4000, 4000, "50:damage 50:hit 100:damage 100:hit 200:finished"},
      {INT32_MAX, 4000, 4000, "50:damage 50:hit 50:damage 50:hit 50:finished"},
  };
  Lua("hurt[1].isNotSupportBackstab = true");
  const int id = Make("HeroForwardCommon", "totalTime = 250, collideInterval = 100, isOpenCross = true");
  for (const auto& [timeScaleRatio, hpA, hpB, expected] : cases) {
    Fighter& hero = Shooter({{AttrType::TimeScaleRatio, timeScaleRatio}});
    Fighter &a = Enemy(1.2f), &b = Enemy(2.1f);
    const auto shot = Fire(hero, id);
    Steps(6);
    EXPECT_EQ(notes, expected);
    EXPECT_EQ(HPOf(a), hpA);
    EXPECT_EQ(HPOf(b), hpB);
    ExpectNear(shot->position, {0, 0, 2.5f});
    Clear();
  }
}

TEST_F(BulletTest, RemembersAllOfALongRow) {
  Lua("hurt[1].isNotSupportBackstab = true");
  // The interval outlasts the flight, so nobody may be struck twice. Nine fighters stand in the
  // way, and if the shot forgot an early one while still touching it, that one could drop below
  // 4000.
  const int id = Make("HeroForwardCommon", "totalTime = 1200, collideInterval = 5000, isOpenCross = true");
  std::vector<Fighter*> row;
  for (int z = 2; z < 11; ++z) row.push_back(&Enemy(static_cast<float>(z)));
  Fire(Shooter(), id);
  Steps(25);
  for (const Fighter* enemy : row) EXPECT_EQ(HPOf(*enemy), 4000) << "at " << enemy->GetPosition().z;
}

TEST_F(BulletTest, ItsLookGlidesFromStepToStep) {
  const int id = NewRow("bullet", "HeroForwardCommon", "speed = 10, totalTime = 1000", "expID = 'arrow'");
  const auto shot = Fire(Shooter(), id);
  // The first three frames end at 48 ms, before any step. After that the look trails the shot by
  // 10 * 0.016 = 0.16 a frame. The step at 100 ms restarts the glide from 0.5, so the frame at 112
  // ms shows 0.5 + 0.16 = 0.66 instead of 0.64.
  for (const float z : {0.0f, 0.0f, 0.0f, 0.16f, 0.32f, 0.48f, 0.66f, 0.82f}) {
    Tick(16);
    ExpectNear(shot->expression->GetRootObject().GetPosition(), {0, 0, z});
  }
}

TEST_F(BulletTest, MeetsAFighterInItsWay) {
  constexpr AttrType Block = AttrType::BulletBlock, Reflect = AttrType::BulletReflectEntityCollide;
  // Contact with the enemy at 1.2 leaves the shot at 0.1995. A reflected one loses the rest of
  // that step, then flies back for three more: 0.1995 - 3 * 0.5 = -1.3005. Blocking wins over
  // isOpenCross and works even when the first target is spared damage. Timeline 1 belongs to the
  // collision and timeline 2 to the end; isFinishExpNotPlayByCollide drops the latter only when a
  // collision ends the flight.
  struct {
    const char* columns;
    AttrType attr;
    bool isCrossAnswered;
    const char* notes;
    float z;
  } cases[] = {
      {"isOpenCross = true", Block, false, "50:damage 50:hit 50:blocked 50:finished 50:timeline2* 50:timeline1*",
       0.1995f},
      {"isIgnoreFirstTarget = true", Block, false, "50:blocked 50:finished 50:timeline2*", 0.1995f},
      {"isOpenReflect = true", Reflect, false, "50:reflect 200:finished 200:timeline2*", -1.3005f},
      {"isOpenReflect = true, reflectUnitTypes = 1", Reflect, false,
       "50:damage 50:hit 50:finished 50:timeline2* 50:timeline1*", 0.1995f},
      {"isFinishExpNotPlayByCollide = true", Reflect, false, "50:damage 50:hit 50:finished 50:timeline1*", 0.1995f},
      {"isFinishExpNotPlayByCollide = true, collideUnitTypes = 1", Reflect, false, "200:finished 200:timeline2*", 2},
      {"collideInterval = 2000000000", Reflect, true, "50:damage 50:hit 50:timeline1* 200:finished 200:timeline2*", 2},
  };
  for (const auto& [columns, attr, isCrossAnswered, expected, z] : cases) {
    const int id =
        Make("HeroForwardCommon", fmt::format("totalTime = 200, collideExpID = 1, finishExpID = 2, {}", columns));
    Fighter& hero = Shooter();
    // The row leaves isOpenCross unset here, so passing through depends on the listener's answer,
    // which must be registered before the shot is fired.
    if (isCrossAnswered)
      FightEventManager::RegisterEntityEvent(hero, [](FightEventArgsHeroBulletForwardCommonCorrect& args) {
        args.isOpenCross = args.skillBlessType == 3;
      });
    const auto shot = Fire(hero, id, {.castForward = Forward, .targetGID = Enemy(1.2f, {{attr, 1}}).CharacterID});
    Steps(5);
    EXPECT_EQ(notes, expected) << columns;
    ExpectNear(shot->position, {0, 0, z});
    Clear();
  }
}

TEST_F(BulletTest, BouncesBetweenTwoWhoReflectIt) {
  Fighter &hero = Shooter(), &ahead = Enemy(1.2f, {{AttrType::BulletReflectEntityCollide, 1}});
  Enemy(-0.8f, {{AttrType::BulletReflectEntityCollide, 1}});
  // The fighter ahead turns the shot at 100, 300 and 500, the one behind at 200 and 400. Each is
  // met again after exactly 200 ms, so an elapsed time equal to collideInterval already allows a
  // new contact. At 500 the reflection still comes before the end.
  Fire(hero, Make("HeroForwardCommon", "totalTime = 500, collideInterval = 200, isOpenReflect = true", 0.1f));
  Steps(10);
  EXPECT_EQ(notes, "100:reflect 200:reflect 300:reflect 400:reflect 500:reflect 500:finished");
  EXPECT_EQ(HPOf(ahead), 5000);
}

TEST_F(BulletTest, ComesBackToItsCaster) {
  // With isOpenCross the shot flies out for 500 ms and meets the enemy again on the way back,
  // where the hit costs 1200: 5000 - 1000 - 1200 = 2800. Without it, or against a blocker, the
  // contact at 250 sends it home early, so it is caught at 400.
  struct {
    bool isOpenCross;
    int isWall, hp;
    const char* notes;
  } cases[] = {{true, 0, 2800, "250:damage 250:hit 650:damage 650:hit 900:finished"},
               {false, 0, 4000, "250:damage 250:hit 400:finished"},
               {true, 1, 4000, "250:damage 250:hit 250:blocked 400:finished"}};
  for (const auto& [isOpenCross, isWall, hp, expected] : cases) {
    const int id =
        Make("HeroForwardReturn",
             fmt::format("totalTime = 500, collideInterval = 100, catchDistance = 0.4, isOpenCross = {}", isOpenCross),
             0.2f);
    Fighter &hero = Shooter(), &enemy = Enemy(3, {{AttrType::BulletBlock, isWall}});
    const auto shot = Fire(hero, id);
    Steps(20);
    EXPECT_EQ(notes, expected);
    EXPECT_EQ(HPOf(enemy), hp);
    ExpectNear(shot->position, {0, 0, 1.1f});

    Fire(hero, id);
    // After 350 ms the shot is still in the air in all three cases, the earliest catch being at
    // 400.
    Steps(7);
    CharacterManager::DestroyCharacter(hero);
    Steps(10);
    // The search starts behind the first shot's notes, since its own "finished" would match
    // otherwise.
    EXPECT_EQ(notes.find("finished", strlen(expected)), notes.npos) << "nobody is left to come back to";
    EXPECT_TRUE(battle().fightBattleComponent.bulletDatas.empty());
    Clear();
  }
}

TEST_F(BulletTest, EndsWhateverItsRowSays) {
  // In Lua 1 / 0 is infinity and 0 / 0 is NaN. Comparisons with NaN are false, so an end that
  // waits for a distance to be reached might never come.
  const std::pair<const char*, const char*> rows[] = {
      {"HeroForwardTrackTarget", "isOpenSearchTarget = true, filterConf = {targetType = 4}"},  // lacks its param
      {"MonsterForwardTrackTarget", "filterConf = {targetType = 4}"},
      {"HeroForwardReturn", "speed = 1 / 0"},
      {"HeroForwardReturn", "speed = 0 / 0"},
      {"HeroDogSpecialAttack", "speed = 0 / 0"},
  };
  for (const auto& [kind, columns] : rows) {
    SCOPED_TRACE(std::string(kind) + columns);
    Fighter& hero = Hero({}, {{AttrType::HeroDogAxeMaxCount, 1}, {AttrType::HeroDogAxeCount, 1}});
    Monster({5, 0, 5});
    ASSERT_TRUE(Fire(hero, Make(kind, std::string("totalTime = 250, ") + columns)));
    Steps(4);
    // At 200 ms the shot must still be flying, which shows that a bad row neither prevents the
    // launch nor cuts totalTime short.
    EXPECT_EQ(battle().fightBattleComponent.bulletDatas.size(), 1u);
    Steps(10);
    EXPECT_TRUE(battle().fightBattleComponent.bulletDatas.empty());
    Clear();
  }
}

TEST_F(BulletTest, StrikesTheShotsOfEnemies) {
  // A striker's plain shot is used up by the one it stops, while a crossing shot goes on to hit
  // the enemy at 150. The returning kind turns back at the contact and is caught one step later.
  struct {
    const char *kind, *columns;
    int isStriker;
    const char* notes;
  } cases[] = {
      {"HeroForwardCommon", "totalTime = 200", 1, "50:finished"},
      {"HeroForwardCommon", "totalTime = 200", 0, "150:damage 150:hit 150:finished"},
      {"HeroForwardCommon", "totalTime = 200, isOpenCross = true", 1, "150:damage 150:hit 200:finished"},
      {"HeroForwardReturn", "totalTime = 200", 1, "100:finished"},
  };
  for (const auto& [kind, columns, isStriker, expected] : cases) {
    Fighter& hero = Shooter({{AttrType::BulletDestroyBulletCollide, isStriker}});
    // Launched from 1.2, well in front of its owner at 2.1, so the two shots meet before the
    // hero's can reach the enemy.
    const auto struck = Fire(Enemy(2.1f), 99, {.castPosition = {0, 0, 1.2f}});
    Fire(hero, Make(kind, columns));
    Steps(5);
    EXPECT_EQ(notes, expected) << kind << ": " << columns;
    EXPECT_EQ(struck->isStop, isStriker == 1);
    Clear();
  }
}

TEST_F(BulletTest, AMonstersShotRaisesNoFlightEvents) {
  const int id = Make("TestMonster", "totalTime = 100, collideExpID = 1, finishExpID = 2");
  Fighter& monster = Shooter();
  Enemy(1.2f);
  Fire(monster, id);
  Steps(2);
  // Damage and timelines are noted, but no "hit" or "finished" as with the other kinds. Take()
  // also empties the notes, while the clock runs on, so the next part starts from 100 ms.
  EXPECT_EQ(Take(), "50:damage 50:timeline1 100:timeline2?");

  Fighter& striker = Enemy(-3, {{AttrType::BulletReboundBulletCollide, 1}});
  Fire(striker, Make("HeroForwardCommon", "totalTime = 1000, isOpenCross = true"), {.castPosition = {0, 0, -1.2f}});
  // Fired backwards, towards the striker's shot coming from -1.2, so that they meet within one
  // step.
  Fire(monster, id, {.castForward = -Forward});
  Steps(1);
  EXPECT_EQ(Take(), "150:struck 150:timeline2?");
  Lua("hurt[2] = {type = 'FightEffectConfBullet'}");
  // This row names no collideExpID or finishExpID, so no timeline is due either.
  Fire(monster, Make("TestMonster", "totalTime = 100"));
  Steps(2);
  EXPECT_EQ(Take(), "");
}

TEST_F(BulletTest, AHitMayEndWhatComesAfterIt) {
  const int id = Make("HeroForwardCommon", "totalTime = 100, isOpenCross = true");
  // Removing the second enemy must not disturb the flight, which still finishes at 100. Clearing
  // the shots lets the current hit be noted but no finish, and losing the caster or the whole
  // battle silences even the hit.
  struct {
    void (*act)(Fighter& hero, Fighter& next);
    const char* notes;
  } cases[] = {
      {[](Fighter&, Fighter&) { BulletManager::ClearAllBullets(); }, "50:damage 50:hit"},
      {[](Fighter&, Fighter& next) { CharacterManager::DestroyCharacter(next); }, "50:damage 50:hit 100:finished"},
      {[](Fighter&, Fighter& next) { Battle::GetInstance().RemoveCharacter(next); }, "50:damage 50:hit 100:finished"},
      {[](Fighter& hero, Fighter&) { CharacterManager::DestroyCharacter(hero); }, ""},
      {[](Fighter&, Fighter&) { Battle::GetInstance().Clear(); }, ""},
  };
  for (const auto& [act, expected] : cases) {
    Fighter &hero = Shooter(), &first = Enemy(1.2f), &next = Enemy(1.3f);
    // The handler runs inside the shot's own hit processing, so shots and fighters vanish while
    // that code is still working with them.
    FightEventManager::RegisterEntityEvent(first, [&, act = act](FightEventArgsBeDamaged&) { act(hero, next); });
    Fire(hero, id);
    Steps(4);
    EXPECT_EQ(notes, expected);
    EXPECT_TRUE(battle().fightBattleComponent.bulletDatas.empty());
    Clear();
  }
}

TEST_F(BulletTest, ClearingShotsKeepsThoseFiredMeanwhile) {
  const RoleSnapshot caster(Shooter());
  BulletManager::AddBullet(99, caster, 7, 0, {});
  BulletManager::ClearAllBullets();
  const auto& shots = battle().fightBattleComponent.bulletDatas;
  ASSERT_EQ(shots.size(), 1u);
  // Gid 2 shows that the survivor was created during the clearing and is not the shot added above.
  EXPECT_EQ(shots[0]->gid, 2);
  shots[0]->skillID = 0;
}

}  // namespace
}  // namespace Mordane
