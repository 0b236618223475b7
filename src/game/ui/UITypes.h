#pragma once
#include "Mordane.h"

// The widget classes that the LuaBinder registers.
namespace Mordane {

TypeList FirstUITypes();
TypeList SecondUITypes();
TypeList UnboundUITypes();  // for templates only, not for scripts

}  // namespace Mordane
