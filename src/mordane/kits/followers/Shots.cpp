#include "mordane/bullets/CurveFlight.h"

// Shots of followers. They neither strike other shots nor can be struck.
namespace Mordane {

// Flies straight on.
struct BulletFlyConfSoldierForwardCommon : ForwardFlyConf<410, CrossColumn> {};
DESCRIBE(BulletFlyConfSoldierForwardCommon)
using BulletFlySoldierForwardCommon =
    FlightOf<BulletFlyConfSoldierForwardCommon, {.shots = FlightPlan::None, .isAnonymous = true}>;

// Flies in a curve to the target position, in the same time whatever the distance. Meets nobody on the way.
struct BulletFlyConfSoldierTargetFixedTime : CurveFlyConf<400> {};
DESCRIBE(BulletFlyConfSoldierTargetFixedTime)
using BulletFlySoldierTargetFixedTime =
    FlightOf<BulletFlyConfSoldierTargetFixedTime, {.shots = FlightPlan::None}, CurveFlight>;

extern const Rows FollowerShots = {
    BulletFlies::RowOf<BulletFlySoldierForwardCommon>(),
    BulletFlies::RowOf<BulletFlySoldierTargetFixedTime>(),
};

}  // namespace Mordane
