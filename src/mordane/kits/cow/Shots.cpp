#include "mordane/bullets/BulletFlight.h"
#include "mordane/effects/EffectFrame.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/kits/cow/Events.h"
#include "mordane/math/Ratio.h"
#include "mordane/presentation/TimelineManager.h"

// The shields that the Cow throws.
namespace Mordane {

// A thrown shield passes through all that it hits. A long-lived one flies on until the Cow calls it back, and waits
// where something blocks it. Of those, no more can fly than flyShieldBulletMaxCount of
// MDynamicBuffResultConfHeroCowBase says, and none without that buff. A shield may also turn like a wheel, with effects
// of its own.
struct BulletFlyConfHeroCowFlyShield
    : BulletFlyConfOf<1201, FlyColumns, CollideColumns, CatchColumn, ReflectUnitColumn> {
  bool isOpenLongLive = false;
  bool isOpenWheel = false;
  TimelineID wheelExpID;
  int wheelInterval = 0;  // milliseconds
  List<Ref<FightEffectConf>> wheelEffectConfs;
  TimelineID destroyExpID;
  TimelineID reflectExpID;  // not played
  const char* FindMistake() const override {
    // Only a long-lived shield comes back. Any other may stand still.
    if (isOpenLongLive) return speed > 0 ? nullptr : "has no speed, so it never comes back";
    return totalTime > 0 ? nullptr : ConfOf::FindMistake();
  }
};
DESCRIBE(BulletFlyConfHeroCowFlyShield, isOpenLongLive, isOpenWheel, wheelExpID, wheelInterval, wheelEffectConfs,
         destroyExpID, reflectExpID)
struct BulletFlyHeroCowFlyShield final
    : FlightOf<BulletFlyConfHeroCowFlyShield, {.isBlockToldFirst = true, .hasMultiEffects = true}> {
  using FlightOf::FlightOf;
  const FightEffectList wheelEffects = FightEffectManager::CreateMultiEffects(conf.wheelEffectConfs);

  struct Shield {
    bool isCounted = false;  // counts towards the Cow's maximum
    bool isCalledBack = false;
    bool isWheel = false;
    int64_t wheelTime = 0;  // milliseconds since the last effects of the wheel
  };

  bool Launch(BulletData& shield, const BulletParams&) override {
    const auto answer = shield.Raise(FightEventArgsHeroCowBulletFlyShieldCorrect());
    shield.speed *= std::max(0.0f, 1 + answer.extraSpeedRatio);
    shield.totalTime = std::max(0, RaisedBy(shield.totalTime, answer.extraTimeRatio));
    shield.isOpenReflect = true;
    Shield& own = shield.State<Shield>(this);
    own.isWheel = conf.isOpenWheel || answer.isOpenWheel;
    if (shield.isStop || (conf.isOpenLongLive && !StartLongLive(shield, own))) return false;
    if (own.isWheel && conf.wheelExpID != 0)
      shield.Play(this, conf.wheelExpID,
                  TimelineData::Create(shield.casterSnapshot.gid, shield.position, shield.GetForward()));
    return true;
  }
  bool StartLongLive(BulletData& shield, Shield& own) {
    Fighter* caster = shield.GetCaster();
    if (!caster || caster->attrComponent->GetAttr(AttrType::HeroCowBulletFlyShieldCount) >=
                       caster->attrComponent->GetAttr(AttrType::HeroCowBulletFlyShieldMaxCount))
      return false;
    shield.totalTime = std::numeric_limits<int>::max();
    shield.On(this, *caster, [&shield](FightEventArgsAfterDeadOrLeaveBattle&) { BulletManager::Stop(shield); });
    shield.On(this, *caster, [&own](FightEventArgsHeroCowBulletFlyShieldReturn&) { own.isCalledBack = true; });
    own.isCounted = true;
    AttrManager::ModifyAttr(*caster, AttrType::HeroCowBulletFlyShieldCount, 1);
    if (!shield.isStop) Raise<FightEventArgsHeroCowBulletFlyShieldFlyStart>(*caster);
    return true;
  }

  void OnNormalFlyEnd(BulletData& shield) override {
    if (!conf.isOpenLongLive) Finish(shield);
  }
  void OnUpdate(BulletData& shield, int deltaTime) override {
    Shield& own = shield.State<Shield>(this);
    shield.isReturn = own.isCalledBack;  // a shield that its own hit calls back first ends its step
    FlightOf::OnUpdate(shield, deltaTime);
    if (!own.isWheel || (own.wheelTime += deltaTime) < conf.wheelInterval) return;
    own.wheelTime -= conf.wheelInterval;
    FightEffectManager::TriggerEffects(wheelEffects, GetEffectParams(shield));
  }
  void OnUpdateExpression(BulletData& shield, const Vector3& position, const Vector3& forward) override {
    TimelineManager::PlaceTimelineEffect(shield.GetTimeline(this), position, forward);
  }
  void OnEnd(BulletData& shield, bool) override {
    Fighter* caster = shield.GetCaster();
    if (std::exchange(shield.State<Shield>(this).isCounted, false) && caster) {
      AttrManager::ModifyAttr(*caster, AttrType::HeroCowBulletFlyShieldCount, -1);
      Raise<FightEventArgsHeroCowBulletFlyShieldFlyStop>(*caster);
    }
    Play(shield, conf.destroyExpID);
  }
};

// Calls back all long-lived shields.
using FightEffectHeroCowBulletFlyShieldReturn =
    NoticeEffect<Named<FightEffectConfOf<1201>, "FightEffectConfHeroCowBulletFlyShieldReturn">,
                 FightEventArgsHeroCowBulletFlyShieldReturn>;

extern const Rows CowShots = {
    BulletFlies::RowOf<BulletFlyHeroCowFlyShield>(),
    FightEffects::RowOf<FightEffectHeroCowBulletFlyShieldReturn>(),
};

}  // namespace Mordane
