#pragma once
#include "fight/records/Buff.h"

namespace Mordane {

// In the next tick a cold finishes, and its caster puts this buff in its place. Asking again until then adds nothing.
// Takes the timer of `owner`.
void ChangeToFreeze(BuffData& cold, const void* owner, int freezeBuffID);

}  // namespace Mordane
