#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Every class and record of the fight that scripts see, including the records of all registered kinds.
TypeList FightClasses();

}  // namespace Mordane
