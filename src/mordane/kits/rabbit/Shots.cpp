#include "mordane/bullets/BouncingFlight.h"
#include "mordane/bullets/CurveFlight.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/kits/rabbit/Events.h"
#include "mordane/math/Ratio.h"
#include "mordane/presentation/TimelineData.h"
#include "mordane/skills/Strike.h"

// The Rabbit shoots sweets that bounce, stars that seek, and bombs.
namespace Mordane {

// Flies straight until its first hit, then bounces.
struct BulletFlyConfHeroRabbitBounceBullet : BulletFlyConfOf<1101, FlyColumns, BounceColumns, FinishTimelineColumn> {
  int bounceCount = 0;
};
DESCRIBE(BulletFlyConfHeroRabbitBounceBullet, bounceCount)
struct BulletFlyHeroRabbitBounceBullet final
    : FlightOf<BulletFlyConfHeroRabbitBounceBullet, FlightPlan{}, BouncingFlight> {
  using FlightOf::FlightOf;
  bool Launch(BulletData& shot, const BulletParams&) override {
    const auto answer = shot.Raise(FightEventArgsHeroRabbitBounceBulletCorrect());
    SetHitCount(shot, int64_t{1} + conf.bounceCount + answer.extraBounceCount);
    return true;
  }
};

// Has a target from the start, and turns towards its targets at a limited speed. Bounces if its row or a buff allows
// it.
struct BulletFlyConfHeroRabbitStarKiller : BulletFlyConfOf<1102, FlyColumns, BounceColumns, FinishTimelineColumn> {
  float turnAngle = 0;  // degrees a second
  bool isOpenBounce = false;
  int bounceTotalCount = 0;
  List<Ref<FightEffectConf>> bounceEffectConfs;  // of all hits but the first
};
DESCRIBE(BulletFlyConfHeroRabbitStarKiller, turnAngle, isOpenBounce, bounceTotalCount, bounceEffectConfs)
struct BulletFlyHeroRabbitStarKiller final
    : FlightOf<BulletFlyConfHeroRabbitStarKiller, {.isBlockToldFirst = true}, BouncingFlight> {
  using FlightOf::FlightOf;
  const FightEffectList bounceEffects = FightEffectManager::CreateEffects(conf.bounceEffectConfs);
  struct Star {
    bool hasHit = false;
  };

  bool Launch(BulletData& shot, const BulletParams& params) override {
    const auto answer = shot.Raise(FightEventArgsHeroRabbitBulletStarKillerCorrect());
    const bool isBouncing = conf.isOpenBounce || answer.isOpenBounce;
    shot.isOpenCross = isBouncing;  // one that does not bounce also ends at a shot that it strikes
    SetHitCount(shot, isBouncing ? int64_t{1} + conf.bounceTotalCount + answer.extraBounceCount : 1);
    SetTarget(shot, params.targetGID);
    return true;
  }
  void TakeCollideDamage(BulletData& shot, FightEffectParams& params) override {
    const bool hasBounced = std::exchange(shot.State<Star>(this).hasHit, true);
    FightEffectManager::TriggerEffects(hasBounced ? bounceEffects : columns.collideEffects, params);
  }
  void OnMoved(BulletData& shot, int ms) override {
    if (const Fighter* target = GetTarget(shot); target && !AttrManager::IsDead(*target))
      TurnTowards(shot, target->GetPosition(), conf.turnAngle, ms);
  }
};

// Bursts where it lands.
struct BulletFlyConfHeroRabbitSweetBomb : BulletFlyConfOf<1103, CurveFlyColumns, StrikeColumns, FinishTimelineColumn> {
  TimelineID warningExpID;  // timeline at the landing place during the flight
};
DESCRIBE(BulletFlyConfHeroRabbitSweetBomb, warningExpID)
struct BulletFlyHeroRabbitSweetBomb final
    : FlightOf<BulletFlyConfHeroRabbitSweetBomb, {.shots = FlightPlan::None}, CurveFlight> {
  using FlightOf::FlightOf;
  struct Bomb {
    Vector3 extraRangeRatio;
    int extraSpeedRatio = 0;
  };

  bool Launch(BulletData& shot, const BulletParams& params) override {
    if (!CurveFlight::Launch(shot, params)) return false;
    const auto answer = shot.Raise(FightEventArgsHeroRabbitBulletSweetBombCorrect());
    Bomb& bomb = shot.State<Bomb>(this);
    bomb = {{answer.extraRangeRatio, 0, answer.extraRangeRatio}, answer.extraTimeRatio};
    TimelineData& warning = TimelineData::Create(shot.casterSnapshot.gid, GetArc(shot).end, GetArc(shot).forward);
    warning.EffectScale += bomb.extraRangeRatio;
    shot.Play(this, conf.warningExpID, warning);
    return true;
  }
  void OnUpdate(BulletData& shot, int deltaTime) override {
    CurveFlight::OnUpdate(shot, std::max(0, RaisedBy(deltaTime, shot.State<Bomb>(this).extraSpeedRatio)));
  }
  void OnFinish(BulletData& shot) override {
    CurveFlight::OnFinish(shot);
    FightEffectParams from = GetEffectParams(shot);
    from.extraRangeRatio = shot.State<Bomb>(this).extraRangeRatio;
    StrikeArea(conf, from);
  }
};

extern const Rows RabbitShots = {
    BulletFlies::RowOf<BulletFlyHeroRabbitBounceBullet>(),
    BulletFlies::RowOf<BulletFlyHeroRabbitStarKiller>(),
    BulletFlies::RowOf<BulletFlyHeroRabbitSweetBomb>(),
};

}  // namespace Mordane
