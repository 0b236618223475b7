#include "fight/FightScripts.h"
#include "fight/Skill.h"

namespace Mordane {

// All files of skills.
extern const SkillResults::Rows HeroCommonSkills, DogSkills;                             // hero/
extern const SkillResults::Rows MonsterCommonSkills;                                     // monster/
extern const SkillResults::Rows FrozenSkills, BurnSkills, AngrySkills, KnockbackSkills;  // blessing/

void AddSkills() {
  SkillResults::AddFiles({&HeroCommonSkills, &DogSkills, &MonsterCommonSkills, &FrozenSkills, &BurnSkills, &AngrySkills,
                          &KnockbackSkills});
}

}  // namespace Mordane
