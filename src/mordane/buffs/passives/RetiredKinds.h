#pragma once
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Records of plain buffs that scripts may still make and fill, but that do nothing: the Leopard and the blessings work
// through dynamic buffs, the Samurai and ghost soldiers through none.
TypeList RetiredBuffConfs();

}  // namespace Mordane
