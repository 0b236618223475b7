#include "mordane/characters/Character.h"
#include "mordane/characters/CharacterManager.h"
#include "mordane/characters/EventSystem.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/battle/FightRecord.h"
#include "shared/FightFixture.h"

namespace Mordane {
namespace {

class BattleTest : public FightFixture {
 protected:
  std::string Take() { return std::exchange(log, {}); }
  static inline std::string log;  // static, so that the handlers of timers need not capture it
};

TEST_F(BattleTest, ClockTimersAndShotsRunInWholeSteps) {
  FightBattleComponent& fight = battle().fightBattleComponent;
  fight.time = 1020;
  fight.timer = MTimer(1020 / 50);
  FightBattleManager::AddTimer(
      [] {
        log += "A";
        FightBattleManager::RegisterFrameUpdate([] { log += std::to_string(FightBattleManager::GetDeltaTime()); });
      },
      0);
  FightBattleManager::AddTimer([] { log += "B"; }, 51);
  FightBattleManager::AddTimer([] { log += "C"; }, 100, 0);
  FightBattleManager::AddTimer([] { log += "D"; }, 160);

  const std::pair<int, std::string> frames[] = {{4, ""},         {7, ""},     {19, "A"},  {50, "50BC"},
                                                {130, "130CDC"}, {20, "20C"}, {20, "20"}, {20, "20"}};
  for (const auto& [ms, expected] : frames) {
    Tick(ms);
    EXPECT_EQ(Take(), expected) << ms << " ms";
  }
  EXPECT_EQ(fight.time, 1290);
  EXPECT_EQ(fight.realBulletDeltaTime, 20);

  fight.realBulletDeltaTime = std::numeric_limits<int>::max();
  Tick(200);
  Take();
  EXPECT_GT(fight.realBulletDeltaTime, 0) << "after weeks of slow frames, shots still fly";
}

TEST_F(BattleTest, FightersEnterAndLeaveWhileTheListIsWalked) {
  Fighter& a = Monster();
  Fighter& b = Monster();
  Fighter& c = Monster();
  std::vector<int> visited;
  battle().ForEachCharacter([&](Fighter& fighter) {
    visited.push_back(fighter.CharacterID);
    if (&fighter != &a) return;
    CharacterManager::DestroyCharacter(b);
    Monster();
  });
  EXPECT_EQ(visited, (std::vector{a.CharacterID, c.CharacterID}));
  EXPECT_EQ(battle().GetCharacterCount(), 3);
  EXPECT_EQ(battle().GetCharacter(b.CharacterID), nullptr);
  EXPECT_EQ(battle().GetCharacterCountByCampType(3), 0) << "a mask is no camp";
  EXPECT_THROW(battle().AddCharacter(a), std::runtime_error);
}

TEST_F(BattleTest, AFighterDestroyedByTheHostLeavesNothingBehind) {
  Fighter& hero = Hero();
  const Ref<AttrComponent> attr = hero.attrComponent;
  const int id = hero.CharacterID;
  int left = 0;
  FightEventManager::RegisterEntityEvent(hero, [&left](FightEventArgsAfterDeadOrLeaveBattle&) { ++left; });
  hero.CharacterState = static_cast<int>(CharacterStateType::Death);  // as if killed in battle
  hero.GetSceneObject().Destroy();
  World::Step(0.05f);
  EXPECT_EQ(CharacterManager::GetCharacter(id), nullptr);
  EXPECT_EQ(battle().GetCharacterCount(), 0);
  EXPECT_TRUE(attr->isEnding);
  EXPECT_EQ(left, 1);
}

TEST_F(BattleTest, AFighterMayBeDestroyedWhileItLeaves) {
  Fighter& hero = Hero();
  const int id = hero.CharacterID;
  FightEventManager::RegisterEntityEvent(hero, [&hero](FightEventArgsAfterDeadOrLeaveBattle&) {
    log += "left ";
    if (log.size() < 50) CharacterManager::DestroyCharacter(hero);
  });
  Leave(hero);
  EXPECT_EQ(Take(), "left ");
  EXPECT_EQ(CharacterManager::GetCharacter(id), nullptr);
  EXPECT_EQ(battle().GetCharacterCount(), 0);
}

TEST_F(BattleTest, ComponentsStartAFrameLaterAndEndOnce) {
  Character& character = CharacterManager::CreateCharacter(1, 1, 1);
  character.AddCharacterComponent(7);
  EXPECT_NE(character.GetComponent(7), nullptr) << "found before it starts";
  CharacterManager::Update();
  EXPECT_THROW(character.AddCharacterComponent(7), std::runtime_error);
  EXPECT_THROW(character.AddCharacterComponent(6), std::runtime_error);
  EXPECT_THROW(character.AddCharacterComponent(3), std::runtime_error);
  character.DestroyCharacterComponent(7);
  character.Update();
  CharacterManager::Update();
  EXPECT_EQ(character.GetComponent(7), nullptr);
}

TEST_F(BattleTest, AComponentMayDestroyItsCharacterWhileAllRun) {
  Lua(R"(
    log = ""
    function part(name, method, act)
      return {destroy = function() log = log .. "-" .. name end, [method] = function() log = log .. name; act() end}
    end
    local function nothing() end
    for id = 1, 2 do
      local character = Mordane.CharacterManager.CreateCharacter(1, 1, 1)
      local function leave() Mordane.CharacterManager.DestroyCharacter(character) end
      character:AddLuaComponent(20, part("a", "update", id == 1 and leave or nothing))
      character:AddLuaComponent(21, id == 1 and part("b", "update", nothing) or {destroy = function()
        log = log .. (character:GetLuaComponent(21) and "!" or "?")
        leave()
      end})
      character:AddLuaComponent(22, part("c", "update", nothing))
    end)");
  const auto frame = [](int id) {
    CharacterManager::Update();
    CharacterManager::GetCharacter(id)->Update();
    CharacterManager::Update();
  };
  frame(1);
  Lua("assert(log == 'a-a-b-c', log); log = ''");
  Fighter& second = *CharacterManager::GetCharacter(2);
  CharacterOf(second).DestroyCharacterComponent(21);
  CharacterOf(second).DestroyCharacterComponent(22);
  frame(2);
  Lua("assert(log == 'a!-a-c', log)");
}

TEST_F(BattleTest, AFaultyRecordStopsNoOther) {
  struct Record : FightRecord {};
  const auto faulty = New<Record>(), sound = New<Record>();
  const auto fail = [] { throw std::runtime_error("a wrong row"); };
  const auto count = [] { log += "+"; };
  for (Record* record : {faulty.Get(), sound.Get()}) {
    record == faulty.Get() ? record->EachTick(record, fail) : record->EachTick(record, count);
    record == faulty.Get() ? record->Every(record, 50, 50, fail) : record->Every(record, 50, 50, count);
  }
  Ticks(3);
  EXPECT_EQ(Take(), "++++++");

  Fighter& monster = Monster();
  faulty->On(faulty.Get(), monster, [fail](FightEventArgsHPRatioChange&) { fail(); });
  sound->On(sound.Get(), monster, [count](FightEventArgsHPRatioChange&) { count(); });
  AttrManager::KillEntity(monster, false, 0);
  EXPECT_EQ(Take(), "+");
  EXPECT_TRUE(AttrManager::IsDead(monster));
}

TEST_F(BattleTest, ARecordTakesBackTheStatesThatItHolds) {
  struct Record : FightRecord {};
  const auto record = New<Record>();
  Fighter &hero = Hero(), &monster = Monster();
  FightEventManager::RegisterEntityEvent(hero, [](FightEventArgsSpecialStateEnterTarget&) { log += "enter "; });
  FightEventManager::RegisterEntityEvent(hero, [](FightEventArgsSpecialStateLeaveTarget&) { log += "leave "; });
  const auto hold = [&] {
    record->HoldSpecialState(record.Get(), monster, EntitySpecialState::Freeze, hero.CharacterID);
    return monster.attrComponent->specialState != 0;
  };
  EXPECT_TRUE(hold() && hold());
  EXPECT_EQ(Take(), "enter ") << "once";
  record->Release(record.Get());
  EXPECT_EQ(Take(), "leave ");

  // A handler that hears of the state may end the record.
  FightEventManager::RegisterEntityEvent(monster, [&](FightEventArgsSpecialStateEnterSelf&) {
    record->isStop = true;
    record->ReleaseAll();
  });
  EXPECT_FALSE(hold());
  Take();
}

TEST_F(BattleTest, PhasesAreToldToEveryFighter) {
  for (Fighter* fighter : {&Hero(), &Monster()}) {
    const auto note = [fighter]<class Args>(std::type_identity<Args>) {
      FightEventManager::RegisterEntityEvent(*fighter, [id = fighter->CharacterID](Args&) {
        log += fmt::format("{}:{} ", id, static_cast<int>(Args::EventType));
      });
    };
    note(std::type_identity<FightEventArgsFightStateEnter>());
    note(std::type_identity<FightEventArgsFightStateLeave>());
    note(std::type_identity<FightEventArgsFightStateChange>());
    note(std::type_identity<FightEventArgsLevelEnter>());
    note(std::type_identity<FightEventArgsLevelLeave>());
  }
  Lua("Mordane.Battle.Instance:OnPlayerEnterLevel()");
  EventSystem::SendEvent(EventType::StartBattle);
  EventSystem::SendEvent(EventType::EndBattle);
  Lua("Mordane.Battle.Instance:OnPlayerExitLevel()");
  EXPECT_EQ(Take(), "1:34 2:34 1:31 1:33 2:31 2:33 1:32 1:33 2:32 2:33 1:35 2:35 ");
}

TEST_F(BattleTest, CountsEnemiesAndLooksIntoAreas) {
  Fighter& hero = Hero();
  hero.SetForward(Right);
  Fighter& cold = Monster({3, 0, 0}, {{AttrType::BlessBurnEffectStackCount, 2}});
  cold.attrComponent.Get()->EnableSpecialState(static_cast<int64_t>(EntitySpecialState::Cold), true);
  Monster({3, 0, 2});
  AttrManager::KillEntity(Monster({}, {{AttrType::BlessBurnEffectStackCount, 2}}), false, 0);
  const auto reaches = [&](int64_t state, int count) {
    return FightBattleManager::IsSpecialStateEnemyCountGTE(FightCampType::Green, state, count);
  };
  EXPECT_EQ(FightBattleManager::GetSpecialStateEnemyCount(FightCampType::Green, 0), 2);
  EXPECT_EQ(FightBattleManager::GetSpecialStateEnemyCount(FightCampType::Green, 8), 1);
  EXPECT_EQ(FightBattleManager::GetSpecialStateEnemyCount(FightCampType::Red, 0), 1);
  EXPECT_EQ(FightBattleManager::GetSpecialAttrEnemyCount(FightCampType::Green, AttrType::BlessBurnEffectStackCount), 1);
  EXPECT_TRUE(reaches(0, 2) && !reaches(0, 3) && reaches(8, 0) && !reaches(1, 0)) << "it takes at least one";

  const auto sees = [&](float halfWidth, float halfHeight, int camp, FightUnitType type) {
    return battle().HasCharacterInRectangleArea(hero, {3, 0, 0.5f}, halfWidth, halfHeight, camp,
                                                static_cast<int64_t>(type));
  };
  EXPECT_TRUE(sees(0.6f, 0.1f, 2, FightUnitType::Monster)) << "the hero looks along x";
  EXPECT_FALSE(sees(0.1f, 0.6f, 2, FightUnitType::Monster));
  EXPECT_FALSE(sees(9, 9, 2, FightUnitType::Boss));
  EXPECT_FALSE(sees(9, 9, 3, FightUnitType::Monster)) << "a mask is no camp";
  cold.SwitchState(static_cast<int>(CharacterStateType::Death));
  EXPECT_FALSE(sees(0.6f, 0.1f, 2, FightUnitType::Monster));
  EXPECT_EQ(battle().GetWallCount(), 0);
  cold.collider->SetBoxCollisionSize({1, 1, 1});
  EXPECT_EQ(battle().GetWallCount(), 1);
}

TEST_F(BattleTest, ClearingTheBattleDestroysKeptCharacters) {
  Fighter &kept = Hero(), &other = Monster();
  const int id = kept.CharacterID;
  CharacterOf(kept).DontDestroy = true;
  FightEventManager::RegisterEntityEvent(kept, [](FightEventArgsAfterDeadOrLeaveBattle&) { log += "left "; });
  CharacterManager::DestroyAllCharacters();
  EXPECT_TRUE(other.IsDestroyed());
  EXPECT_EQ(battle().GetCharacter(id), &kept);
  battle().Clear();
  EXPECT_EQ(CharacterManager::GetCharacter(id), nullptr);
  EXPECT_EQ(battle().GetCharacterCount(), 0);
  EXPECT_EQ(Take(), "") << "nobody is told";
}

TEST_F(BattleTest, DiceDrawNothingForCertainties) {
  Random expected = battle().fightBattleComponent.randomGenerator;
  EXPECT_TRUE(FightBattleManager::TestPourDixMille(0, true));
  EXPECT_FALSE(FightBattleManager::TestPourDixMille(-5, false));
  EXPECT_TRUE(FightBattleManager::TestPourDixMille(10000, false));
  EXPECT_EQ(FightBattleManager::Rand(1000), expected.Range(0, 1000));
  EXPECT_THROW(FightBattleManager::Rand(-1), std::invalid_argument);
  EXPECT_THROW(FightBattleManager::Rand(2, 1), std::invalid_argument);

  const float x = expected.Range(2.0f, 3.0f), z = expected.Range(2.0f, 3.0f);
  const int signs = expected.Range(0, 4);
  EXPECT_EQ(FightBattleManager::RandAnnulus2D(2, 3), Vector3(signs & 1 ? x : -x, 0, signs & 2 ? z : -z));
}

}  // namespace
}  // namespace Mordane
