#include "mordane/kits/burn/Events.h"
#include "mordane/skills/SkillFrame.h"

// Skills of the blessing of fire.
namespace Mordane {

// Like SkillResultConfHeroCommonHandsOff.
using SkillResultBlessBurnRocket =
    BlessingSkill<5100, "SkillResultConfBlessBurnRocket", FightEventArgsBlessBurnRocketCorrect>;
// Like SkillResultConfHeroCommonHandsOff.
using SkillResultBlessBurnPulse =
    BlessingSkill<5101, "SkillResultConfBlessBurnPulse", FightEventArgsBlessBurnPulseCorrect>;
// Like SkillResultConfHeroCommonHandsOff.
using SkillResultBlessBurnImpact =
    BlessingSkill<5102, "SkillResultConfBlessBurnImpact", FightEventArgsBlessBurnImpactCorrect>;

extern const Rows BurnSkills = {
    SkillResults::RowOf<SkillResultBlessBurnRocket>(),
    SkillResults::RowOf<SkillResultBlessBurnPulse>(),
    SkillResults::RowOf<SkillResultBlessBurnImpact>(),
};

}  // namespace Mordane
