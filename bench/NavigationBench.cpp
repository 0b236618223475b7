#include <benchmark/benchmark.h>

#include "mordane/engine/math/Random.h"
#include "mordane/engine/physics/NavMesh.h"
#include "mordane/engine/physics/Navigation.h"
#include "mordane/engine/render/Primitives.h"

// A level of 80 by 80 meters with twelve blocks, compared with open ground.
namespace {

using namespace Mordane::Engine;

void BuildLevel(NavMeshData& mesh) {
  std::vector<NavMeshSource> sources = {
      {Primitives::MakeMesh(PrimitiveType::Plane), nullptr, Matrix4::Place({}, {}, {8, 1, 8}), 0, nullptr}};
  Random random(1);
  for (int i = 0; i < 12; ++i) {
    const Vector3 position{random.Range(-35.0f, 35.0f), 1.5f, random.Range(-35.0f, 35.0f)};
    const Matrix4 place = Matrix4::Place(position, Quaternion::AngleAxis(random.Range(0.0f, 90.0f), Up), {2, 3, 8});
    sources.push_back({Primitives::MakeMesh(PrimitiveType::Cube), nullptr, place, 0, nullptr});
  }
  mesh.Build(sources, {{}, {40, 10, 40}});
}

// The budget is 20 ms. Searches as the fight does: from a meter above the ground, within 10 meters.
void NearestOfTenThousandPoints(benchmark::State& state, bool isBuilt) {
  const Ref<NavMeshData> mesh = New<NavMeshData>();
  if (isBuilt) BuildLevel(*mesh);
  Navigation::AddData(*mesh);
  Random random(2);
  std::vector<Vector3> points(10000);
  for (Vector3& point : points) point = {random.Range(-42.0f, 42.0f), 1, random.Range(-42.0f, 42.0f)};
  for (auto _ : state)
    for (const Vector3& point : points)
      if (!Navigation::Sample(point, 10)) state.SkipWithError("a point found no ground");
  Navigation::RemoveData(*mesh);
}
BENCHMARK_CAPTURE(NearestOfTenThousandPoints, OnABuiltMesh, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(NearestOfTenThousandPoints, OnTheOpenGround, false)->Unit(benchmark::kMillisecond);

void BuildANavigationMesh(benchmark::State& state) {
  NavMeshData mesh;
  for (auto _ : state) BuildLevel(mesh);
}
BENCHMARK(BuildANavigationMesh)->Unit(benchmark::kMillisecond);

}  // namespace
