#include "bullets/CurveFlight.h"
#include "bullets/ForwardFlights.h"

// Shots that any hero may fire.
namespace Mordane {

// Flies straight on. The caster's buffs may let it pass through fighters or bounce off them.
struct BulletFlyConfHeroForwardCommon : ForwardFlyConf<710, ReflectColumns> {
  bool isFinishExpNotPlayByCollide = false;
  bool isOpenCross = false;
  bool isIgnoreFirstTarget = false;  // never hits the one that it was aimed at
};
DESCRIBE(BulletFlyConfHeroForwardCommon, isFinishExpNotPlayByCollide, isOpenCross, isIgnoreFirstTarget)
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
struct BulletFlyConfHeroForwardReturn : ForwardFlyConf<713> {
  float catchDistance = 0;
  bool isOpenCross = false;
};
DESCRIBE(BulletFlyConfHeroForwardReturn, catchDistance, isOpenCross)
using BulletFlyHeroForwardReturn = FlightOf<BulletFlyConfHeroForwardReturn>;

struct BulletFlyConfHeroForwardTimeInterval : ForwardFlyConf<712, TimeIntervalColumns> {
  bool isOpenCross = false;
};
DESCRIBE(BulletFlyConfHeroForwardTimeInterval, isOpenCross)
using BulletFlyHeroForwardTimeInterval = TimeIntervalFlight<BulletFlyConfHeroForwardTimeInterval>;

struct BulletFlyConfHeroForwardTrackTarget : ForwardFlyConf<711, TrackTargetColumns> {
  bool isOpenSearchTarget = false;  // without it the shot flies straight on
  bool isOpenCross = false;
};
DESCRIBE(BulletFlyConfHeroForwardTrackTarget, isOpenSearchTarget, isOpenCross)
using BulletFlyHeroForwardTrackTarget = TrackTargetFlight<BulletFlyConfHeroForwardTrackTarget>;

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
