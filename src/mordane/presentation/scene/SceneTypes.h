#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// The classes of scenes, cameras and effects, with those of the engine behind them.
TypeList FirstSceneTypes();    // known to scripts from their first line on
TypeList SecondSceneTypes();   // known to scripts once the fight's classes are
TypeList UnboundSceneTypes();  // only named in files

}  // namespace Mordane
