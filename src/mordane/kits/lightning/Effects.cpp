#include "mordane/effects/EffectFrame.h"
#include "mordane/kits/lightning/Events.h"

// Effects of the blessing of lightning.
namespace Mordane {

// Does nothing: no buff answers it.
struct FightEffectConfBlessLightningLightningBallCast : FightEffectConfOf<5000, ChanceColumns> {};
DESCRIBE(FightEffectConfBlessLightningLightningBallCast)
using FightEffectBlessLightningLightningBallCast =
    NoticeEffect<FightEffectConfBlessLightningLightningBallCast, FightEventArgsBlessLightningLightningBallCast>;

// Asks MDynamicBuffResultConfBlessLightningBase for a tower.
struct FightEffectConfBlessLightningLightningTowerCast : FightEffectConfOf<5001, ChanceColumns, CastAtTargetColumn> {};
DESCRIBE(FightEffectConfBlessLightningLightningTowerCast)
using FightEffectBlessLightningLightningTowerCast =
    NoticeEffect<FightEffectConfBlessLightningLightningTowerCast, FightEventArgsBlessLightningLightningTowerSkillCast>;

extern const Rows LightningEffects = {
    FightEffects::RowOf<FightEffectBlessLightningLightningBallCast>(),
    FightEffects::RowOf<FightEffectBlessLightningLightningTowerCast>(),
};

}  // namespace Mordane
