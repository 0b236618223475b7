#include <benchmark/benchmark.h>

#include <unordered_map>

#include "mordane/fight/battle/AttrType.h"

using namespace Mordane;

// What one hit does with attributes: the caster's and the target's are copied, then the formula reads about 25 values.
namespace {

constexpr AttrType Read[] = {
    AttrType::Atk,           AttrType::AtkRatio,      AttrType::AttackAtk,  AttrType::AttackAtkRatio,
    AttrType::SkillAtk,      AttrType::SkillAtkRatio, AttrType::Hit,        AttrType::Flee,
    AttrType::Cri,           AttrType::CriRes,        AttrType::CriDam,     AttrType::CriDamRes,
    AttrType::DamInc,        AttrType::DamRes,        AttrType::DamExtra,   AttrType::BossDam,
    AttrType::FrontDamRatio, AttrType::FrontResRatio, AttrType::TrapDamInc, AttrType::TrapDamRes,
    AttrType::ElementDamInc, AttrType::DamTimes,      AttrType::OpenCri,    AttrType::SkillDamRatio,
    AttrType::HeroDamTimes};

template <class Table, class Get>
void Hits(benchmark::State& state, const Table& attrs, Get get) {
  for (auto _ : state) {
    Table caster = attrs, target = attrs;
    benchmark::DoNotOptimize(caster);
    benchmark::DoNotOptimize(target);
    int sum = 0;
    for (size_t i = 0; i < std::size(Read); ++i) sum += get(i % 2 ? caster : target, Read[i]);
    benchmark::DoNotOptimize(sum);
  }
}

void CopyAndReadAttrs(benchmark::State& state) {
  AttrTable attrs;
  for (int number = 1; number <= 60; ++number) attrs.Set(static_cast<AttrType>(number), number);
  Hits(state, attrs, [](const AttrTable& table, AttrType type) { return table[type]; });
}
BENCHMARK(CopyAndReadAttrs);

void CopyAndReadAttrsInAHashMap(benchmark::State& state) {
  std::unordered_map<AttrType, int> attrs;
  for (int number = 1; number <= 60; ++number) attrs[static_cast<AttrType>(number)] = number;
  Hits(state, attrs, [](const auto& table, AttrType type) {
    const auto found = table.find(type);
    return found == table.end() ? 0 : found->second;
  });
}
BENCHMARK(CopyAndReadAttrsInAHashMap);

}  // namespace
