#pragma once
#include "fight/BuffResult.h"

// The kinds of plain buff results and of their triggers, file by file; each file ends in its rows.
namespace Mordane {

extern const BuffResults::Rows AttributeBuffs, InstantBuffs, StateBuffs;
extern const BuffResults::Rows DogBuffs;  // hero/

extern const BuffTriggers::Rows CommonBuffTriggers, HeroBuffTriggers;

}  // namespace Mordane
