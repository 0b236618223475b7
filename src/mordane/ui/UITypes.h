#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// The classes of windows, input and texts, with those of the engine behind them.
TypeList FirstUITypes();    // known to scripts from their first line on
TypeList SecondUITypes();   // known to scripts once the fight's classes are
TypeList UnboundUITypes();  // only named in files

}  // namespace Mordane
