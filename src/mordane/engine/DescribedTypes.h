#pragma once
#include "mordane/engine/TypeInfo.h"

namespace Mordane::Engine {

// Finds any described type that the program has used so far, registered or not. Null if there is none of this name.
const TypeInfo* FindDescribed(const std::string& name);

}  // namespace Mordane::Engine
