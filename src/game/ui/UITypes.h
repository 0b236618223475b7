#pragma once
#include "Mordane.h"

// The classes of the widgets, for the LuaBinder.
namespace Mordane {

TypeList FirstUITypes();
TypeList SecondUITypes();
TypeList UnboundUITypes();  // only templates name them

}  // namespace Mordane
