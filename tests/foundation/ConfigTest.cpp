#include "Common.h"
#include "mordane/engine/script/Script.h"
#include "mordane/engine/script/ScriptState.h"
#include "mordane/foundation/ConfigTables.h"
#include "mordane/start/LuaBinder.h"

using namespace Mordane;

namespace {

class ConfigTest : public testing::Test {
 protected:
  ScriptState state{nullptr};
  std::string logged;
  LogListener before = SetLogListener([this](LogLevel, std::string_view message) { logged = message; });

  void SetUp() override { LuaBinder::BindFirst(state); }
  void TearDown() override {
    SetLogListener(before);
    Mordane::Corvane::ResetSingletons();
  }
  void DefineTables() {
    LuaBinder::BindSecond(state);
    state.RunText(R"(
      asked = 0
      tables = {
        table_hero = {[7] = {id = 7, name = "dog", height = 1.5, buffInitial = {},
                             attackSkills = {{count = 2, skillIds = {11, 12}}}}, [8] = {id = 8, deathPlay = "x"},
                      [9] = {id = 0, name = "none"}, [0] = {id = 3}},
        table_fashionpart = {[1] = {id = 1, mountPoint = "hand"}}}
      function ConfigMgrGetDataByCS(name, id, row)
        asked = asked + 1
        for k, v in pairs(tables[name][id] or {}) do row[k] = v end
      end
      function Asked() return asked end)",
                  "tables");
  }
  int Asked() { return CallScript<int>("Asked"); }
};

TEST_F(ConfigTest, ARowIsAskedForOnceAndAMissingOneEachTime) {
  DefineTables();
  const auto* dog = table_hero::GetData(7);
  ASSERT_TRUE(dog);
  EXPECT_EQ(dog->name, "dog");
  EXPECT_EQ(dog->height, 1.5f);
  EXPECT_EQ(dog->attackSkills.at(0)->skillIds, (List<int>{11, 12}));
  EXPECT_TRUE(dog->normalSkills.IsAbsent());
  EXPECT_FALSE(dog->buffInitial.IsAbsent());
  EXPECT_EQ(table_hero::GetData(7), dog);
  EXPECT_EQ(Asked(), 1);
  EXPECT_EQ(table_fashionpart::GetData(1)->mountPoint, "hand");

  for (const int missing : {5, 5, 9}) EXPECT_FALSE(table_hero::GetData(missing)) << missing;
  EXPECT_EQ(Asked(), 5);
  EXPECT_TRUE(table_hero::GetData(0));
  EXPECT_FALSE((ConfigRows<table_heroData, "table_hero", RowZero::NeverExists>::GetData(0)));
  EXPECT_EQ(Asked(), 6);

  Mordane::Corvane::ResetSingletons();
  EXPECT_TRUE(table_hero::GetData(7));
  EXPECT_EQ(Asked(), 7);
}

TEST_F(ConfigTest, ErrorsNameTableRowAndField) {
  EXPECT_THROW(table_hero::GetData(7), std::logic_error);  // the scripts have not defined the function yet
  DefineTables();
  EXPECT_FALSE(table_hero::GetData(8));
  EXPECT_TRUE(
      logged.starts_with("table_hero 8: tables:10: table_heroData.deathPlay: expected a whole number, not the "
                         "text 'x'\n"))
      << logged;
  logged.clear();
  EXPECT_FALSE(table_hero::GetData(8));
  EXPECT_EQ(logged, "") << "one error for each row";
  EXPECT_TRUE(table_hero::GetData(7));
}

TEST_F(ConfigTest, TheSecondBatchAppearsWhenItIsBound) {
  state.RunText(
      "assert(Mordane.ConfigMgr == nil and Mordane.AttrType.Atk == 5) assert(System.Action_int(print) == print) "
      "assert(Corvane.CustomLuaState(5, {}).ID == 5 and Engine.Time.delta == 0 and Engine.Application.screenWidth > 0)",
      "first");
  DefineTables();
  state.RunText(R"(
    local row = Mordane.table_characterData()
    local skill = row:CreateSkillConditionConf()
    skill.count = 3
    row.normalSkills = {skill}
    row.throwLocation = {x = 1, y = 2, z = 3}
    assert(row.normalSkills[1] == skill and row.throwLocation.z == 3)
    local hero = Mordane.table_heroData()
    Corvane.Singleton_Mordane_ConfigMgr.Instance:GetConfigData("table_hero", 7, hero)
    Mordane.ConfigMgr.Instance:UnLoad()
    assert(hero.name == "dog"))",
                "second");
}

}  // namespace
