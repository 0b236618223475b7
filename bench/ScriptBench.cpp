#include <benchmark/benchmark.h>

#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/script/ScriptState.h"

using namespace Mordane::Engine;

namespace ScriptBench {

constexpr const char* ScriptModule(const void*) { return "Bench"; }
using Mordane::Engine::TypeInfoOf;

struct Condition : Counted {
  int count = 0;
  List<int> skillIds;
};
DESCRIBE(Condition, count, skillIds)

struct Row : Counted {
  int id = 0, type = 0, maxHp = 0, atk = 0, hit = 0, flee = 0, moveSpeed = 0, fashionId = 0;
  float height = 0, scale = 0;
  bool isBoss = false;
  std::string name, path;
  List<int> buffInitial;
  List<Ref<Condition>> attackSkills;
};
DESCRIBE(Row, id, type, maxHp, atk, hit, flee, moveSpeed, fashionId, height, scale, isBoss, name, path, buffInitial,
         attackSkills)

struct Scripts {
  ScriptState state{nullptr};
  Scripts() {
    state.Register(Types<Condition, Row>());
    state.RunText(R"(
      local source = {id = 1001, type = 2, maxHp = 5000, atk = 1000, hit = 10000, flee = 0, moveSpeed = 400, fashionId = 7,
                      height = 1.5, scale = 1, isBoss = true, name = "dog", path = "roles/dog", buffInitial = {1, 2, 3},
                      attackSkills = {{count = 1, skillIds = {1, 2}}, {count = 2, skillIds = {3}}}}
      function Fill(row) for k, v in pairs(source) do row[k] = v end end
      function FillTable()
        local row = {}
        for k, v in pairs(source) do
          if k == "buffInitial" then
            local copy = {}
            for i, n in ipairs(v) do copy[i] = n end
            v = copy
          elseif k == "attackSkills" then
            local copy = {}
            for i, c in ipairs(v) do
              local ids = {}
              for j, n in ipairs(c.skillIds) do ids[j] = n end
              copy[i] = {count = c.count, skillIds = ids}
            end
            v = copy
          end
          row[k] = v
        end
        last = row
      end
      function Add(a, b, c) return a + b + c end)",
                  "bench");
  }
  ~Scripts() { Counted::EmptyBin(); }
};

// Fills a new row of 15 fields, one of them a list of records. The yardstick, FillTable, copies the same data between
// two script tables.
void FillRow(benchmark::State& run) {
  Scripts scripts;
  const ScriptValue fill = scripts.state.Global("Fill");
  Ref<Row> row;
  int rows = 0;
  for (auto _ : run) {
    row = New<Row>();
    fill.Call(row);
    if (++rows % 100 == 0) {  // a frame ends
      scripts.state.ReleaseDropped();
      Counted::EmptyBin();
    }
  }
  if (row->attackSkills.at(1)->skillIds.at(0) != 3) run.SkipWithError("not filled");
}
BENCHMARK(FillRow);

void FillTable(benchmark::State& run) {
  Scripts scripts;
  const ScriptValue fill = scripts.state.Global("FillTable");
  for (auto _ : run) fill.Call();
}
BENCHMARK(FillTable);

void CallGlobalWithThreeNumbers(benchmark::State& run) {
  Scripts scripts;
  int sum = 0;
  for (auto _ : run) sum = CallScript<int>("Add", 1, 2, sum & 7);
  benchmark::DoNotOptimize(sum);
}
BENCHMARK(CallGlobalWithThreeNumbers);

}  // namespace ScriptBench
