#include "mordane/bullets/BulletFlight.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/FightOutputManager.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/fight/records/Bullet.h"
#include "mordane/fight/records/BulletManager.h"
#include "mordane/kits/dog/Events.h"
#include "mordane/math/Ratio.h"
#include "mordane/resources/Resource.h"

// The axes of the Dog. An axe flies out and lies where its way ends. There the Dog picks it up, or it flies back by
// itself after a time. Buffs of the Dog may call it back at any moment.
namespace Mordane {

struct StayColumns : CatchColumn {
  TimelineID stayStartExpID;  // timeline where the axe comes to lie
  std::string stayExpID;      // its look while it lies; if empty, it keeps the one it has
  int stayTotalTime = 0;      // milliseconds until it flies back
};
DESCRIBE(StayColumns, stayStartExpID, stayExpID, stayTotalTime)

namespace {

struct Stay {
  bool isStay = false;
  int totalTime = 0;
};

template <class Conf>
class AxeFlight : public FlightOf<Conf> {
 public:
  using FlightOf<Conf>::FlightOf;
  using FlightOf<Conf>::bullet;
  using FlightOf<Conf>::conf;

  bool Launch(BulletData& axe, const BulletParams&) override {
    GetStay(axe).totalTime = conf.stayTotalTime;
    if (Fighter* caster = axe.GetCaster())
      axe.On(this, *caster, [this, &axe](FightEventArgsHeroDogBulletSpecialAttackReturn&) { Return(axe); });
    return true;
  }

  void OnUpdate(BulletData& axe, int deltaTime) override {
    if (GetStay(axe).isStay)
      UpdateStayFly(axe, deltaTime);
    else
      FlightOf<Conf>::OnUpdate(axe, deltaTime);
  }

  bool OnCheckRebound(BulletData& axe, BulletData& other) override {
    return !GetStay(axe).isStay && FlightOf<Conf>::OnCheckRebound(axe, other);
  }

 protected:
  Stay& GetStay(BulletData& axe) { return axe.State<Stay>(this); }

  // The axe comes to lie.
  void OnNormalFlyEnd(BulletData& axe) override {
    Stay& stay = GetStay(axe);
    stay.isStay = true;
    this->StartLeg(axe, stay.totalTime);
    OnStayStart(axe);
    if (!stay.isStay) return;
    this->Play(axe, conf.stayStartExpID);
    if (!conf.stayExpID.empty()) bullet.SetExpression(axe, conf.stayExpID, 0, false);
  }
  virtual void OnStayStart(BulletData&) {}
  virtual void OnStayUpdate(BulletData&) {}
  virtual void OnStayEnd(BulletData&) {}

  bool TryCatch(BulletData& axe) {
    Fighter* caster = axe.GetCaster();
    if (!caster || !FightMathUtils::IsWithin2D(axe.position, caster->GetPosition(), this->GetReach(axe, *caster)))
      return false;
    FightEventManager::InvokeEntityEvent(*caster, FightEventArgsHeroDogCatchAxe());
    this->Finish(axe);
    return true;
  }

 private:
  void UpdateStayFly(BulletData& axe, int deltaTime) {
    this->Advance(axe, deltaTime);
    OnStayUpdate(axe);
    if (!axe.GetCaster()) return BulletManager::Stop(axe);
    if (!TryCatch(axe) && axe.normalFlyTime >= axe.totalTime) Return(axe);
  }

  // Flies back, from wherever it is.
  void Return(BulletData& axe) {
    const bool wasLying = std::exchange(GetStay(axe).isStay, false);
    axe.isReturn = true;
    if (!wasLying) return;
    OnStayEnd(axe);
    if (!axe.isStop && !conf.stayExpID.empty()) bullet.SetDefaultExpression(axe);
  }
};

}  // namespace

// An axe from the Dog's stock, which gets it back however the flight ends. At the end of its way the axe may swing back
// to where it was thrown before it comes to lie.
struct BulletFlyConfHeroDogSpecialAttack : ForwardFlyConf<1050, StayColumns> {
  bool isOpenSwing = false;
};
DESCRIBE(BulletFlyConfHeroDogSpecialAttack, isOpenSwing)
struct BulletFlyHeroDogSpecialAttack final : AxeFlight<BulletFlyConfHeroDogSpecialAttack> {
  using AxeFlight::AxeFlight;

  struct Throw {
    bool isStart = false;  // an axe was taken from the Dog
    bool isOpenSwing = false, isSwing = false;
    bool isOpenReturnWhenEntityDead = false, hasKilled = false;  // hasKilled: by the latest hit
    Vector3 startPosition;
  };

