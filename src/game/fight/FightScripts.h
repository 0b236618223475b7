#pragma once
#include "Mordane.h"

namespace Mordane {

// Every class and record of the fight that the scripts see, with the records of all kinds that the families know.
TypeList FightScripts();

}  // namespace Mordane
