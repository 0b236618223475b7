#include "skills/SkillFrame.h"

// Skills of the blessing of fire.
namespace Mordane {

struct SkillResultConfBlessBurnRocket : EffectGroupSkillConf<5100> {};
DESCRIBE(SkillResultConfBlessBurnRocket)
using SkillResultBlessBurnRocket =
    WithExtraCombos<FightEventArgsBlessBurnRocketCorrect, SkillOf<SkillResultConfBlessBurnRocket, HandsOff>>;

struct SkillResultConfBlessBurnPulse : EffectGroupSkillConf<5101> {};
DESCRIBE(SkillResultConfBlessBurnPulse)
using SkillResultBlessBurnPulse =
    WithExtraCombos<FightEventArgsBlessBurnPulseCorrect, SkillOf<SkillResultConfBlessBurnPulse, HandsOff>>;

struct SkillResultConfBlessBurnImpact : EffectGroupSkillConf<5102> {};
DESCRIBE(SkillResultConfBlessBurnImpact)
using SkillResultBlessBurnImpact =
    WithExtraCombos<FightEventArgsBlessBurnImpactCorrect, SkillOf<SkillResultConfBlessBurnImpact, HandsOff>>;

extern const SkillResults::Rows BurnSkills = {
    SkillResults::RowOf<SkillResultBlessBurnRocket>(),
    SkillResults::RowOf<SkillResultBlessBurnPulse>(),
    SkillResults::RowOf<SkillResultBlessBurnImpact>(),
};

}  // namespace Mordane
