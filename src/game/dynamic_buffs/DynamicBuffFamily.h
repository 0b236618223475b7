#pragma once
#include "fight/MDynamicBuff.h"

// The kinds of dynamic buff results and of their triggers, file by file; each file ends in its rows. What they share
// with plain buffs stands in buffs/Steps.h.
namespace Mordane {

extern const MDynamicBuffResults::Rows DynamicAttributeBuffs;

extern const MDynamicBuffTriggers::Rows DynamicStateTriggers;

}  // namespace Mordane
