#include "skills/SkillFrame.h"

// Skills of the blessing of anger.
namespace Mordane {

using SkillResultBlessAngryTrackArrow =
    BlessingSkill<5200, "SkillResultConfBlessAngryTrackArrow", FightEventArgsBlessAngryTrackArrowCorrect>;
using SkillResultBlessAngryThrowBomb =
    BlessingSkill<5201, "SkillResultConfBlessAngryThrowBomb", FightEventArgsBlessAngryThrowBombCorrect>;

extern const Rows AngrySkills = {
    SkillResults::RowOf<SkillResultBlessAngryTrackArrow>(),
    SkillResults::RowOf<SkillResultBlessAngryThrowBomb>(),
};

}  // namespace Mordane
