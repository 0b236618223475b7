#pragma once
#include "fight/records/Skill.h"

namespace Mordane {

// From the buff that gathers the arrows to the skill that drops them.
struct SkillExtraParamsBlessWindStrongWindArrow : SkillExtraParams {
  explicit SkillExtraParamsBlessWindStrongWindArrow(int count) : hitCount(count) {}
  int hitCount;  // arrows to drop; there is always one
};

}  // namespace Mordane
