#pragma once
#include "mordane/bullets/BulletFlight.h"

namespace Mordane {

struct BounceColumns : Joined<CollideTimelineColumn, CollideUnitColumn, CollideEffectColumn> {
  Ref<FightTargetFilterConf> bounceFilterConf;  // chooses the next target
};
DESCRIBE(BounceColumns, bounceFilterConf)

// A ball that turns to another target after each hit and follows it. Its flight time starts anew with each target. It
// hits whoever is in its way, but nobody twice in a row.
class BouncingFlight : public BulletFlight {
 public:
  template <class Conf>
  BouncingFlight(Bullet& owner, const FlightPlan& itsPlan, const Conf& conf)
      : BulletFlight(owner, itsPlan, conf), bounce(conf) {}

 protected:
  // Call this in Launch: the ball ends after `count` hits, or after the first one if `count` is lower.
  void SetHitCount(BulletData& ball, int64_t count) const { ball.State<Bounces>(this).hitsLeft = count; }
  // Called before each hit. Returns false if the hit does not count.
  virtual bool IsHitCounted(BulletData&, const Fighter&) { return true; }
  // The target that the ball follows. It has none before its first hit, unless Launch sets one. GetTarget returns null
  // without a target, or once that has left the battle.
  void SetTarget(BulletData& ball, int gid) const { ball.State<Bounces>(this).target = gid; }
  const Fighter* GetTarget(const BulletData& ball) const;
  void OnMoved(BulletData& ball, int ms) override;  // turns straight to the target

 private:
  struct Bounces {
    int64_t hitsLeft = 0;
    int target = 0;
  };
  void OnNormalFlyCollideEntity(BulletData& ball, Fighter& fighter) final;

  const BounceColumns& bounce;
};

}  // namespace Mordane
