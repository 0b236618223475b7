#pragma once
#include "fight/Skill.h"

// The kinds of skill, file by file; each file ends in its rows.
namespace Mordane {

extern const SkillResults::Rows HeroCommonSkills, DogSkills;                             // hero/
extern const SkillResults::Rows MonsterCommonSkills;                                     // monster/
extern const SkillResults::Rows FrozenSkills, BurnSkills, AngrySkills, KnockbackSkills;  // blessing/

}  // namespace Mordane
