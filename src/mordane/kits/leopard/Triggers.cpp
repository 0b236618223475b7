#include "mordane/buffs/Triggers.h"

#include "mordane/fight/DamageManager.h"
#include "mordane/kits/leopard/Events.h"

// Triggers for the arrows of the Leopard.
namespace Mordane {

// Fires when a reload is over and the arrows begin to fly back.
using MDynamicBuffTriggerHeroLeopardArrowRecycleFinish =
    EventTrigger<Named<MDynamicBuffTriggerConfOf<1000>, "MDynamicBuffTriggerConfHeroLeopardArrowRecycleFinish">,
                 FightEventArgsHeroLeopardArrowRecycleFinish>;

// Fires for each enemy that a skewering arrow kills, a BulletFlyConfHeroLeopardArrowKebab.
struct MDynamicBuffTriggerHeroLeopardArrowKebabKillEntity final
    : EventTrigger<Named<MDynamicBuffTriggerConfOf<1001>, "MDynamicBuffTriggerConfHeroLeopardArrowKebabKillEntity">,
                   FightEventArgsHeroLeopardArrowKebabCollide> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData&) const override {
    return DamageManager::IsCauseEntityDead(args.damageResult);
  }
};

extern const Rows LeopardTriggers = {
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroLeopardArrowRecycleFinish>(),
    MDynamicBuffTriggers::RowOf<MDynamicBuffTriggerHeroLeopardArrowKebabKillEntity>(),
};

}  // namespace Mordane
