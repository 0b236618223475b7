#pragma once
#include "Mordane.h"

namespace Mordane {

// Every class and record of the fight that the scripts see, the families' records included.
TypeList FightScripts();

// What fills the families before that. Each joins the rows of its own files, and may be called again.
void AddEffects();
void AddSkills();
void AddBuffs();
void AddDynamicBuffs();
void AddFlights();

}  // namespace Mordane
