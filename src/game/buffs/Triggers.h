#pragma once
#include "buffs/BuffFrame.h"
#include "fight/DamageManager.h"

// The shapes that triggers of all kits have in common.
namespace Mordane {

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
