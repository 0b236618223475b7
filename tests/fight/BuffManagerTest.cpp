#include "mordane/characters/CharacterManager.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffManager.h"
#include "shared/FightFixture.h"

namespace Mordane {
namespace {

// Buffs without results. Each has an icon, so that the display function hears of every start and end.
class BuffManagerTest : public FightFixture {
 protected:
  BuffManagerTest() {
    told.clear();
    hero.buffComponent->SetBuffDisplayChangedFunction(
        [&](BuffDisplayInfo* info) { told += fmt::format("{}{} ", info->curStackCount > 0 ? "+" : "-", info->gid); });
  }
  void Row(int id, std::string_view columns) {
    Lua(fmt::format("buff({0}, {{}}, {{iconID = 'icon', {1}}}) rows.table_buff_dynamic[{0}] = {{buffID = {0}}}", id,
                    columns));
  }
  std::string Take() { return std::exchange(told, {}); }

  Fighter& hero = Hero();
  static inline std::string told;  // static, because buffs end after the fixture
};

TEST_F(BuffManagerTest, ACarrierRefusesWhatItIsProofAgainst) {
  const struct {
    const char* columns;
    AttrType attribute;  // an attribute that the carrier has
    bool isAdded;
  } cases[] = {
      {"", AttrType::NoDebuff, true},
      {"isDebuff = true", AttrType::NoDebuff, false},
      {"isDebuff = true", AttrType::Endure, true},
      {"groupID = 2", AttrType::Endure, false},
      {"groupID = 5", AttrType::Endure, false},
      {"groupID = 8", AttrType::Endure, true},
      {"groupID = 8", AttrType::NoRepelled, false},
      {"groupID = 2", AttrType::NoRepelled, true},
      {"unitTypes = 1", AttrType::NoMove, true},
      {"unitTypes = 2", AttrType::NoMove, false},
      {"addProbability = 0", AttrType::NoMove, false},
  };
  int id = 0;
  for (const auto& [columns, attribute, isAdded] : cases) {
    Row(++id, columns);
    AttrManager::ModifyAttr(hero, attribute, 1);
    EXPECT_EQ(BuffManager::AddBuff(hero, id) != 0, isAdded) << columns << " " << static_cast<int>(attribute);
    AttrManager::ModifyAttr(hero, attribute, -1);
  }
  EXPECT_EQ(BuffManager::AddBuff(hero, 99), 0) << "no such row";
  Leave(hero);
  EXPECT_EQ(BuffManager::AddBuff(hero, 1), 0) << "in no battle";
}

TEST_F(BuffManagerTest, GroupsBanAndReplaceEachOther) {
  // A buff of group 2 keeps out new buffs of group 1, and ends those that are there when it starts.
  Lua("rows.table_fightglobal = {[0] = {buffGroupRelations = {{0, 1}, {2, 0}}}}");
  Row(1, "groupID = 1, replaceType = 2");
  Row(2, "groupID = 2, isDynamicBuff = true, replaceType = 5");
  Row(3, "groupID = 3");
  for (const int id : {3, 1, 1, 2, 2, 1, 3}) BuffManager::AddBuff(hero, id);
  EXPECT_EQ(Take(), "+1 +2 -2 +3 -3 +4 +5 ");
  EXPECT_TRUE(hero.buffComponent->IsExistBuffGroup(2));
  EXPECT_FALSE(hero.buffComponent->IsExistBuffGroup(1));
  EXPECT_EQ(hero.buffComponent->buffDatas.size(), 4u) << "ended ones stay until the next tick";
  Tick(50);
  EXPECT_EQ(hero.buffComponent->buffDatas.size(), 2u);

  // AddBuff ends the older buff of the same row first. Then the groups refuse the new one.
  BuffManager::RemoveBuffByID(hero, 2, false);
  BuffManager::AddBuff(hero, 1);
  Lua("Mordane.BuffManager.Instance:GetBuffConf(2).groupID = 3");
  BuffManager::AddBuff(hero, 2);
  Lua("Mordane.BuffManager.Instance:GetBuffConf(2).groupID = 2");
  EXPECT_EQ(Take(), "-4 +6 +7 ");
  EXPECT_EQ(BuffManager::AddBuff(hero, 1), 0);
  EXPECT_EQ(Take(), "-6 ");
}

TEST_F(BuffManagerTest, RemovalsGoFromTheNewest) {
  Row(1, "isDebuff = true, isDynamicBuff = true");
  Row(2, "isDebuff = true, isDeadRemove = true");
  Row(3, "isDeadRemove = true");
  const auto fill = [&] {
    hero.buffComponent->lastBuffGID = 0;
    for (const int id : {1, 2, 3, 1, 2}) BuffManager::AddBuff(hero, id);
    EXPECT_EQ(Take(), "+1 +2 +3 +4 +5 ");
    EXPECT_EQ(BuffManager::GetDebuffCount(hero), 4);
  };
  const struct {
    const char* name;
    std::function<void()> act;
    const char* ended;
  } cases[] = {
      {"by its number", [&] { BuffManager::RemoveBuffByGID(hero, 4); }, "-4 "},
      {"the newest of a kind", [&] { BuffManager::RemoveBuffByID(hero, 2, true); }, "-5 "},
      {"several kinds", [&] { BuffManager::RemoveBuffByIDs(hero, {3, 1}, false); }, "-3 -4 -1 "},
      {"debuffs", [&] { AttrManager::ModifyAttr(hero, AttrType::NoDebuff, 1); }, "-5 -2 -4 -1 "},
      {"at death", [&] { BuffManager::OnDead(hero, 0); }, "-5 -3 -2 "},
  };
  for (const auto& [name, act, ended] : cases) {
    fill();
    act();
    EXPECT_EQ(Take(), ended) << name;
    AttrManager::SetAttr(hero, AttrType::NoDebuff, 0);
    BuffManager::ClearAllBuffs(hero);
    EXPECT_TRUE(hero.buffComponent->buffDatas.empty() && hero.buffComponent->dynamicBuffDatas.empty());
    EXPECT_EQ(BuffManager::AddBuff(hero, 1), 0) << "from a full clear on it takes none";
    hero.buffComponent->refusesBuffs = false;
    Take();
  }
}

TEST_F(BuffManagerTest, AClearEndsThoughItsCallbackLetsNewBuffsIn) {
  Row(1, "");
  Row(2, "isDynamicBuff = true");
  for (const int id : {1, 2, 1}) BuffManager::AddBuff(hero, id);
  Take();
  hero.buffComponent->SetBuffDisplayChangedFunction([&](BuffDisplayInfo* info) {
    told += fmt::format("{}{} ", info->curStackCount > 0 ? "+" : "-", info->gid);
    if (info->curStackCount > 0) return;
    hero.buffComponent->refusesBuffs = false;
    BuffManager::AddBuff(hero, 1);
  });
  BuffManager::ClearAllBuffs(hero);
  EXPECT_EQ(Take(), "-3 +4 -1 +5 -2 +6 ");
  Leave(hero);
  EXPECT_EQ(Take(), "-6 -5 -4 ") << "who leaves gets none";
  hero.buffComponent->SetBuffDisplayChangedFunction(nullptr);
}

TEST_F(BuffManagerTest, ThousandsOfBuffsThatEndInTheirTickDoNotPileUp) {
  Row(1, "isDebuff = true");
  for (int i = 0; i < 2; ++i) BuffManager::AddBuff(hero, 1);
  bool isFirst = true;
  hero.buffComponent->SetBuffDisplayChangedFunction([&](BuffDisplayInfo*) {
    if (!std::exchange(isFirst, false)) return;
    for (int i = 0; i < 1000; ++i) BuffManager::RemoveBuffByGID(hero, BuffManager::AddBuff(hero, 1));
    BuffManager::AddBuff(hero, 1);
  });
  BuffManager::RemoveAllDebuffs(hero);
  EXPECT_LT(hero.buffComponent->buffDatas.size(), 200u);
  EXPECT_EQ(BuffManager::GetDebuffCount(hero), 1) << "the last one was added meanwhile";
  hero.buffComponent->SetBuffDisplayChangedFunction(nullptr);
}

TEST_F(BuffManagerTest, ScriptsAddReadAndEndBuffs) {
  Row(1, "totalTime = 100");
  Row(2, "isDynamicBuff = true");
  CharacterManager::SetMainPlayer(&hero);
  Lua(R"(
    local hero, manager = Mordane.CharacterManager.MainPlayer, Mordane.BuffManager.Instance
    local caster = Mordane.RoleSnapshot(hero)
    local params = Mordane.BuffParams()
    assert(manager:AddBuff(hero, 1) == 1)
    assert(manager:AddBuff(hero, 2, 3) == 2)
    assert(manager:AddBuff(hero, 1, 1, 5) == 3)
    assert(manager:AddBuff(hero, 1, caster) == 4)
    assert(manager:AddBuff(hero, 2, 1, caster) == 5)
    assert(manager:AddBuff(hero, 1, caster, params) == 6)
    assert(manager:AddBuff(hero, 2, 1, caster, params) == 7)
    manager:AddBuffs(hero, {1, 2})
    manager:AddBuffs(hero, nil)
    assert(manager:GetDynamicBuffConf(2, 3).buffLevel == 3 and manager:GetDynamicBuffConf(2, 0) == nil)

    local buffs, dynamic = hero.BuffComponent:GetBuffDatas(), hero.BuffComponent:GetDynamicBuffDatas()
    assert(#buffs == 5 and #dynamic == 4)
    manager:StopBuff(hero, buffs[1])
    manager:FinishBuff(hero, buffs[2])
    manager:StopDynamicBuff(hero, dynamic[1])
    manager:ChangeStackCountBuff(hero, buffs[3], 4, 5, false)
    local shown = hero.BuffComponent:GetBuffDisplayInfos()
    assert(#shown == 6 and shown[1].gid == 4 and shown[1].curStackCount == 4 and shown[4].gid == 5)
  )");
  Ticks(3);
  EXPECT_EQ(hero.buffComponent->GetBuffDisplayInfos().size(), 3u) << "the timed ones have ended";
}

}  // namespace
}  // namespace Mordane
