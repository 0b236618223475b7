#include <benchmark/benchmark.h>

#include "fight/Bullet.h"
#include "fight/Skill.h"
#include "game/FightStage.h"
#include "presentation/TimelineManager.h"

namespace Mordane {
namespace {

// Fighters on two sides who strike every 1.5 s, with 10 buffs each. For each 300 of them: 1,000 shots that hurt whom
// they meet, and a field of 60 by 60.
class LargeFight : public FightStage {
 public:
  explicit LargeFight(int count) : halfSide(30 * std::sqrt(static_cast<float>(count) / 300)) {
    const Ref<Timeline::TimelineConfig> strike = New<Timeline::TimelineConfig>();
    strike->ID = 1;
    for (const auto& [type, frame] :
         {std::pair{Timeline::TimelinePointType::Hud, 8}, {Timeline::TimelinePointType::Empty, 15}}) {
      Timeline::TimelinePointConfig& point = strike->PointConfigs.emplace_back();
      point.ID = frame;
      point.Type = type;
      point.Frame = frame;
    }
    TimelineManager::AddConfig(strike);
    Lua(R"(
      function HeroBeDamaged() end
      function MonsterBeDamaged() end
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
      end)");
    for (int i = 0; i < count; ++i) {
      Character& fighter =
          Fighter(i % 2 ? FightCampType::Red : FightCampType::Green,
                  i % 2 ? FightUnitType::Monster : FightUnitType::Hero, Place(), {{AttrType::MaxHP, 2000000000}});
      for (int buff = 1; buff <= 10; ++buff) BuffManager::AddBuff(fighter, buff);
      fighters.push_back(&fighter);
    }
  }

  Vector3 Place() { return {random.Range(-halfSide, halfSide), 0, random.Range(-halfSide, halfSide)}; }

  void Step() {
    for (size_t i = static_cast<size_t>(tick++ % 30); i < fighters.size(); i += 30)
      casts += SkillManager::CastNormalHandsOnSkill(*fighters[i], 1, fighters[i ^ 1]->CharacterID);
    while (Shots() < fighters.size() * 10 / 3) {
      const Character& shooter = *fighters[static_cast<size_t>(random.Range(0, static_cast<int>(fighters.size())))];
      BulletManager::AddBullet(battle(), 1, RoleSnapshot(shooter), 0, 0,
                               {.castPosition = shooter.GetPosition(),
                                .castForward = Quaternion::Euler({0, random.Range(0.0f, 360.0f), 0}) * Forward});
    }
    CharacterManager::Update();
    TimelineManager::Update();
    Tick(50);
  }
  size_t Shots() { return battle().fightBattleComponent.bulletDatas.size(); }

  const float halfSide;
  std::vector<Character*> fighters;
  Random random{1};
  int tick = 0, casts = 0;
};

void TickLargeFight(benchmark::State& state) {
  LargeFight fight(static_cast<int>(state.range(0)));
  int64_t hits = 0;
  for (Character* fighter : fight.fighters)
    FightEventManager::RegisterEntityEvent(*fighter, [&hits](FightEventArgsBeDamaged&) { ++hits; });
  for (int i = 0; i < 60; ++i) fight.Step();
  const int64_t before = hits;
  fight.casts = 0;
  for (auto _ : state) fight.Step();
  size_t buffs = 0;
  for (Character* fighter : fight.fighters) buffs += fighter->buffComponent->buffDatas.size();
  const auto ticks = static_cast<double>(state.iterations());
  state.counters["hits"] = static_cast<double>(hits - before) / ticks;
  state.counters["casts"] = fight.casts / ticks;
  state.counters["shots"] = static_cast<double>(fight.Shots());
  state.counters["buffs"] = static_cast<double>(buffs);
}
BENCHMARK(TickLargeFight)->Arg(300)->Arg(1000)->Arg(3000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Mordane
