#pragma once
#include "mordane/fight/records/BulletData.h"
#include "mordane/fight/records/BulletFly.h"
#include "mordane/fight/records/FightEffect.h"
#include "mordane/fight/records/FightTarget.h"
#include "mordane/foundation/RowIDs.h"
#include "mordane/math/FightMathUtils.h"

namespace Mordane {

// Columns that the rows of many flights share. The frame does what a row has blocks for.

struct SpeedColumn {
  float speed = 0;  // meters a second
};
DESCRIBE(SpeedColumn, speed)
struct FlyTimeColumn {
  int totalTime = 0;  // milliseconds that it flies, without the way back
};
DESCRIBE(FlyTimeColumn, totalTime)
struct FlyColumns : Joined<SpeedColumn, FlyTimeColumn> {};
DESCRIBE(FlyColumns)

struct CollideIntervalColumn {
  int collideInterval = 0;  // milliseconds until it may hit the same fighter again, at least 150
};
DESCRIBE(CollideIntervalColumn, collideInterval)
struct CollideTimelineColumn {
  TimelineID collideExpID;  // timeline of a hit
};
DESCRIBE(CollideTimelineColumn, collideExpID)
struct CollideUnitColumn {
  int64_t collideUnitTypes = 0;  // whom it hits, a mask of CharacterType; 0 for all
};
DESCRIBE(CollideUnitColumn, collideUnitTypes)
struct CollideEffectColumn {
  List<Ref<FightEffectConf>> collideEffectConfs;  // fired at each fighter that it hits
};
DESCRIBE(CollideEffectColumn, collideEffectConfs)
struct CollideColumns : Joined<CollideIntervalColumn, CollideTimelineColumn, CollideUnitColumn, CollideEffectColumn> {};
DESCRIBE(CollideColumns)

// A hit that deals damage itself, not through effects.
struct HitColumns {
  Ref<DamageConf> collideDamageConf;                      // how hard it hits
  Ref<DamageExpressionConf> collideDamageExpressionConf;  // how a hit is shown
};
DESCRIBE(HitColumns, collideDamageConf, collideDamageExpressionConf)
struct HitBuffColumns {
  // Chance that those it hurts get collideDamageBuffIDs, in ten-thousandths; 0 means always.
  int collideBuffProbability = 0;
  BuffIDs collideDamageBuffIDs;  // buffs for those it hurts
};
DESCRIBE(HitBuffColumns, collideBuffProbability, collideDamageBuffIDs)

struct FinishTimelineColumn {
  TimelineID finishExpID;  // timeline of its end
};
DESCRIBE(FinishTimelineColumn, finishExpID)
struct FinishEffectColumn {
  List<Ref<FightEffectConf>> finishEffectConfs;  // fired where it ends
};
DESCRIBE(FinishEffectColumn, finishEffectConfs)
struct FinishColumns : Joined<FinishTimelineColumn, FinishEffectColumn> {};
DESCRIBE(FinishColumns)
struct HitEndColumn {
  bool isFinishExpNotPlayByCollide = false;  // if a hit ends it, finishExpID does not play
};
DESCRIBE(HitEndColumn, isFinishExpNotPlayByCollide)

struct CrossColumn {
  bool isOpenCross = false;  // flies on through those it hits
};
DESCRIBE(CrossColumn, isOpenCross)
struct ReflectSwitchColumn {
  bool isOpenReflect = false;  // bounces off those who reflect shots
};
DESCRIBE(ReflectSwitchColumn, isOpenReflect)
struct ReflectUnitColumn {
  int64_t reflectUnitTypes = 0;  // off whom it may bounce, a mask of CharacterType; 0 for all
};
DESCRIBE(ReflectUnitColumn, reflectUnitTypes)
struct ReflectColumns : Joined<ReflectSwitchColumn, ReflectUnitColumn> {
  TimelineID reflectExpID;  // not played
};
DESCRIBE(ReflectColumns, reflectExpID)

// The shot comes back to its caster.
struct CatchColumn {
  float catchDistance = 0;  // gap between the edges of shot and caster at which the caster catches it
};
DESCRIBE(CatchColumn, catchDistance)

template <int Kind, class... More>
using ForwardFlyConf = BulletFlyConfOf<Kind, FlyColumns, CollideColumns, FinishColumns, More...>;

// How a kind of shot differs from the usual shot of a hero.
struct FlightPlan {
  // Which enemy shots matter on its way: those that it may strike, those that may strike it, or none.
  enum Shots : uint8_t { Strikable, Striking, None };
  Shots shots = Strikable;
  bool isQuiet = false;              // its events are not raised for the caster's buffs
  bool isBlockToldFirst = false;     // a block is announced before the end that it brings, not after it
  bool hasElement = true;            // its hits and its end show the element of its skill
  bool isEndWithoutElement = false;  // its end does not show the element, only its hits do
  bool isAnonymous = false;          // timelines without a target don't learn who the caster is
  bool isHitShownLast = false;       // the timeline of a hit plays after its damage
  bool hasMultiEffects = false;      // refuses effects that wrap a skill, a buff or a shot
};

// The columns that the steps below read. A kind whose row lacks a block uses the default given here.
struct FlightColumns {
  float speed = 0;
  int totalTime = 0, collideInterval = 0, collideExpID = 0, finishExpID = 0;
  int64_t collideUnitTypes = 0, reflectUnitTypes = 0;
  bool isOpenCross = true, isOpenReflect = false, isFinishExpNotPlayByCollide = false;
  bool isReturning = false;  // true if the row has a CatchColumn
  float catchDistance = 0;
  FightEffectList collideEffects, finishEffects;
  const HitColumns* hit;  // null without such columns
  const HitBuffColumns* hitBuffs;

