#pragma once
#include "mordane/engine/BlockAllocated.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightRecord.h"
#include "mordane/fight/battle/RoleSnapshot.h"
#include "mordane/fight/records/CollideTimes.h"

// A shot in flight, as its kind of flight sees it. Its row stands in Bullet.h.
namespace Mordane {

class Bullet;
struct BulletConf;
class Resource;

// Base of the extra parameters that a caster may pass to one kind of flight.
struct BulletExtraParams {
  virtual ~BulletExtraParams() = default;
};

struct BulletParams {
  Vector3 castPosition{}, castForward{}, targetPosition{};
  int targetGID = 0;
  int buffID = 0;                                        // of the buff that fires the shot, or 0
  const BulletExtraParams* extraBulletParams = nullptr;  // valid during the call
};

// One shot in flight.
struct BulletData final : FightRecord, BlockAllocated<BulletData> {
  BulletData(int itsGid, Bullet& itsBullet, const RoleSnapshot& caster, int skill, int blessType);
  int gid;
  Bullet& bullet;
  RoleSnapshot casterSnapshot;
  int skillID;
  int skillBlessType;  // element, and color of its look
  int buffID = 0;      // of the buff that has fired it, or 0
  int timeScaleRatio;  // of its caster, in ten-thousandths
  float expressionScaleRatio = 1;
  float radius;
  Vector3 position;  // set by the flight
  bool isEnableDestroyBullet = false;
  bool isEnableReboundBullet = false;
  bool isEnableBeRebound = false;
  Ref<Resource> expression;  // its look, or null
  float trailTime = 0;
  Ref<Resource> reboundExpression;
  Vector3 lastLogicPosition;  // position before the latest step, from which the look moves on
  float duration = 0;         // milliseconds since the latest step

  // The fields below are maintained by the shared steps in bullets/BulletFlight.h.
  float speed = 0;                 // meters a second
  int totalTime = 0;               // duration of one leg of its way, in milliseconds
  int normalFlyTime = 0;           // time on the present leg
  int flyTime = 0;                 // time on all legs
  bool isOpenCross = false;        // passes through those it hits
  bool isOpenReflect = false;      // bounces off those who reflect shots
  bool isReturn = false;           // has turned back to its caster
  bool isFinishByCollide = false;  // a hit has ended it
  int ignoreTargetGID = 0;         // a fighter that it never hits
  CollideTimes collideTargets;     // fighters that it hit or that reflected it, with the flyTime

  Fighter* GetCaster() const;  // null once it has left the battle
  // Raises an event on the caster, if it is still there, and returns the event with the answers.
  template <class Event>
  Event Raise(Event event) const {
    Fighter* caster = GetCaster();
    return caster ? Ask(*caster, event) : event;
  }
  const Vector3& GetForward() const { return forward; }
  void SetForward(const Vector3& newForward);  // a zero vector changes nothing
  bool IsCasterOpenBulletDestroyBullet() const;
  bool IsCasterOpenBulletReboundBullet() const;
  const BulletConf& GetBulletConf() const;

 private:
  Vector3 forward;
};
DESCRIBE_CLASS(BulletData)

}  // namespace Mordane
