#include "skills/SkillFamily.h"

#include "fight/FightScripts.h"

namespace Mordane {

void AddSkills() {
  [[maybe_unused]] static const bool once = [] {
    for (const SkillResults::Rows* rows : {&HeroCommonSkills, &DogSkills, &MonsterCommonSkills, &FrozenSkills,
                                           &BurnSkills, &AngrySkills, &KnockbackSkills})
      SkillResults::Add(*rows);
    return true;
  }();
}

}  // namespace Mordane
