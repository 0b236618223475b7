#include "buffs/BuffFamily.h"

#include "fight/FightScripts.h"

namespace Mordane {

void AddBuffs() {
  [[maybe_unused]] static const bool once = [] {
    for (const BuffResults::Rows* rows : {&AttributeBuffs, &InstantBuffs, &StateBuffs, &DogBuffs})
      BuffResults::Add(*rows);
    for (const BuffTriggers::Rows* rows : {&CommonBuffTriggers, &HeroBuffTriggers}) BuffTriggers::Add(*rows);
    return true;
  }();
}

}  // namespace Mordane
