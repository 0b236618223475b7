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

extern const Rows KnockbackSkills = {
    SkillResults::RowOf<SkillResultBlessKnockbackEpicenter>(),
};

}  // namespace Mordane
