#include "mordane/buffs/Triggers.h"

#include "mordane/kits/cow/Events.h"

// Triggers for the tough shell, the charges and the flying shields of the Cow.
namespace Mordane {

// Fires when the tough shell takes a hit.
struct BuffTriggerConfHeroCowToughShellCost : BuffTriggerConfOf<1201, RollColumns> {};
DESCRIBE(BuffTriggerConfHeroCowToughShellCost)
struct BuffTriggerHeroCowToughShellCost final
    : EventTrigger<BuffTriggerConfHeroCowToughShellCost, FightEventArgsHeroCowToughShellCostNotify> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args&, BuffData&) const override { return conf.PassesRoll(); }
};

// Fires when a shield with isOpenLongLive is thrown.
using MDynamicBuffTriggerHeroCowBulletFlyShieldFlyStart =
    EventTrigger<Named<MDynamicBuffTriggerConfOf<1211>, "MDynamicBuffTriggerConfHeroCowBulletFlyShieldFlyStart">,
                 FightEventArgsHeroCowBulletFlyShieldFlyStart>;
// Fires when a shield with isOpenLongLive has come back, or ends in another way.
using MDynamicBuffTriggerHeroCowBulletFlyShieldFlyStop =
    EventTrigger<Named<MDynamicBuffTriggerConfOf<1212>, "MDynamicBuffTriggerConfHeroCowBulletFlyShieldFlyStop">,
                 FightEventArgsHeroCowBulletFlyShieldFlyStop>;

extern const Rows CowTriggers = {
    BuffTriggers::RowOf<BuffTriggerHeroCowToughShellCost>(),
    Always<1202, "BuffTriggerConfHeroCowSkillRushAttackChargeStateEnter",
           FightEventArgsHeroCowSkillRushAttackChargeStateEnter>(),
    Always<1203, "BuffTriggerConfHeroCowSkillRushAttackChargeStateLeave",
           FightEventArgsHeroCowSkillRushAttackChargeStateLeave>(),
    Always<1204, "BuffTriggerConfHeroCowSkillSpecialAttackChargeStateEnter",
           FightEventArgsHeroCowSkillSpecialAttackChargeStateEnter>(),
    Always<1205, "BuffTriggerConfHeroCowSkillSpecialAttackChargeStateLeave",
           FightEventArgsHeroCowSkillSpecialAttackChargeStateLeave>(),
    Always<1206, "BuffTriggerConfHeroCowSkillSpecialAttackRushStateEnter",
           FightEventArgsHeroCowSkillSpecialAttackRushStateEnter>(),
    Always<1207, "BuffTriggerConfHeroCowSkillSpecialAttackRushStateLeave",
           FightEventArgsHeroCowSkillSpecialAttackRushStateLeave>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroCowBulletFlyShieldFlyStart>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroCowBulletFlyShieldFlyStop>(),
};

}  // namespace Mordane
