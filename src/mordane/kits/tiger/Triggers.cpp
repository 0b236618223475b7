#include "mordane/buffs/Triggers.h"

#include "mordane/buffs/passives/Passive.h"
#include "mordane/fight/battle/AttrManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/kits/tiger/Events.h"

// Triggers for the paralysis that the Tiger causes.
namespace Mordane {

struct ParalyzedTargetColumns : TargetColumns {
  int targetParalysisGTE = 0;  // the least stacks of paralysis; below 1: any target
};
DESCRIBE(ParalyzedTargetColumns, targetParalysisGTE)

namespace {

int GetParalysis(const Fighter& who) { return who.attrComponent->GetAttr(AttrType::HeroTigerParalysisStateCount); }

template <class C>
struct AllParalyzedTrigger final : EventTrigger<C, FightEventArgsHeroTigerParalysisStateEnterTarget> {
  using EventTrigger<C, FightEventArgsHeroTigerParalysisStateEnterTarget>::EventTrigger;
  bool Passes(const FightEventArgsHeroTigerParalysisStateEnterTarget&, BuffData& buff) const override {
    const int64_t unitTypes = this->conf.targetUnitTypes;
    return unitTypes == 0 || std::ranges::all_of(GetLiveEnemies(buff, unitTypes),
                                                 [](const Fighter* enemy) { return GetParalysis(*enemy) > 0; });
  }
};

template <class C, bool MustBeDead>
struct ParalyzedHitTrigger final : EventTrigger<C, FightEventArgsDamage> {
  using EventTrigger<C, FightEventArgsDamage>::EventTrigger, BuffTriggerOf<C>::conf;
  bool Passes(const FightEventArgsDamage& args, BuffData&) const override {
    return GetAcceptedSkill(conf, args) && std::ranges::any_of(args.damageResults, [this](const DamageResult& result) {
             const Fighter& target = *result.target;
             return (!MustBeDead || AttrManager::IsDead(target)) && AcceptsTarget(conf, target) &&
                    IsWithin(GetParalysis(target), conf.targetParalysisGTE, 0);
           });
  }
};

}  // namespace

// Fires when the Tiger paralyzes an enemy, if by then all of the targetUnitTypes are paralyzed.
struct BuffTriggerConfHeroTigerParalysisStateAllTarget : BuffTriggerConfOf<1251> {
  int64_t targetUnitTypes = 0;  // which enemies must all be paralyzed; 0: it fires for each one
};
DESCRIBE(BuffTriggerConfHeroTigerParalysisStateAllTarget, targetUnitTypes)
using BuffTriggerHeroTigerParalysisStateAllTarget =
    AllParalyzedTrigger<BuffTriggerConfHeroTigerParalysisStateAllTarget>;

// Fires when the Tiger paralyzes an enemy, if by then all of the targetUnitTypes are paralyzed.
struct MDynamicBuffTriggerConfHeroTigerParalysisStateAllTarget : MDynamicBuffTriggerConfOf<1251, RestColumn> {
  int64_t targetUnitTypes = 0;  // which enemies must all be paralyzed; 0: it fires for each one
};
DESCRIBE(MDynamicBuffTriggerConfHeroTigerParalysisStateAllTarget, targetUnitTypes)
using MDynamicBuffTriggerHeroTigerParalysisStateAllTarget =
    AllParalyzedTrigger<MDynamicBuffTriggerConfHeroTigerParalysisStateAllTarget>;

// Fires when a strike kills an enemy with enough stacks of paralysis.
struct MDynamicBuffTriggerConfHeroTigerSkillKillEntity
    : MDynamicBuffTriggerConfOf<1252, DynamicSkillColumns, ParalyzedTargetColumns, RestColumn> {};
DESCRIBE(MDynamicBuffTriggerConfHeroTigerSkillKillEntity)
using MDynamicBuffTriggerHeroTigerSkillKillEntity =
    ParalyzedHitTrigger<MDynamicBuffTriggerConfHeroTigerSkillKillEntity, true>;

// Fires whenever the Tiger paralyzes an enemy.
struct MDynamicBuffTriggerConfHeroTigerParalysisStateEnterTarget : MDynamicBuffTriggerConfOf<1253, RestColumn> {};
DESCRIBE(MDynamicBuffTriggerConfHeroTigerParalysisStateEnterTarget)
using MDynamicBuffTriggerHeroTigerParalysisStateEnterTarget =
    EventTrigger<MDynamicBuffTriggerConfHeroTigerParalysisStateEnterTarget,
                 FightEventArgsHeroTigerParalysisStateEnterTarget>;

// Fires at each strike at an enemy with enough stacks of paralysis, whether it hurts or not.
struct MDynamicBuffTriggerConfHeroTigerSkillHitEntity
    : MDynamicBuffTriggerConfOf<1254, DynamicSkillColumns, ParalyzedTargetColumns, RestColumn> {};
DESCRIBE(MDynamicBuffTriggerConfHeroTigerSkillHitEntity)
using MDynamicBuffTriggerHeroTigerSkillHitEntity =
    ParalyzedHitTrigger<MDynamicBuffTriggerConfHeroTigerSkillHitEntity, false>;

extern const Rows TigerTriggers = {
    BuffTriggers::RowOf<BuffTriggerHeroTigerParalysisStateAllTarget>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroTigerParalysisStateAllTarget>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroTigerSkillKillEntity>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroTigerParalysisStateEnterTarget>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroTigerSkillHitEntity>(),
};

}  // namespace Mordane
