#include "mordane/buffs/BuffFrame.h"
#include "mordane/fight/battle/Budget.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"
#include "mordane/kits/frozen/Events.h"
#include "mordane/math/FightMathUtils.h"
#include "mordane/presentation/TimelineManager.h"

// The balls of the blessing of frost. Effects give them to the hero, and they circle around it at even distances. A
// ball casts a skill at all enemies that it touches in one tick, and then it is gone.
namespace Mordane {

// Keeps the balls that a FightEffectConfBlessFrozenFrozenBallCast gives. They circle around the hero. One that touches
// enemies casts a skill at each of them, and is gone.
struct MDynamicBuffResultConfBlessFrozenBase : MDynamicBuffResultConfOf<50500> {
  float frozenBallSurroundRadius = 0;  // from the hero
  TimelineID frozenBallExpID;
  float frozenBallRadius = 0;
  float frozenBallTurnAngle = 0;           // degrees a second
  int frozenBallTotalTime = 0;             // milliseconds
  int frozenBallCollideInterval = 0;       // changes nothing: no ball lives to hit again
  int64_t frozenBallCollideUnitTypes = 0;  // 0: any
  SkillID frozenBallSkillID;
  int frozenBallCount = 0;  // at most
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenBase, frozenBallSurroundRadius, frozenBallExpID, frozenBallRadius,
         frozenBallTurnAngle, frozenBallTotalTime, frozenBallCollideInterval, frozenBallCollideUnitTypes,
         frozenBallSkillID, frozenBallCount)
struct MDynamicBuffResultBlessFrozenBase final : BuffResultOf<MDynamicBuffResultConfBlessFrozenBase> {
  using BuffResultOf::BuffResultOf;
  struct Ball {
    int slot;      // of its timeline
    float radius;  // fixed when the ball comes
    int64_t flyTime = 0;
    bool hasHit = false;
  };
  struct Orbit {
    std::vector<Ball> balls;
    int lastSlot = 0;
    float angle = 0;  // of the first ball
    float turnAngle = 0, radiusRatio = 1;
    int maxCount = 0;
    int GetCount() const { return static_cast<int>(balls.size()); }
  };

  void Apply(BuffData& buff) override {
    Orbit& orbit = buff.State<Orbit>(this);
    RecorrectFrozenBase(buff, orbit);
    buff.On(this, buff.carrier,
            [this, &buff, &orbit](FightEventArgsBlessFrozenBaseCorrectRefresh&) { RecorrectFrozenBase(buff, orbit); });
    buff.On(this, buff.carrier, [this, &buff, &orbit](FightEventArgsBlessFrozenFrozenBallCast& args) {
      for (int left = LimitedCount(args.ballCount); left > 0 && orbit.GetCount() < orbit.maxCount; --left)
        AddFrozenBall(buff, orbit);
    });
  }

  // Balls above a lowered maximum stay.
  void RecorrectFrozenBase(BuffData& buff, Orbit& orbit) const {
    const auto answer = Ask<FightEventArgsBlessFrozenBaseCorrect>(buff.carrier);
    orbit.radiusRatio = std::max(0.0001f, 1 + answer.extraFrozenBallRadiusRatio);
    orbit.turnAngle = conf.frozenBallTurnAngle * (1 + answer.extraFrozenBallSpeedRatio);
    orbit.maxCount = Limited(int64_t{conf.frozenBallCount} + answer.extraFrozenBallMaxCount, MaxCountAtOnce);
  }
  void AddFrozenBall(BuffData& buff, Orbit& orbit) const {
    orbit.balls.push_back({++orbit.lastSlot, orbit.radiusRatio * conf.frozenBallRadius});
    TimelineData& picture = CreateTimelineData(buff);
    picture.EffectScale = {orbit.radiusRatio, orbit.radiusRatio, orbit.radiusRatio};
    buff.Play(this, conf.frozenBallExpID, picture, {}, {.slot = orbit.lastSlot, .isPersistent = true});
    Place(buff, orbit, orbit.balls.size() - 1, orbit.balls.size());
    buff.EachTick(this, [this, &buff, &orbit] { Update(buff, orbit); });
  }

