#include <benchmark/benchmark.h>

#include "mordane/bullets/BulletFlight.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/records/BulletManager.h"
#include "shared/FightStage.h"

// Shots among 300 fighters: one step of 50 ms for all of them.
namespace Mordane {
namespace {

// The shots of monsters can be struck.
struct BulletFlyConfBenchMonster : ForwardFlyConf<-200> {};
DESCRIBE(BulletFlyConfBenchMonster)
struct BulletFlyBenchMonster final : FlightOf<BulletFlyConfBenchMonster, {.shots = FlightPlan::Striking}> {
  using FlightOf::FlightOf;
  bool Launch(BulletData& shot, const BulletParams&) override { return shot.isEnableBeRebound = true; }
};

// Half of the fighters and shots are on either side. The shots pass through everyone, so none ends.
class ShotStage : public FightStage {
 public:
  explicit ShotStage(int shots) {
    static const bool isAdded [[maybe_unused]] = (AddRows({BulletFlies::RowOf<BulletFlyBenchMonster>()}), true);
    RegisterTypes(BulletFlies::Confs());
    Lua(R"(
      rows.table_bullet = {}
      for id, kind in ipairs {'HeroForwardCommon', 'BenchMonster'} do
        rows.table_bullet[id] = {id = id, radius = 0.3, flyConf = {type = 'BulletFlyConf' .. kind, speed = 5,
                                                                   totalTime = 1000000000}}
      end
      rows.table_bullet[1].flyConf.isOpenCross = true)");
    for (int i = 0; i < 300; ++i) {
      AddFighter(i % 2 ? FightCampType::Red : FightCampType::Green, FightUnitType::Monster, Place());
    }
    const std::vector<Fighter*> all = battle().GetAllCharactersByList();
    for (int i = 0; i < shots; ++i)
      BulletManager::AddBullet(
          1 + i % 2, RoleSnapshot(*all[static_cast<size_t>(i) % all.size()]), 0, 0,
          {.castPosition = Place(), .castForward = Quaternion::Euler({0, random.Range(0.0f, 360.0f), 0}) * Forward});
  }
  Vector3 Place() { return {random.Range(-30.0f, 30.0f), 0, random.Range(-30.0f, 30.0f)}; }
  // Puts shots back that have left the field.
  void KeepTogether() {
    for (const auto& shot : battle().fightBattleComponent.bulletDatas)
      if (Length(shot->position) > 40) shot->position = Place();
  }

  Random random{1};
};

void StepShots(benchmark::State& state) {
  ShotStage stage(static_cast<int>(state.range(0)));
  for (auto _ : state) {
    stage.KeepTogether();
    BulletManager::Update(50);
  }
}
BENCHMARK(StepShots)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Mordane