  template <class Conf>
  FlightColumns(const Conf& conf, const FlightPlan& plan);
};

// A shot that flies straight on and hits those it meets, then ends or comes back to its caster. A kind of shot derives
// from FlightOf and overrides what differs. It keeps what else it must remember of a shot in shot.State<T>(this).
//
// A hit, an event or a script may end the shot. The steps check that after each of them and then call no more hooks. A
// hook that does several such things must check isStop in between.
class BulletFlight : public BulletFlyBase {
 public:
  template <class Conf>
  BulletFlight(Bullet& owner, const FlightPlan& itsPlan, const Conf& conf)
      : BulletFlyBase(owner), plan(itsPlan), columns(conf, itsPlan) {}

  bool OnStart(BulletData& shot, const BulletParams& params) final;
  void OnStop(BulletData& shot, bool isFinish) final;
  void OnUpdate(BulletData& shot, int deltaTime) override;
  bool OnCheckRebound(BulletData& shot, BulletData& other) override;

 protected:
  // How far a shot came in one step.
  struct Step {
    enum Way : uint8_t { Free, Blocked, Reflected, EndedOrReturned };
    Way way = Free;
    Vector3 end;   // where the shot would be with nothing in its way; its position is where it was stopped
    int time = 0;  // milliseconds
  };

  // Hooks, in the order in which a flight calls them.

  // Called when the shot is placed and has its columns, but no look yet. May correct it, or return false to refuse it.
  virtual bool Launch(BulletData&, const BulletParams&) { return true; }
  // Called in each step in which the shot meets a fighter on its way out, be it a friend or one that it has just hit.
  // Hits the fighter if it may.
  virtual void OnNormalFlyCollideEntity(BulletData& shot, Fighter& fighter);
  // Called when the shot has hit the target of `params`: deals the damage and fires the effects of the row.
  virtual void TakeCollideDamage(BulletData& shot, FightEffectParams& params);
  // Returns whether a fighter that reflects shots may reflect this one now, and if so records it.
  virtual bool TryReflect(BulletData& shot, const Fighter& fighter);
  // Called after each step of the way out, unless the shot has ended or turned back.
  virtual void Settle(BulletData& shot, const Step& step);
  // Called when the shot has moved and met no obstacle. It may turn here.
  virtual void OnMoved(BulletData&, int /*ms*/) {}
  // Called when the way out ends: its time is up, it is blocked, or it hit a fighter or struck a shot and does not pass
  // through.
  virtual void OnNormalFlyEnd(BulletData& shot);
  // Called when the shot has finished and its last timeline plays, before its effects and the notice of its end.
  virtual void OnFinish(BulletData&) {}
  // Called last, after all that an end shows and announces.
  virtual void OnEnd(BulletData&, bool /*isFinish*/) {}

