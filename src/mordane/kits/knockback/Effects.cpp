#include "mordane/effects/EffectFrame.h"
#include "mordane/kits/knockback/Events.h"

// Effects of the blessing of knockback.
namespace Mordane {

// Asks MDynamicBuffResultConfBlessKnockbackBase for an epicenter.
struct FightEffectConfBlessKnockbackEpicenterCast : FightEffectConfOf<5301, ChanceColumns> {};
DESCRIBE(FightEffectConfBlessKnockbackEpicenterCast)
using FightEffectBlessKnockbackEpicenterCast =
    NoticeEffect<FightEffectConfBlessKnockbackEpicenterCast, FightEventArgsBlessKnockbackEpicenterCast>;

extern const Rows KnockbackEffects = {
    FightEffects::RowOf<FightEffectBlessKnockbackEpicenterCast>(),
};

}  // namespace Mordane
