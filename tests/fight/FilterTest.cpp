#include "mordane/fight/FilterManager.h"
#include "mordane/fight/records/SkillManager.h"
#include "shared/FightFixture.h"

namespace Mordane {
namespace {

class FilterTest : public FightFixture {};

TEST_F(FilterTest, ScriptsChooseTargetsByDistanceTypeAndPriority) {
  Lua(R"(
    rows.table_skill = {[1] = {id = 1, skillType = 1,
      filterConf = {targetType = 4, param = {type = "FightTargetFilterParamDistanceShortest"}}}})");
  Fighter& hero = Hero();
  Fighter& far = Monster({0, 0, 5});
  Fighter& near = Monster({0, 0, 2});
  Fighter& laterOne = Monster({0, 0, 2});
  AddFighter(FightCampType::Neutral, FightUnitType::Monster, {0, 0, 1});
  Fighter& boss = AddFighter(FightCampType::Red, FightUnitType::Boss, {0, 0, 8});
  Fighter& dead = Monster({0, 0, 1});
  dead.SwitchState(static_cast<int>(CharacterStateType::Death));
  const auto target = [&](float range) {
    return FilterManager::GetSkillTarget(hero, *SkillManager::GetSkill(1), hero.GetPosition(), range);
  };
  EXPECT_EQ(target(0), &near);
  EXPECT_EQ(target(1), nullptr);
  EXPECT_EQ(FilterManager::GetSkillTarget({nullptr, &near}, nullptr, *SkillManager::GetSkill(1), {}, 0), &near)
      << "a fighter of the list is gone";
  const auto all = FilterManager::GetSkillTargets(hero, *SkillManager::GetSkill(1), {}, 6);
  EXPECT_EQ(all, (std::vector{&near, &laterOne, &far}));
  Lua(R"(
    local filter = Mordane.FilterManager
    assert(filter.SelectAllCharacterTypes == 0)
    local skill = Mordane.SkillManager.Instance:GetSkill(1)
    assert(filter.GetSkillTarget({}, nil, skill, {x = 0, y = 0, z = 0}, 0) == nil)
    assert(filter.GetSkillTarget(nil, nil, skill, {x = 0, y = 0, z = 0}, 0) == nil)
    filter.SetPriority(nil)
    filter.SetPriority(filter.DefaultPriority)
    filter.SetPriority({2147483648, 4294967296}))");
  EXPECT_EQ(target(0), &boss);
  FilterManager::SetExcludeCharacterTypes(static_cast<int64_t>(FightUnitType::Boss));
  EXPECT_EQ(target(0), &near);
  FilterManager::SetSelectCharacterTypes(static_cast<int64_t>(FightUnitType::Trap));
  EXPECT_EQ(FilterManager::GetSkillTargets(hero, *SkillManager::GetSkill(1), {}, 0), std::nullopt);
}

}  // namespace
}  // namespace Mordane
