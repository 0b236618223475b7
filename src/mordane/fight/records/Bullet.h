#pragma once
#include "mordane/fight/battle/Budget.h"
#include "mordane/fight/records/BulletFly.h"

namespace Mordane {

class Fighter;

// A row of table_bullet.
struct BulletConf : Counted {
  int id = 0;
  std::string expID;         // asset path of its look
  std::string reboundExpID;  // asset path of the ring around a shot that strikes others back
  float radius = 0;
  float trail = 0;             // seconds that the look stays after the end
  int openTypes = 0;           // not read
  Ref<BulletFlyConf> flyConf;  // how it flies
};
DESCRIBE(BulletConf, id, expID, reboundExpID, radius, trail, openTypes, flyConf)

// A shot, as its row defines it. One object serves all shots of this id.
//
// Has the row, the flight, and the steps that flights share.
class Bullet : public Counted {
 public:
  explicit Bullet(Ref<BulletConf> itsConf);
  const Ref<BulletConf> conf;
  const Ref<BulletFlyConf> flyConf;          // kept for the flight, even if scripts change the row
  std::unique_ptr<BulletFlyBase> flyResult;  // null for an unknown kind, whose shots are refused
  BudgetRow budget{"table_bullet", conf->id};
  size_t shots = 0;  // that are flying

  void SetDefaultExpression(BulletData& shot);
  // Shows another look; an empty path only removes the present one.
  void SetExpression(BulletData& shot, const std::string& expID, float trailTime, bool isOpenReboundExp);
  void ClearExpression(BulletData& shot);
  // Called at the end of a shot. The look may stay for its trail time.
  void ReleaseExpression(BulletData& shot);
  void PlaceExpression(BulletData& shot, const Vector3& position);

  // These raise events on the caster, if it is still there.
  void TriggerEventCollide(BulletData& shot, Fighter& target);
  void TriggerEventReflect(BulletData& shot);
  void TriggerEventBlocked(BulletData& shot);
  void TriggerEventFinished(BulletData& shot);
};
DESCRIBE_CLASS(Bullet)

}  // namespace Mordane
