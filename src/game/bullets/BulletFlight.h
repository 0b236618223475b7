#pragma once
#include "fight/records/Bullet.h"
#include "fight/records/FightEffect.h"
#include "fight/records/FightTarget.h"
#include "math/FightMathUtils.h"

namespace Mordane {

// Columns that the rows of many flights share. A shot does by itself what its row has columns for, whether they stand
// in one of these blocks or, where a kind has only some of a block, under the same names beside them.
struct FlyColumns {
  float speed = 0;    // a second
  int totalTime = 0;  // milliseconds until its way ends
};
DESCRIBE(FlyColumns, speed, totalTime)

struct CollideColumns {
  int collideInterval = 0;       // milliseconds until it may hit the same fighter again, at least 150
  int collideExpID = 0;          // timeline of a hit
  int64_t collideUnitTypes = 0;  // whom it hits; 0: everyone
  List<Ref<FightEffectConf>> collideEffectConfs;
};
DESCRIBE(CollideColumns, collideInterval, collideExpID, collideUnitTypes, collideEffectConfs)

// A hit that hurts by itself, not through effects.
struct HitColumns {
  Ref<DamageConf> collideDamageConf;
  Ref<DamageExpressionConf> collideDamageExpressionConf;
};
DESCRIBE(HitColumns, collideDamageConf, collideDamageExpressionConf)
struct HitBuffColumns {
  int collideBuffProbability = 0;  // of the buffs for those it hurts, in ten-thousandths; 0: always
  List<int> collideDamageBuffIDs;
};
DESCRIBE(HitBuffColumns, collideBuffProbability, collideDamageBuffIDs)

struct FinishColumns {
  int finishExpID = 0;
  List<Ref<FightEffectConf>> finishEffectConfs;
};
DESCRIBE(FinishColumns, finishExpID, finishEffectConfs)

struct ReflectColumns {
  bool isOpenReflect = false;
  int reflectExpID = 0;
  int64_t reflectUnitTypes = 0;
};
DESCRIBE(ReflectColumns, isOpenReflect, reflectExpID, reflectUnitTypes)

template <int Kind, class... More>
using ForwardFlyConf = BulletFlyConfOf<Kind, FlyColumns, CollideColumns, FinishColumns, More...>;

// In what a kind of shot differs from the usual shot of a hero.
struct FlightPlan {
  // The enemy shots that it meets on its way: those that it may strike, those that may strike it, or none.
  enum Shots : uint8_t { Strikable, Striking, None };
  Shots shots = Strikable;
  bool isQuiet = false;           // the buffs of its caster hear nothing of it
  bool isBlockToldFirst = false;  // to them, before the end that it brings
  bool hasElement = true;         // its hits and its end show the element of its skill
  bool isEndPlain = false;        // only its hits do
  bool isAnonymous = false;       // timelines know the caster only if they have a target
  bool isHitShownLast = false;    // the timeline of a hit plays after its damage
  bool hasMultiEffects = false;   // refuses effects that wrap a skill, a buff or a shot
};

// What the steps below read of a row. A kind without such a column has the value that stands here.
struct FlightColumns {
  float speed = 0;
  int totalTime = 0, collideInterval = 0, collideExpID = 0, finishExpID = 0;
  int64_t collideUnitTypes = 0, reflectUnitTypes = 0;
  bool isOpenCross = true, isOpenReflect = false, isFinishExpNotPlayByCollide = false;
  bool isReturning = false;  // comes back to its caster: a kind with the column catchDistance
  float catchDistance = 0;   // between the edges of the two when the caster catches it
  FightEffectList collideEffects, finishEffects;
  const HitColumns* hit;  // or none
  const HitBuffColumns* hitBuffs;

  template <class Conf>
  FlightColumns(const Conf& conf, const FlightPlan& plan);
};

// A shot that flies straight on, hits whom it meets and ends, or comes back to its caster. A kind of shot derives from
// FlightOf and overrides what differs; what else it must remember of a shot it keeps in shot.State<T>(this).
//
// A hit, an event or a script may end the shot. The steps look after each of them and then call no more hooks; a hook
// that does several such things looks at isStop in between.
class BulletFlight : public BulletFlyBase {
 public:
  template <class Conf>
  BulletFlight(Bullet& owner, const FlightPlan& itsPlan, const Conf& conf)
      : BulletFlyBase(owner), plan(itsPlan), columns(conf, itsPlan) {}

  bool OnStart(Battle& battle, BulletData& shot, const BulletParams& params) final;
  void OnStop(Battle& battle, BulletData& shot, bool isFinish) final;
  void OnUpdate(Battle& battle, BulletData& shot, int deltaTime) override;
  bool OnCheckRebound(Battle& battle, BulletData& shot, BulletData& other) override;

 protected:
  // How far a shot came in one step.
  struct Step {
    enum Way : uint8_t { Free, Blocked, Reflected, Left };  // Left: it has ended, or turned back
    Way way = Free;
    Vector3 end;   // where it would be if nothing were in its way; it stands where it was stopped
    int time = 0;  // milliseconds
  };