  void Update(BuffData& buff, Orbit& orbit) const {
    const int ms = FightBattleManager::GetDeltaTime();
    orbit.angle = FightMathUtils::AngleNormalize(orbit.angle + orbit.turnAngle * static_cast<float>(ms) * 0.001f);
    // Only the balls that are there now: a hit may bring new ones, which first move in the next tick.
    for (size_t i = 0, count = orbit.balls.size(); i < count; ++i) {
      orbit.balls[i].flyTime += ms;
      if (Strike(buff, Place(buff, orbit, i, count), orbit.balls[i].radius)) orbit.balls[i].hasHit = true;
      if (buff.isStop) return;
    }
    for (size_t i = orbit.balls.size(); i-- > 0;) {
      const Ball ball = orbit.balls[i];
      if (!ball.hasHit && ball.flyTime < conf.frozenBallTotalTime) continue;
      orbit.balls.erase(orbit.balls.begin() + static_cast<ptrdiff_t>(i));
      buff.StopTimeline(this, ball.slot);
    }
    if (orbit.balls.empty()) buff.StopEachTick(this);
  }
  // Returns where a ball is on the circle if there are `count` of them. Moves its timeline there, facing along the
  // circle.
  Vector3 Place(const BuffData& buff, const Orbit& orbit, size_t index, size_t count) const {
    const Vector3 outwards =
        FightMathUtils::Rotate2D({0, 0, 1}, static_cast<float>(index) * 360 / static_cast<float>(count) + orbit.angle);
    const Vector3 position = buff.carrier.GetPosition() + outwards * conf.frozenBallSurroundRadius;
    TimelineManager::PlaceTimelineEffect(buff.GetTimeline(this, orbit.balls[index].slot), position,
                                         FightMathUtils::Rotate2D(outwards, 90));
    return position;
  }
  // Returns true if the ball touched an enemy, even if the cast was refused.
  bool Strike(const BuffData& buff, Vector3 position, float radius) const {
    Fighter& hero = buff.carrier;
    const Targets enemies = EnemiesOf(hero, conf.frozenBallCollideUnitTypes);
    bool hasHit = false;
    for (const FightCollideInfo& info : SweepEnemies(hero.attrComponent->GetCampType(), {position, position, radius})) {
      const Fighter& enemy = *info.entity;
      if (buff.isStop || !enemy.IsInBattle() || !enemies.IncludeSolid(enemy)) continue;
      hasHit = true;
      SkillManager::CastHandsOffSkill(hero, conf.frozenBallSkillID, position, {-1, 0, 0}, enemy.GetPosition(),
                                      enemy.CharacterID);
    }
    return hasHit;
  }
};

// Lets more balls circle, and faster. Only those that come from now on are larger.
struct MDynamicBuffResultConfBlessFrozenBaseCorrect : MDynamicBuffResultConfOf<50509> {
  CORRECTS(FightEventArgsBlessFrozenBaseCorrect, extraFrozenBallRadiusRatio, extraFrozenBallSpeedRatio,
           extraFrozenBallMaxCount)
  using Refresh = FightEventArgsBlessFrozenBaseCorrectRefresh;
};
DESCRIBE(MDynamicBuffResultConfBlessFrozenBaseCorrect, extraFrozenBallRadiusRatio, extraFrozenBallSpeedRatio,
         extraFrozenBallMaxCount)

extern const Rows FrozenBalls = {
    MDynamicBuffResults::RowOf<MDynamicBuffResultBlessFrozenBase>(),
    MDynamicBuffResults::RowOf<Correction<MDynamicBuffResultConfBlessFrozenBaseCorrect>>(),
};

}  // namespace Mordane
