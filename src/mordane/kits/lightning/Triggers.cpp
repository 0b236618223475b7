#include "mordane/buffs/Triggers.h"

#include "mordane/fight/battle/FightEvents.h"

// Triggers of the blessing of lightning.
namespace Mordane {

// Fires when the carrier stops being a conductor, unless another state ends with it.
struct BuffTriggerBlessLightningConductorLeaveSelf final
    : EventTrigger<Named<BuffTriggerConfOf<5000>, "BuffTriggerConfBlessLightningConductorLeaveSelf">,
                   FightEventArgsSpecialStateLeaveSelf> {
  using EventTrigger::EventTrigger;
  bool Passes(const Args& args, BuffData&) const override { return args.specialState == EntitySpecialState::Conductor; }
};

extern const Rows LightningTriggers = {
    BuffTriggers::RowOf<BuffTriggerBlessLightningConductorLeaveSelf>(),
};

}  // namespace Mordane
