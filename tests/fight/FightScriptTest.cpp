#include "fight/DamageManager.h"
#include "fight/FightOutputManager.h"
#include "game/FightFixture.h"

namespace Mordane {
namespace {

// What the fight and the scripts tell each other.
class FightScriptTest : public FightTest {
 protected:
  void Give(Character& character, const char* scriptTable) {
    CharacterManager::SetMainPlayer(&character);
    Lua(fmt::format("Mordane.CharacterManager.MainPlayer:AddLuaComponent(6, {})", scriptTable));
  }
};

TEST_F(FightScriptTest, OnlyTheOwnHeroIsToldOfItsDamage) {
  Lua(R"(
    heard = ""
    function HeroBeDamaged(damage, casterType, targetType)
      heard = heard .. ("all %d %d %d "):format(damage, casterType, targetType)
    end
    listener = {beDamagedInternal = function(self, casterType, casterCamp, damage)
      heard = heard .. ("own %d %d %d "):format(casterType, casterCamp, damage)
    end})");
  Character &hero = Hero(), &monster = Monster(), &soldier = Fighter(FightCampType::Green, FightUnitType::SoldierThrow),
            &enemyHero = Fighter(FightCampType::Red, FightUnitType::Hero);
  for (Character* target : {&hero, &monster, &soldier, &enemyHero}) {
    Give(*target, "listener");
    DamageResult result;
    DamageManager::CauseDamage(battle(), RoleSnapshot(monster), *target, DamageResultType::Common, false, 70, 0,
                               {.damageSourceType = DamageSourceType::Buff}, result);
  }
  Lua("assert(heard == 'all 70 8589934592 1 own 8589934592 2 70 all 70 8589934592 8589934592 "
      "all 70 8589934592 4 all 70 8589934592 1 ', heard)");
}

TEST_F(FightScriptTest, QuestionsAndNoticesReachTheirFunctions) {
  Character& hero = Hero();
  const auto affixes = [] { return FightOutputManager::GetEquipmentAffixCount(2); };
  const auto levels = [](const List<int>& ids) { return FightOutputManager::GetEquipmentSkeletonTotalLevel(ids); };
  FightOutputManager::OnBlessFrozenFreezeStart(hero, 5);  // nobody listens yet
  FightOutputManager::OnDogAxeStayStart(nullptr, 1, 2);
  EXPECT_EQ(affixes(), 0);
  EXPECT_EQ(levels({3, 5}), 0);
  Lua(R"(
    function NewBattleBagManager_BoneItem_GetEntryCount(affix) return affix + 10 end
    function NewBattleBagManager_BoneItem_GetTotalLevel(id) return id - 1 end
    told = ""
    listener = setmetatable({}, {__index = function(_, name)
      return function(self, ...)
        assert(self == listener)
        told = told .. name .. "(" .. table.concat({...}, ",") .. ") "
      end
    end}))");
  EXPECT_EQ(affixes(), 12);
  EXPECT_EQ(levels({3, 5}), 6);
  EXPECT_EQ(levels({}), 0);

  Give(hero, "listener");
  Lua("told = ''");
  FightOutputManager::EnterBubblePrisonState(hero, 1000, 3);
  FightOutputManager::LeaveBubblePrisonState(hero);
  FightOutputManager::LeopardChargeArrowCountNotify(hero, 4);
  FightOutputManager::LeopardChargeArrowCountCloseNotify(hero);
  FightOutputManager::OnBlessFrozenFreezeStart(hero, 2000);
  FightOutputManager::OnBlessFrozenFreezeStop(hero);
  FightOutputManager::OnDogAxeStayStart(&hero, 9, 3000);
  FightOutputManager::OnDogAxeStayEnd(&hero, 9);
  Lua(R"(assert(told == "enterBubblePrisonState() exitBubblePrisonState() onLeopardArrowCountChanged(4) " ..
      "onLeopardArrowCountClose() startFreeze(2000) stopFreeze() onDogAxeStayStartInternal(9,3000) " ..
      "onDogAxeStayEndInternal(9) ", told))");

  int clicks = 0;
  FightEventManager::RegisterEntityEvent(hero, [&clicks](FightEventArgsHeroBubblePrisonClick&) { ++clicks; });
  Lua("Corvane.Singleton_Mordane_FightInputManager.Instance:OnBubblePrisonClick("
      "Mordane.CharacterManager.MainPlayer)");
  EXPECT_EQ(clicks, 1);
}

TEST_F(FightScriptTest, FightersRiseByALevelFromTheirScripts) {
  Lua("rows.table_battleattribute = {[1] = {id = 1, maxHp = 1000, atk = 1000, maxHpRate = {0, 0, 10000}, "
      "atkRate = {0, 0, 5000}, moveSpeed = 4}}");
  Character& hero = Hero({}, {{AttrType::MaxHP, 1000}, {AttrType::HP, 500}});
  CharacterManager::SetMainPlayer(&hero);
  Lua(R"(
    local hero, attributes = Mordane.CharacterManager.MainPlayer, Mordane.AttrManager.Instance
    attributes:ModifyAttrs(hero, attributes:GetCharacterDiffAttr(1, 1, 3), 1)
    attributes:ModifyAttrs(hero, {5, 10, 7, 300}, 2)
    local battle = Mordane.Battle.Instance
    assert(battle:GetAllCharacters()[hero.CharacterID] == hero and battle.CharactersByID[99] == nil)
    hero.Right = {x = 0, y = 0, z = -1}
    assert(Mordane.RoleSnapshot(hero):GetAttr(5) == 1120 and Mordane.RoleSnapshot():GetAttr(5) == 0)
    local bare = Mordane.CharacterManager.CreateCharacter(1, 1, 1)
    local done, message = pcall(attributes.AddHP, attributes, bare, 10, 0, false, false)
    assert(not done and message:find("has no attributes"), message))");
  const AttrComponent& attr = *hero.attrComponent;
  EXPECT_EQ(attr.GetAttr(AttrType::MaxHP), 1200);
  EXPECT_EQ(attr.GetAttr(AttrType::HP), 600);
  EXPECT_EQ(attr.GetAttr(AttrType::Atk), 1120);
  EXPECT_EQ(attr.GetAttr(AttrType::Cri), 600);
  ExpectNear(hero.GetForward(), Right);
}

}  // namespace
}  // namespace Mordane
