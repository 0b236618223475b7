#include "mordane/buffs/Triggers.h"

#include "mordane/kits/dog/Events.h"

// Triggers for the axes and the rage of the Dog.
namespace Mordane {

// Fires when the Dog picks up a lying axe or catches one that swings back, but not when one returns by itself.
using BuffTriggerHeroDogCatchAxe =
    EventTrigger<Named<BuffTriggerConfOf<1050>, "BuffTriggerConfHeroDogCatchAxe">, FightEventArgsHeroDogCatchAxe>;

extern const Rows DogTriggers = {
    BuffTriggers::RowOf<BuffTriggerHeroDogCatchAxe>(),
    Always<1051, "BuffTriggerConfHeroDogAxeBeheadSuccess", FightEventArgsHeroDogAxeBeheadSuccess>(),
    Always<1052, "BuffTriggerConfHeroDogRageCost", FightEventArgsHeroDogRageCost>(),
};

}  // namespace Mordane
