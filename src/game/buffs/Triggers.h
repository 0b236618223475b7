#pragma once
#include "buffs/Filters.h"

// What triggers are made of. Nothing here knows whether its buff is plain or dynamic.
namespace Mordane {

// A kind of trigger with its columns, plain or dynamic.
template <class C>
struct BuffTriggerOf : BuffTriggerBase {
  using Conf = C;
  BuffTriggerOf(BuffResultBase& owner, C& itsConf) : BuffTriggerBase(owner), conf(itsConf), holder(&itsConf) {}
  const C& conf;

 private:
  const Ref<C> holder;  // the scripts may change the row
};

// Fires at each event of the carrier that passes. A row with a triggerInterval rests so long after each firing: what
// comes meanwhile isn't even counted.
template <class C, class A>
struct EventTrigger : BuffTriggerOf<C> {
  using BuffTriggerOf<C>::BuffTriggerOf;
  using Args = A;
  virtual bool Passes(const Args&, BuffData&) const { return true; }
  virtual int GetMaxCount() const { return 0; }  // firings that finish the buff; below 1: no limit
  bool OnStart(BuffData& buff) override {
    buff.On(this, buff.carrier, [this, &buff](Args& args) { OnEvent(args, buff); });
    return true;
  }

 private:
  void OnEvent(const Args& args, BuffData& buff) const {
    int interval = 0;
    if constexpr (requires { this->conf.triggerInterval; }) interval = this->conf.triggerInterval;
    if ((interval > 0 && buff.State<Cooldown>(this).IsRunning()) || !Passes(args, buff)) return;
    if (interval > 0) buff.State<Cooldown>(this).Start(interval);
    this->Fire(buff);
    CountUse(buff, this, GetMaxCount());
  }
};

// Fires when a fighter enters or leaves a special state.
template <class C, class A>
struct SpecialStateTrigger : EventTrigger<C, A> {
  using EventTrigger<C, A>::EventTrigger;
  bool Passes(const A& args, BuffData&) const override {
    return AcceptsMask(this->conf.specialState, static_cast<int64_t>(args.specialState));
  }
};
// The same when so many enemies are in the state at once.
template <class C>
struct SpecialStateCountTrigger final : SpecialStateTrigger<C, FightEventArgsSpecialStateEnterTarget> {
  using SpecialStateTrigger<C, FightEventArgsSpecialStateEnterTarget>::SpecialStateTrigger;
  bool Passes(const FightEventArgsSpecialStateEnterTarget& args, BuffData& buff) const override {
    return SpecialStateTrigger<C, FightEventArgsSpecialStateEnterTarget>::Passes(args, buff) &&
           FightBattleManager::IsSpecialStateEnemyCountGTE(Battle::GetInstance(),
                                                           buff.carrier.attrComponent->GetCampType(),
                                                           this->conf.specialState, this->conf.targetCount);
  }
};

// Looks again and again, in the period that stands in this column, and fires when it passes. The first look has a
// column of its own, or comes after one period.
template <class C, int C::* Period, int C::* First = Period>
struct TimerTrigger : BuffTriggerOf<C> {
  using BuffTriggerOf<C>::BuffTriggerOf;
  virtual bool Passes(BuffData&) const { return true; }
  virtual int GetMaxCount() const { return 0; }  // firings that finish the buff; below 1: no limit
  bool OnStart(BuffData& buff) override {
    buff.Every(this, this->conf.*First, this->conf.*Period, [this, &buff] {
      if (!Passes(buff)) return;
      this->Fire(buff);
      CountUse(buff, this, GetMaxCount());
    });
    return true;
  }
};

struct RestColumn {
  int triggerInterval = 0;  // milliseconds after a firing in which nothing counts
};
DESCRIBE(RestColumn, triggerInterval)

// The row of a trigger without columns that fires at each event of a kind.
template <int Kind, FixedText Name, class Args>
Row Always() {
  return BuffTriggers::RowOf<EventTrigger<Named<BuffTriggerConfOf<Kind>, Name>, Args>>();
}
template <int Kind, FixedText Name, class Args>
Row DynamicAlways() {
  return MDynamicBuffTriggers::RowOf<EventTrigger<Named<MDynamicBuffTriggerConfOf<Kind>, Name>, Args>>();
}

// Fires when as many events have counted as the column `Wanted` says. A row with a probability then draws, and a draw
// that fails has spent them all the same; one of 0 always passes.
template <class C, class A, auto Wanted>
struct CountingTrigger : EventTrigger<C, A> {
  using EventTrigger<C, A>::EventTrigger;
  virtual bool Counts(const A&, const BuffData&) const { return true; }
  bool Passes(const A& args, BuffData& buff) const final {
    if (!Counts(args, buff) || !Count(buff.State<Counter>(this).count, this->conf.*Wanted)) return false;
    if constexpr (requires { this->conf.probability; }) return Roll(this->conf.probability, true);
    return true;
  }

 protected:
  void ResetCount(BuffData& buff) const { buff.State<Counter>(this) = {}; }

 private:
  struct Counter {
    int count = 0;
  };
};

// Counts the casts of the skills that the row accepts.
template <class C, auto Wanted>
struct CastCountTrigger : CountingTrigger<C, FightEventArgsSkillStart, Wanted> {
  using CountingTrigger<C, FightEventArgsSkillStart, Wanted>::CountingTrigger;
  bool Counts(const FightEventArgsSkillStart& args, const BuffData&) const final {
    return GetAcceptedSkill(this->conf, args);
  }
};

// Which hits a row is about. Only those that hurt are, and one that strikes many counts once.
struct HitCountColumns {
  bool isCrit = false, isBackstabDamage = false;
  int hitCount = 0;  // hits for each firing
};
DESCRIBE(HitCountColumns, isCrit, isBackstabDamage, hitCount)

// Counts hits of the carrier with the skills that the row accepts.
template <class C>
struct HitCountTrigger : CountingTrigger<C, FightEventArgsDamage, &HitCountColumns::hitCount> {
  using CountingTrigger<C, FightEventArgsDamage, &HitCountColumns::hitCount>::CountingTrigger;
  virtual bool IsCarrierFit(const AttrComponent&) const { return true; }
  virtual bool IsTargetFit(const AttrComponent&) const { return true; }
  bool Counts(const FightEventArgsDamage& args, const BuffData& buff) const final {
    return GetAcceptedSkill(this->conf, args) && IsCarrierFit(*buff.carrier.attrComponent) &&
           std::ranges::any_of(args.damageResults, [this](const DamageResult& result) {
             return DamageManager::IsCauseActualDamage(result, this->conf.isCrit, this->conf.isBackstabDamage) &&
                    IsTargetFit(*result.target->attrComponent);
           });
  }
};

}  // namespace Mordane
