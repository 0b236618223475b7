#include "skills/SkillFrame.h"

// Skills of the blessing of anger.
namespace Mordane {

struct SkillResultConfBlessAngryTrackArrow : EffectGroupSkillConf<5200> {};
DESCRIBE(SkillResultConfBlessAngryTrackArrow)
using SkillResultBlessAngryTrackArrow =
    WithExtraCombos<FightEventArgsBlessAngryTrackArrowCorrect, SkillOf<SkillResultConfBlessAngryTrackArrow, HandsOff>>;

struct SkillResultConfBlessAngryThrowBomb : EffectGroupSkillConf<5201> {};
DESCRIBE(SkillResultConfBlessAngryThrowBomb)
using SkillResultBlessAngryThrowBomb =
    WithExtraCombos<FightEventArgsBlessAngryThrowBombCorrect, SkillOf<SkillResultConfBlessAngryThrowBomb, HandsOff>>;

extern const SkillResults::Rows AngrySkills = {
    SkillResults::RowOf<SkillResultBlessAngryTrackArrow>(),
    SkillResults::RowOf<SkillResultBlessAngryThrowBomb>(),
};

}  // namespace Mordane
