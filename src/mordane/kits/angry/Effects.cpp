#include "mordane/effects/EffectFrame.h"
#include "mordane/kits/angry/CritArrow.h"
#include "mordane/kits/angry/Events.h"
#include "mordane/math/Ratio.h"

// Effects of the blessing of anger.
namespace Mordane {

// Asks MDynamicBuffResultConfBlessAngryBase for balls.
struct FightEffectConfBlessAngryCritBallCast : FightEffectConfOf<5200, BallColumns> {};
DESCRIBE(FightEffectConfBlessAngryCritBallCast)
using FightEffectBlessAngryCritBallCast =
    NoticeEffect<FightEffectConfBlessAngryCritBallCast, FightEventArgsBlessAngryBallCast>;

// Asks MDynamicBuffResultConfBlessAngryBase to spend its balls.
struct FightEffectConfBlessAngryCastBallSkill : FightEffectConfOf<5201> {};
DESCRIBE(FightEffectConfBlessAngryCastBallSkill)
using FightEffectBlessAngryCastBallSkill =
    NoticeEffect<FightEffectConfBlessAngryCastBallSkill, FightEventArgsBlessAngryCastBallSkill>;

// Casts crit arrows without balls. The higher the caster's crit chance, the more arrows.
struct FightEffectConfBlessAngryCastCritArrowByCrit : FightEffectConfOf<5202> {
  SkillID critArrowSkillID;
  int baseCrit = 0;      // crit chance that gives no arrows; only what lies above it counts
  int arrowPerCrit = 0;  // crit chance for each arrow more; 0 means none
};
DESCRIBE(FightEffectConfBlessAngryCastCritArrowByCrit, critArrowSkillID, baseCrit, arrowPerCrit)
struct FightEffectBlessAngryCastCritArrowByCrit final : EffectOf<FightEffectConfBlessAngryCastCritArrowByCrit> {
  using EffectOf::EffectOf;
  void Fire(const EffectTrigger& on) const override {
    const Fighter* caster = on.GetCaster();
    if (!caster) return;
    const int64_t surplus =
        std::max<int64_t>(0, int64_t{caster->attrComponent->GetAttr(AttrType::Cri)} - conf.baseCrit);
    CastCritArrows(*caster, conf.critArrowSkillID, conf.arrowPerCrit == 0 ? 0 : Saturated(surplus / conf.arrowPerCrit));
  }
};

extern const Rows AngryEffects = {
    FightEffects::RowOf<FightEffectBlessAngryCritBallCast>(),
    FightEffects::RowOf<FightEffectBlessAngryCastBallSkill>(),
    FightEffects::RowOf<FightEffectBlessAngryCastCritArrowByCrit>(),
};

}  // namespace Mordane
