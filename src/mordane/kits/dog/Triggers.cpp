#include "mordane/buffs/Triggers.h"

#include "mordane/kits/dog/Events.h"

// Triggers for the axes and the rage of the Dog.
namespace Mordane {

extern const Rows DogTriggers = {
    Always<1050, "BuffTriggerConfHeroDogCatchAxe", FightEventArgsHeroDogCatchAxe>(),
    Always<1051, "BuffTriggerConfHeroDogAxeBeheadSuccess", FightEventArgsHeroDogAxeBeheadSuccess>(),
    Always<1052, "BuffTriggerConfHeroDogRageCost", FightEventArgsHeroDogRageCost>(),
};

}  // namespace Mordane