  bool Launch(BulletData& axe, const BulletParams& params) override {
    Fighter* caster = axe.GetCaster();
    if (!caster || caster->attrComponent->GetAttr(AttrType::HeroDogAxeCount) < 1) return false;
    Throw& own = axe.State<Throw>(this);
    own.isStart = true;
    AttrManager::ModifyAttr(*caster, AttrType::HeroDogAxeCount, -1);

    const auto answer = axe.Raise(FightEventArgsHeroDogBulletSpecialAttackCorrect());
    own.isOpenSwing = conf.isOpenSwing || answer.isOpenSwing;
    own.isOpenReturnWhenEntityDead = answer.isOpenReturnWhenEntityDead;
    own.startPosition = axe.position;
    axe.speed *= 1 + answer.extraSpeedRatio;
    axe.totalTime = Truncated((1 + answer.extraTimeRatio) * static_cast<float>(axe.totalTime));
    AxeFlight::Launch(axe, params);
    const int ratio = axe.casterSnapshot.GetAttr(AttrType::SpecialAttackCDRatio);
    GetStay(axe).totalTime = std::max(1, RaisedBy(conf.stayTotalTime, ratio));
    return true;
  }

  void OnNormalFlyCollideEntity(BulletData& axe, Fighter& fighter) override {
    axe.State<Throw>(this).hasKilled = false;
    AxeFlight::OnNormalFlyCollideEntity(axe, fighter);
  }
  void TakeCollideDamage(BulletData& axe, FightEffectParams& params) override {
    if (axe.isReturn) return AxeFlight::TakeCollideDamage(axe, params);
    std::vector<DamageResult> results;
    params.damageResults = &results;
    AxeFlight::TakeCollideDamage(axe, params);
    Throw& own = axe.State<Throw>(this);
    own.hasKilled = own.isOpenReturnWhenEntityDead && DamageManager::IsCauseEntityDead(results);
  }

  void Settle(BulletData& axe, const Step& step) override {
    Throw& own = axe.State<Throw>(this);
    const bool wasSwing = own.isSwing;
    if (wasSwing && TryCatch(axe)) return;
    const bool isOver = own.hasKilled || step.way == Step::Blocked || axe.normalFlyTime >= axe.totalTime;
    if (own.hasKilled)
      axe.isReturn = true;
    else
      AxeFlight::Settle(axe, step);
    if (!wasSwing && isOver)  // also if a handler of the block has ended it
      axe.Raise(FightEventArgsHeroDogAxeFlyToEnd{.position = axe.position,
                                                 .forward = axe.GetForward(),
                                                 .skillID = axe.skillID,
                                                 .skillBlessType = axe.skillBlessType});
  }

  void OnNormalFlyEnd(BulletData& axe) override {
    Throw& own = axe.State<Throw>(this);
    if (!own.isOpenSwing || own.isSwing) return AxeFlight::OnNormalFlyEnd(axe);
    own.isSwing = true;
    StartLeg(axe, axe.totalTime);
    axe.SetForward(FightMathUtils::Normalized2D(own.startPosition - axe.position, -axe.GetForward()));
  }

  void OnStayStart(BulletData& axe) override {
    FightOutputManager::OnDogAxeStayStart(axe.GetCaster(), axe.gid, axe.totalTime);
  }
  void OnStayUpdate(BulletData& axe) override {
    if (axe.expression)
      axe.expression->SetUvOffset(static_cast<float>(axe.normalFlyTime) / static_cast<float>(axe.totalTime));
  }
  void OnStayEnd(BulletData& axe) override { FightOutputManager::OnDogAxeStayEnd(axe.GetCaster(), axe.gid); }

  void OnEnd(BulletData& axe, bool) override {
    Fighter* caster = axe.GetCaster();
    if (std::exchange(axe.State<Throw>(this).isStart, false) && caster)
      AttrManager::ModifyAttr(*caster, AttrType::HeroDogAxeCount, 1);
    if (std::exchange(GetStay(axe).isStay, false)) OnStayEnd(axe);
  }
};

// An axe that is not from the stock. The Dog has one more once it has caught it.
struct BulletFlyConfHeroDogSpecialAttackFake : ForwardFlyConf<1051, StayColumns> {};
DESCRIBE(BulletFlyConfHeroDogSpecialAttackFake)
struct BulletFlyHeroDogSpecialAttackFake final : AxeFlight<BulletFlyConfHeroDogSpecialAttackFake> {
  using AxeFlight::AxeFlight;
  void OnEnd(BulletData& axe, bool isFinish) override {
    Fighter* caster = axe.GetCaster();
    if (isFinish && caster) AttrManager::ModifyAttr(*caster, AttrType::HeroDogAxeCount, 1);
  }
};

extern const Rows DogShots = {
    BulletFlies::RowOf<BulletFlyHeroDogSpecialAttack>(),
    BulletFlies::RowOf<BulletFlyHeroDogSpecialAttackFake>(),
};

}  // namespace Mordane
