#pragma once
#include "engine/TypeInfo.h"

namespace engine {

// Finds any described type that the program has used so far, registered or not. Null if there is none of this name.
const TypeInfo* FindDescribed(const std::string& name);

}  // namespace engine