  // Steps for the hooks.

  void UpdateNormalFly(BulletData& shot, int deltaTime);
  void UpdateReturnFly(BulletData& shot, int deltaTime);
  // Lets time pass on the present leg. Returns `deltaTime`, or less if the leg had less left.
  static int Advance(BulletData& shot, int deltaTime);
  static void StartLeg(BulletData& shot, int totalTime);
  static void TurnTo(BulletData& shot, const Vector3& point);  // on the ground plane; does nothing if the shot is there
  // Turns towards a point for `ms` milliseconds, at `turnAngle` degrees a second.
  static void TurnTowards(BulletData& shot, const Vector3& point, float turnAngle, int ms);
  // Hits a fighter if it may be hit now. Returns true if it was hit and the shot flies on as before.
  bool Collide(BulletData& shot, Fighter& fighter);
  void Hit(BulletData& shot, Fighter& fighter);  // without any check; may end the shot
  // Hurts a fighter as the row's HitColumns say and raises the Damage event. Empty if it was not hit.
  std::optional<DamageResult> Damage(BulletData& shot, Fighter& fighter, int extraDamageRatio = 0) const;
  static bool IsEnemy(const BulletData& shot, const Fighter& fighter, int64_t unitTypes);
  // Returns the distance at which the caster catches the shot.
  float GetReach(const BulletData& shot, const Fighter& caster) const;
  static FightEffectParams GetEffectParams(const BulletData& shot);
  // Plays a timeline at the shot, or from the shot to a target. An `expID` of 0 plays nothing.
  void Play(const BulletData& shot, int expID, int element = 0, const Fighter* target = nullptr) const;
  static void Finish(BulletData& shot);

  const FlightPlan plan;
  const FlightColumns columns;

 private:
  Step::Way Walk(BulletData& shot, const Vector3& end);
  bool Reflect(BulletData& shot, const Fighter& fighter, const Vector3& normal);
  int GetElement(const BulletData& shot) const { return plan.hasElement ? shot.skillBlessType : 0; }
};

// Base of a kind of shot: holds its row and its plan. The kind overrides what else differs, and is listed as
// BulletFlies::RowOf<...>().
template <class C, FlightPlan Plan = FlightPlan{}, class Frame = BulletFlight>
struct FlightOf : Frame {
  using Conf = C;
  FlightOf(Bullet& owner, const C& itsConf) : Frame(owner, Plan, itsConf), conf(itsConf) {}
  const C& conf;
};

template <class Conf>
FlightColumns::FlightColumns(const Conf& conf, const FlightPlan& plan)
    : hit(ColumnsOf<HitColumns>(conf)), hitBuffs(ColumnsOf<HitBuffColumns>(conf)) {
#define TAKE(Block, column) \
  if (const auto* block = ColumnsOf<Block>(conf)) column = block->column;
  TAKE(SpeedColumn, speed)
  TAKE(FlyTimeColumn, totalTime)
  TAKE(CollideIntervalColumn, collideInterval)
  TAKE(CollideTimelineColumn, collideExpID)
  TAKE(CollideUnitColumn, collideUnitTypes)
  TAKE(CrossColumn, isOpenCross)
  TAKE(ReflectSwitchColumn, isOpenReflect)
  TAKE(ReflectUnitColumn, reflectUnitTypes)
  TAKE(CatchColumn, catchDistance)
  TAKE(FinishTimelineColumn, finishExpID)
  TAKE(HitEndColumn, isFinishExpNotPlayByCollide)
#undef TAKE
  isReturning = ColumnsOf<CatchColumn>(conf);
  collideInterval = std::max(collideInterval, FightDefs::CollideInterval);
  const auto create = plan.hasMultiEffects ? FightEffectManager::CreateMultiEffects : FightEffectManager::CreateEffects;
  if (const auto* effects = ColumnsOf<CollideEffectColumn>(conf)) collideEffects = create(effects->collideEffectConfs);
  if (const auto* effects = ColumnsOf<FinishEffectColumn>(conf)) finishEffects = create(effects->finishEffectConfs);
}

}  // namespace Mordane
