#pragma once
#include "mordane/engine/BlockAllocated.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightRecord.h"
#include "mordane/fight/battle/RoleSnapshot.h"
#include "mordane/fight/records/CollideTimes.h"
#include "mordane/fight/records/Family.h"
#include "mordane/foundation/Singleton.h"

namespace Mordane {

class Bullet;
class Resource;

// How a shot flies. Each kind of flight has a record of its own with its columns, named BulletFlyConf... below.
struct BulletFlyConf : KindConf {
  int flyType = 0;                           // number of the kind; set by the record
  const char* FindMistake() const override;  // checks speed and time, if the kind has these columns
};
DESCRIBE(BulletFlyConf, flyType)
template <int Kind, class... Columns>
using BulletFlyConfOf = ConfOf<BulletFlyConf, &BulletFlyConf::flyType, Kind, Columns...>;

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
  virtual bool OnCheckRebound(BulletData&, BulletData& /*beRebound*/) { return false; }
  virtual bool OnCheckBeRebound(BulletData&, BulletData& /*striker*/, bool /*isDestroy*/, bool /*isRebound*/) {
    return false;
  }
  virtual bool OnCheckBeReboundDamage(BulletData&, const RoleSnapshot& /*striker*/, bool /*isDestroy*/,
                                      bool /*isRebound*/) {
    return false;
  }
};
using BulletFlies = Family<BulletFlyBase, BulletFlyConf, &BulletFlyConf::flyType, Bullet&>;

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

  void SetDefaultExpression(BulletData& bulletData);
  // Shows another look; an empty path only removes the present one.
  void SetExpression(BulletData& bulletData, const std::string& expID, float trailTime, bool isOpenReboundExp);
  void ClearExpression(BulletData& bulletData);
  // Called at the end of a shot. The look may stay for its trail time.
  void ReleaseExpression(BulletData& bulletData);
  void PlaceExpression(BulletData& bulletData, const Vector3& position);

  // These raise events on the caster, if it is still there.
  void TriggerEventCollide(BulletData& bulletData, Fighter& collideEntity);
  void TriggerEventReflect(BulletData& bulletData);
  void TriggerEventBlocked(BulletData& bulletData);
  void TriggerEventFinished(BulletData& bulletData);
};
DESCRIBE_CLASS(Bullet)

// Fires shots and ends them. A shot that is finished ends normally, with its end effects; one that is stopped is
// cancelled.
//
// Moves shots every 50 ms of battle time, and their looks in between.
class BulletManager : public Corvane::Singleton<BulletManager> {
 public:
  static BulletConf* GetBulletConf(int id);
  static Bullet* GetBullet(int id);
  static int AddBullet(int id, const RoleSnapshot& casterSnapshot, int skillID, int skillBlessType,
                       const BulletParams& bulletParams);  // returns the gid of the shot, or 0 if refused
  static void AddBullets(const List<int>& ids, const RoleSnapshot& casterSnapshot, int skillID, int skillBlessType,
                         const BulletParams& bulletParams);

  static void Finish(BulletData& bulletData);
  static void Stop(BulletData& bulletData);
  static void StopByGID(int bulletGID);
  static BulletData* GetBulletData(int bulletGID);
  static void ClearAllBullets();

  static bool CheckRebound(BulletData& bulletData, BulletData& beReboundBulletData);
  static bool CheckBeRebound(BulletData& bulletData, BulletData& reboundBulletData, bool isDestroy, bool isRebound);
  static bool CheckBeReboundDamage(BulletData& bulletData, const RoleSnapshot& reboundSnapshot, bool isDestroy,
                                   bool isRebound);

  static void Update(int deltaTime);  // one step, called by the battle tick
  static void UpdateExpression();
};
DESCRIBE_CLASS(BulletManager)

}  // namespace Mordane
