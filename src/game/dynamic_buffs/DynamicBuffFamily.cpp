#include "dynamic_buffs/DynamicBuffFamily.h"

#include "fight/FightScripts.h"

namespace Mordane {

void AddDynamicBuffs() {
  [[maybe_unused]] static const bool once = [] {
    for (const MDynamicBuffResults::Rows* rows : {&DynamicAttributeBuffs}) MDynamicBuffResults::Add(*rows);
    for (const MDynamicBuffTriggers::Rows* rows : {&DynamicStateTriggers}) MDynamicBuffTriggers::Add(*rows);
    return true;
  }();
}

}  // namespace Mordane
