#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// The sound components and clips that scenes, templates and sequences may contain. Scripts do not know them.
TypeList UnboundAudioTypes();

}  // namespace Mordane
