#include "mordane/fight/battle/FightEventManager.h"
#include "mordane/kits/knockback/Events.h"
#include "mordane/skills/SkillFrame.h"

// Skills of the blessing of knockback.
namespace Mordane {

// A hands-off cast whose hit frames fire groups of effects.
struct SkillResultConfBlessKnockbackEpicenter : EffectGroupSkillConf<5302> {};
DESCRIBE(SkillResultConfBlessKnockbackEpicenter)
using SkillResultBlessKnockbackEpicenter =
    CountedSkill<SkillResultConfBlessKnockbackEpicenter, HandsOff, FightEventArgsBlessKnockbackEpicenterEnd>;

// Strikes everybody in an area at the target point, at each hit frame.
struct SkillResultConfBlessKnockbackRagingWind : SkillResultConfOf<5301, TimelineColumns, StrikeColumns, ComboColumns> {
};
DESCRIBE(SkillResultConfBlessKnockbackRagingWind)
struct SkillResultBlessKnockbackRagingWind final : SkillOf<SkillResultConfBlessKnockbackRagingWind, HandsOffAtPoint> {
  using SkillOf::SkillOf;
  void CorrectResult(SkillData& cast, Fighter& caster) override {
    AddCombos(cast, Ask<FightEventArgsBlessKnockbackRagingWindCorrect>(caster).extraComboCount);
  }
};

extern const Rows KnockbackSkills = {
    SkillResults::RowOf<SkillResultBlessKnockbackEpicenter>(),
    SkillResults::RowOf<SkillResultBlessKnockbackRagingWind>(),
};

}  // namespace Mordane
