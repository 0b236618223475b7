#pragma once
#include "mordane/fight/records/BuffData.h"

namespace Mordane {

// Finishes a buff in the next tick, and has its caster add another one in its place. Further calls until then do
// nothing. Uses the timer of `owner`.
void GiveWay(BuffData& buff, const void* owner, int nextBuffID);

}  // namespace Mordane
