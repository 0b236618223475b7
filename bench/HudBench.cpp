#include <benchmark/benchmark.h>

#include "mordane/engine/objects/World.h"
#include "mordane/engine/ui/Canvas.h"
#include "mordane/presentation/cameras/CameraManager.h"
#include "mordane/ui/UIBloodBar.h"

namespace Mordane {
namespace {

// One whole frame in which 300 fighters move and their bars follow them; every tenth one is hit. The budget is 0.1 ms.
void HealthBarsFollowTheirFighters(benchmark::State& state) {
  constexpr int count = 300, health = 1'000'000'000;
  World::Clear();
  SceneObject& eye = SceneObject::Create("Camera");
  eye.AddComponent<Camera>();
  eye.SetPosition({0, 20, -20});
  eye.SetEulerAngles({45, 0, 0});
  Canvas& canvas = SceneObject::Create("Canvas").AddComponent<Canvas>();
  canvas.worldCamera = &SceneObject::Create("UICamera").AddComponent<Camera>();
  canvas.worldCamera->orthographic = true;
  SceneObject::Create("Start").AddComponent<CameraManager>();
  SceneObject& layer = SceneObject::Create("Blood", &canvas.GetSceneObject());

  std::vector<Ref<UIBloodBar>> bars;
  for (int i = 0; i < count; ++i) {
    SceneObject& object = SceneObject::Create("bar", &layer);
    UIBloodBar& bar = *bars.emplace_back(&object.AddComponent<UIBloodBar>());
    bar.RealBlood = &SceneObject::Create("health", &object).AddComponent<Image>();
    bar.TransitionBlood = &SceneObject::Create("trail", &object).AddComponent<Image>();
    bar.RealBloodText = &SceneObject::Create("text", &object).AddComponent<Text>();
    bar.FollowTarget = &SceneObject::Create("head", &SceneObject::Create("fighter"));
    bar.FollowTarget->SetLocalPosition({static_cast<float>(i % 20 - 10), 2, static_cast<float>(i / 20)});
    bar.TotalTransitionDuration = 1e9f;  // the trails never catch up
    bar.SetInitialBloodValue(health);
  }
  int frame = 0;
  for (auto _ : state) {
    ++frame;
    for (int i = 0; i < count; ++i) {
      UIBloodBar& bar = *ElementAt(bars, i);
      bar.FollowTarget->GetParent()->SetLocalPosition({static_cast<float>(frame % 100) / 100, 0, 0});
      if ((i + frame) % 10 == 0) bar.SetRealBloodValue(health - 100 * frame);
    }
    World::Step(0.016f);
  }
  if (bars[0]->GetSceneObject().GetLocalPosition() == Vector3{}) state.SkipWithError("the bars did not follow");
  state.SetItemsProcessed(state.iterations() * count);
  World::Clear();
}
BENCHMARK(HealthBarsFollowTheirFighters)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Mordane
