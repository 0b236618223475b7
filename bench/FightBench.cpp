#include <benchmark/benchmark.h>

#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "shared/FightStage.h"

namespace Mordane {

namespace {

// The least that a hit can cost: two copies of the attributes and a script call.
void HitYardstick(benchmark::State& state) {
  FightStage stage;
  stage.Lua("function HeroBeDamaged() end");
  Fighter& hero = stage.Hero();
  Fighter& monster = stage.Monster();
  for (auto _ : state) {
    AttrTable caster = hero.attrComponent->attrs, target = monster.attrComponent->attrs;
    benchmark::DoNotOptimize(caster);
    benchmark::DoNotOptimize(target);
    CallScript("HeroBeDamaged", 1000, 1, 2);
  }
}
BENCHMARK(HitYardstick);

// One complete hit with its script call. The argument is the number of modifiers.
void Hit(benchmark::State& state) {
  FightStage stage;
  stage.Lua("function HeroBeDamaged() end");
  Fighter& hero = stage.Hero();
  Fighter& monster = stage.Monster({}, {{AttrType::MaxHP, 2000000000}});
  for (int i = 0; i < state.range(0); ++i)
    FightEventManager::RegisterEntityEvent(hero,
                                           [](FightEventArgsDamageResultCorrect& args) { ++args.extraDamageRatio; });
  const auto conf = New<DamageConf>();
  conf->damageType = static_cast<int>(DamageType::Physical);
  conf->ratio = 10000;
  const RoleSnapshot snapshot(hero);
  const DamageParams params{.damageSourceType = DamageSourceType::Skill};
  DamageResult result;
  for (auto _ : state) {
    monster.attrComponent.Get()->attrs.Set(AttrType::HP, 2000000000);
    DamageManager::TakeSingleDamage(snapshot, monster, *conf, nullptr, params, result);
    DamageManager::TriggerDamageEvent(snapshot, {&result, 1}, params);
  }
  if (result.hpValue < 1000) state.SkipWithError("the hit did no damage");
}
BENCHMARK(Hit)->Arg(0)->Arg(10);

// Each fighter is hurt every 50 ms.
void TenThousandBurning(benchmark::State& state) {
  FightStage stage;
  stage.Lua(R"(
    rows.table_buff = {[1] = {id = 1, addProbability = 10000, resultConfs = {
      {type = "BuffResultConfCauseDamage", damageValue = 1, triggerConfs = {{type = "BuffTriggerConfTime", time = 50}}}}}})");
  std::vector<Fighter*> fighters;
  for (int i = 0; i < 10000; ++i) {
    fighters.push_back(&stage.Monster());
    if (!BuffManager::AddBuff(*fighters.back(), 1)) state.SkipWithError("no buff");
  }
  for (auto _ : state) stage.Tick(50);
  if (fighters[0]->attrComponent->GetAttr(AttrType::HP) >= 5000) state.SkipWithError("nobody burnt");
}
BENCHMARK(TenThousandBurning)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Mordane
