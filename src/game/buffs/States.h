#pragma once
#include "fight/records/Buff.h"

namespace Mordane {

// Finishes a cold buff in the next tick, and has its caster add the freeze buff in its place. Further calls until then
// do nothing. Uses the timer of `owner`.
void ChangeToFreeze(BuffData& cold, const void* owner, int freezeBuffID);

}  // namespace Mordane
