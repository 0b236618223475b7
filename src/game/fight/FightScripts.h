#pragma once
#include "Mordane.h"

namespace Mordane {

// Every class and record of the fight that the scripts see, the families' records included.
TypeList FightScripts();

}  // namespace Mordane
