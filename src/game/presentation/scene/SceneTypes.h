#pragma once
#include "Mordane.h"

namespace Mordane {

// The classes of scenes, cameras and effects, with those of the engine behind them.
TypeList FirstSceneTypes();    // which scripts know from their first line on
TypeList SecondSceneTypes();   // which they know with the fight
TypeList UnboundSceneTypes();  // which only files name

}  // namespace Mordane
