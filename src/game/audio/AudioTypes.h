#pragma once
#include "Mordane.h"

namespace Mordane {

// All that makes a sound in a scene, a template or a sequence.
TypeList UnboundAudioTypes();

}  // namespace Mordane
