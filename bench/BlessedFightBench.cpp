#include <bit>
#include <bitset>

#include "LargeFight.h"
#include "mordane/engine/files/File.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BuffManager.h"
#include "mordane/host/SourceFolder.h"
#include "mordane/math/FightMathUtils.h"
#include "mordane/resources/CurveManager.h"

namespace Mordane {
namespace {

// The large fight with everything that a game contains: buffs and shots of ten kinds, monsters who rush, track, barrage
// and imprison, and one of the six blessings on each hero. Its tick may take up to twice as long as that of the plain
// fight.
class BlessedFight final : public LargeFight {
 public:
  explicit BlessedFight(int count) : LargeFight(count, ReadFile(SourceFolder() + "/bench/BlessedFight.lua"), 10) {
    AddTimeline(2, {{Point::Hud, 2}, {Point::Empty, 5}});
    AddTimeline(3, {{Point::Hud, 2}, {Point::Empty, 30}});
    CommonCurveAsset curves;
    curves.CurveDatas.push_back({1, Curve::Linear(0, 0, 2, 1)});
    CurveManager::Initialize(curves);
    for (size_t i = 0; i < fighters.size(); ++i) {
      Fighter& fighter = *fighters[i];
      homes.push_back(fighter.GetPosition());
      if (i % 2 == 0) BuffManager::AddBuff(fighter, 11 + static_cast<int>(i / 2 % 6));
      FightEventManager::RegisterEntityEvent(fighter, [this](FightEventArgsSkillStart& args) {
        castSkills.set(static_cast<size_t>(args.skillID));
        casts += args.skillID > 10;
      });
      FightEventManager::RegisterEntityEvent(fighter, [this](FightEventArgsSpecialStateEnterSelf& args) {
        enteredStates |= static_cast<uint64_t>(args.specialState);
      });
    }
  }

  // Whether all 13 skills were cast, and fighters were cold, frozen, burning, conducting and knocked back.
  bool WasAllInPlay() const { return castSkills.count() == 13 && std::popcount(enteredStates) == 5; }

 private:
  // Rushes and knocks would scatter the fighters, so each starts its cast from its own place.
  bool Cast(size_t index, const Fighter& enemy) override {
    Fighter& fighter = *fighters[index];
    fighter.SetPosition(homes[index]);
    fighter.SetForward(FightMathUtils::Normalized2D(enemy.GetPosition() - homes[index], Forward));
    const int skill = index % 2 == 0 ? 1 : 2 + static_cast<int>(index / 2 % 5);
    return SkillManager::CastNormalHandsOnSkill(fighter, skill, enemy.CharacterID);
  }

  std::vector<Vector3> homes;
  std::bitset<32> castSkills;
  uint64_t enteredStates = 0;
};

void TickLargeFightBlessed(benchmark::State& state) {
  BlessedFight fight(static_cast<int>(state.range(0)));
  fight.Measure(state, 150);
  if (!fight.WasAllInPlay()) state.SkipWithError("Some of the skills or states were never in play");
}
BENCHMARK(TickLargeFightBlessed)->Arg(300)->Arg(1000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Mordane
