#include "bullets/BulletFlight.h"
#include "fight/FightUtility.h"
#include "resources/ResourceManager.h"

// Shots that fly a curve to a place on the ground, and act only there.
namespace Mordane {

struct LandingColumns : FinishColumns {
  Ref<FightCurveInfo> curve;
};
DESCRIBE(LandingColumns, curve)
struct WarnedLandingColumns : LandingColumns {
  std::string warningExpID;  // asset path of what is shown there meanwhile
};
DESCRIBE(WarnedLandingColumns, warningExpID)

namespace {

struct Arc {
  Vector3 start, end, forward;
  float scale = 1;
  int curveTime = 0;
  Ref<Resource> warning;
};

template <class Conf, FlightPlan Plan, bool HasFixedSpeed = false>
struct ArcFlight final : FlightOf<Conf, Plan> {
  using FlightOf<Conf, Plan>::FlightOf, FlightOf<Conf, Plan>::conf;
  bool Launch(BulletData& shot, const BulletParams& params) override {
    if (!conf.curve) return false;
    Arc& arc = shot.State<Arc>(this);
    arc.start = shot.position;
    arc.end = FightUtility::GetGroundPos(params.targetPosition);
    arc.forward = FightMathUtils::Normalized2D(params.targetPosition - arc.start, Forward);
    arc.scale = FightMathUtils::Distance2D(arc.start, arc.end);
    arc.curveTime = shot.totalTime = conf.curve->totalTime;
    if constexpr (HasFixedSpeed) {
      arc.scale = conf.curve->distance == 0 ? 0 : arc.scale / conf.curve->distance;
      shot.totalTime = Truncated(arc.scale * static_cast<float>(arc.curveTime));
    }
    shot.SetForward(arc.forward);
    if constexpr (requires { conf.warningExpID; })
      if (!conf.warningExpID.empty()) {
        arc.warning = &ResourceManager::GetResource(conf.warningExpID);
        arc.warning->GetRootObject().SetPosition(arc.end);
        arc.warning->GetRootObject().SetForward(arc.forward);
      }
    return true;
  }
  void OnUpdate(Battle&, BulletData& shot, int deltaTime) override {
    const Arc& arc = shot.State<Arc>(this);
    this->Advance(shot, deltaTime);
    if (shot.totalTime > 0) {
      const float part = static_cast<float>(shot.flyTime) / static_cast<float>(shot.totalTime);
      const int time = static_cast<int>(int64_t{shot.flyTime} * arc.curveTime / shot.totalTime);
      Vector3 offset = arc.scale * FightUtility::EvaluateFightCurve(*conf.curve, time);
      if (!HasFixedSpeed && arc.scale != 0) offset.y /= arc.scale;
      const Vector3 old = shot.position;
      shot.position = arc.start + FightMathUtils::Rotate2D(offset, Forward, arc.forward);
      shot.position.y += (arc.end.y - arc.start.y) * part;
      shot.SetForward(FightMathUtils::Normalized(shot.position - old, shot.GetForward(), 0.0001f));
    }
    if (shot.flyTime < shot.totalTime) return;
    shot.SetForward(arc.forward);
    this->Finish(shot);
  }
  bool OnCheckRebound(Battle&, BulletData&, BulletData&) override { return false; }
  void OnEnd(BulletData& shot, bool) override {
    if (Resource* warning = std::exchange(shot.State<Arc>(this).warning, {}).Get())
      ResourceManager::RecycleResource(warning);
  }
};

constexpr FlightPlan HeroArc{.shots = FlightPlan::None};
constexpr FlightPlan MonsterArc{.shots = FlightPlan::None, .isQuiet = true, .hasElement = false, .isAnonymous = true};

}  // namespace

using BulletFlyConfHeroTargetFixedTime =
    Named<BulletFlyConfOf<700, LandingColumns>, "BulletFlyConfHeroTargetFixedTime">;
using BulletFlyConfSoldierTargetFixedTime =
    Named<BulletFlyConfOf<400, LandingColumns>, "BulletFlyConfSoldierTargetFixedTime">;
using BulletFlyConfMonsterTargetFixedTime =
    Named<BulletFlyConfOf<100, WarnedLandingColumns>, "BulletFlyConfMonsterTargetFixedTime">;
using BulletFlyConfMonsterTargetFixedSpeed =
    Named<BulletFlyConfOf<101, WarnedLandingColumns>, "BulletFlyConfMonsterTargetFixedSpeed">;

extern const Rows CurveFlights = {
    BulletFlies::RowOf<ArcFlight<BulletFlyConfHeroTargetFixedTime, HeroArc>>(),
    BulletFlies::RowOf<ArcFlight<BulletFlyConfSoldierTargetFixedTime, HeroArc>>(),
    BulletFlies::RowOf<ArcFlight<BulletFlyConfMonsterTargetFixedTime, MonsterArc>>(),
    BulletFlies::RowOf<ArcFlight<BulletFlyConfMonsterTargetFixedSpeed, MonsterArc, true>>(),
};

}  // namespace Mordane
