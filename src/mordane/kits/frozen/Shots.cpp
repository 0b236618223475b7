#include "mordane/bullets/BouncingFlight.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/kits/frozen/Events.h"

// Shots of the blessing of frost.
namespace Mordane {

// Follows its target on the way out, and comes back.
struct BulletFlyConfBlessFrozenIceBlade
    : BulletFlyConfOf<5050, FlyColumns, CollideColumns, CatchColumn, FinishTimelineColumn, CrossColumn> {
  float turnAngle = 0;  // degrees a second
};
DESCRIBE(BulletFlyConfBlessFrozenIceBlade, turnAngle)
struct BulletFlyBlessFrozenIceBlade final : FlightOf<BulletFlyConfBlessFrozenIceBlade> {
  using FlightOf::FlightOf;
  bool Launch(BulletData& shot, const BulletParams& params) override {
    shot.State<int>(this) = params.targetGID;
    return true;
  }
  void OnMoved(BulletData& shot, int ms) override {
    const Fighter* target = Battle::GetInstance().GetCharacter(shot.State<int>(this));
    if (!target || AttrManager::IsDead(*target) || target->attrComponent->GetAttr(AttrType::NoCollide) > 0) return;
    TurnTowards(shot, target->GetPosition(), conf.turnAngle, ms);
  }
};

// Flies straight on. The caster's buffs may let it pass through fighters or bounce off them.
struct BulletFlyConfBlessFrozenIcePick : ForwardFlyConf<5051, ReflectColumns, HitEndColumn, CrossColumn> {};
DESCRIBE(BulletFlyConfBlessFrozenIcePick)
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

// Bounces off each fighter that it hits.
struct BulletFlyConfBlessFrozenIceBallForward : BulletFlyConfOf<5052, FlyColumns, BounceColumns> {
  int bounceTotalCount = 0;  // hits; below 1: one
};
DESCRIBE(BulletFlyConfBlessFrozenIceBallForward, bounceTotalCount)
struct BulletFlyBlessFrozenIceBallForward final
    : FlightOf<BulletFlyConfBlessFrozenIceBallForward, {.hasMultiEffects = true}, BouncingFlight> {
  using FlightOf::FlightOf;
  bool Launch(BulletData& ball, const BulletParams&) override {
    const auto answer = ball.Raise(FightEventArgsBlessFrozenBulletIceBallForwardCorrect());
    SetHitCount(ball, int64_t{conf.bounceTotalCount} + answer.bounceExtraCount);
    ball.expressionScaleRatio = 1 + answer.radiusExtraRatio;
    ball.radius *= ball.expressionScaleRatio;
    return true;
  }
};

extern const Rows FrozenShots = {
    BulletFlies::RowOf<BulletFlyBlessFrozenIceBlade>(),
    BulletFlies::RowOf<BulletFlyBlessFrozenIcePick>(),
    BulletFlies::RowOf<BulletFlyBlessFrozenIceBallForward>(),
};

}  // namespace Mordane
