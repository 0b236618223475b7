#pragma once
#include "mordane/fight/records/Skill.h"
#include "mordane/fight/records/SkillData.h"
#include "mordane/fight/records/SkillManager.h"

namespace Mordane {

// Checks that a link skill has its caster, and pays its energy if it costs any. Returns false if it can't be cast.
inline bool PayForLink(const SkillData& cast) {
  Fighter* caster = cast.GetCaster();
  return caster && (cast.GetConf().castEnergy <= 0 || SkillManager::TryCostSkillEnergy(*caster, cast.skill.GetID()));
}

}  // namespace Mordane
