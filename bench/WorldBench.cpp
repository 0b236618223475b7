#include <benchmark/benchmark.h>

#include "mordane/engine/Common.h"
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/engine/objects/World.h"

namespace {

using namespace Mordane::Engine;
constexpr const char* ScriptModule(const void*) { return "Bench"; }
using Mordane::Engine::TypeInfoOf;

constexpr int Count = 10000;

struct Counter : Component {
  int updates = 0;
  void Update() override { ++updates; }
};
DESCRIBE(Counter)

// One frame of 10,000 objects with one updated component each.
void UpdateComponents(benchmark::State& state) {
  World::Clear();
  for (int i = 0; i < Count; ++i) SceneObject::Create("object").AddComponent<Counter>();
  for (auto _ : state) World::Step(0.001f);
  state.SetItemsProcessed(state.iterations() * Count);
  World::Clear();
}
BENCHMARK(UpdateComponents)->Unit(benchmark::kMicrosecond);

// The yardstick: the same work as plain virtual calls.
struct Plain {
  virtual ~Plain() = default;
  virtual void Update() = 0;
};
struct PlainCounter : Plain {
  int updates = 0;
  char other[64] = {};  // a component's own size
  void Update() override { ++updates; }
};
void UpdatePlainObjects(benchmark::State& state) {
  std::vector<std::unique_ptr<Plain>> objects;
  for (int i = 0; i < Count; ++i) objects.push_back(std::make_unique<PlainCounter>());
  for (auto _ : state)
    for (const auto& object : objects) object->Update();
  state.SetItemsProcessed(state.iterations() * Count);
}
BENCHMARK(UpdatePlainObjects)->Unit(benchmark::kMicrosecond);

// 1,000 objects with a component come and go within a frame, among 10,000 others.
void CreateAndDestroy(benchmark::State& state) {
  World::Clear();
  for (int i = 0; i < Count; ++i) SceneObject::Create("object").AddComponent<Counter>();
  for (auto _ : state) {
    std::vector<SceneObject*> made;
    for (int i = 0; i < 1000; ++i) {
      made.push_back(&SceneObject::Create("shot"));
      made.back()->AddComponent<Counter>();
    }
    World::Step(0.001f);
    for (SceneObject* object : made) object->Destroy();
    World::Step(0.001f);
  }
  state.SetItemsProcessed(state.iterations() * 1000);
  World::Clear();
}
BENCHMARK(CreateAndDestroy)->Unit(benchmark::kMicrosecond);

}  // namespace
