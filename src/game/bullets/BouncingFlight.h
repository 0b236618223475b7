#pragma once
#include "bullets/BulletFlight.h"

namespace Mordane {

struct BounceColumns {
  int collideExpID = 0;
  int64_t collideUnitTypes = 0;
  List<Ref<FightEffectConf>> collideEffectConfs;
  Ref<FightTargetFilterConf> bounceFilterConf;  // chooses the next target
};
DESCRIBE(BounceColumns, collideExpID, collideUnitTypes, collideEffectConfs, bounceFilterConf)

// A ball that turns to another target after each hit and follows it, each time with its whole time anew. It hits
// whoever is in its way, but nobody twice in a row.
class BouncingFlight : public BulletFlight {
 public:
  template <class Conf>
  BouncingFlight(Bullet& owner, const FlightPlan& itsPlan, const Conf& conf)
      : BulletFlight(owner, itsPlan, conf), bounce(conf) {}

 protected:
  // For Launch: after so many hits it ends, and after the first one at the earliest.
  void SetHitCount(BulletData& ball, int64_t count) const { ball.State<Bounces>(this).hitsLeft = count; }
  // It is about to hit. False: this hit is not counted.
  virtual bool BeginHit(BulletData&, const Character&) { return true; }
  // Whom it follows: nobody before its first hit, unless Launch names one; none once that one has left.
  void SetTarget(BulletData& ball, int gid) const { ball.State<Bounces>(this).target = gid; }
  const Character* GetTarget(const BulletData& ball) const;
  void OnMoved(BulletData& ball, int ms) override;  // faces the target at once

 private:
  struct Bounces {
    int64_t hitsLeft = 0;
    int target = 0;
  };
  void OnNormalFlyCollideEntity(BulletData& ball, Character& entity) final;

  const BounceColumns& bounce;
};

}  // namespace Mordane
