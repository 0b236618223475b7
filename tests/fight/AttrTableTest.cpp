#include "Common.h"
#include "mordane/characters/FightTypes.h"
#include "mordane/engine/files/Json.h"
#include "mordane/fight/battle/AttrType.h"

using namespace Mordane;

namespace {

TEST(AttrTableTest, EveryTypeHasAPlaceOfItsOwn) {
  const auto& types = TypeOf<AttrType>().enumerators;
  EXPECT_EQ(types.size(), 142u);
  AttrTable table;
  int value = 0;
  for (const auto& type : types) table.Set(static_cast<AttrType>(type.value), ++value);
  std::vector<int> walked;
  table.ForEach([&](AttrType type, int stored) {
    walked.push_back(stored);
    EXPECT_EQ(table[type], stored);
  });
  ASSERT_EQ(walked.size(), 142u);
  EXPECT_TRUE(std::is_sorted(walked.begin(), walked.end()));
  EXPECT_EQ(table[AttrType::HP], 1);
  EXPECT_EQ(table[AttrType::BlessKnockbackSpecialExtraDamageRatio], 142);
}

TEST(AttrTableTest, OtherNumbersAndZeros) {
  const auto other = static_cast<AttrType>(990001), gap = static_cast<AttrType>(37), none = AttrType();
  AttrTable table;
  for (const AttrType type : {other, gap, none, static_cast<AttrType>(-5)}) {
    EXPECT_EQ(table[type], 0);
    table.Add(type, 5);
    table.Add(type, 2);
    EXPECT_EQ(table[type], 7);
    EXPECT_EQ(AttrTable()[type], 0);
    table.Set(type, 0);
    EXPECT_EQ(table, AttrTable());
  }
  // The number of attributes outside AttrType is limited, so that scripts can't use up the memory. The check runs in a
  // process of its own, because all tables share the places that it fills.
  EXPECT_EXIT(
      {
        try {
          for (int number = 6000; number < 6200; ++number) table.Set(static_cast<AttrType>(number), 1);
        } catch (const std::length_error&) {
          std::exit(3);
        }
      },
      testing::ExitedWithCode(3), "");
}

TEST(AttrTableTest, IsAPlainTableOutside) {
  const auto table = FromJson<AttrTable>(R"({"5": 100, "1": -3, "5301": 8, "7": 0})", "attrs.json");
  EXPECT_EQ(table[AttrType::Atk], 100);
  EXPECT_EQ(table[AttrType::HP], -3);
  EXPECT_EQ(ToJson(table), ToJson(std::map<int, int>{{1, -3}, {5, 100}, {5301, 8}}));
  EXPECT_THROW(FromJson<AttrTable>(R"({"HP": 1})", "attrs.json"), ValueError);
}

TEST(FightTypesTest, MasksAndTheNamesOfTheScripts) {
  EXPECT_EQ(static_cast<int64_t>(FightDefs::CollideObstacle), 1786706395136);
  EXPECT_TRUE(Has(FightDefs::CollideObstacle, FightUnitType::LowWall));
  EXPECT_FALSE(Has(8190, FightUnitType::Hero));
  std::map<std::string, std::map<std::string, int64_t>> enums;
  for (const TypeInfo* type : FightEnums())
    for (const auto& [name, value] : type->enumerators) enums[type->name][name] = value;
  EXPECT_EQ(enums.at("CharacterType").at("Other"), int64_t{1} << 60);
  EXPECT_EQ(enums.at("FightUnitType").size(), 23u);
  EXPECT_EQ(enums.at("FightUnitType").at("LowWall"), int64_t{1} << 40);
  EXPECT_EQ(enums.at("CharacterCampType"), enums.at("FightCampType"));
}

}  // namespace
