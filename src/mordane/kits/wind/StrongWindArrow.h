#pragma once
#include "mordane/fight/records/SkillData.h"

namespace Mordane {

// Tells the skill that drops the arrows how many the buff has gathered.
struct SkillExtraParamsBlessWindStrongWindArrow : SkillExtraParams {
  explicit SkillExtraParamsBlessWindStrongWindArrow(int count) : hitCount(count) {}
  int hitCount;  // arrows to drop; there is always one
};

}  // namespace Mordane
