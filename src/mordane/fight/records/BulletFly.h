#pragma once
#include "mordane/fight/records/Family.h"

namespace Mordane {

class Bullet;
struct BulletData;
struct BulletParams;
class RoleSnapshot;

// How a shot flies. Each kind of flight has a record of its own with its columns, named BulletFlyConf... below.
struct BulletFlyConf : KindConf {
  int flyType = 0;                           // number of the kind; set by the record
  const char* FindMistake() const override;  // in BulletFlight.cpp; checks speed and time, if there are such columns
};
DESCRIBE(BulletFlyConf, flyType)
template <int Kind, class... Columns>
using BulletFlyConfOf = ConfOf<BulletFlyConf, &BulletFlyConf::flyType, Kind, Columns...>;

// How a kind of shot flies, hits and ends. One object serves all shots of a bullet id, so whatever belongs to a single
// shot is kept in its BulletData. After each call that may end the shot, implementations check isStop.
class BulletFlyBase {
 public:
  explicit BulletFlyBase(Bullet& owner) : bullet(owner) {}
  virtual ~BulletFlyBase() = default;
  Bullet& bullet;

  virtual bool OnStart(BulletData&, const BulletParams&) { return true; }  // places the shot; false refuses it
  virtual void OnStop(BulletData&, bool /*isFinish*/) {}
  virtual void OnUpdate(BulletData&, int /*deltaTime*/) {}  // milliseconds, scaled by timeScaleRatio
  virtual void OnUpdateExpression(BulletData&, const Vector3& /*position*/, const Vector3& /*forward*/) {}
  // Collisions between shots. True if one of the two was destroyed or turned back.
  virtual bool OnCheckRebound(BulletData&, BulletData& /*other*/) { return false; }
  virtual bool OnCheckBeRebound(BulletData&, BulletData& /*striker*/, bool /*isDestroy*/, bool /*isRebound*/) {
    return false;
  }
  virtual bool OnCheckBeReboundDamage(BulletData&, const RoleSnapshot& /*striker*/, bool /*isDestroy*/,
                                      bool /*isRebound*/) {
    return false;
  }
};
using BulletFlies = Family<BulletFlyBase, BulletFlyConf, &BulletFlyConf::flyType, Bullet&>;

}  // namespace Mordane
