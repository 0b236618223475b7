#include "bullets/BulletFlight.h"
#include "fight/AttrManager.h"

// Shots of the blessing of frost.
namespace Mordane {

// Follows its target on the way out, and comes back.
struct BulletFlyConfBlessFrozenIceBlade : BulletFlyConfOf<5050, FlyColumns, CollideColumns> {
  float turnAngle = 0;  // degrees a second
  float catchDistance = 0;
  int finishExpID = 0;
  bool isOpenCross = false;
};
DESCRIBE(BulletFlyConfBlessFrozenIceBlade, turnAngle, catchDistance, finishExpID, isOpenCross)
struct BulletFlyBlessFrozenIceBlade final : FlightOf<BulletFlyConfBlessFrozenIceBlade> {
  using FlightOf::FlightOf;
  bool Launch(BulletData& shot, const BulletParams& params) override {
    shot.State<int>(this) = params.targetGID;
    return true;
  }
  void OnMoved(BulletData& shot, int ms) override {
    const Character* target = Battle::GetInstance().GetCharacter(shot.State<int>(this));
    if (!target || AttrManager::IsDead(*target) || target->attrComponent->GetAttr(AttrType::NoCollide) > 0) return;
    TurnTowards(shot, target->GetPosition(), conf.turnAngle, ms);
  }
};

struct BulletFlyConfBlessFrozenIcePick : ForwardFlyConf<5051, ReflectColumns> {
  bool isFinishExpNotPlayByCollide = false;
  bool isOpenCross = false;
};
DESCRIBE(BulletFlyConfBlessFrozenIcePick, isFinishExpNotPlayByCollide, isOpenCross)
struct BulletFlyBlessFrozenIcePick final
    : FlightOf<BulletFlyConfBlessFrozenIcePick, {.isBlockToldFirst = true, .hasMultiEffects = true}> {
  using FlightOf::FlightOf;
  bool Launch(BulletData& shot, const BulletParams&) override {
    const auto answer = shot.Raise(FightEventArgsBlessFrozenBulletIcePickCorrect());
    shot.isOpenCross |= answer.isOpenCross;
    shot.isOpenReflect |= answer.isOpenReflect;
    return true;
  }
};

// Bounces from target to target, and never twice in a row to the same.
struct BulletFlyConfBlessFrozenIceBallForward : BulletFlyConfOf<5052, FlyColumns> {
  int collideExpID = 0;
  int64_t collideUnitTypes = 0;
  List<Ref<FightEffectConf>> collideEffectConfs;
  Ref<FightTargetFilterConf> bounceFilterConf;
  int bounceTotalCount = 0;  // hits
};
DESCRIBE(BulletFlyConfBlessFrozenIceBallForward, collideExpID, collideUnitTypes, collideEffectConfs, bounceFilterConf,
         bounceTotalCount)
struct BulletFlyBlessFrozenIceBallForward final
    : FlightOf<BulletFlyConfBlessFrozenIceBallForward, {.hasMultiEffects = true}> {
  using FlightOf::FlightOf;
  struct Bounces {
    int left = 0, target = 0;
  };
  bool Launch(BulletData& ball, const BulletParams&) override {
    const auto answer = ball.Raise(FightEventArgsBlessFrozenBulletIceBallForwardCorrect());
    ball.State<Bounces>(this).left = conf.bounceTotalCount + answer.bounceExtraCount;
    ball.expressionSacleRatio = 1 + answer.radiusExtraRatio;
    ball.radius *= ball.expressionSacleRatio;
    return true;
  }
  void OnNormalFlyCollideEntity(BulletData& ball, Character& entity) override {
    if (!IsEnemy(ball, entity, conf.collideUnitTypes)) return;
    ball.ignoreTargetGID = entity.CharacterID;
    Hit(ball, entity);
    if (ball.isStop) return;
    Bounces& bounces = ball.State<Bounces>(this);
    const Character* next =
        --bounces.left > 0 && conf.bounceFilterConf
            ? FightTargetManager::GetFilterTarget(Battle::GetInstance(), *conf.bounceFilterConf,
                                                  ball.casterSnapshot.gid, ball.casterSnapshot.campType, ball.position,
                                                  [&](Character& other) { return &other != &entity; })
            : nullptr;
    if (!next) return Finish(ball);
    bounces.target = next->CharacterID;
    TurnTo(ball, next->GetPosition());
    StartLeg(ball, ball.totalTime);
  }
  void OnMoved(BulletData& ball, int) override {
    const Character* target = Battle::GetInstance().GetCharacter(ball.State<Bounces>(this).target);
    if (target && IsEnemy(ball, *target, conf.collideUnitTypes)) TurnTo(ball, target->GetPosition());
  }
};

extern const Rows FrozenShots = {
    BulletFlies::RowOf<BulletFlyBlessFrozenIceBlade>(),
    BulletFlies::RowOf<BulletFlyBlessFrozenIcePick>(),
    BulletFlies::RowOf<BulletFlyBlessFrozenIceBallForward>(),
};

}  // namespace Mordane
