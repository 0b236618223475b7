#pragma once
#include "mordane/buffs/Filters.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEvents.h"

// Base classes for the triggers of plain and dynamic buffs alike.
namespace Mordane {

// Base of a kind of trigger, plain or dynamic: holds its row.
template <class C>
struct BuffTriggerOf : BuffTriggerBase {
  using Conf = C;
  BuffTriggerOf(BuffResultBase& owner, C& itsConf) : BuffTriggerBase(owner), conf(itsConf), holder(&itsConf) {}
  const C& conf;

 private:
  const Ref<C> holder;  // keeps the row alive if the scripts replace it
};

struct RestColumn {
  int triggerInterval = 0;  // milliseconds after a firing in which nothing counts
};
DESCRIBE(RestColumn, triggerInterval)

// Fires at each event of the carrier that passes. A row with a RestColumn rests after each firing.
template <class C, class A>
struct EventTrigger : BuffTriggerOf<C> {
  using BuffTriggerOf<C>::BuffTriggerOf;
  using Args = A;
  virtual bool Passes(const Args&, BuffData&) const { return true; }
  virtual int GetMaxCount() const { return 0; }  // firings after which the buff finishes; below 1 means no limit
  bool OnStart(BuffData& buff) override {
    buff.On(this, buff.carrier, [this, &buff](Args& args) { OnEvent(args, buff); });
    return true;
  }

 private:
  void OnEvent(const Args& args, BuffData& buff) const {
    const RestColumn* const rest = ColumnsOf<RestColumn>(this->conf);
    const int interval = rest ? rest->triggerInterval : 0;
    if ((interval > 0 && buff.State<Cooldown>(this).IsRunning()) || !Passes(args, buff)) return;
    if (interval > 0) buff.State<Cooldown>(this).Start(interval);
    this->Fire(buff);
    CountUseOrFinish(buff, this, GetMaxCount());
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
// The same, if at least targetCount enemies are in the state at once.
template <class C>
struct SpecialStateCountTrigger final : SpecialStateTrigger<C, FightEventArgsSpecialStateEnterTarget> {
  using SpecialStateTrigger<C, FightEventArgsSpecialStateEnterTarget>::SpecialStateTrigger;
  bool Passes(const FightEventArgsSpecialStateEnterTarget& args, BuffData& buff) const override {
    return SpecialStateTrigger<C, FightEventArgsSpecialStateEnterTarget>::Passes(args, buff) &&
           FightBattleManager::IsSpecialStateEnemyCountGTE(buff.carrier.attrComponent->GetCampType(),
                                                           this->conf.specialState, this->conf.targetCount);
  }
};

// Checks at regular intervals whether it passes, and fires if so. The column `Period` holds the interval, `First` the
// time until the first check.
template <class C, int C::* Period, int C::* First = Period>
struct TimerTrigger : BuffTriggerOf<C> {
  using BuffTriggerOf<C>::BuffTriggerOf;
  virtual bool Passes(BuffData&) const { return true; }
  virtual int GetMaxCount() const { return 0; }  // firings after which the buff finishes; below 1 means no limit
  bool OnStart(BuffData& buff) override {
    buff.Every(this, this->conf.*First, this->conf.*Period, [this, &buff] {
      if (!Passes(buff)) return;
      this->Fire(buff);
      CountUseOrFinish(buff, this, GetMaxCount());
    });
    return true;
  }
};

// Returns the row of a trigger that has no columns and fires at each event of type `Args`.
template <int Kind, FixedText Name, class Args>
Row Always() {
  return BuffTriggers::RowOf<EventTrigger<Named<BuffTriggerConfOf<Kind>, Name>, Args>>();
}
template <int Kind, FixedText Name, class Args>
Row DynamicAlways() {
  return MDynamicBuffTriggers::RowOf<EventTrigger<Named<MDynamicBuffTriggerConfOf<Kind>, Name>, Args>>();
}

// Fires when as many events have counted as the column `Wanted` says. If the row then rolls and fails, counting starts
// anew all the same.
template <class C, class A, auto Wanted>
struct CountingTrigger : EventTrigger<C, A> {
  using EventTrigger<C, A>::EventTrigger;
  virtual bool Counts(const A&, const BuffData&) const { return true; }
  bool Passes(const A& args, BuffData& buff) const final {
    return Counts(args, buff) && ReachesCount(buff.State<Counter>(this).count, this->conf.*Wanted) &&
           PassesRoll(this->conf);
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

// Which hits a row counts. Only hits that hurt count, and a hit on many targets counts once.
struct HitCountColumns {
  bool isCrit = false;            // only critical hits count
  bool isBackstabDamage = false;  // only hits from behind count
  int hitCount = 0;               // hits for each firing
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
