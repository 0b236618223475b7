#include "fight/Ratio.h"
#include "skills/SkillFrame.h"

// Skills of the blessing of knockback.
namespace Mordane {

// Its caster counts the running ones, so their end is told.
struct SkillResultConfBlessKnockbackEpicenter : EffectGroupSkillConf<5302> {};
DESCRIBE(SkillResultConfBlessKnockbackEpicenter)
struct SkillResultBlessKnockbackEpicenter final : SkillOf<SkillResultConfBlessKnockbackEpicenter, HandsOff> {
  using SkillOf::SkillOf;
  void OnEnd(SkillData& cast, bool) override {
    if (Character* caster = cast.GetCaster())
      FightEventManager::InvokeEntityEvent(*caster, FightEventArgsBlessKnockbackEpicenterEnd{.skillGID = cast.gid});
  }
};

struct SkillResultConfBlessKnockbackRagingWind : SkillResultConfOf<5301, TimelineColumns, StrikeColumns, ComboColumns> {
};
DESCRIBE(SkillResultConfBlessKnockbackRagingWind)
struct SkillResultBlessKnockbackRagingWind final : SkillOf<SkillResultConfBlessKnockbackRagingWind, HandsOffAtPoint> {
  using SkillOf::SkillOf;
  void CorrectResult(SkillData& cast, Character& caster) override {
    cast.comboCount = Saturated(int64_t{cast.comboCount} +
                                Ask<FightEventArgsBlessKnockbackRagingWindCorrect>(caster).extraComboCount);
  }
};

extern const Rows KnockbackSkills = {
    SkillResults::RowOf<SkillResultBlessKnockbackEpicenter>(),
    SkillResults::RowOf<SkillResultBlessKnockbackRagingWind>(),
};

}  // namespace Mordane
