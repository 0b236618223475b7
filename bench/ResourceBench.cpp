#include <benchmark/benchmark.h>

#include <ctime>

#include "mordane/engine/objects/Template.h"
#include "mordane/resources/ResourceManager.h"
#include "shared/BundleStage.h"

namespace {

using namespace Mordane;

constexpr int AssetCount = 200, RequestCount = 10000;

std::string AssetPath(int index, const char* extension) {
  return fmt::format("assets/res/effects/number_{}/asset{}", index, extension);
}

// A game with AssetCount bundles, each with an effect and a text.
struct Game : BundleStage {
  Game() {
    Mordane::Corvane::LoadManager::GetInstance();  // there from the start, as in the game
    for (int i = 0; i < AssetCount; ++i)
      WriteBundle(fmt::format("effects/number_{}", i), {{"asset.bytes", std::string(20000, 'x')}, {"asset.prefab", R"({
               "name": "Fire",
               "components": [{"type": "ResourceLodAndPriority", "Priority": "High"},
                              {"type": "ParticleSystem"},
                              {"type": "EffectColorModifier", "Particle": "."}],
               "children": [{"name": "Flames", "components": [{"type": "ParticleSystem"}]}, {"name": "Smoke"}]})"}});
  }
};

// An effect is taken from its pool, placed and returned, among 20 others in use.
void TakeAndReturnEffect(benchmark::State& state) {
  const Game game;
  const std::string path = AssetPath(0, ".prefab");
  Resource* free = nullptr;
  for (int i = 0; i < 21; ++i) free = &ResourceManager::GetResource(path);
  for (int i = 0; i < 5; ++i) World::Step(0.05f);
  if (!free->GetResourceObject()) return state.SkipWithError("the effect has not loaded");
  ResourceManager::RecycleResource(free);
  for (auto _ : state) {
    Resource& effect = ResourceManager::GetResource(path);
    effect.GetRootObject().SetPosition({1, 2, 3});
    ResourceManager::RecycleResource(&effect);
  }
}
BENCHMARK(TakeAndReturnEffect)->Unit(benchmark::kNanosecond);

// The yardstick: a new object each time, from a template that is in memory.
void MakeAndDestroyEffect(benchmark::State& state) {
  const Game game;
  const std::string path = AssetPath(0, ".prefab");
  const Ref<Template> effect = ResourceManager::GetLoader().LoadNow<Template>(path).second;
  for (auto _ : state) {
    SceneObject& object = effect->Instantiate();
    object.SetPosition({1, 2, 3});
    object.DestroyImmediate();
    Counted::EmptyBin();
  }
}
BENCHMARK(MakeAndDestroyEffect)->Unit(benchmark::kNanosecond);

// Makes all requests in one frame. Reports the longest frame until the last request is served: the maximum over all
// rounds, including the first one of the process, and the mean.
void ServeRequests(benchmark::State& state) {
  // Processor time, so that other work on the machine does not count.
  const auto now = [] { return 1000.0 * static_cast<double>(std::clock()) / CLOCKS_PER_SEC; };
  double longest = 0, sum = 0;
  int frames = 0;
  for (auto _ : state) {
    state.PauseTiming();
    const Game game;
    auto& loader = ResourceManager::GetLoader();
    int served = 0;
    std::vector<std::string> paths;
    for (int i = 0; i < AssetCount; ++i) paths.push_back(AssetPath(i, ".bytes"));
    state.ResumeTiming();
    double longestOfRound = 0;
    for (frames = 0; served < RequestCount; ++frames) {
      const double start = now();
      for (int i = 0; frames == 0 && i < RequestCount; ++i)
        loader.Load<TextAsset>(paths[static_cast<size_t>(i % AssetCount)],
                               [&](TextAsset* asset) { served += !!asset; });
      World::Step(0.016f);
      longestOfRound = std::max(longestOfRound, now() - start);
    }
    longest = std::max(longest, longestOfRound);
    sum += longestOfRound;
    state.PauseTiming();
    loader.UnloadAll();
    state.ResumeTiming();
  }
  state.counters["longest frame ms"] = longest;
  state.counters["on average"] = benchmark::Counter(sum, benchmark::Counter::kAvgIterations);
  state.counters["frames"] = frames;
}
BENCHMARK(ServeRequests)->Unit(benchmark::kMillisecond)->Iterations(30);

// The yardstick: the same bundles opened and their texts read, one after the other.
void ReadBundles(benchmark::State& state) {
  const Game game;
  for (auto _ : state)
    for (int i = 0; i < AssetCount; ++i) {
      const std::string bundle = PathHelper::GetDirectoryName(AssetPath(i, "")) + PathHelper::AbExtension;
      benchmark::DoNotOptimize(Bundle::Open(PathHelper::FindFile(bundle))->Load<TextAsset>(AssetPath(i, ".bytes")));
      Counted::EmptyBin();
    }
}
BENCHMARK(ReadBundles)->Unit(benchmark::kMillisecond);

}  // namespace