  // Hooks in the order of a flight.

  // The shot is placed and has its columns, but no look yet. Corrects it, or refuses it with false.
  virtual bool Launch(BulletData&, const BulletParams&) { return true; }
  // It meets a fighter on its way out.
  virtual void OnNormalFlyCollideEntity(BulletData& shot, Character& entity);
  // It has hit the target of `params`: the damage and the effects of its row.
  virtual void TakeCollideDamage(BulletData& shot, FightEffectParams& params);
  // Whether someone who reflects shots may do so now; then it is noted.
  virtual bool OnReflectEntity(BulletData& shot, const Character& entity);
  // One step of the way out is done, and the shot still flies.
  virtual void Settle(BulletData& shot, const Step& step);
  // It has moved without hindrance: it may turn.
  virtual void OnMoved(BulletData&, int /*ms*/) {}
  // The way out ends: by time, a block, or a hit or strike of a shot that doesn't cross.
  virtual void OnNormalFlyEnd(BulletData& shot);
  // It has finished, and that is shown; its effects and the news follow.
  virtual void OnFinish(BulletData&) {}
  // After all that an end shows and tells.
  virtual void OnEnd(BulletData&, bool /*isFinish*/) {}

  // Steps for the hooks.

  void UpdateNormalFly(BulletData& shot, int deltaTime);
  void UpdateReturnFly(BulletData& shot, int deltaTime);
  // Lets time pass on the present leg; the milliseconds that were left of it, at most `deltaTime`.
  static int Advance(BulletData& shot, int deltaTime);
  static void StartLeg(BulletData& shot, int totalTime);
  static void TurnTo(BulletData& shot, const Vector3& point);  // on the ground; it flies on when it is there
  // Turns towards a point for so long, at so many degrees a second.
  static void TurnTowards(BulletData& shot, const Vector3& point, float turnAngle, int ms);
  // Hits a fighter, if it may be hit now. True when it was, and the shot flies on as before.
  bool Collide(BulletData& shot, Character& entity);
  void Hit(BulletData& shot, Character& entity);  // whenever and whoever it is; it may end the shot
  // Hurts a fighter by the row's HitColumns and raises the Damage event; none when it was not hit.
  std::optional<DamageResult> Damage(BulletData& shot, Character& entity, int extraDamageRatio = 0) const;
  static bool IsEnemy(const BulletData& shot, const Character& entity, int64_t unitTypes);
  // The distance at which the caster catches it.
  float GetReach(const BulletData& shot, const Character& caster) const;
  static FightEffectParams GetEffectParams(const BulletData& shot);
  // Plays a timeline at the shot, or from it to a target; nothing for 0.
  void Play(const BulletData& shot, int expID, int element = 0, const Character* target = nullptr) const;
  static void Finish(BulletData& shot) { BulletManager::Finish(Battle::GetInstance(), shot); }

  const FlightPlan plan;
  const FlightColumns columns;

 private:
  Step::Way Walk(BulletData& shot, const Vector3& end);
  bool Reflect(BulletData& shot, const Character& entity, const Vector3& normal);
  int GetElement(const BulletData& shot) const { return plan.hasElement ? shot.skillBlessType : 0; }
};

// A kind of shot: its row, its plan, and by overrides what else differs. Row: BulletFlies::RowOf<...>().
template <class C, FlightPlan Plan = FlightPlan{}, class Frame = BulletFlight>
struct FlightOf : Frame {
  using Conf = C;
  FlightOf(Bullet& owner, const C& itsConf) : Frame(owner, Plan, itsConf), conf(itsConf) {}
  const C& conf;
};

template <class Conf>
FlightColumns::FlightColumns(const Conf& conf, const FlightPlan& plan)
    : hit(ColumnsOf<HitColumns>(conf)), hitBuffs(ColumnsOf<HitBuffColumns>(conf)) {
#define TAKE(column) \
  if constexpr (requires { conf.column; }) column = conf.column;
  TAKE(speed)
  TAKE(totalTime)
  TAKE(collideInterval)
  TAKE(collideExpID)
  TAKE(collideUnitTypes)
  TAKE(isOpenCross)
  TAKE(isOpenReflect)
  TAKE(reflectUnitTypes)
  TAKE(catchDistance)
  TAKE(finishExpID)
  TAKE(isFinishExpNotPlayByCollide)
#undef TAKE
  isReturning = requires { conf.catchDistance; };
  collideInterval = std::max(collideInterval, FightDefs::CollideInterval);
  const auto create = plan.hasMultiEffects ? FightEffectManager::CreateMultiEffects : FightEffectManager::CreateEffects;
  if constexpr (requires { conf.collideEffectConfs; }) collideEffects = create(conf.collideEffectConfs);
  if constexpr (requires { conf.finishEffectConfs; }) finishEffects = create(conf.finishEffectConfs);
}

}  // namespace Mordane
