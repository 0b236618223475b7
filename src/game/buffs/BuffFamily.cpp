#include "fight/BuffResult.h"
#include "fight/FightScripts.h"

namespace Mordane {

// All files of plain buffs and of their triggers.
extern const BuffResults::Rows AttributeBuffs, InstantBuffs, StateBuffs;
extern const BuffResults::Rows DogBuffs;  // hero/
extern const BuffTriggers::Rows CommonBuffTriggers, HeroBuffTriggers;

void AddBuffs() {
  BuffResults::AddFiles({&AttributeBuffs, &InstantBuffs, &StateBuffs, &DogBuffs});
  BuffTriggers::AddFiles({&CommonBuffTriggers, &HeroBuffTriggers});
}

}  // namespace Mordane
