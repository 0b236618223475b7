#include "mordane/bullets/CurveFlight.h"
#include "mordane/bullets/ForwardFlights.h"
#include "mordane/fight/battle/FightEvents.h"

// Shots that any hero may fire.
namespace Mordane {

// Flies straight on. The caster's buffs may let it pass through fighters or bounce off them.
struct BulletFlyConfHeroForwardCommon : ForwardFlyConf<710, ReflectColumns, HitEndColumn, CrossColumn> {
  bool isIgnoreFirstTarget = false;  // never hits the one that it was aimed at
};
DESCRIBE(BulletFlyConfHeroForwardCommon, isIgnoreFirstTarget)
struct BulletFlyHeroForwardCommon final : FlightOf<BulletFlyConfHeroForwardCommon, {.isBlockToldFirst = true}> {
  using FlightOf::FlightOf;
  bool Launch(BulletData& shot, const BulletParams& params) override {
    const auto answer = shot.Raise(
        FightEventArgsHeroBulletForwardCommonCorrect{.skillID = shot.skillID, .skillBlessType = shot.skillBlessType});
    shot.isOpenCross |= answer.isOpenCross;
    shot.isOpenReflect |= answer.isOpenReflect;
    if (conf.isIgnoreFirstTarget) shot.ignoreTargetGID = params.targetGID;
    return true;
  }
};

// Comes back to its caster.
struct BulletFlyConfHeroForwardReturn : ForwardFlyConf<713, CatchColumn, CrossColumn> {};
DESCRIBE(BulletFlyConfHeroForwardReturn)
using BulletFlyHeroForwardReturn = FlightOf<BulletFlyConfHeroForwardReturn>;

// Flies straight on, and fires effects at regular intervals.
struct BulletFlyConfHeroForwardTimeInterval : ForwardFlyConf<712, TimeIntervalColumns, CrossColumn> {};
DESCRIBE(BulletFlyConfHeroForwardTimeInterval)
using BulletFlyHeroForwardTimeInterval = TimeIntervalFlight<BulletFlyConfHeroForwardTimeInterval>;

// Chooses a target and turns towards it.
struct BulletFlyConfHeroForwardTrackTarget : ForwardFlyConf<711, TrackTargetColumns, SearchSwitchColumn, CrossColumn> {
};
DESCRIBE(BulletFlyConfHeroForwardTrackTarget)
using BulletFlyHeroForwardTrackTarget = TrackTargetFlight<BulletFlyConfHeroForwardTrackTarget>;

// Flies in a curve to the target position, in the same time whatever the distance. Meets nobody on the way.
struct BulletFlyConfHeroTargetFixedTime : CurveFlyConf<700> {};
DESCRIBE(BulletFlyConfHeroTargetFixedTime)
using BulletFlyHeroTargetFixedTime =
    FlightOf<BulletFlyConfHeroTargetFixedTime, {.shots = FlightPlan::None}, CurveFlight>;

extern const Rows HeroShots = {
    BulletFlies::RowOf<BulletFlyHeroForwardCommon>(),       BulletFlies::RowOf<BulletFlyHeroForwardReturn>(),
    BulletFlies::RowOf<BulletFlyHeroForwardTimeInterval>(), BulletFlies::RowOf<BulletFlyHeroForwardTrackTarget>(),
    BulletFlies::RowOf<BulletFlyHeroTargetFixedTime>(),
};

}  // namespace Mordane
