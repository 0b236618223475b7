#include "LargeFight.h"

namespace Mordane {
namespace {

// One plain skill, one straight shot, and buffs that hurt, heal and change attributes.
constexpr std::string_view PlainRows = R"(
  local damage = {damageType = 1, ratio = 10000}
  local area = {targetType = 4, param = {type = 'FightTargetRangeParamCircle', radius = 3}}
  rows.table_skill = {{id = 1, skillType = 2, resultConf = {type = 'SkillResultConfMonsterCommon', skillExpID = 1,
    effectGroupConfs = {{{type = 'FightEffectConfMonsterDamageCommon', rangeConf = area, damageConf = damage}}}}}}
  rows.table_bullet = {{id = 1, radius = 0.3, flyConf = {type = 'BulletFlyConfHeroForwardCommon', speed = 10,
    totalTime = 2000, isOpenCross = true,
    collideEffectConfs = {{type = 'FightEffectConfMonsterDamageSingle', damageConf = damage}}}}}
  local function every(time) return {{type = 'BuffTriggerConfTime', time = time}} end
  local add = {{type = 'BuffTriggerConfAdd'}}
  local results = {
    {type = 'BuffResultConfCauseDamage', triggerConfs = every(500), damageValue = 10},
    {type = 'BuffResultConfCauseDamage', triggerConfs = every(1000), damageValue = 30},
    {type = 'BuffResultConfHPAdd', triggerConfs = every(1000), hpRatio = 100},
    {type = 'BuffResultConfAttrChange', triggerConfs = add, attrs = {3, 10}},
    {type = 'BuffResultConfAttrChange', triggerConfs = {{type = 'BuffTriggerConfHeroSkillHit'}}, attrs = {4, 1}},
  }
  rows.table_buff = {}
  for id = 1, 10 do
    rows.table_buff[id] = {id = id, addProbability = 10000, resultConfs = {results[(id - 1) % #results + 1]}}
  end)";

void TickLargeFight(benchmark::State& state) {
  LargeFight(static_cast<int>(state.range(0)), PlainRows, 1).Measure(state, 60);
}
BENCHMARK(TickLargeFight)->Arg(300)->Arg(1000)->Arg(3000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Mordane
