#pragma once
#include "mordane/bullets/BulletFlight.h"
#include "mordane/resources/CurveManager.h"

namespace Mordane {

struct CurveFlyColumns {
  // The way to the target: z leads towards it and x across, both as shares of the distance; y is the height.
  Ref<FightCurveInfo> curve;
  const char* FindMistake() const {
    if (!curve) return "has no curve, so it never flies";
    return curve->totalTime > 0 ? nullptr : "has no curve.totalTime, so it never flies";
  }
};
DESCRIBE(CurveFlyColumns, curve)

template <int Kind, class... More>
using CurveFlyConf = BulletFlyConfOf<Kind, CurveFlyColumns, FinishColumns, More...>;

// A shot that flies a curve to the ground under its target position, in the curve's time whatever the distance. It
// meets nobody on the way and finishes where it lands. A shot without a curve is refused.
//
//   FlightOf<Conf, {.shots = FlightPlan::None}, CurveFlight>, where Conf has CurveFlyColumns
class CurveFlight : public BulletFlight {
 public:
  template <class Conf>
  CurveFlight(Bullet& owner, const FlightPlan& itsPlan, const Conf& conf)
      : BulletFlight(owner, itsPlan, conf), curve(conf.curve) {}

  void OnUpdate(BulletData& shot, int deltaTime) override;

 protected:
  struct Arc {
    Vector3 start, end;
    Vector3 forward;  // from start to end, on the ground plane
    Vector3 scale;    // of the curve's axes
  };

  bool Launch(BulletData& shot, const BulletParams& params) override;
  // The last timeline faces the way the shot came down. From here on the shot faces the way it was thrown.
  void OnFinish(BulletData& shot) override;

  const Arc& GetArc(const BulletData& shot) const { return shot.State<Arc>(this); }  // after Launch
  // Call this after Launch if the curve's values are lengths, not shares: scales the whole curve and its time with the
  // distance.
  void KeepCurveSpeed(BulletData& shot) const;

 private:
  const Ref<FightCurveInfo> curve;
};

}  // namespace Mordane
