#pragma once
#include "fight/records/Skill.h"

namespace Mordane {

// A link skill needs its caster, and takes its energy if it costs any. False when it can't be cast.
inline bool PayForLink(const SkillData& cast) {
  Character* caster = cast.GetCaster();
  return caster && (cast.GetConf().castEnergy <= 0 || SkillManager::TryCostSkillEnergy(*caster, cast.skill.GetID()));
}

}  // namespace Mordane
